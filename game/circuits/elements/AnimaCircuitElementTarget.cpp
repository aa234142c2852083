#include "game/circuits/elements/AnimaCircuitElementTarget.h"

#include "engine/base/Log.h"
#include "engine/object/Layers.h"
#include "engine/object/TypeTable.h"
#include "engine/particles/ParticleSystem.h"
#include "game/core/GameManager.h"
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

namespace {
constexpr int burstParticles = 100;
}

void AnimaCircuitElementTarget::OnCreated() { RememberOutlineDefaults(); }

void AnimaCircuitElementTarget::OnEnabled() {
  AnimaCircuitElement::OnEnabled();
  Zuvi* zuvi = Zuvi::Instance.Get();
  if (!zuvi) return;
  zuvi->AnimaVisionStopped.Add(this, &AnimaCircuitElementTarget::AnimaVisionStopped);
  zuvi->OnSnappingStart.Add(this, &AnimaCircuitElementTarget::OnZuviSnappingStart);
  zuvi->OnSnappingExit.Add(this, &AnimaCircuitElementTarget::OnZuviSnappingExit);
}

void AnimaCircuitElementTarget::OnDisabled() {
  AnimaCircuitElement::OnDisabled();
  Zuvi* zuvi = Zuvi::Instance.Get();
  if (!zuvi) return;
  zuvi->AnimaVisionStopped.Remove(this, &AnimaCircuitElementTarget::AnimaVisionStopped);
  zuvi->OnSnappingStart.Remove(this, &AnimaCircuitElementTarget::OnZuviSnappingStart);
  zuvi->OnSnappingExit.Remove(this, &AnimaCircuitElementTarget::OnZuviSnappingExit);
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

// --- The outline expands and shrinks

void AnimaCircuitElementTarget::StartExpandingShape() {
  if (!outlineParticles || !object->IsActiveInHierarchy()) return;
  StopShrinkingShape();
  expandRoutine = StartRoutine(Expand());
}

void AnimaCircuitElementTarget::StartShrinkingShape() {
  if (!outlineParticles || !object->IsActiveInHierarchy()) return;
  StopExpandingShape();
  shrinkRoutine = StartRoutine(Shrink());
}

Routine AnimaCircuitElementTarget::Expand() {
  outlineParticles->main.startColor = outlineColor;
  SetSwirling(true);
  if (outlineBurst) {
    outlineBurst->velocityOverLifetime.enabled = true;
    outlineBurst->Emit(burstParticles);
  }
  while (particleShapeScaleProgress < 1) {
    particleShapeScaleProgress += Progress(GameManager::FrozenUnscaledDeltaTime(), expandTime);
    const float grown = shapeCurve.At(particleShapeScaleProgress);
    SetShapeScale(Lerp(1, expandMultiplier, grown));
    if (outlineBurst) outlineBurst->noise.strength = Lerp(noiseStrength, 0, grown);
    outlineParticles->noise.strength = Lerp(0, noiseStrength, grown);
    co_await NextFrame();
  }
  if (outlineBurst) outlineBurst->velocityOverLifetime.enabled = false;
  outlineParticles->emission.rate = expandedRate;
  SetSwirling(false);
  SetShapeScale(expandMultiplier);
  particleShapeScaleProgress = 1;
}

Routine AnimaCircuitElementTarget::Shrink() {
  outlineParticles->main.startColor = defaultOutlineStartColor;
  outlineParticles->emission.rate = normalRate;
  if (outlineBurst) {
    outlineBurst->Emit(burstParticles);
    outlineBurst->velocityOverLifetime.enabled = true;
  }
  while (particleShapeScaleProgress > 0) {
    particleShapeScaleProgress -= Progress(GameManager::FrozenUnscaledDeltaTime(), shrinkTime);
    const float grown = shapeCurve.At(particleShapeScaleProgress);
    SetShapeScale(Lerp(1, expandMultiplier, grown));
    if (outlineBurst) outlineBurst->noise.strength = Lerp(noiseStrength, 0, grown);
    co_await NextFrame();
  }
  if (outlineBurst) outlineBurst->velocityOverLifetime.enabled = false;
  SetShapeScale(1);
  particleShapeScaleProgress = 0;
}

// --- The outline forms and disperses

void AnimaCircuitElementTarget::FormOutline(bool fromCenter) {
  if (!outlineParticles || !object->IsActiveInHierarchy()) return;
  StopDispersingOutline();
  Restart(formOutlineRoutine, Form(formTime, fromCenter));
  StartShrinkingShape();
}

void AnimaCircuitElementTarget::DisperseOutline(bool suckParticles) {
  if (!outlineParticles || !object->IsActiveInHierarchy()) return;
  StopFormingOutline();
  Restart(dispersionOutlineRoutine, Disperse(dispersionTime, suckParticles));
}

Routine AnimaCircuitElementTarget::Form(float time, bool fromCenter) {
  co_await EndOfFrame();
  PlayOutline();
  outlineParticles->main.simulationSpeed = simulationSpeed;
  while (outlineDispersionProgress > 0) {
    outlineDispersionProgress -= Progress(GameManager::FrozenUnscaledDeltaTime(), time);
    const float dispersed = dispersionCurve.At(outlineDispersionProgress);
    if (fromCenter) SetShapeScale(Lerp(1, 0, dispersed));
    outlineParticles->noise.strength = Lerp(0, noiseStrength, dispersed);
    co_await NextFrame();
  }
  if (fromCenter) SetShapeScale(1);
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
    if (suckParticles) SetShapeScale(Lerp(1, 0, dispersed));
    outlineParticles->noise.strength = Lerp(0, noiseStrength, dispersed);
    co_await NextFrame();
  }
  outlineParticles->Stop();
  if (suckParticles) SetShapeScale(0);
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
