/*
 * Turns the text of a play into matched lines, one script for each device, before the game runs. A
 * line is split into words, gets its arguments filled in and loses its device condition; then it
 * is either a directive that changes the reader or a command for Command::Match. Steps are read in
 * place by recursion, each file with its own Source, while the script, the open files and the
 * checkpoint lines are shared by the whole reading. An error keeps the place of the innermost line
 * that failed.
 */
#include "tools/play/Script.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <filesystem>
#include <fstream>

#include "engine/base/Strings.h"
#include "tools/play/Command.h"

namespace play {

namespace {

namespace fs = std::filesystem;
using engine::Quote;
using Words = std::vector<std::string>;
using Arguments = std::map<std::string, std::string>;

// Serves both DeviceNamed and NameOf. A new kind of device needs its row here, because NameOf
// takes its search to succeed.
constexpr std::pair<const char*, Device> deviceNames[] = {
    {"keyboard", Device::Keyboard}, {"gamepad", Device::Gamepad}, {"touch", Device::Touch}};

/// A mistake that names its place already.
struct PlacedError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

/// Words end at a blank; quotes keep one together: tap "Main Menu/Play".
Words Split(const std::string& text) {
  Words words;
  bool isQuoted = false, isInWord = false;
  for (char c : text) {
    if (!isQuoted && (c == ' ' || c == '\t' || c == '\r')) {
      isInWord = false;
      continue;
    }
    // A # starts a comment only where a word could begin: a#b stays one word, and a # inside
    // quotes is kept.
    if (c == '#' && !isInWord) break;
    if (!isInWord) words.emplace_back();
    isInWord = true;
    // The word was begun above, so a pair of quotes with nothing between them gives an empty word.
    // Quotes also join: a" "b is one word of three characters.
    if (c == '"') {
      isQuoted = !isQuoted;
    } else {
      words.back() += c;
    }
  }
  if (isQuoted) throw std::runtime_error("a quote is not closed");
  return words;
}

/// Puts the arguments in place of their names in braces. Other braces stay.
std::string Filled(std::string text, const Arguments& arguments) {
  // The search goes on behind the inserted value, so a value that contains its own mark does not
  // loop for ever.
  for (const auto& [name, value] : arguments) {
    const std::string mark = "{" + name + "}";
    for (size_t at = text.find(mark); at != text.npos; at = text.find(mark, at + value.size()))
      text.replace(at, mark.size(), value);
  }
  return text;
}

/// Beside the file that names them, or in a folder above it.
fs::path FindSteps(const fs::path& user, const std::string& name) {
  // The nearest folder wins. The file is looked for before the test for the top, so the last
  // folder is searched too; there parent_path returns the folder itself, "/" for a full path and
  // an empty one for a relative path.
  for (fs::path folder = user.parent_path();; folder = folder.parent_path()) {
    if (const fs::path file = folder / (name + ".steps"); fs::exists(file)) return file;
    if (folder == folder.parent_path()) throw std::runtime_error("there is no file " + name + ".steps");
  }
}

// Gathers the lines for one device. A device set in script before ReadFile stays; otherwise the
// first of the line "devices" is taken.
class Reader {
 public:
  Script script;
  std::vector<Device> devices;  ///< those that the play lists

  void ReadFile(const fs::path& file, Words given = {}, const std::string& usedAt = "") {
    std::ifstream in(file);
    if (!in) throw std::runtime_error(file.string() + ": the file cannot be read");
    // The canonical path makes a file equal to itself however it was reached, so a circle is
    // caught before it recurses without end. Using the same steps twice in a row works, as a file
    // leaves the list at its end.
    if (std::ranges::count(openFiles, fs::canonical(file)))
      throw std::runtime_error("these steps lead back to themselves");
    openFiles.push_back(fs::canonical(file));
    Source source{file, std::move(given)};
    std::string text;
    for (int number = 1; std::getline(in, text); ++number) {
      // Steps also name the line that used them, as in jump.steps:2 (from a.play:7), and deeper
      // uses nest.
      const std::string place = file.string() + ":" + std::to_string(number) + usedAt;
      try {
        ReadLine(text, place, source);
      } catch (const PlacedError&) {
        throw;
      } catch (const std::exception& error) {
        throw PlacedError(place + ": " + error.what());
      }
    }
    // Arguments still here were not named by a line "takes". The error leaves this file without a
    // place, so the caller's "steps" line is blamed.
    if (!source.given.empty()) throw std::runtime_error("these steps take no arguments");
    openFiles.pop_back();
  }

 private:
  struct Source {
    fs::path file;
    Words given;  ///< until the line "takes" names them
    Arguments arguments;
  };

