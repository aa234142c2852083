// What is really drawn, in every scene of the story at each of its checkpoints, at 1920 by 1080.

#include <cstdlib>

#include "bench/Bench.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawCost.h"
#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"
#include "tools/look/Tour.h"

using namespace engine;

namespace {

constexpr int width = 1920, height = 1080;

/// A driver that draws with the processor does it on this thread, so that its time can be told from that of
/// whatever else the machine does.
void ReallyDraw() {
  unsetenv("GALLIUM_NOOP");
  setenv("LP_NUM_THREADS", "0", 1);
}

/// The shortest of a few rounds, after one in which programs are compiled. A real card works while this thread
/// sleeps, so there the clock on the wall counts.
template <class Round>
double Milliseconds(Round&& round) {
  constexpr int rounds = 5;
  const auto now = [] {
    const std::chrono::duration<double, std::milli> wall =
        std::chrono::steady_clock::now().time_since_epoch();
    return DrawCost::IsDrawnByProcessor() ? ThreadMilliseconds() : wall.count();
  };
  round();
  double shortest = 1e9;
  for (int i = 0; i < rounds; ++i) {
    const double start = now();
    round();
    shortest = std::min(shortest, now() - start);
  }
  return shortest;
}

/// A scene without one is a part that a level adds to itself, and shows nothing alone.
bool HasCamera(const std::string& scene) {
  bool hasCamera = false;
  Scenes::Inspect(scene, [&](const Scene& sleeping) { hasCamera = !sleeping.FindAll<Camera>().empty(); });
  return hasCamera;
}

/// Tells the highest of a measure over each scene's checkpoints, and again in anima vision.
template <class Take, class Tell>
void AtTheDearest(Take take, Tell tell) {
  Tour tour(width, height);
  for (const std::string& scene : Tour::Scenes()) {
    if (!IsChosen(scene) || !HasCamera(scene)) continue;
    double highest = 0, highestInVision = 0;
    for (const std::string& checkpoint : Tour::Checkpoints(scene)) {
      tour.Begin(scene, checkpoint);
      highest = std::max(highest, take(tour));
      if (tour.OpenAnimaVision()) highestInVision = std::max(highestInVision, take(tour));
    }
    Require(highest > 0, "something is drawn");
    tell(scene, highest, 1);
    if (highestInVision > 0) tell(scene + ", anima vision", highestInVision, 2);
  }
}

}  // namespace

// A whole frame, beside one plain copy of the screen.
BENCH(picture) {
  ReallyDraw();
  AtTheDearest(
      [](Tour& tour) {
        DrawCost::SetCounting(false);
        return Milliseconds([&] { tour.DrawFrame(); });
      },
      [](const std::string& name, double frame, int allowance) {
        RenderTexture other(width, height);
        const double copy = Milliseconds([&] {
          other.CopyFrom(Screen::Current());
          DrawCost::WaitForCard();
        });
        Print({.name = "picture: " + name,
               .value = frame,
               .unit = "ms",
               .bareLoop = copy,
               .atMostTimes = 16.0 * allowance});
      });
}

// All shaded pixels, effects and interface included, over the pixels of the screen.
BENCH(overdraw) {
  AtTheDearest(
      [](Tour& tour) { return tour.DrawFrame(), Tour::Overdraw(); },
      [](const std::string& name, double overdraw, int allowance) {
        Print({.name = "overdraw: " + name, .value = overdraw, .unit = "times", .atMost = 5.0 * allowance});
      });
}
