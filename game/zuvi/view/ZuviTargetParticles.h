#pragma once

#include "engine/math/Curve.h"
#include "game/common/Engine.h"

namespace engine {
class MeshRenderer;
class ParticleSystem;
}  // namespace engine

namespace VesperinYsra {

class IZuviTarget;

/// The particles that mark the finder: a circle that widens on a target, and a trail while it moves.
class ZuviTargetParticles : public Component {
 public:
  Ref<MeshRenderer> mesh;  ///< the circle's particles are born on it
  Ref<ParticleSystem> circle, trail, burst, follows;
  Ref<Transform> trailTransform;  ///< its up points along the input
  Curve smoothingCurve;
  float expandTime = 3, shrinkTime = 3;  ///< seconds
  float scale = 3;                       ///< of the widened circle
  float playTrailAfter = 0.5f;           ///< seconds of input

  void StartExpanding() { Restart(resizing, ExpandZuviTargetCursor()); }
  void StartShrinking() { Restart(resizing, ShringZuviTargetCursor()); }
  void StopExpanding();
  void StopShrinking();
  void ZuviAnimaVisionStarted();  ///< back to the normal size

  float shapeScaleProgress = 0;  ///< 1 is widened
  bool isAnimaTrailEnabled = false;

  void OnCreated() override;
  void OnFirstFrame() override;
  void OnEnabled() override;
  void OnDisabled() override { resizing.Stop(); }
  void OnFrame() override;

 private:
  void ZuviInstance_SnappingStart(IZuviTarget&);
  void ZuviInstance_OnSnappingExit(IZuviTarget&);
  Routine ExpandZuviTargetCursor();
  Routine ShringZuviTargetCursor();
  void ScaleMesh(float widened);
  void LeaveCircleInWorld(bool inWorld);
  void PlayTrail(bool on);

  Vector3 meshScaleBuffer{1, 1, 1};
  float currentPlayTrailAfterTime = 0;
  RoutineHandle resizing;
  bool isExpanding = false;  ///< which of the two `resizing` does
};

}  // namespace VesperinYsra
