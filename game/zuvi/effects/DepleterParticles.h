#pragma once

#include <vector>

#include "engine/math/Curve.h"
#include "game/common/Engine.h"

// The anima that gates and depleters send: two kinds of particle, and the stream of them.

namespace engine {
class ParticleSystem;
}

namespace VesperinYsra {

/// Circles its source, then flies to its target and fades: `time` seconds each.
class AnimaDepleterParticle : public Component {
 public:
  float minSizeMultiplier = 1, maxSizeMultiplier = 1;
  std::vector<Curve> Ycurves, Xcurves;  ///< how far off the straight way; one of each is picked
  Ref<ParticleSystem> particles;

  void StartFlying(Transform& startPos, Transform& target, float time);

 private:
  Routine Fly(Ref<Transform> start, Ref<Transform> target, float time);
};

/// Flies like an AnimaParticle, but in unscaled time, and is not counted.
class DepleterProjectile : public Component {
 public:
  std::vector<Curve> curves;
  Ref<ParticleSystem> particles;

  void StartFlying(Transform& startPos, Transform& target, float time, float minSizeMultiplier,
                   float maxSizeMultiplier);

 private:
  Routine Fly(Ref<Transform> start, Ref<Transform> target, float time, float size);
};

/// A timed stream of depleter particles, as a second base of the component that sends it.
class GradualShot {
 public:
  Ref<SceneObject> animaGradualParticle;  ///< a template with an AnimaDepleterParticle
  float gradualParticleFlyTime = 1, gradualShootInterval = 0.2f, particleEmitDuration = 3;  ///< seconds
  Ref<Transform> depleterPosition;  ///< the sender's end of the stream; its first child where there is none

 protected:
  ~GradualShot() = default;
  void FindDepleterPosition(const Transform& sender);
  Routine Shoot(Ref<Transform> start, Ref<Transform> target);
  virtual void OnParticleShot() {}

  RoutineHandle currentAnimaParticleShooter;
};

/// A trigger that draws a stream out of the player's Zuvi, or out of a target that enters it.
class CollideShootParticle : public Component, public GradualShot {
 public:
  Ref<ParticleSystem> parSys;         ///< not read
  Ref<DepleterProjectile> AttScript;  ///< not read
  bool triggered = false;

  void StartAnimaParticleShooter(Transform& target);
  void StopAnimaParticleShooter() { currentAnimaParticleShooter.Stop(); }

  void OnFirstFrame() override { FindDepleterPosition(*transform); }
  void OnTriggerEnter(Collider2D& own, Collider2D& other) override;
  void OnTriggerExit(Collider2D&, Collider2D&) override { triggered = false; }
};

}  // namespace VesperinYsra
