/*
 * Widens and shrinks a particle circle as the finder snaps to a target and leaves it, and plays a
 * trail while there is finder input. Both directions of the circle share one routine handle and
 * one progress value, so a new one replaces the other and goes on from the size reached. The trail
 * has its own timer and does not depend on the circle.
 */
#include "game/zuvi/view/ZuviTargetParticles.h"

#include "engine/object/TypeTable.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/MeshRenderer.h"
#include "game/core/GameManager.h"
#include "game/services/input/InputManager.h"
#include "game/zuvi/targets/IZuviTarget.h"

namespace VesperinYsra {

COMPONENT(ZuviTargetParticles, Component) {
  FIELD(mesh);
  FIELD(circle);
  FIELD(trail);
  FIELD(burst);
  FIELD(follows);
  FIELD(trailTransform);
  FIELD(smoothingCurve);
  FIELD(expandTime);
  FIELD(shrinkTime);
  FIELD(scale);
  FIELD(playTrailAfter);
  OPERATION(StartExpanding);
  OPERATION(StartShrinking);
  OPERATION(StopExpanding);
  OPERATION(StopShrinking);
  OPERATION(ZuviAnimaVisionStarted);
  STATE(shapeScaleProgress);
  STATE(isAnimaTrailEnabled);
}

// ScaleMesh multiplies this first size, so repeated scaling does not add up.
void ZuviTargetParticles::OnCreated() { meshScaleBuffer = mesh->transform->LocalScale(); }

void ZuviTargetParticles::OnFirstFrame() {
  Zuvi* zuvi = Zuvi::Instance.Get();
  if (!zuvi) return;
  zuvi->OnSnappingStart.Add(this, &ZuviTargetParticles::ZuviInstance_SnappingStart);
  zuvi->OnSnappingExit.Add(this, &ZuviTargetParticles::ZuviInstance_OnSnappingExit);
}

void ZuviTargetParticles::OnEnabled() {
  ScaleMesh(0);
  // Cleared before the change of space, so that no old particles have to be converted.
  circle->Clear();
  LeaveCircleInWorld(false);
  circle->Play();
  shapeScaleProgress = 0;
}

// Leaves shapeScaleProgress alone, so a resize that is running sets its own size again.
void ZuviTargetParticles::ZuviAnimaVisionStarted() { ScaleMesh(0); }

// --- The trail

void ZuviTargetParticles::OnFrame() {
  if (GameManager::IsTimeFrozen() || !InputManager::Instance) return;
  const Vector2 direction = Zuvi::ReadFinderInput().direction.Normalized();
  if (direction == Vector2()) {
    // A pause in the input starts the count anew: the trail needs playTrailAfter seconds without a
    // break.
    currentPlayTrailAfterTime = 0;
    return PlayTrail(false);
  }
  trailTransform->SetRotation(Quaternion::Looking({0, 0, 1}, direction));
  currentPlayTrailAfterTime += GameManager::FrozenUnscaledDeltaTime();
  if (currentPlayTrailAfterTime >= playTrailAfter) PlayTrail(true);
}

void ZuviTargetParticles::PlayTrail(bool on) {
  // Called in nearly every frame, so the systems are touched only when the answer changes.
  if (std::exchange(isAnimaTrailEnabled, on) == on) return;
  for (const Ref<ParticleSystem>& system : {trail, follows}) on ? system->Play() : system->Stop();
}

// --- The circle

void ZuviTargetParticles::ZuviInstance_SnappingStart(IZuviTarget&) {
  if (IsActiveAndEnabled()) StartExpanding();
}

void ZuviTargetParticles::ZuviInstance_OnSnappingExit(IZuviTarget&) {
  if (IsActiveAndEnabled()) StartShrinking();
}

void ZuviTargetParticles::StopExpanding() {
  // The handle may hold the shrinking instead, which must go on.
  if (isExpanding) resizing.Stop();
}

void ZuviTargetParticles::StopShrinking() {
  if (!isExpanding) resizing.Stop();
}

Routine ZuviTargetParticles::ExpandZuviTargetCursor() {
  isExpanding = true;
  LeaveCircleInWorld(true);
  const float startTime = circle->TimeInCycle();
  while (shapeScaleProgress < 1) {
    ScaleMesh(smoothingCurve.At(shapeScaleProgress));
    // The circle's own cycle is drawn to its end in step with the widening: from 1 second in a
    // cycle of 5, half the progress gives 3.
    circle->SetTimeInCycle(Lerp(startTime, circle->main.duration, shapeScaleProgress));
    shapeScaleProgress += Progress(GameManager::FrozenUnscaledDeltaTime(), expandTime);
    co_await NextFrame();
  }
  circle->Stop();
  // The last step can overshoot 1, so the end is set exactly. A later shrink begins from this
  // value.
  shapeScaleProgress = 1;
  ScaleMesh(1);
}

Routine ZuviTargetParticles::ShringZuviTargetCursor() {
  isExpanding = false;
  circle->Play();
  LeaveCircleInWorld(false);
  while (shapeScaleProgress > 0) {
    ScaleMesh(smoothingCurve.At(shapeScaleProgress));
    shapeScaleProgress -= Progress(GameManager::FrozenUnscaledDeltaTime(), shrinkTime);
    co_await NextFrame();
  }
  shapeScaleProgress = 0;
  ScaleMesh(0);
}

void ZuviTargetParticles::ScaleMesh(float widened) {
  // 0 is the first size and 1 is scale times it: with a scale of 3, 0.5 doubles the mesh.
  mesh->transform->SetLocalScale(meshScaleBuffer * Lerp(1, scale, widened));
}

void ZuviTargetParticles::LeaveCircleInWorld(bool inWorld) {
  // Positions are converted only when the space really changes. Converting twice would throw the
  // living particles to other places.
  if (std::exchange(circle->main.inWorld, inWorld) == inWorld) return;
  const Transform& system = *circle->transform;
  for (Particle& particle : circle->Particles())
    particle.position = inWorld ? system.ToWorld(particle.position) : system.ToLocal(particle.position);
}

}  // namespace VesperinYsra
