/*
 * Finds the command that a line of words means, by comparing the words with the pattern of each
 * command. In a pattern a capital marks a placeholder, bars separate choices and brackets enclose
 * what may be left out. Commands enter a common list when constructed, and the first in it that
 * fits is taken; only then are its values checked.
 */
#include "tools/play/Command.h"

#include <algorithm>
#include <sstream>

#include "engine/base/Strings.h"
#include "engine/scene/internal/FieldText.h"

namespace play {

namespace {

// Made at the first call, so that commands constructed before main find it ready.
std::vector<const Command*>& Commands() {
  static std::vector<const Command*> commands;
  return commands;
}

bool IsPlaceholder(const std::string& part) { return std::isupper(static_cast<unsigned char>(part[0])); }

// The bars around both keep "up" from being found in "jump|down".
bool Offers(const std::string& choice, const std::string& word) {
  return ("|" + choice + "|").find("|" + word + "|") != std::string::npos;
}

std::string FirstWord(const std::string& pattern) { return pattern.substr(0, pattern.find(' ')); }

void CheckPlaceholder(const std::string& placeholder, const std::string& word) {
  if (Offers("NUMBER|SECONDS|WIDTH|HEIGHT", placeholder)) {
    const std::optional<double> number = ToNumber(word);
    if (!number) throw std::runtime_error(Quote(word) + " is no number");
    if (placeholder != "NUMBER" && *number < 0)
      throw std::runtime_error(Quote(word) + " is less than nothing");
  }
  if (placeholder == "DEVICE") DeviceNamed(word);
  if (placeholder == "ACTION") NeedAction(word);
}

}  // namespace

Command::Command(std::string pattern, Run run, Check check)
    : pattern(std::move(pattern)), run(run), check(check) {
  // The list keeps the address, so a command must stay where it was constructed.
  Commands().push_back(this);
}

bool Command::Fits(const std::vector<std::string>& words, Line& line) const {
  std::istringstream parts(pattern);
  auto word = words.begin();
  bool isLeftOut = false;
  for (std::string part; parts >> part;) {
    const bool opens = part.starts_with('['), closes = part.ends_with(']');
    part = part.substr(opens, part.size() - opens - closes);
    // The first word in brackets decides for all of them: "wait [for SECONDS]" fits "wait", but
    // after "wait for" the seconds are required.
    const bool fits = word != words.end() && (IsPlaceholder(part) || Offers(part, *word));
    if (opens) isLeftOut = !fits;
    if (!isLeftOut) {
      if (!fits) return false;
      // A choice is stored under itself, so that the command can tell which one was written.
      line.words[IsPlaceholder(part) ? part : *word] = *word;
      ++word;
    }
    if (closes) isLeftOut = false;
  }
  return word == words.end();
}

// Needs at least one word. Patterns that share the first word but do not fit are gathered for the
// message.
Line Command::Match(const std::vector<std::string>& words) {
  std::string forms;
  std::vector<std::string> firstWords;
  for (const Command* command : Commands()) {
    firstWords.push_back(FirstWord(command->pattern));
    if (!Offers(firstWords.back(), words[0])) continue;
    Line line{.command = command};
    if (!command->Fits(words, line)) {
      forms += (forms.empty() ? "" : ", or ") + command->pattern;
      continue;
    }
    for (const auto& [placeholder, word] : line.words) CheckPlaceholder(placeholder, word);
    if (command->check) command->check(line);
    return line;
  }
  if (!forms.empty()) throw std::runtime_error("this is written: " + forms);
  throw std::runtime_error(Quote(words[0]) + " is nothing a play can do" + DidYouMean(words[0], firstWords));
}

std::vector<std::string> Command::Patterns() {
  std::vector<std::string> patterns;
  for (const Command* command : Commands()) patterns.push_back(command->pattern);
  std::ranges::sort(patterns);
  return patterns;
}

void NeedAction(const std::string& action) { NeedName(InputActionName::kind, action); }

}  // namespace play
