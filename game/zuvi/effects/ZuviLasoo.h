#pragma once

#include <vector>

#include "game/common/Engine.h"

namespace engine {
class ParticleSystem;
}

namespace VesperinYsra::Animavision {

/// Lays the particles of the system beside it along a lasso: a line from its own place, and a loop at its
/// end. As they age, they run from the loop back to the start.
class ZuviLasoo : public Component {
 public:
  int steps = 10, lineSteps = 5;  ///< points on the loop and on the line
  Ref<Transform> trackObject;     ///< the loop lies around it
  Vector2 center;                 ///< or around this local point
  float radius = 0;
  float throwSpeed = 5, throwTime = 1;  ///< the simulation's speed at first, and seconds back to normal
  float pullSpeed = 5, pullTime = 1;
  Vector3 bufferPosition;  ///< while the tracked object stands there, the path is kept

  bool TrackingObject() const { return bool(trackObject); }
  void Throw();
  void Pull();
  const std::vector<Vector2>& Points() const { return points; }

  void OnFirstFrame() override;
  void OnFrame() override;
  void OnLateFrame() override;

 private:
  void GenerateLassooPath();
  void EaseSpeed(float from, float time);

  Ref<ParticleSystem> m_System;
  std::vector<Vector2> points;
  float restingSpeed = 1;
  RoutineHandle easing;
};

}  // namespace VesperinYsra::Animavision
