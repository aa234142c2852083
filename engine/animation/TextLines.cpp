/*
 * Cuts the lines of animation files into comments, words, comma-separated items and numbers. Words
 * and WithoutComment both treat quotes as a shield, so a line should lose its comment before it is
 * split into words.
 */
#include "engine/animation/TextLines.h"

#include <algorithm>
#include <charconv>

namespace engine {

std::string Trimmed(std::string_view text) {
  const auto first = text.find_first_not_of(" \t\r");
  if (first == std::string_view::npos) return {};
  return std::string(text.substr(first, text.find_last_not_of(" \t\r") - first + 1));
}

// The plus is taken off because from_chars does not accept one. The whole word must be a number:
// "+1.5" gives 1.5, "1.5s" gives nothing.
std::optional<float> Number(std::string_view word) {
  float value = 0;
  if (word.starts_with('+')) word.remove_prefix(1);
  const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
  if (error != std::errc() || end != word.data() + word.size()) return {};
  return value;
}

std::vector<std::string> Words(std::string_view line) {
  std::vector<std::string> words;
  std::size_t at = 0;
  while (true) {
    at = line.find_first_not_of(" \t\r", at);
    if (at == std::string_view::npos) return words;
    // Only a quote at the start of a word opens a quoted one. "" gives an empty word, and a
    // missing end quote lets the word run to the end of the line.
    const bool quoted = line[at] == '"';
    const std::size_t start = quoted ? at + 1 : at;
    std::size_t end = quoted ? line.find('"', start) : line.find_first_of(" \t\r", start);
    if (end == std::string_view::npos) end = line.size();
    words.emplace_back(line.substr(start, end - start));
    at = std::min(end + (quoted ? 1 : 0), line.size());
  }
}

std::string_view WithoutComment(std::string_view line) {
  bool quoted = false;
  for (std::size_t i = 0; i < line.size(); ++i) {
    if (line[i] == '"') quoted = !quoted;
    if (line[i] == '#' && !quoted && (i == 0 || line[i - 1] == ' ') && (i + 1 == line.size() || line[i + 1] == ' ')) {
      return line.substr(0, i);
    }
  }
  return line;
}

std::vector<std::string> Items(std::string_view text) {
  std::vector<std::string> items;
  while (true) {
    const std::size_t comma = text.find(',');
    if (std::string item = Trimmed(text.substr(0, comma)); !item.empty()) items.push_back(std::move(item));
    if (comma == std::string_view::npos) return items;
    text.remove_prefix(comma + 1);
  }
}

}  // namespace engine
