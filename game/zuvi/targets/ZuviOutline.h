#pragma once

#include "engine/math/Color.h"
#include "game/zuvi/targets/IZuviTarget.h"

namespace engine {
class ParticleSystem;
}

namespace VesperinYsra {

/// What all targets with an outline of particles share: it forms and expands while the finder is on them, and
/// shrinks and disperses when the finder leaves. How each change looks is up to the class of the target.
///
/// Without `outlineParticles` the public operations do nothing. The outline ignores slow motion and halts in
/// a pause. An interrupted change goes on from where it is.
class ZuviOutline : public IZuviTarget {
 public:
  Ref<ParticleSystem> outlineParticles;  ///< born on a mesh, whose object is scaled
  Color outlineColor;                    ///< while it is expanded
  float expandMultiplier = 1;
  float expandTime = 1, shrinkTime = 1, formTime = 1, dispersionTime = 1;  ///< seconds

  void ClearOutline();  ///< no particle is left, and its shape has no size
  virtual void StartExpandingShape() = 0;
  virtual void StartShrinkingShape() = 0;
  void StopExpandingShape() { expandRoutine.Stop(); }
  void StopShrinkingShape() { shrinkRoutine.Stop(); }
  void StopFormingOutline() { formOutlineRoutine.Stop(); }
  void StopDispersingOutline() { dispersionOutlineRoutine.Stop(); }

  /// Handlers for the Zuvi's snapping events, to which subclasses subscribe.
  void OnZuviSnappingStart(IZuviTarget& snapTarget);
  void OnZuviSnappingExit(IZuviTarget& snapTarget);

 protected:
  static constexpr float expandedRate = 150, normalRate = 50;  ///< particles a second

  void RememberOutlineDefaults();    ///< when the target is created
  void SetShapeScale(float factor);  ///< 1 is the size that the scene gave it
  void SetSwirling(bool on);         ///< the particles leave their places
  void PlayOutline();

  Color defaultOutlineStartColor;
  float particleShapeScaleProgress = 0;  ///< 1 is expanded
  float outlineDispersionProgress = 0;   ///< 1 is dispersed
  RoutineHandle expandRoutine, shrinkRoutine, formOutlineRoutine, dispersionOutlineRoutine;

 private:
  Vector3 defaultScale{1, 1, 1};
};

}  // namespace VesperinYsra
