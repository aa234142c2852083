#include "game/circuits/elements/AnimaCircuitElementTarget.h"

#include "engine/base/Log.h"
#include "engine/object/Layers.h"
#include "engine/object/TypeTable.h"
#include "engine/particles/ParticleSystem.h"
#include "game/core/GameManager.h"
#include "game/rendering/effects/UpdateParticlesUnscaledTime.h"
#include "game/rendering/sprites/SpriteAnimaHint.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

COMPONENT(AnimaCircuitElementTarget, AnimaCircuitElement) {
  FIELD(levelAreaSubscription);
  FIELD(transferTime);
  FIELD(actionsOnHoverEnter);
  FIELD(actionsOnHoverExit);
  FIELD(controlInputThreshold);
  FIELD(animaVisionSprites);
  FIELD(isLocked);
  FIELD(actionsOnLockedState);
  FIELD(boxCollider);
  FIELD(outlineParticles);
  FIELD(outlineBurst);
  FIELD(outlineColor);
  FIELD(expandMultiplier);
  FIELD(expandTime);
  FIELD(shrinkTime);
  FIELD(formTime);
  FIELD(dispersionTime);
  FIELD(shapeCurve);
  FIELD(dispersionCurve);
  FIELD(simulationSpeed);
  FIELD(wait);
  FIELD(noiseStrength);
}

void AnimaCircuitElementTarget::OnCreated() {
  if (!outlineParticles) return;
  defaultScale = OutlineShape().LocalScale();
  defaultOutlineStartColor = outlineParticles->main.startColor;
}

void AnimaCircuitElementTarget::OnEnabled() {
  AnimaCircuitElement::OnEnabled();
  Zuvi* zuvi = Zuvi::Instance.Get();
  if (!zuvi) return;
  zuvi->AnimaVisionStopped.Add(this, &AnimaCircuitElementTarget::AnimaVisionStopped);
  zuvi->OnSnappingStart.Add(this, &AnimaCircuitElementTarget::SnappingStarted);
  zuvi->OnSnappingExit.Add(this, &AnimaCircuitElementTarget::SnappingExited);
}

void AnimaCircuitElementTarget::OnDisabled() {
  AnimaCircuitElement::OnDisabled();
  Zuvi* zuvi = Zuvi::Instance.Get();
  if (!zuvi) return;
  zuvi->AnimaVisionStopped.Remove(this, &AnimaCircuitElementTarget::AnimaVisionStopped);
  zuvi->OnSnappingStart.Remove(this, &AnimaCircuitElementTarget::SnappingStarted);
  zuvi->OnSnappingExit.Remove(this, &AnimaCircuitElementTarget::SnappingExited);
}

// --- What the Zuvi does to it

void AnimaCircuitElementTarget::ActivateTarget() { object->SetLayer(Layers::Number("ZuviTarget")); }

void AnimaCircuitElementTarget::DeactivateTarget() { object->SetLayer(Layers::Number("NotDetectable")); }

void AnimaCircuitElementTarget::SetInteractiveState(bool interactive) {
  for (const Ref<SpriteAnimaFlickerPipe>& sprite : animaVisionSprites) {
    if (!sprite) continue;
    sprite->TriggerEventAction(interactive ? SpriteEventAction::BecomeInteractable
                                           : SpriteEventAction::BecomeNonInteractable);
  }
}

Zuvi::ZuviTargetState AnimaCircuitElementTarget::GetZuviTargetState() const {
  return isLocked ? Zuvi::ZuviTargetState::Locked : Zuvi::ZuviTargetState::Controllable;
}

void AnimaCircuitElementTarget::TransferStarted(Zuvi&) {
  if (!isLocked) return SetInteractiveState(true);
  GameAction::ActivateAllGameActions(actionsOnLockedState);
  Log::Info("Target is locked", this);
}

void AnimaCircuitElementTarget::TransferStopped(Zuvi&) { SetInteractiveState(false); }

void AnimaCircuitElementTarget::TransferCompleted(Zuvi&) { SetInteractiveState(false); }

void AnimaCircuitElementTarget::OnHoverEnter() { GameAction::ActivateAllGameActions(actionsOnHoverEnter); }

void AnimaCircuitElementTarget::OnHoverExit() { GameAction::ActivateAllGameActions(actionsOnHoverExit); }

void AnimaCircuitElementTarget::AnimaVisionStopped(Zuvi&) {
  SetInteractiveState(false);
  DisperseOutline(true);
}

void AnimaCircuitElementTarget::ShowState(Zuvi::AnimaAmount) {
  if (!outlineParticles) return;
  OutlineShape().SetLocalScale({});
  outlineParticles->Clear();
}

// --- The finder comes and goes

void AnimaCircuitElementTarget::SnappingStarted(IZuviTarget& target) {
  if (target.InstanceID() != InstanceID()) return DisperseOutline(false);
  StartExpanding();
  FormOutline(false);
}

void AnimaCircuitElementTarget::SnappingExited(IZuviTarget& target) {
  if (target.InstanceID() != InstanceID()) return;
  StartShrinking();
  DisperseOutline(false);
}

Transform& AnimaCircuitElementTarget::OutlineShape() const {
  return *outlineParticles->shape.mesh->transform;
}

void AnimaCircuitElementTarget::StartExpanding() {
  if (!outlineParticles) return;
  shrinkRoutine.Stop();
  expandRoutine = StartRoutine(Expand());
}

