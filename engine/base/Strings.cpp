/*
 * Helpers for names and UTF-8 text: case is changed byte by byte for ASCII only, while ICU does
 * the decoding and replaces what is malformed.
 */
#include "engine/base/Strings.h"

#include <unicode/unistr.h>
#include <unicode/utf8.h>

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

std::u32string DecodeUtf8(std::string_view text) {
  std::u32string characters;
  // No character takes less than one byte, so this is room enough.
  characters.reserve(text.size());
  for (size_t i = 0; i < text.size();) {
    UChar32 character = 0;
    // Moves i past at least one byte even on malformed input, so the loop ends.
    U8_NEXT_OR_FFFD(text.data(), i, text.size(), character);
    characters += char32_t(character);
  }
  return characters;
}

std::string Quote(std::string_view text) { return "\"" + std::string(text) + "\""; }

}  // namespace engine
