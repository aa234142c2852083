#pragma once

#include <vector>

#include "game/world/props/ActivationObject.h"

namespace VesperinYsra {

/// Turns its x axis from one aim point to the next while it is active.
/// What it sees is up to a trigger that it carries.
class SecurityCamera : public ActivationObject {
 public:
  float rotationSpeed = 5;  ///< turns a second
  float waitInterval = 1;   ///< seconds at each point
  std::vector<Ref<Transform>> rotationPoints;
  int index = 0;  ///< of the point that it turns to next

  /// Faces the first point at once, and sweeps.
  void Activate() override;
  void Deactivate() override;
  void StartRotatingToRandomTarget();

  void OnEnabled() override;
  void OnDisabled() override { isInterrupted = sweep.IsRunning(); }

 private:
  /// In the order of the list, despite its name.
  Routine RotateToRandomTarget();
  Routine RotateLight(Ref<Transform> target, float speed);
  Quaternion Facing(const Transform& point) const;

  RoutineHandle sweep;
  bool isInterrupted = false;  ///< by being switched off: it sweeps when it is on again
};

}  // namespace VesperinYsra
