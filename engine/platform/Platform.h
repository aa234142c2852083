#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace engine {

/// The editions that a game can have.
enum class PlatformKind {
  Android,
  IOS,
  Windows,
  MacOS,
  Linux,
  WindowsStoreX86,
  WindowsStoreX64,
  WindowsStoreArm,
  XboxOne,
  PS4,
  Switch
};

struct Platform {
  /// Which edition runs: the phone's, on every machine, unless the environment's GAME_PLATFORM or a test
  /// names another.
  static PlatformKind Kind();
  static void SetKind(PlatformKind kind);

  /// What the system speaks, as "en-GB". Plays always find "en-US", unless they set another.
  static std::string Locale();
  static void SetLocale(std::string_view name);
  /// The same as a language's English name: "English", "German", "ChineseSimplified".
  static std::string LanguageName();
};

/// Where things are. Folders that are written to exist.
struct Folders {
  static std::filesystem::path Content();  ///< what ships with the game, only to be read
  /// Saves, preferences and the records of services: among the user's own data, unless the environment's
  /// GAME_DATA or a test names another place.
  static std::filesystem::path Data();
  static void SetData(const std::filesystem::path& folder);
};

/// Replaces a file as a whole: after a power cut either the old text is there or the new one, never a part.
/// Throws when the disk is full or the folder read-only; the old file stays.
void WriteFileSafely(const std::filesystem::path& file, std::string_view text);
/// Throws with the file's name when it cannot be read.
std::string ReadWholeFile(const std::filesystem::path& file);

}  // namespace engine