void AnimaCircuitElementTarget::StartShrinking() {
  if (!outlineParticles) return;
  expandRoutine.Stop();
  shrinkRoutine = StartRoutine(Shrink());
}

Routine AnimaCircuitElementTarget::Expand() {
  outlineParticles->main.startColor = outlineColor;
  SetSwirling(true);
  if (outlineBurst) {
    outlineBurst->velocityOverLifetime.enabled = true;
    outlineBurst->Emit(100);
  }
  while (particleShapeScaleProgress < 1) {
    particleShapeScaleProgress += Progress(GameManager::FrozenUnscaledDeltaTime(), expandTime);
    const float grown = shapeCurve.At(particleShapeScaleProgress);
    OutlineShape().SetLocalScale(Lerp(defaultScale, defaultScale * expandMultiplier, grown));
    if (outlineBurst) outlineBurst->noise.strength = Lerp(noiseStrength, 0, grown);
    outlineParticles->noise.strength = Lerp(0, noiseStrength, grown);
    co_await NextFrame();
  }
  if (outlineBurst) outlineBurst->velocityOverLifetime.enabled = false;
  outlineParticles->emission.rate = 150;
  SetSwirling(false);
  OutlineShape().SetLocalScale(defaultScale * expandMultiplier);
  particleShapeScaleProgress = 1;
}

Routine AnimaCircuitElementTarget::Shrink() {
  outlineParticles->main.startColor = defaultOutlineStartColor;
  outlineParticles->emission.rate = 50;
  if (outlineBurst) {
    outlineBurst->Emit(100);
    outlineBurst->velocityOverLifetime.enabled = true;
  }
  while (particleShapeScaleProgress > 0) {
    particleShapeScaleProgress -= Progress(GameManager::FrozenUnscaledDeltaTime(), shrinkTime);
    const float grown = shapeCurve.At(particleShapeScaleProgress);
    OutlineShape().SetLocalScale(Lerp(defaultScale, defaultScale * expandMultiplier, grown));
    if (outlineBurst) outlineBurst->noise.strength = Lerp(noiseStrength, 0, grown);
    co_await NextFrame();
  }
  if (outlineBurst) outlineBurst->velocityOverLifetime.enabled = false;
  OutlineShape().SetLocalScale(defaultScale);
  particleShapeScaleProgress = 0;
}

// --- The outline forms and disperses

void AnimaCircuitElementTarget::SetSwirling(bool on) {
  outlineParticles->noise.enabled = on;
  outlineParticles->velocityOverLifetime.enabled = on;
}

void AnimaCircuitElementTarget::FormOutline(bool fromCenter) {
  if (!outlineParticles) return;
  dispersionOutlineRoutine.Stop();
  Restart(formOutlineRoutine, Form(formTime, fromCenter));
  StartShrinking();
}

void AnimaCircuitElementTarget::DisperseOutline(bool suckParticles) {
  if (!outlineParticles) return;
  formOutlineRoutine.Stop();
  Restart(dispersionOutlineRoutine, Disperse(dispersionTime, suckParticles));
}

Routine AnimaCircuitElementTarget::Form(float time, bool fromCenter) {
  co_await EndOfFrame();
  outlineParticles->Play();
  if (const auto updater = outlineParticles->GetComponent<UpdateParticlesUnscaledTime>())
    updater->SetEnabled(true);
  SetSwirling(true);
  outlineParticles->main.simulationSpeed = simulationSpeed;
  while (outlineDispersionProgress > 0) {
    outlineDispersionProgress -= Progress(GameManager::FrozenUnscaledDeltaTime(), time);
    const float dispersed = dispersionCurve.At(outlineDispersionProgress);
    if (fromCenter) OutlineShape().SetLocalScale(Lerp(defaultScale, Vector3(), dispersed));
    outlineParticles->noise.strength = Lerp(0, noiseStrength, dispersed);
    co_await NextFrame();
  }
  if (fromCenter) OutlineShape().SetLocalScale(defaultScale);
  SetSwirling(false);
  outlineDispersionProgress = 0;
  co_await CoolOff();
}

Routine AnimaCircuitElementTarget::Disperse(float time, bool suckParticles) {
  co_await EndOfFrame();
  SetSwirling(true);
  outlineParticles->main.simulationSpeed = simulationSpeed;
  outlineParticles->Stop();
  while (outlineDispersionProgress < 1) {
    outlineDispersionProgress += Progress(GameManager::FrozenUnscaledDeltaTime(), time);
    const float dispersed = dispersionCurve.At(outlineDispersionProgress);
    if (suckParticles) OutlineShape().SetLocalScale(Lerp(defaultScale, Vector3(), dispersed));
    outlineParticles->noise.strength = Lerp(0, noiseStrength, dispersed);
    co_await NextFrame();
  }
  outlineParticles->Stop();
  if (suckParticles) OutlineShape().SetLocalScale({});
  outlineDispersionProgress = 1;
  co_await CoolOff();
}

Routine AnimaCircuitElementTarget::CoolOff() {
  for (float left = wait; left > 0; left -= GameManager::FrozenUnscaledDeltaTime()) {
    outlineParticles->main.simulationSpeed = Lerp(1, simulationSpeed, left / wait);
    co_await NextFrame();
  }
  outlineParticles->main.simulationSpeed = 1;
}

}  // namespace VesperinYsra
