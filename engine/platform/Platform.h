#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <system_error>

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
  /// Claims the data folder until UnlockData or the end of the process. False when another process has it.
  static bool LockData();
  static void UnlockData();
};

/// The system refused to read or write a file. It says nothing about what the file holds.
struct FileError : std::system_error {
  FileError(const std::filesystem::path& file, const char* verb, int number)
      : system_error(number, std::generic_category(), file.string() + " cannot be " + verb) {}
};

/// Only when the system says that there is no such name. What cannot be looked at is not missing.
bool IsFileMissing(const std::filesystem::path& file);
/// Replaces a file as a whole: after a power cut either the old text is there or the new one, never a part.
/// Throws a FileError when the disk is full or the folder read-only; the old file stays.
void WriteFileSafely(const std::filesystem::path& file, std::string_view text);
/// Throws a FileError when it cannot be read to its end, also after a few more attempts.
std::string ReadWholeFile(const std::filesystem::path& file);

}  // namespace engine
