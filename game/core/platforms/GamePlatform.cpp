/*
 * Answers platform questions from the kind the engine reports, and finds files that may lie in two
 * places, the content folder and the data folder. OwnPath maps the first place to the second by
 * the relative path. Exists and ReadAllText go through Resolve, which prefers the copy in the data
 * folder, while GetFiles lists both folders.
 */
#include "game/core/platforms/GamePlatform.h"

#include <fnmatch.h>

#include <algorithm>
#include <filesystem>

#include "engine/platform/Platform.h"

namespace VesperinYsra {

using engine::PlatformKind;
namespace fs = std::filesystem;

bool GamePlatform::IsMobilePlatform() {
  const PlatformKind kind = engine::Platform::Kind();
  return kind == PlatformKind::Android || kind == PlatformKind::IOS;
}

bool GamePlatform::IsWin10Platform() {
  const PlatformKind kind = engine::Platform::Kind();
  return kind == PlatformKind::WindowsStoreX86 || kind == PlatformKind::WindowsStoreX64 ||
         kind == PlatformKind::WindowsStoreArm;
}

bool GamePlatform::IsWindowsLinuxOrMac() {
  const PlatformKind kind = engine::Platform::Kind();
  // The store kinds count as Windows here, so for them both this and IsWin10Platform are true.
  return kind == PlatformKind::Windows || kind == PlatformKind::Linux || kind == PlatformKind::MacOS ||
         IsWin10Platform();
}

std::string GamePlatform::GetMoviesFolder() {
  switch (engine::Platform::Kind()) {
    case PlatformKind::IOS:
      return "iOS";
    case PlatformKind::PS4:
      return "PS4";
    case PlatformKind::Switch:
      return "Switch";
    case PlatformKind::Android:
    case PlatformKind::Linux:
      return "Android";  // the films of the phone edition
    default:
      return "Standalone";
  }
}

std::string MultiPlatformIO::OwnPath(const std::string& pathInAssetFolder) {
  // Works on the text of the paths alone. With content in /a/content, /a/content/x/y.txt gives
  // x/y.txt, while /a/b gives ../b, which lies outside and is returned unchanged.
  const fs::path relative = fs::path(pathInAssetFolder).lexically_relative(engine::Folders::Content());
  if (relative.empty() || *relative.begin() == "..") return pathInAssetFolder;
  return (engine::Folders::Data() / relative).string();
}

static std::string Resolve(const std::string& path) {
  const std::string own = MultiPlatformIO::OwnPath(path);
  return fs::exists(own) ? own : path;
}

std::vector<std::string> MultiPlatformIO::Directory::GetFiles(const std::string& path,
                                                              const std::string& searchPattern,
                                                              SearchOption searchOption) {
  std::vector<std::string> files;
  const auto add = [&](const fs::directory_entry& entry) {
    // The pattern is held against the file name without its folder, so *.json also finds files
    // deep in subfolders.
    if (entry.is_regular_file() && fnmatch(searchPattern.c_str(), entry.path().filename().c_str(), 0) == 0) {
      files.push_back(entry.path().string());
    }
  };
  const std::string own = OwnPath(path);
  // Equal paths mean that there is no second place; searching both would then list each file
  // twice.
  for (const std::string& folder : own == path ? std::vector{path} : std::vector{own, path}) {
    if (!fs::is_directory(folder)) continue;
    const size_t first = files.size();
    if (searchOption == SearchOption::AllDirectories) {
      for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) add(entry);
    } else {
      for (const fs::directory_entry& entry : fs::directory_iterator(folder)) add(entry);
    }
    // Sorts only what this folder added, so files from the data folder stay ahead of the others.
    std::sort(files.begin() + ptrdiff_t(first), files.end());
  }
  return files;
}

bool MultiPlatformIO::File::Exists(const std::string& path) { return fs::is_regular_file(Resolve(path)); }

std::string MultiPlatformIO::File::ReadAllText(const std::string& path) {
  return engine::ReadWholeFile(Resolve(path));
}

}  // namespace VesperinYsra
