/*
 * Moves a handle between -1, 0 and 1, for the player's stick or for a simulation, and brings it
 * back to 0. Both ways meet in MoveHandleTo, whose newest call replaces the one under way.
 * shownPosition changes when an animation starts, handlePosition only when the place is reached
 * and its actions run.
 */
#include "game/world/switches/SpringActuator.h"

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "game/scripting/EventAction.h"
#include "game/world/PlayerMoves.h"

namespace VesperinYsra {

COMPONENT(SpringActuator, HeldActuator) {}

// --- The handle

RoutineHandle SpringActuator::MoveHandleTo(int target) {
  return Restart(handleMove, PlayHandleAnimation(target));
}

Routine SpringActuator::PlayHandleAnimation(int target) {
  // The way from side to side leads through the center: from 1 to -1 it plays the way out of 1,
  // then the way into -1, and only -1 is reached. shownPosition changes before each wait, so a
  // move that replaces this one starts from what is shown.
  if (shownPosition != target && shownPosition != 0) {
    co_await PlayToEnd(HandleAnimator(), DataOf(std::exchange(shownPosition, 0)).transOut);
  }
  if (shownPosition != target) {
    shownPosition = target;
    co_await PlayToEnd(HandleAnimator(), DataOf(target).transIn);
  }
  ReachPosition(target);
}

void SpringActuator::ReachPosition(int position) {
  handlePosition = position;
  // Without a power query the position still changes, but no action runs.
  if (!ActuatorIsPowered) return;
  const PositionData data = DataOf(position);
  GameAction::ActivateAllGameActions(ActuatorIsPowered() ? data.action : data.poweredOffAction);
}

// Nobody holds it any more, and what it set in motion has to stop.
void SpringActuator::OnDisabled() {
  HeldActuator::OnDisabled();
  simulation.Stop();
  handleMove.Stop();
  if (IsDestroyed()) return;
  // The routines are stopped, so the handle is set back directly.
  if (shownPosition != 0) HandleAnimator()->Play(DataOf(std::exchange(shownPosition, 0)).transOut, 1.0f);
  if (handlePosition != 0) ReachPosition(0);
}

// --- Without the player

void SpringActuator::SimulateActivation(bool positive, float duration) {
  Restart(simulation, SimulatedActivation(positive ? 1 : -1, duration));
}

Routine SpringActuator::SimulatedActivation(int side, float duration) {
  // A move that did not complete ends the simulation without a spring back.
  if (!co_await MoveHandleTo(side)) co_return;
  co_await Seconds(duration);
  MoveHandleTo(0);
}

void SpringActuator::StopSimulation() {
  simulation.Stop();
  if (!playerInPosition) MoveHandleTo(0);  // else her stick decides
}

// --- Operated by the player

Routine SpringActuator::HoldInCenter(AnimatorName neutralState) {
  co_await ActivatingPlayer()->PlayAnimation(neutralState, 0.0f);
  canMoveHandle = playerInPosition = true;
}

void SpringActuator::FollowStick() {
  const int wanted = StickDirection(Axis());
  if (!canMoveHandle || wanted == handlePosition) return;
  // A stick thrown from 1 to -1 first asks for 0; once that move is done, a later call asks for
  // -1.
  Restart(operation, MoveTransition(handlePosition == 0 ? wanted : 0));
}

Routine SpringActuator::MoveTransition(int target) {
  canMoveHandle = false;
  const int from = handlePosition;
  const RoutineHandle move = MoveHandleTo(target);
  if (hold.IsHeld()) co_await PlayerMove(from, target);
  // Handle and player move side by side, and the stick counts again only when both are done.
  if (move.IsRunning()) co_await move;
  canMoveHandle = hold.IsHeld();
}

void SpringActuator::InterruptInPosition() {
  playerInPosition = false;
  StartRoutine(WaitForRelease(operation));
}

Routine SpringActuator::WaitForRelease(RoutineHandle lastMove) {
  if (lastMove.IsRunning() && !co_await lastMove) co_return;
  // Takes over as the current operation, so a later Restart ends this release too.
  operation = RoutineHandle::Current();
  if (handlePosition != 0) co_await MoveTransition(0);
  if (co_await PlayInOrder(ActivatingPlayer(), ReleaseStates())) {
    GivePlayerBack();
  } else {
    hold.Release();  // something else animates her
  }
}

void SpringActuator::PlayerWasLost() {
  if (shownPosition != 0 && IsActiveAndEnabled() && !IsDestroyed()) MoveHandleTo(0);
}

}  // namespace VesperinYsra
