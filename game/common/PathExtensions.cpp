/*
 * Works on paths as text through std::filesystem::path, without looking at the disk. Both suffix
 * functions make a new stem and leave it to ReplaceFileNameInPath to put folder and extension
 * back.
 */
#include "game/common/PathExtensions.h"

#include <filesystem>
#include <stdexcept>

namespace VesperinYsra {

namespace fs = std::filesystem;

std::string PathExtensions::CombineMany(std::initializer_list<std::string> parts) {
  fs::path path;
  for (const std::string& part : parts) path /= part;
  return path.string();
}

std::string PathExtensions::ReplaceFileNameInPath(const std::string& path, const std::string& newFileName) {
  const fs::path old(path);
  // A bare "a.txt" has no parent path and throws; "levels/a.txt" passes.
  if (!old.has_parent_path()) throw std::invalid_argument("\"" + path + "\" names no folder");
  return (old.parent_path() / (newFileName + old.extension().string())).string();
}

// "levels/a.txt" with "_b" becomes "levels/a_b.txt". Only the last extension is set apart, so
// "a.tar.gz" has the stem "a.tar".
std::string PathExtensions::AddSuffixToFileNameInPath(const std::string& path, const std::string& suffix) {
  return ReplaceFileNameInPath(path, fs::path(path).stem().string() + suffix);
}

std::string PathExtensions::RemoveSuffixFromFileNameInPath(const std::string& path,
                                                           const std::string& suffix) {
  std::string name = fs::path(path).stem().string();
  // The suffix acts as a set of letters: "hero_old" with "_old" leaves "her". If no other letter
  // is found, npos + 1 wraps to 0 and the whole name goes.
  name.erase(name.find_last_not_of(suffix) + 1);
  return ReplaceFileNameInPath(path, name);
}

}  // namespace VesperinYsra
