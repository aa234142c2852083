#pragma once

#include <functional>

#include "engine/object/Routine.h"

namespace engine {

/// What a tween waits for after each step.
enum class TweenWait : uint8_t {
  NextFrame,         ///< also after the last step: what follows sees the final value drawn
  NotAfterLastStep,  ///< the next frame, but what follows runs in the frame of the last step
  EndOfFrame,
};

/// Changes something over time. In each frame, starting at once, `apply` gets the part of `seconds` that has
/// passed on the clock, this frame included. The last step is exactly 1; with no time it is the only one.
///
///     const float start = group->alpha;
///     co_await Tween(fadeTime, [&](float progress) { group->alpha = Lerp(start, target, progress); });
///
/// A tween that is started instead of awaited outlives its caller: its function captures by value.
Routine Tween(float seconds, const Clock& clock, std::function<void(float progress)> apply,
              TweenWait wait = TweenWait::NextFrame);
/// In scaled time.
Routine Tween(float seconds, std::function<void(float progress)> apply,
              TweenWait wait = TweenWait::NextFrame);

}  // namespace engine
