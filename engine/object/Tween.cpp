/*
 * Steps a callback through a span of time on a clock, adding the clock's delta before each step;
 * both overloads lead to one coroutine.
 */
#include "engine/object/Tween.h"

#include "engine/math/Scalar.h"

namespace engine {

// The coroutine keeps its own copies of its arguments, but only a pointer to the clock, which must
// outlive it.
static Routine RunTween(float seconds, const Clock* clock, std::function<void(float)> apply, TweenWait wait) {
  for (float elapsed = 0, progress = 0; progress < 1;) {
    elapsed += clock->Delta();
    progress = Progress(elapsed, seconds);
    apply(progress);
    if (progress >= 1 && wait == TweenWait::NotAfterLastStep) break;
    co_await (wait == TweenWait::EndOfFrame ? EndOfFrame() : NextFrame());
  }
}

Routine Tween(float seconds, const Clock& clock, std::function<void(float)> apply, TweenWait wait) {
  return RunTween(seconds, &clock, std::move(apply), wait);
}

Routine Tween(float seconds, std::function<void(float)> apply, TweenWait wait) {
  return RunTween(seconds, &Time::ScaledClock(), std::move(apply), wait);
}

}  // namespace engine
