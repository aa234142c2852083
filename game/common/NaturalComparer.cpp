/*
 * Compares two texts by cutting each into runs of text and runs of digits and judging the first
 * pair of parts that differs. The parts are cached by text until Dispose, so a sort cuts each text
 * only once.
 */
#include "game/common/NaturalComparer.h"

#include <algorithm>
#include <charconv>

#include "engine/platform/Culture.h"
#include "engine/platform/Platform.h"

namespace VesperinYsra {

static bool IsDigit(char letter) { return letter >= '0' && letter <= '9'; }

const std::vector<std::string>& NaturalComparer::PartsOf(const std::string& text) {
  const auto [entry, isNew] = table.try_emplace(text);
  std::vector<std::string>& parts = entry->second;
  if (!isNew) return parts;
  // Texts and runs of digits take turns; the first and the last are texts, which may be empty.
  parts.emplace_back();
  for (char letter : text) {
    if (letter == ' ') continue;
    // The part in work is the last one, so an even count means an odd index, which is a run of
    // digits. "a10b" gives "a", "10", "b", and "7" gives "", "7", "".
    const bool inDigits = parts.size() % 2 == 0;
    if (IsDigit(letter) != inDigits) parts.emplace_back();
    parts.back() += letter;
  }
  if (parts.size() % 2 == 0) parts.emplace_back();
  return parts;
}

int NaturalComparer::PartCompare(const std::string& left, const std::string& right) {
  const auto number = [](const std::string& text, int& value) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && end == text.data() + text.size();
  };
  // Two parts compare as numbers only if both parse completely; digits too large for an int fail
  // to parse and go to the culture's comparison like words.
  int a = 0, b = 0;
  if (number(left, a) && number(right, b)) return a < b ? -1 : a > b;
  static const engine::Culture culture(engine::Platform::Locale());
  return culture.Compare(left, right);
}

int NaturalComparer::Compare(const std::string& x, const std::string& y) {
  if (x == y) return 0;
  const std::vector<std::string>& left = PartsOf(x);
  // This call may add to the table while `left` is in use. That works because an unordered_map
  // keeps references to its elements valid when it grows.
  const std::vector<std::string>& right = PartsOf(y);
  for (size_t i = 0; i < std::min(left.size(), right.size()); ++i) {
    if (left[i] != right[i]) return PartCompare(left[i], right[i]);
  }
  // "a1" has three parts and "a" has one, so "a1" comes first. Texts that differ only in blanks,
  // such as "a b" and "ab", end at 0.
  return left.size() < right.size() ? 1 : left.size() > right.size() ? -1 : 0;
}

}  // namespace VesperinYsra
