#pragma once

#include "engine/object/TypeTable.h"

#include "game/player/PlayerHold.h"
#include "game/scripting/Interactable.h"
#include "game/world/lifts/EasedMove.h"

namespace engine {
class Animator;
}

namespace VesperinYsra {

/// Travels between the place where it begins and a second stop: each use sends it to the other one. With its
/// transition it is a cabin that the player is walked into and out of; without, only it moves.
class Elevator : public Interactable {
 public:
  using ElevatorEvent = Event<Elevator&>;
  ElevatorEvent ElevatorArrived;  ///< while it still counts as moving

  Vector3 targetPosition{0, 1, 0};  ///< the second stop, in the world
  Ref<Transform> targetMarker;      ///< if set, the second stop is where this lies at the start
  float speed = 1;                  ///< units a second
  bool movementPaused = false;
  Ref<EventAction> actionsOnStartMoving, actionsOnStopMoving;

  bool useTransition = false;
  Ref<Animator> elevatorAnimator;  ///< of the doors; without one she rides as she stands
  AnimatorStateName openDoorsAnimationName, closeDoorsAnimationName;
  Ref<Transform> doors;
  float playerZOffsetIntoElevator = 0.05f;  ///< behind the doors, and before them when she leaves
  bool faceRightAfterGoIn = true, faceRightAfterGoOut = false;
  Ref<EventAction> actionsOnEnter, actionsOnExit;

  bool IsMoving() const { return isMoving; }
  bool IsAtTarget() const { return isAtTarget; }

  /// Does nothing while it is in use.
  void StartActivation(Ref<PlayerBehaviour> caller) override;
  void Indicate() override;
  /// At once, with the actions of leaving and arriving.
  void PutAtOtherStop();
  void PauseElevator() { movementPaused = true; }
  /// And puts it at a height.
  void PauseElevator(float yPosition);
  void UnPauseElevator() { movementPaused = false; }
  void AttachPlayerToElevator();
  void DetachPlayerFromElevator() { hold.Release(); }

  void OnCreated() override;
  void OnDisabled() override;

 private:
  Routine WalkIn();
  Routine MoveElevator(bool withPlayer);
  Routine ElevatorTransition(bool goingIn);
  Routine StepIn(Ref<PlayerBehaviour> player);
  Routine StepOut(Ref<PlayerBehaviour> player);
  void ReachStop();
  void FinishMove();

  Vector3 startPosition;
  bool isAtTarget = false, isMoving = false;
  bool isBetweenStops = false;
  EasedMove move;
  PlayerHold hold;
  RoutineHandle steps;  ///< hers, through the doors
};

/// A call button: its wired actions start an elevator, and it cannot be used again until that has arrived.
class LiftMover : public Interactable {
 public:
  Ref<Elevator> lift;

  void StartActivation(Ref<PlayerBehaviour> caller) override;

 private:
  void Lift_LiftArrived(Elevator& elevator);
};

}  // namespace VesperinYsra
