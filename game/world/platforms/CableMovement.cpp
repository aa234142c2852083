#include "game/world/platforms/CableMovement.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/world/props/ObjectSpawner.h"

namespace VesperinYsra {

COMPONENT(CableMovement, Component) {
  FIELD(moveInWayPoints);
  FIELD(moveOutWayPoints);
  FIELD(useTwoWayMovement);
  FIELD(moveSpeed);
  FIELD(moveCable);
  OPERATION(ActivateObject);
  OPERATION(DeactivateObject);
  OPERATION(ResetPosition);
  STATE(index);
}
COMPONENT(MovingPlatform, CableMovement) {
  OPERATION(StopMovingWithPlatform);
  STATE(playerIsAttached);
}
COMPONENT(MovingPlatformSpawner, Component) {
  FIELD(objectToSpawn);
  FIELD(spawnInterval);
  FIELD(wayPoints);
}

namespace {

constexpr float wayPointRadius = 0.5f;  ///< nearer than this is arrived

}  // namespace

void CableMovement::OnFirstFrame() {
  Log::Error(
      "This MovingPlatform script should not be used anymore. Please replace it with Platform_Moving in " +
          object->name,
      this);
  startPosition = transform->Position();
  AssignWayPoints();
}

void CableMovement::AssignWayPoints() {
  currentWayPoints = moveInWayPoints;
  if (useTwoWayMovement) return;
  currentWayPoints.insert(currentWayPoints.end(), moveOutWayPoints.begin(), moveOutWayPoints.end());
}

void CableMovement::ResetPosition() {
  transform->SetPosition(startPosition);
  index = 0;
  AssignWayPoints();
  moveCable = true;
}

void CableMovement::OnFrame() {
  if (!moveCable || currentWayPoints.empty()) return;
  const Vector3 movementDirection = currentWayPoints.at(size_t(index))->Position() - transform->Position();
  if (movementDirection.Length() <= wayPointRadius) return ReachWayPoint();
  transform->SetPosition(transform->Position() +
                         movementDirection.Normalized() * (moveSpeed * Time::Delta()));
}

void CableMovement::ReachWayPoint() {
  if (size_t(++index) == currentWayPoints.size()) {
    index = 0;
    if (useTwoWayMovement) {
      moveCable = false;
      currentWayPoints = moveOutWayPoints;
    }
  }
  ArrivedAtPosition(*this);
}

void MovingPlatform::StopMovingWithPlatform() {
  passengers.DetachAll();
  playerIsAttached = false;
}

void MovingPlatformSpawner::SpawnPlatform() {
  SceneObject& copy = SpawnCopy(*objectToSpawn->object, transform->Position(), *this);
  copy.GetComponent<MovingPlatform>()->moveInWayPoints = wayPoints;
  CallLater(spawnInterval, &MovingPlatformSpawner::SpawnPlatform);
}

}  // namespace VesperinYsra
