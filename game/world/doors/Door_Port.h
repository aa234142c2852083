#pragma once

#include "game/world/doors/DoorPassage.h"

namespace VesperinYsra {

class CameraZone;
class PlayerHold;

/// A doorway without a leaf. Using one of its two triggers sends the player across to the other. On the way,
/// a teleport door hands her to a connected one, which finishes the crossing. Times are seconds, percentages
/// parts of the crossing from 0 to 1.
class Door_Port : public Component {
 public:
  Ref<CallbackTriggerInteractable> frontTrigger, backTrigger;
  float moveThroughDoorTime = 1;  ///< in depth
  Ref<EventAction> actionsToFront, actionsToBack;
  float triggerActionsPercentage = 0.5f;
  Ref<CameraZone> connectedCameraFront, connectedCameraBack;  ///< in depth: the camera moves there
  float cameraMoveTime = 1;

  // --- Of a teleport door
  bool teleport = false;
  Ref<Door_Port> connectedDoor;
  Ref<Transform> targetPosition;         ///< stands in for a trigger that it lacks
  bool finishOpposite = false;           ///< she crosses the connected door in the other direction
  float teleportAfterPercentage = 0.5f;  ///< the actions run then, too
  float arrivalOffset = 1;               ///< from the connected door's entry, along z or x
  Ref<CameraZone> connectedCameraZone;   ///< for who arrives here
  bool fade = false;
  float fadeAfter = 0.3f, fadeTime = 0.3f;
  Ref<EventAction> actionsOnFadedOut;

  bool enteredFront = true;  ///< by which trigger it was last used

  virtual void EnterDoor(bool enteredFront, float enterOffset, bool fromTeleport) = 0;
  /// Once in a crossing.
  void TriggerActionsOnDistancePercentage(bool goingTowardsFront, float currentPercentage,
                                          float triggerActionsPercentage);

  void OnFirstFrame() override;

 protected:
  /// A fade that is scheduled, or under way, ends with the hold.
  void ScheduleFade(PlayerHold& hold);
  /// Runs the actions that are due, and answers whether the teleport is.
  bool Advance(float percentage);
  bool CanTeleport() const;
  /// The hold of this door has ended.
  void Teleport();
  void ShowArrival(const PlayerBehaviour& player);
  Vector3 PositionOf(bool front) const { return front ? frontPosition : backPosition; }

  RoutineHandle crossing;

 private:
  void Use(bool front);
  void FadeCameraOut() { cover.Lower(fadeTime, fadeTime, actionsOnFadedOut); }

  Vector3 frontPosition, backPosition;
  bool actionsTriggered = false;
  ScreenCover cover;
};

/// In the back wall: she runs through it in depth.
class Door_Port_Front : public Door_Port {
 public:
  void EnterDoor(bool enteredFront, float enterOffset, bool fromTeleport) override;

 private:
  Routine MoveThroughDoorPortFront(bool front, float enterZOffset, bool fromTeleport);
  /// The screen is black before the teleport.
  void ClampFadeTime();
  void ActivateCameraZoneSamePosition(bool front, Vector3 target);
};

/// Across her way: she walks through it sideways.
class Door_Port_Side : public Door_Port {
 public:
  void EnterDoor(bool enteredFront, float enterOffset, bool fromTeleport) override;

 private:
  Routine MoveThroughDoorPortSide(bool front, float enterOffset, bool fromTeleport);
};

}  // namespace VesperinYsra
