#pragma once

#include <chrono>

#include "engine/base/Global.h"

namespace engine {

/// What developers' tools can switch and measure of the physics step.
struct PhysicsStep {
  /// Without it components still get their steps, but no body moves.
  static inline Global<bool> runsSolver{true};

  /// How long the two phases of all steps of this frame took.
  static std::chrono::nanoseconds ComponentTime();
  static std::chrono::nanoseconds SolverTime();
};

}  // namespace engine
