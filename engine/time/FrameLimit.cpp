#include "engine/time/FrameLimit.h"

#include <algorithm>

namespace engine {

namespace {

constexpr double stepSeconds = 1 / 60.0;
constexpr double longestFrame = 0.1;  ///< seconds; a longer one was a pause, not the machine's pace
constexpr double windowSeconds = 0.5;
constexpr double mostStepsInFrame = 1.08;  ///< on average; more is two or three misses in a window
constexpr int badWindowsToHalve = 4;
constexpr double shortestHalved = 5, longestHalved = 60;  ///< seconds

}  // namespace

double FrameLimit::Next(double seconds, bool counts) {
  if (counts && seconds < longestFrame) {
    observed += seconds;
    ++frames;
  }
  if (observed >= windowSeconds) EndWindow();
  return isHalved ? 2 * stepSeconds : stepSeconds;
}

void FrameLimit::EndWindow() {
  if (isHalved) {
    halvedSeconds -= observed;
    isHalved = halvedSeconds > 0;
    badWindows = badWindowsToHalve - 1;  // one more is enough to give up again
  } else if (!mayHalve || observed < frames * stepSeconds * mostStepsInFrame) {
    badWindows = 0;
    nextHalvedSeconds = std::max(nextHalvedSeconds - observed, shortestHalved);
  } else if (++badWindows >= badWindowsToHalve) {
    isHalved = true;
    halvedSeconds = nextHalvedSeconds;
    nextHalvedSeconds = std::min(nextHalvedSeconds * 2, longestHalved);
  }
  observed = 0;
  frames = 0;
}

}  // namespace engine
