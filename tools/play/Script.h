#pragma once

#include <stdexcept>
#include <string>
#include <vector>

/// A play: one thing a line.
struct Line {
  std::string file;
  int number;
  std::string text;                ///< as written, without its comment
  std::vector<std::string> words;  ///< the first says what to do
};

struct PlayError : std::runtime_error {
  PlayError(int line, const std::string& what) : std::runtime_error(what), line(line) {}
  int line;
};

/// Throws a PlayError for a line that no play can have, so that a long play does not fail at its end for a
/// typing mistake. "steps NAME" stands for the lines of NAME.steps beside the play.
std::vector<Line> ReadScript(const std::string& file);
