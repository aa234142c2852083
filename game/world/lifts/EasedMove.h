#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

/// A straight move that starts and stops gently, and can be paused.
struct EasedMove {
  Vector3 from, to;
  float progress = 0;  ///< 0 to 1, before the easing

  /// At an average speed in units a second. This and the flag outlive the routine.
  Routine Run(Ref<Transform> moved, float speed, const bool* paused);
};

}  // namespace VesperinYsra
