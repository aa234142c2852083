#include "engine/base/Strings.h"

#include <unicode/unistr.h>

#include <algorithm>

namespace engine {

std::string ToLower(std::string_view text) {
  std::string lower(text);
  for (char& letter : lower) letter = ToLower(letter);
  return lower;
}

bool EqualsIgnoreCase(std::string_view a, std::string_view b) {
  return std::ranges::equal(a, b, [](char x, char y) { return ToLower(x) == ToLower(y); });
}

std::string ToValidUtf8(std::string_view text) {
  std::string valid;
  icu::UnicodeString::fromUTF8(icu::StringPiece(text.data(), int32_t(text.size()))).toUTF8String(valid);
  return valid;
}

std::string Quote(std::string_view text) { return "\"" + std::string(text) + "\""; }

}  // namespace engine
