#pragma once

#include <vector>

#include "game/world/platforms/ContactCarriers.h"

namespace VesperinYsra {

/// Goes from waypoint to waypoint. Platform_Moving has taken its place, and it says so when it starts.
class CableMovement : public Component {
 public:
  using CableEvent = Event<CableMovement&>;
  CableEvent ArrivedAtPosition;  ///< at every waypoint

  std::vector<Ref<Transform>> moveInWayPoints, moveOutWayPoints;  ///< the way out, and the way back
  bool useTwoWayMovement = false;  ///< stops at the end of a way; else it loops
  float moveSpeed = 1;             ///< units a second
  bool moveCable = true;

  int index = 0;  ///< of the waypoint that it heads for

  void ActivateObject() { moveCable = true; }
  void DeactivateObject() { moveCable = false; }
  /// Back to its start, and on its way out again.
  void ResetPosition();
  void AssignWayPoints();

  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  void ReachWayPoint();

  std::vector<Ref<Transform>> currentWayPoints;
  Vector3 startPosition;
};

/// One that carries the player while she touches it.
class MovingPlatform : public CarriesByContact<CableMovement> {
 public:
  void StopMovingWithPlatform();
};

/// Sends one platform after another along its waypoints.
class MovingPlatformSpawner : public Component {
 public:
  Ref<MovingPlatform> objectToSpawn;
  float spawnInterval = 3;  ///< seconds
  std::vector<Ref<Transform>> wayPoints;

  void SpawnPlatform();

  void OnFirstFrame() override { SpawnPlatform(); }
};

}  // namespace VesperinYsra
