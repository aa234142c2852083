#pragma once

#include <string>
#include <string_view>

#include "game/core/saves/KeyedList.h"

namespace VesperinYsra {

/// Named whole numbers: choices, flags and counts. Keys that begin with "Ego/" or "Force/" are choices on one
/// of the two axes of judgement; the store keeps their totals as keys of their own.
class KeyValueData {
 public:
  /// Which of the three stores of a save.
  enum class KeyType {
    Provisional = 0,  ///< one play-through
    Meta = 1,         ///< a profile, across its play-throughs
    Persistent = 2,   ///< the whole save
  };
  struct KeyValuePair {
    std::string key;
    int value = 0;
  };
  /// In the order in which the keys first came.
  using Dictionary = KeyedList<KeyValuePair, &KeyValuePair::key>;

  static constexpr std::string_view k_EgoKeyword = "Ego/";
  static constexpr std::string_view k_ForceKeyword = "Force/";
  static constexpr std::string_view k_EgoTotalKey = "Ego_Total";
  static constexpr std::string_view k_ForceTotalKey = "Force_Total";

  void SetKeyValue(std::string_view key, int value);
  void IncrementValue(std::string_view key);
  int GetValue(std::string_view key) const;  ///< 0 for a key that was never set
  bool HasValue(std::string_view key) const;
  bool GetBoolValue(std::string_view key) const;  ///< above 0

  /// A choice, or a key that is named after a part of the story ("1_4_…").
  static bool IsGameplayKey(std::string_view key);
  /// Whether the key belongs to the story before this chapter and sub-chapter.
  static bool IsKeyValidForLevel(std::string_view key, int chapter, int subChapter);

  Dictionary keyValueDictionary;

  void AfterRead() { keyValueDictionary.Index(); }
};

}  // namespace VesperinYsra