  void ReadLine(const std::string& text, const std::string& place, Source& source) {
    if (script.device) source.arguments["device"] = NameOf(*script.device);
    // Split comes before filling in, so an argument with blanks stays one word.
    Words words = Split(text);
    for (std::string& word : words) word = Filled(word, source.arguments);
    if (words.empty() || (words[0] == "on" && !TakeDeviceCondition(words))) return;
    const Words rest(words.begin() + 1, words.end());
    if (words[0] == "devices") return ReadDevices(rest);
    if (words[0] == "takes") return NameArguments(rest, source);
    if (words[0] == "steps") {
      if (rest.empty()) throw std::runtime_error("this is written: steps NAME [ARGUMENT…]");
      return ReadFile(FindSteps(source.file, rest[0]), {rest.begin() + 1, rest.end()},
                      " (from " + place + ")");
    }
    // Kept as written, without arguments, because {checkpoint} has its value only once a
    // checkpoint is read.
    if (words.size() > 3 && words[0] == "at" && words[1] == "every" && words[2] == "checkpoint:")
      return atCheckpoints.push_back(text.substr(text.find("checkpoint:") + std::strlen("checkpoint:")));
    Line line = Command::Match(words);
    line.place = place;
    line.text = Filled(text, source.arguments);
    // Compares with the last line kept, so lines for other devices in between do not matter.
    if (!script.lines.empty() && script.lines.back().Has("kill") && !line.Has("restart"))
      throw std::runtime_error("after \"kill\" only \"restart\" can follow");
    script.lines.push_back(line);
    if (words[0] == "checkpoint") ReadLinesForCheckpoint(line, source);
  }

  // The Source is a copy, so the argument "checkpoint" stays out of the lines that follow in the
  // file. A third checkpoint named bridge gives 3-bridge. Errors in these lines carry the place of
  // the checkpoint.
  void ReadLinesForCheckpoint(const Line& line, Source source) {
    // Counted, because levels may use the same names.
    source.arguments["checkpoint"] = std::to_string(++checkpoints) + "-" + line["NAME"];
    for (const std::string& text : atCheckpoints) ReadLine(text, line.place, source);
  }

  /// Takes "on keyboard gamepad:" off a line, and answers whether the line is for this script's device.
  bool TakeDeviceCondition(Words& words) const {
    const auto last =
        std::ranges::find_if(words, [](const std::string& word) { return word.ends_with(':'); });
    if (last == words.end() || last + 1 == words.end())
      throw std::runtime_error("this is written: on DEVICE…: LINE");
    last->pop_back();
    bool isMeant = false;
    // All names are looked up even after a match, so a misspelt one throws whichever device is
    // read. A play without "devices" counts as one for the keyboard.
    for (auto word = words.begin() + 1; word <= last; ++word)
      isMeant |= DeviceNamed(*word) == script.device.value_or(Device::Keyboard);
    words.erase(words.begin(), last + 1);
    return isMeant;
  }

  void ReadDevices(const Words& names) {
    if (names.empty() || !script.lines.empty() || openFiles.size() > 1 || !devices.empty())
      throw std::runtime_error("\"devices DEVICE…\" is the first line of a play");
    for (const std::string& name : names) devices.push_back(DeviceNamed(name));
    if (!script.device) script.device = devices.front();
  }

  // Emptying "given" tells ReadFile that the arguments were taken.
  static void NameArguments(const Words& names, Source& source) {
    if (names.size() != source.given.size()) {
      throw std::runtime_error("these steps take " + std::to_string(names.size()) +
                               " arguments, and are given " + std::to_string(source.given.size()));
    }
    for (size_t i = 0; i < names.size(); ++i) source.arguments[names[i]] = source.given[i];
    source.given.clear();
  }

  std::vector<fs::path> openFiles;
  std::vector<std::string> atCheckpoints;  ///< the lines that follow each line "checkpoint"
  int checkpoints = 0;
};

}  // namespace

Device DeviceNamed(const std::string& name) {
  for (const auto& [known, device] : deviceNames) {
    if (name == known) return device;
  }
  throw std::runtime_error(Quote(name) + " is no device: there are keyboard, gamepad and touch");
}

std::string NameOf(Device device) {
  return std::ranges::find(deviceNames, device, &std::pair<const char*, Device>::second)->first;
}

// The whole word must be used up: 1.5x stops at the x and gives none, as do inf and 1e999, which
// are not finite. An empty word needs its own test, since there the end is reached at once.
std::optional<double> ToNumber(const std::string& word) {
  char* end = nullptr;
  const double number = std::strtod(word.c_str(), &end);
  return word.empty() || *end || !std::isfinite(number) ? std::nullopt : std::optional(number);
}

// The first reading finds the devices and is itself the script of the first one; the file is read
// again for each of the others, as conditions and {device} change its lines.
std::vector<Script> Script::Read(const std::string& file) {
  Reader first;
  first.ReadFile(file);
  std::vector<Script> scripts{first.script};
  for (size_t i = 1; i < first.devices.size(); ++i) scripts.push_back(Read(file, first.devices[i]));
  return scripts;
}

Script Script::Read(const std::string& file, Device device) {
  Reader reader;
  reader.script.device = device;
  reader.ReadFile(file);
  return std::move(reader.script);
}

}  // namespace play
