/*
 * Measures how long components and the solver take in a frame's physics steps: hooks at the stage
 * boundaries each add the time since the previous boundary to one of two sums, which start from
 * zero at the Input stage.
 */
#include "engine/physics/PhysicsStep.h"

#include <climits>
#include <utility>

#include "engine/time/FrameLoop.h"

namespace engine {

namespace {

using std::chrono::nanoseconds;
using std::chrono::steady_clock;

steady_clock::time_point phaseBegan;
nanoseconds componentTime, solverTime;

nanoseconds EndPhase() {
  const auto now = steady_clock::now();
  return now - std::exchange(phaseBegan, now);
}

const AtStage beginFrame(Stage::Input, [] { componentTime = solverTime = {}; });
// The result is dropped on purpose: this call only restarts the clock, so time before the
// components' steps counts for neither sum.
const AtStage beforeComponents(
    Stage::PhysicsBegin, [] { EndPhase(); }, INT_MAX);
const AtStage beforeSolver(
    Stage::PhysicsSolve, [] { componentTime += EndPhase(); }, INT_MIN);
const AtStage afterSolver(
    Stage::PhysicsSolve, [] { solverTime += EndPhase(); }, INT_MAX);

}  // namespace

nanoseconds PhysicsStep::ComponentTime() { return componentTime; }
nanoseconds PhysicsStep::SolverTime() { return solverTime; }

}  // namespace engine
