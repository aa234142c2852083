/*
 * Animates the outline with two pairs of opposed routines: expand and shrink share
 * particleShapeScaleProgress, form and disperse share outlineDispersionProgress. Each start stops
 * its opposite first, so that the two do not pull one value in both directions.
 */
#include "game/zuvi/targets/OutlinedZuviTarget.h"

#include "engine/object/TypeTable.h"
#include "engine/particles/ParticleSystem.h"
#include "game/core/GameManager.h"

namespace VesperinYsra {

COMPONENT(OutlinedZuviTarget, GameAction) {
  FIELD(outlineParticles);
  FIELD(outlineColor);
  FIELD(expandMultiplier);
  FIELD(expandTime);
  FIELD(shrinkTime);
  FIELD(formTime);
  FIELD(dispersionTime);
}

namespace {
// Moves by this frame's share of the full duration and stops exactly at the target, which lets
// ScaleShape compare for equality.
float Stepped(float progress, float target, float time) {
  return MoveTowards(progress, target, Progress(GameManager::FrozenUnscaledDeltaTime(), time));
}
}  // namespace

void OutlinedZuviTarget::OnCreated() {
  GameAction::OnCreated();
  RememberOutlineDefaults();
}

// --- It expands and shrinks

void OutlinedZuviTarget::StartExpandingShape() {
  if (!outlineParticles || !object->IsActiveInHierarchy()) return;
  StopShrinkingShape();
  // Colour and emission rate switch at once; only the size is eased.
  outlineParticles->main.startColor = outlineColor;
  outlineParticles->emission.rate = expandedRate;
  Restart(expandRoutine, ScaleShape(1, expandTime));
}

void OutlinedZuviTarget::StartShrinkingShape() {
  if (!outlineParticles || !object->IsActiveInHierarchy()) return;
  StopExpandingShape();
  outlineParticles->main.startColor = defaultOutlineStartColor;
  outlineParticles->emission.rate = normalRate;
  Restart(shrinkRoutine, ScaleShape(0, shrinkTime));
}

Routine OutlinedZuviTarget::ScaleShape(float target, float time) {
  while (true) {
    // Applied before the end check, so the final size is set too. With a multiplier of 1.5,
    // progress 0.5 gives a factor of 1.25.
    SetShapeScale(Lerp(1, expandMultiplier, particleShapeScaleProgress));
    if (particleShapeScaleProgress == target) co_return;
    particleShapeScaleProgress = Stepped(particleShapeScaleProgress, target, time);
    co_await NextFrame();
  }
}

// --- It forms and disperses

void OutlinedZuviTarget::FormOutline(bool) {
  if (!outlineParticles || !object->IsActiveInHierarchy()) return;
  StopDispersingOutline();
  Restart(formOutlineRoutine, Form());
}

void OutlinedZuviTarget::DisperseOutline(bool suckParticles) {
  // Forming is stopped ahead of the guard, so it ends even when the object is inactive and no
  // dispersal can start.
  StopFormingOutline();
  if (!outlineParticles || !object->IsActiveInHierarchy()) return;
  Restart(dispersionOutlineRoutine, Disperse(suckParticles));
}

Routine OutlinedZuviTarget::Form() {
  PlayOutline();
  while (outlineDispersionProgress > 0) {
    // At a dispersion of 0.25 the shape has 0.75 of its size and the noise a strength of 0.25.
    SetShapeScale(1 - outlineDispersionProgress);
    outlineParticles->noise.strength = outlineDispersionProgress;
    outlineDispersionProgress = Stepped(outlineDispersionProgress, 0, formTime);
    co_await NextFrame();
  }
  // The loop ends before it draws progress 0, so the full size has to be set here.
  SetShapeScale(1);
  SetSwirling(false);
}

Routine OutlinedZuviTarget::Disperse(bool suckParticles) {
  SetSwirling(true);
  while (outlineDispersionProgress < 1) {
    // Without sucking, the size is left alone and only the growing noise breaks up the outline.
    if (suckParticles) SetShapeScale(1 - outlineDispersionProgress);
    outlineParticles->noise.strength = outlineDispersionProgress;
    outlineDispersionProgress = Stepped(outlineDispersionProgress, 1, dispersionTime);
    co_await NextFrame();
  }
  outlineParticles->Stop();
  if (suckParticles) SetShapeScale(0);
  SetSwirling(false);
}

}  // namespace VesperinYsra
