// Devices, keys and fingers.

#include <iterator>
#include <random>
#include <sstream>

#include "tools/play/Command.h"

namespace play {

static const Command device("device DEVICE", [](Play& play, const Line& line) {
  play.UseDevice(DeviceNamed(line["DEVICE"]));
});

static const Command plug("plug|unplug DEVICE", [](Play& play, const Line& line) {
  play.NeedGame();
  const Device device = DeviceNamed(line["DEVICE"]);
  line.Has("plug") ? play.input.Plug(device) : play.input.Unplug(device);
});

static const Command press("press ACTION", [](Play& play, const Line& line) { play.Press(line["ACTION"]); });

// Without SECONDS the action stays pushed while the following lines run, until a line lets go of
// it.
static const Command hold("hold ACTION [SECONDS]", [](Play& play, const Line& line) {
  play.Push(line["ACTION"], 1, line.Number("SECONDS", Play::untilLetGo));
});

static const Command axis("axis ACTION NUMBER [SECONDS]", [](Play& play, const Line& line) {
  play.Push(line["ACTION"], float(line.Number("NUMBER")), line.Number("SECONDS", Play::untilLetGo));
});

// With no ACTION it releases everything. The frame afterwards lets the game run once with the
// release before the next line.
static const Command letGo("let go [ACTION]", [](Play& play, const Line& line) {
  play.NeedGame();
  line.Has("ACTION") ? play.LetGo(line["ACTION"]) : play.LetGoOfAll();
  play.Frame();
});

static const Command tap("tap PATH", [](Play& play, const Line& line) { play.Tap(line["PATH"]); });

// --- Random input

static constexpr const char* gameplayActions =
    "Horizontal Horizontal Horizontal Vertical Jump Interact Zuvi InstillDistill Sprint Walk WingsToggle";
// Values that appear twice are twice as likely: 0.08 comes in 2 of 6 draws.
static constexpr double randomHolds[] = {0.02, 0.08, 0.08, 0.3, 1, 3};  ///< seconds, from a slip to a walk
static constexpr double randomPauses[] = {0.02, 0.05, 0.15, 0.15, 0.4, 1};  ///< seconds until the next one
// Full pushes come in 6 of 8 draws, the gentle ones of 0.4 in the other 2.
static constexpr float randomPushes[] = {1, 1, 1, -1, -1, -1, 0.4f, -0.4f};

// Splits at white space. Repeated names stay in the list and raise their odds: by default,
// Horizontal is 3 of 11 entries.
static std::vector<std::string> ActionsOf(const Line& line) {
  std::istringstream names(line.Has("ACTIONS") ? line["ACTIONS"] : gameplayActions);
  return {std::istream_iterator<std::string>(names), {}};
}

static void PushAtRandom(Play& play, const Line& line) {
  play.NeedGame();
  const std::vector<std::string> actions = ActionsOf(line);
  // Without a distribution of the standard library, so that a seed means the same everywhere.
  std::mt19937 random(uint32_t(int64_t(line.Number("NUMBER")) + play.options.seed));
  // Each draw takes the next number of the generator, and no statement below draws twice, so the
  // order is fixed. Adding, removing or moving a draw changes what every seed plays.
  const auto anyOf = [&](const auto& choices) { return choices[random() % std::size(choices)]; };
  // Looked at only between pushes, so the last pause can run past the end.
  const double end = play.progress.seconds + line.Number("SECONDS");
  while (play.progress.seconds < end) {
    const std::string action = anyOf(actions);
    // By the end of the name, so that axes with a prefix count too. Other actions are pushed with
    // 1 and draw no value.
    const bool isAxis = action.ends_with("Horizontal") || action.ends_with("Vertical");
    const float value = isAxis ? anyOf(randomPushes) : 1;
    // The hold and the pause are independent: a hold of 3 seconds before a pause of 0.02 overlaps
    // with the pushes that follow.
    play.TryPush(action, value, anyOf(randomHolds));
    play.Wait(anyOf(randomPauses));
  }
  // Holds can outlast the time that was asked for, and would otherwise reach into the next line.
  play.LetGoOfAll();
  play.Frame();
}

static const Command randomInput("random SECONDS seed NUMBER [with ACTIONS]", PushAtRandom,
                                 [](const Line& line) {
                                   // ACTIONS of nothing but blanks gives an empty list, and the
                                   // draw would then divide by zero.
                                   if (ActionsOf(line).empty())
                                     throw std::runtime_error("no action is named");
                                   for (const std::string& action : ActionsOf(line)) NeedAction(action);
                                 });

}  // namespace play
