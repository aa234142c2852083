#pragma once

#include "game/circuits/elements/CircuitElement_Receiver.h"
#include "game/circuits/movers/ConnectedObjectCommand.h"
#include "game/common/EnumUtil.h"
#include "game/scripting/MoveAction.h"

namespace VesperinYsra {

/// Gives all its commands at once, and completes when all are done. Cancelling it does not stop the movers.
class EventAction_ConnectedObjectController : public MoveAction {
 public:
  using ConnectedObjectCommand = VesperinYsra::ConnectedObjectCommand;
  std::vector<ConnectedObjectCommand> commands;

  void CancelEventAction() override;
  bool EverCompletes() const override;

 protected:
  void ActivationTime() override { StartRoutine(StartCommandsSequence()); }
  Ref<Transform> MovedThing() const override;
  bool IsOnItsWay() const override { return IsUnderWay() && EverCompletes(); }

 private:
  Routine StartCommandsSequence();
};

/// Steers a part of a controllable receiver to a point, as if the stick were held. It does not complete when
/// the part is there already, nor when another such action takes the receiver over.
class EventAction_ControllableMoveToPosition : public MoveAction {
 public:
  /// Forward and backward count from where a running action of this kind was heading.
  enum class ControllableMovementType { MoveToPosition = 0, MoveForward = 1, MoveBackward = 2 };

  ControllableMovementType movementType = ControllableMovementType::MoveToPosition;
  Ref<CircuitElement_Receiver_Controllable> controllableObject;
  int targetPositionIndex = 0;
  bool useMainObject = false;  ///< with its children; otherwise the one child at objectIndex
  int objectIndex = 0;
  bool overrideTime = false;
  float moveTime = 1;  ///< seconds of a step
  bool overrideMovement = false;
  Curve movementCurve;

  void CancelEventAction() override;
  void OnFirstFrame() override;

 protected:
  void ActivationTime() override;
  Ref<Transform> MovedThing() const override { return PlaceOf(controllableObject); }

 private:
  Obsolete::ConnectedObject& CurrentObject() const;
  Routine GiveDirectionInput();
  void CurrentObject_ReachedTarget(Obsolete::ConnectedObject& mover);
  void ResetAction();

  static inline Global<std::vector<Ref<EventAction_ControllableMoveToPosition>>> currentControllableMovements;

  int currentTargetIndex = 0;
  bool hasArrived = false;
  float previousTime = 0;
  Curve previousMovementCurve;
  RoutineHandle steering;
};

/// Whether a part of a controllable receiver answers the stick.
class EventAction_ActivateDeactivateConnectedObject : public EventAction {
 public:
  Ref<CircuitElement_Receiver_Controllable> controllableObjects;
  int objectIndex = 0;
  bool useMainObject = false;
  EnumUtil::ActivateDeactivateAction action = EnumUtil::ActivateDeactivateAction::Activate;

 protected:
  void ActivationTime() override;
};

/// Whether such a part can pass a point. The point needs an entry in its indexBehaviours.
class EventAction_BlockUnblockControllableIndex : public EventAction {
 public:
  enum class ControllableBlockAction { Block = 0, Unblock = 1 };
  ControllableBlockAction blockAction = ControllableBlockAction::Block;
  Ref<CircuitElement_Receiver_Controllable> controllable;
  bool useMainObject = true;
  int childObjectIndex = 0;
  int positionIndex = 0;

 protected:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
