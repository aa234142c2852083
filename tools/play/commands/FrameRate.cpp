// How many pictures a second the game draws, from the line on.

#include "tools/play/Command.h"

namespace play {

static const Command rate(
    "rate NUMBER",
    [](Play& play, const Line& line) { play.progress.frameLengths.SetRate(line.Number("NUMBER")); },
    [](const Line& line) {
      if (line.Number("NUMBER") < 10)
        throw std::runtime_error("the game counts no frame as more than a tenth");
    });

static const Command stutter("stutter seed NUMBER", [](Play& play, const Line& line) {
  play.progress.frameLengths.Stutter(int(line.Number("NUMBER")));
});

}  // namespace play
