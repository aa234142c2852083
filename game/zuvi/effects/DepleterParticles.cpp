#include "game/zuvi/effects/DepleterParticles.h"

#include "engine/math/Random.h"
#include "engine/object/TypeTable.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider2D.h"
#include "game/zuvi/device/Zuvi.h"
#include "game/zuvi/effects/AnimaParticle.h"

namespace VesperinYsra {

COMPONENT(AnimaDepleterParticle, Component) {
  FIELD(minSizeMultiplier);
  FIELD(maxSizeMultiplier);
  FIELD(Ycurves);
  FIELD(Xcurves);
  FIELD(particles);
}

COMPONENT(DepleterProjectile, Component) {
  FIELD(curves);
  FIELD(particles);
}

COMPONENT(CollideShootParticle, Component) {
  FIELD(animaGradualParticle);
  FIELD(gradualParticleFlyTime);
  FIELD(gradualShootInterval);
  FIELD(particleEmitDuration);
  FIELD(depleterPosition);
  FIELD(parSys);
  FIELD(AttScript);
  FIELD(triggered);
  OPERATION(StopAnimaParticleShooter);
}

namespace {
constexpr float orbitRadius = 0.25f;
constexpr float orbitAngle = 8;          // radians, over the whole orbit
constexpr float projectileFadeTime = 5;  // seconds
}  // namespace

// --- AnimaDepleterParticle

void AnimaDepleterParticle::StartFlying(Transform& startPos, Transform& target, float time) {
  StartRoutine(Fly(startPos, target, time));
}

Routine AnimaDepleterParticle::Fly(Ref<Transform> start, Ref<Transform> target, float time) {
  transform->SetParent(start.Get());
  co_await Tween(time, [&](float progress) {
    const float angle = orbitAngle * progress;
    transform->SetLocalPosition(Vector3(std::cos(angle), std::sin(angle)) * orbitRadius);
  });

  const Curve up = PickCurve(Ycurves), across = PickCurve(Xcurves);
  const float size = Random::Range(minSizeMultiplier, maxSizeMultiplier);
  if (target) transform->SetParent(target.Get());
  for (float progress = 0; progress < 1 && start && target;) {
    progress += Progress(Time::Delta(), time);
    const Vector3 offset = Vector3(across.At(progress), up.At(progress)) * size;
    transform->SetPosition(Lerp(start->Position(), target->Position() + offset, progress));
    co_await NextFrame();
  }
  particles->emission.enabled = false;
  Destroy(object, time);
}

// --- DepleterProjectile

void DepleterProjectile::StartFlying(Transform& startPos, Transform& target, float time,
                                     float minSizeMultiplier, float maxSizeMultiplier) {
  StartRoutine(Fly(startPos, target, time, Random::Range(minSizeMultiplier, maxSizeMultiplier)));
}

Routine DepleterProjectile::Fly(Ref<Transform> start, Ref<Transform> target, float time, float size) {
  const Curve height = PickCurve(curves);
  const auto trails = particles->GetComponentsInChildren<ParticleSystem>();
  for (const Ref<ParticleSystem>& trail : trails) trail->main.useUnscaledTime = true;
  for (float progress = 0; progress < 1 && start && target;) {
    progress += Progress(Time::UnscaledDelta(), time);
    const Vector3 raised = target->Position() + Vector3(0, height.At(progress) * size);
    transform->SetPosition(Lerp(start->Position(), raised, progress));
    co_await NextFrame();
  }

  for (const Ref<ParticleSystem>& trail : trails) trail->main.useUnscaledTime = false;
  particles->Play();
  particles->emission.enabled = false;
  if (target) transform->SetParent(target.Get());
  Destroy(object, projectileFadeTime);
}

// --- GradualShot

void GradualShot::FindDepleterPosition(const Transform& sender) {
  if (!depleterPosition && sender.ChildCount() > 0) depleterPosition = sender.Child(0);
}

Routine GradualShot::Shoot(Ref<Transform> start, Ref<Transform> target) {
  for (float elapsed = 0; elapsed < particleEmitDuration && start && target;
       elapsed += gradualShootInterval) {
    SceneObject& particle = Copy(*animaGradualParticle, start->Position());
    SortInFrontOfPlayer(particle);
    particle.GetComponent<AnimaDepleterParticle>()->StartFlying(*start, *target, gradualParticleFlyTime);
    OnParticleShot();
    co_await Seconds(gradualShootInterval);
  }
}

// --- CollideShootParticle

void CollideShootParticle::StartAnimaParticleShooter(Transform& target) {
  Restart(currentAnimaParticleShooter, Shoot(target, depleterPosition));
}

void CollideShootParticle::OnTriggerEnter(Collider2D&, Collider2D& other) {
  if (triggered) return;
  const int layer = other.object->Layer();
  const bool isPlayer = layer == Layers::Number("Player") && Zuvi::Instance;
  if (!isPlayer && layer != Layers::Number("ZuviTarget")) return;
  triggered = true;
  StartAnimaParticleShooter(isPlayer ? *Zuvi::Instance->zuviPosition : *other.transform);
}

}  // namespace VesperinYsra
