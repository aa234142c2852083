#include "game/scripting/actions/machines/MoverActions.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "game/circuits/movers/ConnectedObject.h"

namespace VesperinYsra {

using MoveToPosition = EventAction_ControllableMoveToPosition;

COMPONENT(EventAction_ConnectedObjectController, MoveAction) { FIELD(commands); }

COMPONENT(EventAction_ControllableMoveToPosition, MoveAction) {
  FIELD(movementType);
  FIELD(controllableObject);
  FIELD(targetPositionIndex);
  FIELD(useMainObject);
  FIELD(objectIndex);
  FIELD(overrideTime);
  FIELD(moveTime);
  FIELD(overrideMovement);
  FIELD(movementCurve);
}

COMPONENT(EventAction_ActivateDeactivateConnectedObject, EventAction) {
  FIELD(controllableObjects);
  FIELD(objectIndex);
  FIELD(useMainObject);
  FIELD(action);
}

COMPONENT(EventAction_BlockUnblockControllableIndex, EventAction) {
  FIELD(blockAction);
  FIELD(controllable);
  FIELD(useMainObject);
  FIELD(childObjectIndex);
  FIELD(positionIndex);
}

constexpr int mostFramesAtOnce = 3600;  ///< when the story is restored

static Obsolete::ConnectedObject& PartOf(CircuitElement_Receiver_Controllable& receiver, bool main,
                                         int child) {
  return main ? receiver.mainConnectedObject : receiver.childConnectedObjects.at(size_t(child));
}

// --- Commands

Routine EventAction_ConnectedObjectController::StartCommandsSequence() {
  for (ConnectedObjectCommand& command : commands) {
    if (command.connectedObject) {
      atOnce ? command.ExecAtOnce() : command.Exec();
    } else {
      Log::Error("Connected Object is null in " + object->name, this);
      command.completed = true;
    }
  }
  // A mover that is destroyed or switched off meanwhile keeps nobody waiting.
  const auto isOver = [](const ConnectedObjectCommand& command) {
    return command.completed || !command.connectedObject || !command.connectedObject->IsActiveAndEnabled();
  };
  while (!std::ranges::all_of(commands, isOver)) co_await NextFrame();
  ActionCompleted();
}

void EventAction_ConnectedObjectController::CancelEventAction() {
  EventAction::CancelEventAction();
  for (ConnectedObjectCommand& command : commands) command.OnCommandCompleted();
}

Ref<Transform> EventAction_ConnectedObjectController::MovedThing() const {
  return commands.empty() ? nullptr : PlaceOf(commands.front().connectedObject);
}

bool EventAction_ConnectedObjectController::EverCompletes() const {
  return std::ranges::none_of(commands, [](const ConnectedObjectCommand& command) {
    return command.type == CommandType::PingPong || command.type == CommandType::NonGrid;
  });
}

// --- Steering a receiver

void MoveToPosition::OnFirstFrame() {
  if (!controllableObject)
    Log::Error("There is no Controllable Object assigned on EA_ControllableMoveToPosition!", this);
}

Obsolete::ConnectedObject& MoveToPosition::CurrentObject() const {
  return PartOf(*controllableObject, useMainObject, objectIndex);
}

void MoveToPosition::ActivationTime() {
  if (EndsWithout(controllableObject)) return;
  if (!controllableObject) return EndUnfinished();
  Obsolete::ConnectedObject& mover = CurrentObject();
  int target = mover.currentIndex;
  for (const Ref<MoveToPosition>& other : std::vector(*currentControllableMovements)) {
    if (!other || other->controllableObject != controllableObject) continue;
    target = other->currentTargetIndex;
    other->ResetAction();
    other->GiveUp();
  }
  if (movementType == ControllableMovementType::MoveToPosition) {
    target = targetPositionIndex;
  } else {
    target += movementType == ControllableMovementType::MoveForward ? 1 : -1;
  }
  currentTargetIndex = std::max(0, std::min(target, int(mover.positions.size()) - 1));
  if (currentTargetIndex == mover.currentIndex) return EndWithoutFollowers();

  StopAllRoutines();
  currentControllableMovements.push_back(this);
  mover.ReachedTarget.Add(this, &MoveToPosition::CurrentObject_ReachedTarget);
  controllableObject->autoMovement = true;
  previousTime = mover.moveTime;
  if (overrideTime) mover.moveTime = moveTime;
  if (overrideMovement) previousMovementCurve = std::exchange(mover.movementCurve, movementCurve);
  hasArrived = false;
  steering = StartRoutine(GiveDirectionInput());
}

Routine MoveToPosition::GiveDirectionInput() {
  // Not from the positions: a part that only turns may have left its row.
  const Vector2 direction =
      CurrentObject().RowDirection() * Sign(float(currentTargetIndex - CurrentObject().currentIndex));
  // Its children come as far as they did when the story was played.
  const int framesAtOnce = atOnce ? mostFramesAtOnce : 1;
  for (int frame = 1; !hasArrived && controllableObject; ++frame) {
    CurrentObject().UpdateMovementBehaviour(direction, true);
    if (useMainObject) controllableObject->UpdateChildren(direction, true);
    if (!hasArrived && frame % framesAtOnce == 0) co_await NextFrame();
  }
  // Not from inside the arrival: what follows may steer the same part.
  ResetAction();
  ActionCompleted();
}

void MoveToPosition::CurrentObject_ReachedTarget(Obsolete::ConnectedObject& mover) {
  if (mover.targetIndex == currentTargetIndex) mover.reachedTarget = hasArrived = true;
}

void MoveToPosition::ResetAction() {
  if (std::erase(*currentControllableMovements, Ref<MoveToPosition>(this)) == 0) return;
  steering.Stop();
  if (!controllableObject) return;
  Obsolete::ConnectedObject& mover = CurrentObject();
  mover.ReachedTarget.RemoveAll(this);
  controllableObject->autoMovement = false;
  mover.moveTime = previousTime;
  if (overrideMovement) mover.movementCurve = previousMovementCurve;
}

void MoveToPosition::CancelEventAction() {
  EventAction::CancelEventAction();
  ResetAction();
}

// --- Settings of a receiver

void EventAction_ActivateDeactivateConnectedObject::ActivationTime() {
  PartOf(*controllableObjects, useMainObject, objectIndex).isActive =
      action == EnumUtil::ActivateDeactivateAction::Activate;
  ActionCompleted();
}

void EventAction_BlockUnblockControllableIndex::ActivationTime() {
  if (blockAction == ControllableBlockAction::Block) {
    useMainObject ? controllable->BlockPositionIndex(positionIndex)
                  : controllable->BlockPositionIndex(childObjectIndex, positionIndex);
  } else {
    useMainObject ? controllable->UnblockPositionIndex(positionIndex)
                  : controllable->UnblockPositionIndex(childObjectIndex, positionIndex);
  }
  ActionCompleted();
}

}  // namespace VesperinYsra
