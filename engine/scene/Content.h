#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math/Color.h"

namespace engine {

/// The files that designers set, named by their path below content/. Safe on every thread.
struct Content {
  /// Another folder laid over the content: what it has comes first. Tests bring their own levels this way.
  /// A relative path starts where content/ lies.
  static void LayOver(const std::filesystem::path& folder);
  /// Only what ships with the game again. Also to be called when files came or went.
  static void Refresh();

  /// Where a file is on the disk; empty when there is none.
  static std::filesystem::path Find(std::string_view path);
  /// Throws a ContentError when it is missing.
  static std::string ReadFile(std::string_view path);
  /// As errors name it, for a person to open.
  static std::string ShownPath(std::string_view path);
  /// All files with this ending (".scene"), sorted by path.
  static std::vector<std::string> List(std::string_view ending);
  /// Their paths below a folder ("art/" or ""), without the ending.
  static std::vector<std::string> Names(std::string_view folder, std::string_view ending);
  /// The same path with another ending, where the file exists: "keys/lamp" finds "keys/lamp.KeyVariable".
  static std::vector<std::string> WithAnyEnding(std::string_view pathWithoutEnding);

  /// What content/tags lists.
  static std::vector<std::string> Tags();
  /// One of the game's colours, by its name in content/art/palette.css.
  static bool FindColor(std::string_view name, Color& color);
  static std::vector<std::string> ColorNames();
  /// The name of a colour, or empty.
  static std::string NameOfColor(Color color);
};

}  // namespace engine
