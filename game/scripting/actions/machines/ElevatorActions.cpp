#include "game/scripting/actions/machines/ElevatorActions.h"

#include "engine/object/TypeTable.h"
#include "game/player/PlayerBehaviour.h"
#include "game/world/lifts/Elevator.h"

namespace VesperinYsra {

COMPONENT(EventAction_MoveElevator, MoveAction) {
  FIELD(elevatorTarget);
  FIELD(elevator);
}

COMPONENT(EventAction_PauseUnpauseElevator, EventAction) {
  FIELD(elevator);
  FIELD(pause);
  FIELD(usePosition);
  FIELD(atPosition);
}

void EventAction_MoveElevator::ActivationTime() {
  const bool isThere =
      elevatorTarget == (elevator->IsAtTarget() ? ElevatorTarget::Bottom : ElevatorTarget::Top);
  if (elevator->IsMoving() || isThere) return EndUnfinished();
  if (atOnce) {
    elevator->PutAtOtherStop();
    return EndUnfinished();
  }
  if (isMovingIt) Elevator_ElevatorArrived(*elevator);  // it was switched off on its last way
  isMovingIt = true;
  useTransition = std::exchange(elevator->useTransition, false);
  elevator->ElevatorArrived.Add(this, &EventAction_MoveElevator::Elevator_ElevatorArrived);
  elevator->StartActivation(PlayerBehaviour::Instance);
  if (elevator->IsMoving()) return;
  if (isMovingIt) Elevator_ElevatorArrived(*elevator);  // it may be switched off, or wait for her to walk in
  EndUnfinished();
}

void EventAction_MoveElevator::Elevator_ElevatorArrived(Elevator& arrived) {
  isMovingIt = false;
  arrived.ElevatorArrived.RemoveAll(this);
  arrived.useTransition = useTransition;
  GiveUp();
}

Ref<Transform> EventAction_MoveElevator::MovedThing() const { return PlaceOf(elevator); }

void EventAction_MoveElevator::CancelEventAction() {
  EventAction::CancelEventAction();
  if (isMovingIt && elevator) Elevator_ElevatorArrived(*elevator);
}

void EventAction_PauseUnpauseElevator::ActivationTime() {
  if (elevator && !pause) {
    elevator->UnPauseElevator();
  } else if (elevator) {
    usePosition ? elevator->PauseElevator(atPosition.y) : elevator->PauseElevator();
  }
  ActionCompleted();
}

}  // namespace VesperinYsra
