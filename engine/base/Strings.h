#pragma once

#include <string>
#include <string_view>

namespace engine {

// Only ASCII letters have a case here: these are for names and keys, not for texts that the player reads.
inline char ToLower(char letter) {
  return letter >= 'A' && letter <= 'Z' ? char(letter - 'A' + 'a') : letter;
}
std::string ToLower(std::string_view text);
bool EqualsIgnoreCase(std::string_view a, std::string_view b);

/// Each byte that belongs to no character of UTF-8 becomes the replacement character.
std::string ToValidUtf8(std::string_view text);

/// The characters of a text. What belongs to none becomes the replacement character.
std::u32string DecodeUtf8(std::string_view text);

/// In double quotes, for messages. Nothing is escaped.
std::string Quote(std::string_view text);

}  // namespace engine
