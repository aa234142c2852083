#pragma once

#include <string>
#include <vector>

#include "tools/play/Facts.h"
#include "tools/play/Play.h"
#include "tools/play/Script.h"

namespace play {

/// Something that a line of a play can do. Each names itself beside its code, in a file of commands/:
///
///     static const Command knock("knock at PATH [NUMBER times]", [](Play& play, const Line& line) {
///       play.NeedGame();
///       if (!NeedObject(line["PATH"])->IsActiveInHierarchy()) throw std::runtime_error("it is not there");
///     });
///
/// In a pattern, small words stand as they are, "left|right" is a choice, and what is in brackets may be left
/// out. Words in capitals are placeholders; some are checked when the play is read: SECONDS, NUMBER, WIDTH and
/// HEIGHT are numbers, ACTION is an input action, DEVICE a device. What a command throws fails the play.
class Command {
 public:
  using Run = void (*)(Play& play, const Line& line);
  /// Throws for what is wrong with a line whatever the game does.
  using Check = void (*)(const Line& line);
  Command(std::string pattern, Run run, Check check = nullptr);

  /// Throws when the words fit no pattern.
  static Line Match(const std::vector<std::string>& words);
  static std::vector<std::string> Patterns();

  const std::string pattern;
  const Run run;

 private:
  bool Fits(const std::vector<std::string>& words, Line& line) const;

  const Check check;
};

/// Throws unless content/input/controls has this action.
void NeedAction(const std::string& action);

}  // namespace play
