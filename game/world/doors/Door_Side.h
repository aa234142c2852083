#pragma once

#include "game/common/Engine.h"

namespace engine {
class Animator;
}

namespace VesperinYsra {

class CallbackTriggerInteractable;
class CameraZone;
class EventAction;
class EventAction_TriggerAreaTransition;
class PlayerBehaviour;
class PlayerHold;

/// A door across the player's way. One of the kind Both is passed on the spot; the others are used from their
/// side and lead through a connected door elsewhere. Times are seconds.
class Door_Side : public Component {
 public:
  enum class DoorType { Left, Right, Both };

  DoorType doorType = DoorType::Left;
  Ref<CallbackTriggerInteractable> leftTrigger, rightTrigger;
  Ref<Animator> doorAnimator;  ///< is mirrored for a passage to the left
  Ref<Collider2D> doorCollider;
  float doorTargetOffset = 0.5f;    ///< so far before it she stands …
  float doorEndPositionOffset = 1;  ///< … and so far behind it afterwards
  Ref<EventAction_TriggerAreaTransition> toRightAreaTransition, toLeftAreaTransition;
  Ref<EventAction> actionsOnGoingRightFinished, actionsOnGoingLeftFinished;

  // --- Of the kind Both
  float toRightAreaTransitionDelay = 0.5f, toLeftAreaTransitionDelay = 0.5f;
  Ref<CameraZone> toRightCameraZoneToTrigger, toLeftCameraZoneToTrigger;
  bool toRightCutCamera = false, toLeftCutCamera = false;
  float toRightTriggerCameraZoneDelay = 0, toLeftTriggerCameraZoneDelay = 0;
  float toRightCameraMoveTime = 2, toLeftCameraMoveTime = 2;

  // --- Of the other kinds
  Ref<Door_Side> connectedDoor;
  Ref<CameraZone> connectedCameraZone;  ///< for who arrives here
  /// The clips go on at the connected door from this part of their length, not from where they are.
  bool useAnimationTime = false;
  float enterThroughDoorAnimationTime = 0;
  bool useCameraFade = true;
  float startCameraFadeAfter = 0.3f, cameraFadeOutTime = 0.2f, cameraFadedWaitTime = 0,
        cameraFadeInTime = 0.2f;
  Ref<EventAction> actionsOnFadedOut;
  float teleportAfter = 0.3f;  ///< without a fade

  bool movedToRight = false;  ///< the direction of the last passage

  void TriggerActionsOnGoingRightFinished();
  void TriggerActionsOnGoingLeftFinished();

  void OnFirstFrame() override;

 private:
  void Use(bool toRight);
  Routine MoveToDoor(Ref<PlayerBehaviour> player);
  Routine MoveThroughDoor(Ref<PlayerBehaviour> player);
  Routine MoveThroughDoorTeleport(Ref<PlayerBehaviour> player, PlayerHold* hold);
  void TriggerTransitions();
  void MoveCamera();
  void ShowConnectedDoor(PlayerHold& hold);
  /// So far beyond a door in the direction of the passage.
  Vector3 Beyond(const Door_Side& door, float distance) const;

  RoutineHandle passage;
  bool isBeyond = false;  ///< she stands at the connected door already
};

}  // namespace VesperinYsra
