#include "engine/animation/Animator.h"
#include "engine/math/Random.h"
#include "engine/particles/ParticleSystem.h"
#include "game/zuvi/device/Zuvi.h"
#include "game/zuvi/effects/AnimaParticle.h"
#include "game/zuvi/targets/IZuviTarget.h"

// The stream between the Zuvi and its target, and the particles that a reviving person draws in.

namespace VesperinYsra {

namespace {
constexpr int screenEdges = 4;
constexpr float offScreenMargin = 1;
constexpr float reviveEffectDepth = -0.1f;  // in front of the target
constexpr float reviveEffectMargin = 0.1f;  // seconds that it outlives its clip
}  // namespace

void Zuvi::StartAnimaParticleShooter() {
  currentAnimaParticleShooter.Stop();
  if (!IsTransferring() || !zuviTarget || !animaGradualParticle) return;
  const Ref<Transform> target = zuviTarget->GetTransferPoint();
  currentAnimaParticleShooter =
      StartRoutine(state == ZuviState::Instilling ? ShootAnimaParticles(zuviPosition, target)
                                                  : ShootAnimaParticles(target, zuviPosition));
}

Routine Zuvi::ShootAnimaParticles(Ref<Transform> start, Ref<Transform> end) {
  while (start && end) {
    ShootOneParticle(animaGradualParticle->CopyAt(start->Position()), *start, *end);
    co_await Seconds(gradualShootInterval);
  }
}

void Zuvi::ShootOneParticle(AnimaParticle& particle, Transform& start, Transform& end) {
  SortInFrontOfPlayer(*particle.object);
  particle.StartFlying(start, end, gradualParticleFlyTime);
}

// --- From outside the picture

void Zuvi::StartAnimaParticleShooterOffsetScreen() {
  if (!zuviTarget) return;
  if (reviveParticles) {
    reviveParticles->transform->SetPosition(zuviTarget->GetTransferPoint().Position());
    reviveParticles->Play();
  }
  if (animaGradualReviveParticle)
    Restart(currentAnimaParticleShooterOffScreen, ShootAnimaParticleOffScreen());
}

void Zuvi::StopAnimaParticleShooterOffScreen() {
  currentAnimaParticleShooterOffScreen.Stop();
  if (reviveParticles) reviveParticles->Stop();
}

Routine Zuvi::ShootAnimaParticleOffScreen() {
  while (true) {
    co_await Until([this] { return AnimaParticleAmount <= maxGradualReviveParticlesOnScreen - screenEdges; });
    if (!zuviTarget) co_return;
    CalculateScreenPoints();
    const Vector3 low = lowerLeftScreenPoint, high = upperRightScreenPoint;
    SpawnNewParticleOffScreen(low.x - offScreenMargin, Random::Range(low.y, high.y));
    SpawnNewParticleOffScreen(Random::Range(low.x, high.x), high.y + offScreenMargin);
    SpawnNewParticleOffScreen(high.x + offScreenMargin, Random::Range(low.y, high.y));
    SpawnNewParticleOffScreen(Random::Range(low.x, high.x), low.y - offScreenMargin);
    co_await Seconds(gradualOffScreenShootInterval);
  }
}

void Zuvi::SpawnNewParticleOffScreen(float x, float y) {
  const Vector3 place(x, y, 0);
  AnimaParticle& particle = animaGradualReviveParticle->CopyAt(place);
  particle.startPosition->SetParent(nullptr);
  particle.startPosition->SetPosition(place);
  ShootOneParticle(particle, *particle.startPosition, zuviTarget->GetTransferPoint());
}

void Zuvi::SpawnReviveEffect(const IZuviTarget& target) {
  if (!hollowkinReviveEffect) return;
  Transform* parent = target.TargetComponent().transform;
  SceneObject& effect =
      Copy(*hollowkinReviveEffect->object, parent->Position() + Vector3(0, 0, reviveEffectDepth), {}, parent);
  Destroy(effect, effect.GetComponent<Animator>()->GetState().length + reviveEffectMargin);
}

// --- The ring of a wind-up. It is only placed here: hooks and clips show it.

void Zuvi::StartScaleAnimaTransferRing(IZuviTarget& target) {
  if (animaRing) {
    const bool instills = target.GetZuviTargetState() == ZuviTargetState::InstillableWindUp;
    animaRing->SetPosition(instills ? MiddleOf(target.GetTransferPoint()) : zuviPosition->Position());
  }
  target.DisperseOutline(true);
}

void Zuvi::StopScaleAnimaTransferRing() {
  if (animaRing) animaRing->object->SetActive(false);
}

}  // namespace VesperinYsra
