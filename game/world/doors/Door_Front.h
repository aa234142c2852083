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

/// A door in the back wall. Outside is the side nearer to the camera. A door of the kind Both is passed on the
/// spot, in depth; the others are used from one side and lead to a connected door elsewhere.
///
/// Offsets are units along x, times are seconds. Fields with "doorOutside" and "toInside" count for the way in,
/// those with "doorInside" and "toOutside" for the way out.
class Door_Front : public Component {
 public:
  enum class DoorType { Outside, Inside, Both };

  DoorType doorType = DoorType::Outside;
  Ref<CallbackTriggerInteractable> outsideTrigger, insideTrigger;
  Ref<Animator> doorAnimator;  ///< its place is that of the door's leaf

  // --- Where she walks to, stands while it opens, and stands afterwards
  float doorOutsideTargetOffset = -0.5f, doorOutsideEnterOffset = -0.05f, doorOutsideEndOffset = 0.05f;
  float doorInsideTargetOffset = 0, doorInsideEnterOffset = 0, doorInsideEndOffset = -0.35f;

  // --- When she changes her depth, and to which: an offset from the leaf, or that of the ground
  float doorOutsideChangeSortingAfter = 1, doorInsideChangeSortingAfter = 1;
  float doorOutsideSortingZOffset = 0.1f, doorInsideSortingZOffset = -0.1f;
  bool snapPlayerToInsideGround = false, snapPlayerToOutsideGround = false;

  Ref<EventAction_TriggerAreaTransition> toInsideAreaTransition, toOutsideAreaTransition;

  // --- Of the kind Both
  float toInsideAreaTransitionDelay = 0.5f, toOutsideAreaTransitionDelay = 0.5f;
  Ref<CameraZone> connectedCameraZoneToInside, connectedCameraZoneToOutside;
  float toInsideCameraMoveDelay = 0.5f, toOutsideCameraMoveDelay = 0.5f;
  float toInsideCameraMoveTime = 1.5f, toOutsideCameraMoveTime = 1.5f;

  // --- Of the other kinds
  Ref<Door_Front> connectedDoor;
  Ref<CameraZone> connectedCameraZone;  ///< for who arrives here
  bool exitOnOppositeSide = false;      ///< she comes back through the connected door: in here, out there
  /// The clips go on at the connected door from these parts of their length, not from where they are.
  bool doorOutsideUseAnimationTime = false, doorInsideUseAnimationTime = false;
  float doorEnterInsideAnimationTime = 0.5f, doorEnterOutsideAnimationTime = 0.5f;
  bool useCameraFade = true;
  float startCameraFadeAfter = 0.3f, cameraFadeOutTime = 0.2f, cameraFadedWaitTime = 0,
        cameraFadeInTime = 0.2f;
  Ref<EventAction> actionsOnCameraFaded;
  float teleportAfter = 0.3f;  ///< without a fade

  bool fromOutside = false;        ///< the direction of the last passage; she faces right on the way in
  bool movingThroughDoor = false;  ///< from the start of her walk
  bool ysraIsInFront = true;

  void ActivateCameraZone(Vector3 targetPosition);
  /// She arrives from the connected door, and passes this one in the given direction.
  void MoveThroughDoorOpposite(bool fromOutside);
  void FinishedEnteringDoor(bool fromOutside);
  void EnteredInside();
  void EnteredOutside();

  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  void Use(bool outside);
  void SetOffsets(bool outside);
  void MoveCamera();
  void TriggerTransitions();

  // The passages (Door_FrontPassages.cpp)
  Routine MoveToDoor(Ref<PlayerBehaviour> player);
  Routine ComeFromConnectedDoor(Ref<PlayerBehaviour> player);
  void BeginPassage(PlayerHold& hold);
  Routine MoveThroughDoorBoth(PlayerHold* hold, bool activateCamera);
  Routine MoveThroughDoorTeleport(PlayerHold* hold);
  Routine TurnToDoor(PlayerHold* hold);
  void OpenDoor();
  void SortPlayer();
  void TeleportPlayer();
  void FinishMovement(PlayerHold& hold);

  float doorTargetOffset = 0, doorEnterOffset = 0, doorEndOffset = 0;  ///< of the present direction
  bool isBeyond = false;  ///< she stands at the connected door already
};

}  // namespace VesperinYsra
