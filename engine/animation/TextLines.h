#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// What the animation files (.clips, .animator) have in common: lines of words, where a # between spaces starts a
// comment and names with spaces stand in quotes.

std::string Trimmed(std::string_view text);
/// Without its comment. A # that belongs to a word stays, as in a colour.
std::string_view WithoutComment(std::string_view line);
std::vector<std::string> Words(std::string_view line);
/// What stands between commas, trimmed.
std::vector<std::string> Items(std::string_view text);
std::optional<float> Number(std::string_view word);

}  // namespace engine
