/*
 * Keeps named whole numbers, along with running totals for the "Ego/" and "Force/" keys. Writes go
 * through SetKeyValue, which adjusts the total before it stores the value; IncrementValue uses it
 * too. The static tests look at nothing but a key's name, and decide whether it belongs to the
 * story and whether it lies before a given chapter.
 */
#include "game/core/saves/KeyValueData.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <climits>
#include <cstdint>
#include <optional>
#include <vector>

#include "engine/object/TypeTable.h"
#include "game/services/achievements/AchievementManager.h"

namespace VesperinYsra {

RECORD(KeyValueData::KeyValuePair) {
  FIELD(key);
  FIELD(value);
}

RECORD(KeyValueData) { LISTED(keyValuePairs, keyValueDictionary); }

static constexpr std::array<std::string_view, 8> distilledHollowkinsKeys = {
    "Force/1_1_Vadod_Distill", "Force/1_2_Darev_Distill",   "Force/1_4_Pax_Distill",
    "Force/1_4_Zudav_Distill", "Force/2_1_Rozerer_Distill", "Force/2_2_Bonkuling_Distill",
    "Force/2_2_Rebel_Distill", "Force/5_3_Dovozid_Distill"};

// The parts are views into the text, which must outlive them. "1_4_Pax" gives three parts, an
// empty text gives one empty part, and two underscores in a row give an empty part between them.
static std::vector<std::string_view> SplitAtUnderscores(std::string_view text) {
  std::vector<std::string_view> parts;
  for (;;) {
    const size_t end = text.find('_');
    parts.push_back(text.substr(0, end));
    if (end == std::string_view::npos) return parts;
    text.remove_prefix(end + 1);
  }
}

/// A whole number with an optional sign and blanks around it.
static std::optional<int> ParseNumber(std::string_view text) {
  while (!text.empty() && isspace(text.front())) text.remove_prefix(1);
  while (!text.empty() && isspace(text.back())) text.remove_suffix(1);
  // from_chars accepts a minus but no plus, so a plus is dropped first. "+-5" keeps its plus and
  // is thereby refused.
  if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // The whole text must be a number that fits an int: "1b" gives none.
  if (error != std::errc() || end != text.data() + text.size()) return {};
  return number;
}

static std::string WithoutAll(std::string text, std::string_view part) {
  // The part must not be empty, or the loop would never end.
  for (size_t at; (at = text.find(part)) != std::string::npos;) text.erase(at, part.size());
  return text;
}

static int InRange(int64_t value) { return int(std::clamp<int64_t>(value, INT_MIN, INT_MAX)); }

// A total moves by the difference, not by the value: a "Force/" key going from 2 to 5 adds 3, and
// setting 5 again adds 0. The total keys have an underscore where the keywords have a slash, so
// the nested call goes no deeper.
void KeyValueData::SetKeyValue(std::string_view key, int value) {
  const KeyValuePair* known = keyValueDictionary.Find(key);
  const int64_t change = int64_t(value) - (known ? known->value : 0);
  if (key.starts_with(k_EgoKeyword)) SetKeyValue(k_EgoTotalKey, InRange(GetValue(k_EgoTotalKey) + change));
  if (key.starts_with(k_ForceKeyword))
    SetKeyValue(k_ForceTotalKey, InRange(GetValue(k_ForceTotalKey) + change));
  if (!known && std::ranges::count(distilledHollowkinsKeys, key)) {
    if (AchievementManager* achievements = AchievementManager::Instance.Get()) {
      achievements->RegisterDistilledHollowkin();
    }
  }
  // Looked up afresh, because storing a total may have added a record and moved the list that
  // `known` points into.
  keyValueDictionary.GetOrAdd(key).value = value;
}

void KeyValueData::IncrementValue(std::string_view key) {
  // A key that begins by being counted up is no distilled creature.
  SetKeyValue(key, InRange(int64_t(keyValueDictionary.GetOrAdd(key).value) + 1));
}

int KeyValueData::GetValue(std::string_view key) const {
  const KeyValuePair* pair = keyValueDictionary.Find(key);
  return pair ? pair->value : 0;
}

bool KeyValueData::HasValue(std::string_view key) const { return keyValueDictionary.Find(key); }

bool KeyValueData::GetBoolValue(std::string_view key) const { return GetValue(key) > 0; }

// "1_4_Pax" passes, "1_4" does not. The totals fail as well, having only two parts and no slash.
bool KeyValueData::IsGameplayKey(std::string_view key) {
  if (key.starts_with(k_EgoKeyword) || key.starts_with(k_ForceKeyword)) return true;
  const std::vector<std::string_view> parts = SplitAtUnderscores(key);
  return parts.size() >= 3 && ParseNumber(parts[0]) && ParseNumber(parts[1]);
}

bool KeyValueData::IsKeyValidForLevel(std::string_view key, int chapter, int subChapter) {
  std::string rest(key);
  if (key.starts_with(k_EgoKeyword)) {
    rest = WithoutAll(rest, k_EgoKeyword);
  } else if (key.starts_with(k_ForceKeyword)) {
    rest = WithoutAll(rest, k_ForceKeyword);
  }
  const std::vector<std::string_view> parts = SplitAtUnderscores(rest);
  if (parts.size() < 3) return false;
  const std::optional<int> keyChapter = ParseNumber(parts[0]), keySubChapter = ParseNumber(parts[1]);
  if (!keyChapter || !keySubChapter) return false;
  // The given sub-chapter itself is excluded. For chapter 2, sub-chapter 1,
  // "Force/1_4_Pax_Distill" counts as earlier and "Force/2_1_Rozerer_Distill" does not.
  return *keyChapter < chapter || (*keyChapter == chapter && *keySubChapter < subChapter);
}

}  // namespace VesperinYsra
