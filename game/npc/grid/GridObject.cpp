/*
 * Runs the state machine of an object on a grid network and gives its states the means to move it.
 * The active state is updated in frames or, with usePhysics, in physics steps; it tests its target
 * with ReachedTarget and BypassedTarget and moves the object through MoveTo. ChangeState hands
 * control from one state to the next, and OnFirstFrame starts the first one through Init.
 */
#include "game/npc/grid/GridObject.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/physics/Rigidbody2D.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

COMPONENT(GridObjectBaseState, Component) {
  FIELD(onEnterActions);
  FIELD(onExitActions);
}

COMPONENT(GridObject, Component) {
  FIELD(grid);
  FIELD(gridPointTresshold);
  FIELD(startOnPoint);
  FIELD(startPoint);
  FIELD(startConnection);
  FIELD(startState);
  FIELD(usePhysics);
  OPERATION(ChangeState);
  OPERATION(ReturnPreviousState);
  STATE(ActiveState);
  STATE(LastPoint);
  STATE(OnPoint);
  STATE(CurrentInterpolation);
}

GridObject& GridObjectBaseState::Owner() {
  // The state must lie on or below a GridObject, as the result is dereferenced without a test.
  if (!gridObject) gridObject = GetComponentInParent<GridObject>();
  return *gridObject;
}

void GridObjectBaseState::Enter() {
  if (onEnterActions) GameAction::ActivateAllGameActions(onEnterActions);
}

void GridObjectBaseState::Exit() {
  if (onExitActions) GameAction::ActivateAllGameActions(onExitActions);
}

void GridObject::OnCreated() {
  if (!ActiveState) ActiveState = startState;
  CurrentConnection = startOnPoint ? nullptr : startConnection;
  if (!grid || !startOnPoint) return;
  // The network may not have been created yet. Completing it here fills its connections and drops
  // null ones, which the search below would dereference.
  grid->CompleteLists();
  const auto touching = std::ranges::find_if(
      grid->connections, [&](const auto& each) { return each->ContainsGridPoint(startPoint); });
  if (touching != grid->connections.end()) CurrentConnection = *touching;
}

void GridObject::OnFirstFrame() {
  if (!grid || !startState) {
    Log::Error("A GridObject needs its fields grid and startState; it stands still", this);
    return SetEnabled(false);
  }
  // A story step that is restored while the scene starts may have changed the state already.
  if (!PreviousState) startState->Init();
}

void GridObject::OnFrame() {
  if (!usePhysics && ActiveState) ActiveState->UpdateState();
}

void GridObject::OnPhysicsStep() {
  if (!usePhysics) return;
  // Cleared before the state runs, so RequestedPosition falls back to the transform in a step
  // without a move.
  requestedPosition.reset();
  if (ActiveState) ActiveState->UpdateState();
  OnMovedEvent();
}

// The state is taken by value because ReturnPreviousState passes PreviousState, which is
// overwritten before Enter. Returning twice therefore swaps the same two states.
void GridObject::ChangeState(Ref<GridObjectBaseState> newState) {
  if (!newState) return Log::Error("A GridObject was told to change to no state", this);
  if (!ActiveState) ActiveState = startState;  // it has been inactive until now
  if (ActiveState) ActiveState->Exit();
  PreviousState = std::exchange(ActiveState, newState);
  newState->Enter();
}

void GridObject::SetOnPoint(bool on) {
  // Acts on the change from on to off, so states may pass false in every update and ExitPoint is
  // still raised once. LastPoint must still be the point being left.
  if (std::exchange(onPoint, on) && !on && LastPoint) OnExitPoint(*LastPoint);
}

void GridObject::OnReachedPoint(GridPoint& point) {
  ReachedPoint(point);
  GridObjectReachedPoint(point, *this);
}

bool GridObject::ReachedTarget(Vector3 position) const {
  return Distance(transform->Position(), position) < gridPointTresshold;
}

bool GridObject::BypassedTarget(Vector3 position, Vector3 moveDirection) const {
  // Negative once the target lies behind: moving along +x to x = 4, an object at 4.2 gets -0.2.
  // Exactly at the target it is 0, which ReachedTarget covers.
  return Dot(moveDirection, position - transform->Position()) < 0;
}

Vector3 GridObject::GetMoveDirection(Vector3 destination) const {
  return (destination - transform->Position()).Normalized();
}

void GridObject::MoveTo(Vector3 position) {
  if (usePhysics && !body) body = GetComponent<Rigidbody2D>();
  if (!usePhysics || !body) return transform->SetPosition(position);
  // The body carries x and y, so a change of depth goes through the transform, with the body's own
  // x and y kept.
  if (position.z != transform->Position().z) transform->SetPosition(Vector3(body->Position(), position.z));
  body->MoveTo(position);
  requestedPosition = position;
}

}  // namespace VesperinYsra
