#pragma once

#include <string>
#include <vector>

namespace VesperinYsra {

/// Which kind of platform this is. The game is the phone edition on every machine,
/// unless a setting says otherwise.
struct GamePlatform {
  static bool IsMobilePlatform();
  static bool IsWindowsLinuxOrMac();
  static bool IsWin10Platform();
  /// The name of the folder that holds the films of this platform.
  static std::string GetMoviesFolder();
  static std::string GetMovieExtention() { return ""; }
};

/// Files, also those that ship with the game.
struct MultiPlatformIO {
  enum class SearchOption { TopDirectoryOnly = 0, AllDirectories = 1 };

  static void Initialize() {}
  /// What ships with the game is only read. This is where a file of one's own lies
  /// that is found in its stead.
  static std::string OwnPath(const std::string& pathInAssetFolder);

  /// Full paths, sorted by name.
  struct Directory {
    static std::vector<std::string> GetFiles(const std::string& path, const std::string& searchPattern = "*",
                                             SearchOption searchOption = SearchOption::TopDirectoryOnly);
  };
  struct File {
    static bool Exists(const std::string& path);
    static std::string ReadAllText(const std::string& path);
  };
};

}  // namespace VesperinYsra
