/*
 * Sweeps a camera over a list of points in a routine that turns, waits and moves on, wrapping at
 * the end. The index outlives the routine and advances only after a full turn, so a restarted
 * sweep takes up the point it was turning to. A start on an inactive object is just noted, and
 * made good when the object is enabled.
 */
#include "game/world/props/SecurityCamera.h"

#include "engine/object/TypeTable.h"

namespace VesperinYsra {

COMPONENT(SecurityCamera, ActivationObject) {
  FIELD(rotationSpeed);
  FIELD(waitInterval);
  FIELD(rotationPoints);
  FIELD(index);
  OPERATION(StartRotatingToRandomTarget);
}

void SecurityCamera::Activate() {
  if (rotationPoints.empty()) return;
  transform->SetRotation(Facing(*rotationPoints.front()));
  StartRotatingToRandomTarget();
}

// Clears the note too, else enabling the object would start the sweep again.
void SecurityCamera::Deactivate() {
  sweep.Stop();
  isInterrupted = false;
}

void SecurityCamera::OnEnabled() {
  if (std::exchange(isInterrupted, false)) StartRotatingToRandomTarget();
}

void SecurityCamera::StartRotatingToRandomTarget() {
  isInterrupted = !object->IsActiveInHierarchy();
  if (!isInterrupted) Restart(sweep, RotateToRandomTarget());
}

Routine SecurityCamera::RotateToRandomTarget() {
  while (!rotationPoints.empty()) {
    co_await RotateLight(rotationPoints.at(size_t(index)), rotationSpeed);
    index = (index + 1) % int(rotationPoints.size());
    co_await Seconds(waitInterval);
  }
}

Routine SecurityCamera::RotateLight(Ref<Transform> target, float speed) {
  const Quaternion start = transform->Rotation(), goal = Facing(*target);
  // Takes equally long for any angle: a speed of 5 gives 0.2 seconds.
  co_await Tween(1 / speed, [&](float progress) { transform->SetRotation(Slerp(start, goal, progress)); });
}

Quaternion SecurityCamera::Facing(const Transform& point) const {
  const Vector3 way = point.Position() - transform->Position();
  return Quaternion::OfTurn(std::atan2(way.y, way.x) * radiansToDegrees);
}

}  // namespace VesperinYsra
