#pragma once

#include "game/scripting/MoveAction.h"

namespace VesperinYsra {

class Elevator;

/// Sends an elevator that stands to its other stop, without walking the player in.
class EventAction_MoveElevator : public MoveAction {
 public:
  /// Top is where it began, Bottom its target, whichever is higher.
  enum class ElevatorTarget { Top = 0, Bottom = 1, Inverse = 2 };
  ElevatorTarget elevatorTarget = ElevatorTarget::Bottom;
  Ref<Elevator> elevator;

  void CancelEventAction() override;
  bool EverCompletes() const override { return false; }

 protected:
  void ActivationTime() override;
  Ref<Transform> MovedThing() const override;

 private:
  void Elevator_ElevatorArrived(Elevator& arrived);

  bool isMovingIt = false;
  bool useTransition = false;  ///< the elevator's own, meanwhile
};

class EventAction_PauseUnpauseElevator : public EventAction {
 public:
  Ref<Elevator> elevator;
  bool pause = true;
  bool usePosition = false;  ///< it is also put at the height of atPosition
  Vector3 atPosition;

 protected:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
