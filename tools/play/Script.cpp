#include "tools/play/Script.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>

namespace {

/// What follows the first word: a number, a time, one of some words, or anything.
enum class Is { Any, Number, Device, Operator, Within };

const std::map<std::string, std::vector<Is>> commands = {
    {"scene", {Is::Any}},
    {"size", {Is::Number, Is::Number}},
    {"device", {Is::Device}},
    {"plug", {Is::Device}},
    {"unplug", {Is::Device}},
    {"press", {Is::Any}},
    {"tap", {Is::Any}},
    {"hold", {Is::Any, Is::Number}},
    {"axis", {Is::Any, Is::Number, Is::Number}},
    {"wait", {Is::Number}},
    {"until", {Is::Any, Is::Operator, Is::Any, Is::Within, Is::Number}},
    {"expect", {Is::Any, Is::Operator, Is::Any}},
    {"shot", {Is::Any}},
    {"kill", {}},
    {"restart", {}},
    {"steps", {Is::Any}},
};

bool IsNumber(const std::string& word) {
  char* end = nullptr;
  std::strtod(word.c_str(), &end);
  return !word.empty() && *end == 0;
}

std::string Complaint(const std::string& word, Is expected) {
  switch (expected) {
    case Is::Number:
      return IsNumber(word) ? "" : "\"" + word + "\" is no number";
    case Is::Device:
      return word == "keyboard" || word == "gamepad" || word == "touch"
                 ? ""
                 : "\"" + word + "\" is no device: there are keyboard, gamepad and touch";
    case Is::Operator:
      return word == "==" || word == "!=" || word == "<" || word == "<=" || word == ">" || word == ">="
                 ? ""
                 : "\"" + word + "\" compares nothing: there are == != < <= > >=";
    case Is::Within:
      return word == "within" ? "" : "\"within SECONDS\" is missing";
    case Is::Any:
      break;
  }
  return "";
}

/// Words end at a space; quotes keep one together: tap "Main Menu/Play".
std::vector<std::string> Split(const std::string& text, int number) {
  std::vector<std::string> words;
  bool isQuoted = false, isInWord = false;
  for (char c : text) {
    if (c == '"') {
      isQuoted = !isQuoted;
      if (!isInWord) words.emplace_back();
      isInWord = true;
    } else if ((c == ' ' || c == '\t' || c == '\r') && !isQuoted) {
      isInWord = false;
    } else if (c == '#' && !isQuoted && !isInWord) {
      break;
    } else {
      if (!isInWord) words.emplace_back();
      isInWord = true;
      words.back() += c;
    }
  }
  if (isQuoted) throw PlayError(number, "a quote is not closed");
  return words;
}

}  // namespace

std::vector<Line> ReadScript(const std::string& file) {
  std::ifstream in(file);
  if (!in) throw PlayError(0, "the file cannot be read");
  std::vector<Line> lines;
  std::string text;
  for (int number = 1; std::getline(in, text); ++number) {
    Line line{file, number, text, Split(text, number)};
    if (line.words.empty()) continue;
    const auto command = commands.find(line.words[0]);
    if (command == commands.end())
      throw PlayError(number, "\"" + line.words[0] + "\" is nothing a play can do");
    const std::vector<Is>& arguments = command->second;
    if (line.words.size() != arguments.size() + 1) {
      throw PlayError(number, "\"" + line.words[0] + "\" takes " + std::to_string(arguments.size()) +
                                  " words after it, and here are " + std::to_string(line.words.size() - 1));
    }
    for (size_t i = 0; i < arguments.size(); ++i) {
      const std::string complaint = Complaint(line.words[i + 1], arguments[i]);
      if (!complaint.empty()) throw PlayError(number, complaint);
    }
    if (!lines.empty() && lines.back().words[0] == "kill" && line.words[0] != "restart") {
      throw PlayError(number, "after \"kill\" only \"restart\" can follow");
    }
    if (line.words[0] == "steps") {
      const auto steps = std::filesystem::path(file).replace_filename(line.words[1] + ".steps");
      if (steps == file) throw PlayError(number, "these are the steps themselves");
      std::ranges::move(ReadScript(steps), std::back_inserter(lines));
      continue;
    }
    lines.push_back(std::move(line));
  }
  return lines;
}
