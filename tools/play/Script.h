#pragma once

#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/input/TestDevices.h"

namespace play {

class Command;
using Device = engine::TestDevices::Kind;

/// Throws for a word that is not keyboard, gamepad or touch.
Device DeviceNamed(const std::string& name);
std::string NameOf(Device device);
/// None unless all of the word is a finite number.
std::optional<double> ToNumber(const std::string& word);

/// One line of a play, matched with the pattern of its command.
struct Line {
  std::string place;  ///< "FILE:LINE", and where its steps were used
  std::string text;   ///< as written, with arguments filled in
  const Command* command = nullptr;
  /// By the pattern's placeholder; fixed words stand for themselves.
  std::map<std::string, std::string> words;

  bool Has(const std::string& word) const { return words.contains(word); }
  const std::string& operator[](const std::string& placeholder) const { return words.at(placeholder); }
  double Number(const std::string& placeholder) const { return *ToNumber(words.at(placeholder)); }
  /// For a placeholder that may be left out.
  double Number(const std::string& placeholder, double otherwise) const {
    return Has(placeholder) ? Number(placeholder) : otherwise;
  }
};

/// A play as it runs on one device: steps put in place, lines for other devices left out.
struct Script {
  std::optional<Device> device;  ///< none without a line "devices"
  std::vector<Line> lines;

  /// One script for each device of the play. Throws, with file and line, for a line that no play can have, so
  /// that a long play does not fail at its end for a typing mistake.
  static std::vector<Script> Read(const std::string& file);
  /// For this device, whichever the play names.
  static Script Read(const std::string& file, Device device);
};

}  // namespace play
