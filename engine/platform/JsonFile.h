#pragma once

#include <filesystem>
#include <nlohmann/json_fwd.hpp>
#include <optional>

namespace engine {

/// A small file of named values below the data folder. Bytes that are no UTF-8 are replaced on both ways, so that
/// one broken text costs no other.
struct JsonFile {
  /// An object without values for a file that is missing or damaged; nothing for one that is there and cannot be
  /// read, which must not be written over.
  static std::optional<nlohmann::json> Read(const std::filesystem::path& file);
  /// Answers whether it is on disk; the log says why not.
  static bool Write(const std::filesystem::path& file, const nlohmann::json& values);
  /// On one line.
  static std::string Text(const nlohmann::json& values);
};

}  // namespace engine
