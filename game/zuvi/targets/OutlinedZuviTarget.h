#pragma once

#include "engine/math/Color.h"
#include "game/scripting/GameAction.h"
#include "game/zuvi/targets/IZuviTarget.h"

namespace engine {
class ParticleSystem;
}

namespace VesperinYsra {

/// The base of cylinders and people: a target with an outline of particles, which forms and disperses, and
/// expands while the finder is on it. Without `outlineParticles` all of this does nothing.
///
/// The outline ignores slow motion and halts in a pause. An interrupted change goes on from where it is.
class OutlinedZuviTarget : public GameAction, public IZuviTarget {
 public:
  Ref<ParticleSystem> outlineParticles;  ///< born on a mesh, whose object is scaled
  Color outlineColor;                    ///< while it is expanded
  float expandMultiplier = 1;
  float expandTime = 1, shrinkTime = 1, formTime = 1, dispersionTime = 1;  ///< seconds

  const Component& TargetComponent() const override { return *this; }
  void FormOutline(bool fromCenter) override;
  void DisperseOutline(bool suckParticles) override;
  void ClearOutline();  ///< no particle is left, and its shape has no size

  void StartExpandingShape();
  void StopExpandingShape() { expandRoutine.Stop(); }
  void StartShrinkingShape();
  void StopShrinkingShape() { shrinkRoutine.Stop(); }
  void StopFormingOutline() { formOutlineRoutine.Stop(); }
  void StopDispersingOutline() { dispersionOutlineRoutine.Stop(); }

  /// Handlers for the Zuvi's snapping events, to which subclasses subscribe.
  void OnZuviSnappingStart(IZuviTarget& snapTarget);
  void OnZuviSnappingExit(IZuviTarget& snapTarget);

  void OnCreated() override;

 private:
  Routine ScaleShape(float target, float time);
  Routine Form();
  Routine Disperse(bool suckParticles);
  void SetShapeScale(float factor);
  void SetSwirling(bool on);  ///< the particles leave their places

  Vector3 defaultScale{1, 1, 1};
  Color defaultOutlineStartColor;
  float particleShapeScaleProgress = 0;  ///< 1 is expanded
  float outlineDispersionProgress = 0;   ///< 1 is dispersed
  RoutineHandle expandRoutine, shrinkRoutine, formOutlineRoutine, dispersionOutlineRoutine;
};

}  // namespace VesperinYsra
