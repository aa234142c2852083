#pragma once

#include "engine/object/Routine.h"

namespace VesperinYsra {

/// The time of the world that Ysra lives in: game time that stands still while anima vision runs or changes.
const engine::Clock& WorldClock();
/// Unscaled time that stands still while the game is frozen:
/// for overlays that ignore slow motion but not a pause.
const engine::Clock& FrozenUnscaledClock();

inline engine::SimpleWait WaitForSecondsRealWorld(float time) { return engine::Seconds(time, WorldClock()); }
inline engine::SimpleWait WaitForSecondsFrozenUnscaled(float time) {
  return engine::Seconds(time, FrozenUnscaledClock());
}

}  // namespace VesperinYsra
