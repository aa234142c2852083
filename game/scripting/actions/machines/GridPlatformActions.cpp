#include "game/scripting/actions/machines/GridPlatformActions.h"

#include "engine/object/TypeTable.h"

namespace VesperinYsra {

using Direction = NPC::Platform::GridPlatform::AutoMoveDirection;

COMPONENT(EventAction_MoveGridPlatform, MoveAction) {
  FIELD(gridPlatform);
  FIELD(moveDirection);
  FIELD(checkPoints);
}

COMPONENT(EventAction_GridPlatformSpeedManipulator, EventAction) {
  FIELD(gridPlatform);
  FIELD(maxSpeed);
  FIELD(acceleration);
  FIELD(deceleration);
}

void EventAction_MoveGridPlatform::ActivationTime() {
  if (EndsWithout(gridPlatform)) return;
  if (!gridPlatform) return;
  // Also when it stands: an action that drove it into the end of its path still listens.
  gridPlatform->ChangedAutoDirection();
  currentCheckPointIndex = 0;
  SetMovementDirection();
  const Ref<GridPoint> goal = checkPoints.empty()
                                  ? gridPlatform->path.NextPoint(moveDirection == Direction::Forward)
                                  : checkPoints.back();
  if (moveDirection == Direction::Manual || !goal) {
    gridPlatform->autoMoveDirection = Direction::Manual;
    return EndWithoutFollowers();
  }
  if (atOnce) {
    gridPlatform->Active = false;  // it may have been on its way
    gridPlatform->PutAt(goal);
    if (!gridPlatform->Active) return FinishMovement();
    if (!AwaitsMachine()) EndUnfinished();  // the action of a stop has sent it on
    return;
  }
  gridPlatform->path.OnReachPoint.Add(this, &EventAction_MoveGridPlatform::Path_OnReachPoint);
  gridPlatform->Active = true;
  gridPlatform->OnChangedAutoDirection.Add(this,
                                           &EventAction_MoveGridPlatform::GridPlatform_ChangedAutoDirection);
  AwaitMachine(gridPlatform);
}

void EventAction_MoveGridPlatform::SetMovementDirection() {
  if (!checkPoints.empty()) {
    const NPC::Platform::GridPlatformPath& path = gridPlatform->path;
    const NPC::Platform::GridPlatformCheckpoint* last = path.Current ? path.Current : path.LastReached;
    const int here = last ? path.GetIndexOfGridPoint(last->point) : -1;
    const int there = path.GetIndexOfGridPoint(checkPoints[currentCheckPointIndex]);
    moveDirection = here < there   ? Direction::Forward
                    : here > there ? Direction::Backwards
                                   : Direction::Manual;
  }
  gridPlatform->autoMoveDirection = moveDirection;
}

void EventAction_MoveGridPlatform::Path_OnReachPoint(
    const NPC::Platform::GridPlatformCheckpoint& checkpoint) {
  if (!AwaitsMachine()) return;  // the checkpoint's own action has just sent it on
  if (checkPoints.empty()) return FinishMovement();
  if (checkpoint.point != checkPoints[currentCheckPointIndex]) return;
  if (currentCheckPointIndex + 1 == checkPoints.size()) return FinishMovement();
  ++currentCheckPointIndex;
  SetMovementDirection();
}

void EventAction_MoveGridPlatform::FinishMovement() {
  StopListening();
  gridPlatform->EndAutomaticTravel();
  ActionCompleted();
}

void EventAction_MoveGridPlatform::StopListening() {
  if (!gridPlatform) return;
  gridPlatform->path.OnReachPoint.RemoveAll(this);
  gridPlatform->OnChangedAutoDirection.RemoveAll(this);
}

void EventAction_MoveGridPlatform::GridPlatform_ChangedAutoDirection() {
  StopListening();
  GiveUp();
}

// The platform must not run past its goal.
void EventAction_MoveGridPlatform::OnDestroyed() {
  if (!AwaitsMachine() || !gridPlatform) return;
  StopListening();
  gridPlatform->EndAutomaticTravelAt(checkPoints.empty() ? nullptr : checkPoints[currentCheckPointIndex]);
}

void EventAction_GridPlatformSpeedManipulator::ActivationTime() {
  if (EndsWithout(gridPlatform) || !gridPlatform) return;
  gridPlatform->maxSpeed = maxSpeed;
  gridPlatform->acceleration = acceleration;
  gridPlatform->deceleration = deceleration;
  ActionCompleted();
}

}  // namespace VesperinYsra
