#pragma once

#include <string>
#include <vector>

#include "game/scripting/EventAction.h"

// Shots that are made of what a level has already: waypoints of a sequence, or camera zones.

namespace VesperinYsra {

class CameraZone;
class CameraZoneTrigger;
class EventAction_CameraWaypointSystem;

/// Plays chosen waypoints of a sequence, and keeps the camera afterwards unless told otherwise. A newer one of
/// these takes over.
class EventAction_CameraWaypointActivateIndexed : public EventAction {
 public:
  Ref<EventAction_CameraWaypointSystem> system;
  std::vector<int> waypointIndeces;
  bool exitSequenceOnStart = false;  ///< plays nothing, and only gives the camera back
  bool exitSequenceOnComplete = false;

  int currentIndex = 0;

  void CancelEventAction() override;

 private:
  void ActivationTime() override;
  Routine PlayWaypoints();
  void StartWaypoint();
  void StopPlaying();

  static inline Ref<EventAction_CameraWaypointActivateIndexed> currentWaypointAction;
};

/// Switches from one camera zone to the next, on a timer or when something completes.
class EventAction_CameraZoneWaypointSystem : public EventAction {
 public:
  struct CameraZoneWaypoint {
    std::string name;
    Ref<CameraZone> cameraZone;
    Ref<CameraZoneTrigger> cameraZoneTrigger;  ///< where there is no zone
    Ref<Transform> cameraTarget;               ///< none: the player
    Ref<GameAction> actionsOnActivation;
    float duration = 3;  ///< seconds
    bool wait = false;   ///< for waitUntilCompleted instead; never at the last one
    Ref<GameAction> waitUntilCompleted;
  };

  std::vector<CameraZoneWaypoint> cameraZoneWaypoints;
  float finalTransitionTime = 1;  ///< seconds into the last zone

  int currentZoneIndex = 0;

  void CancelEventAction() override;

 private:
  void ActivationTime() override { ActivateNextZone(); }
  GameFlow::GameActions AlsoStarts() const override;
  void ActivateNextZone();
  void DeactivateLastZone();
  void CheckAwaited();
  void StopWaiting();

  Ref<CameraZone> currentCameraZone;
  Ref<CameraZoneTrigger> currentCameraZoneTrigger;
  Ref<GameAction> awaited;
};

}  // namespace VesperinYsra
