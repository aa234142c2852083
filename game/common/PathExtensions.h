#pragma once

#include <initializer_list>
#include <string>

namespace VesperinYsra {

struct PathExtensions {
  /// With separators where they are missing; a part that begins at the root replaces what comes before it.
  static std::string CombineMany(std::initializer_list<std::string> parts);
  /// Keeps folder and extension.
  static std::string ReplaceFileNameInPath(const std::string& path, const std::string& newFileName);
  static std::string AddSuffixToFileNameInPath(const std::string& path, const std::string& suffix);
  /// Takes every letter that occurs in `suffix` from the end of the file's name.
  static std::string RemoveSuffixFromFileNameInPath(const std::string& path, const std::string& suffix);
};

}  // namespace VesperinYsra
