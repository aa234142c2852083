#pragma once

#include <string>
#include <string_view>

namespace engine {

/// Small things that are remembered beside the saves, and outlive them. Each change is on disk at once.
struct Preferences {
  static bool Has(std::string_view key);
  static int GetInt(std::string_view key, int otherwise = 0);
  static float GetFloat(std::string_view key, float otherwise = 0);
  static std::string GetText(std::string_view key, std::string_view otherwise = "");
  static void Set(std::string_view key, int value);
  static void Set(std::string_view key, float value);
  static void Set(std::string_view key, std::string_view value);
  static void Remove(std::string_view key);
};

}  // namespace engine
