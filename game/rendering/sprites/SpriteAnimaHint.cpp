/*
 * Drives the pulse, the highlight and the fill level of sprites that hint at anima. Each effect is
 * a routine that writes its current values into the property block and then waits, while the flags
 * and pipeState keep what should be going on beyond a routine's end. OnEnabled reads the flags to
 * start pulse and highlight again, and a pipe caught in a flow settles at its goal when
 * deactivated. Events come in through TriggerEventAction, while a pipe's flow is begun by
 * StartFillingPipe or StartEmptyingPipe.
 */
#include "game/rendering/sprites/SpriteAnimaHint.h"

#include "engine/object/TypeTable.h"
#include "game/rendering/sprites/SharedLooks.h"

namespace VesperinYsra {

COMPONENT(SpriteAnimaHint, SpriteBase) {}

COMPONENT(SpriteAnimaHintFlickering, SpriteBase) {
  FIELD(colorDistortion);
  FIELD(colorDistortion_ST);
  FIELD(highpassColor);
  FIELD(lowpassColor);
  FIELD(loopduration);
  FIELD(hazeColor);
  FIELD(isFlickering);
  FIELD(flickerInterval);
  FIELD(flickerGradient);
  FIELD(fillExposure);
  FIELD(outlineAdditive);
  FIELD(flickerStrength);
  FIELD(exposureOverLifetime);
  FIELD(isHighlighted);
  FIELD(highlightInterval);
  FIELD(highlightOverLifetime);
  OPERATION(TriggerEventAction);
}

COMPONENT(SpriteAnimaFlickerPipe, SpriteAnimaHintFlickering) {
  FIELD(pipeState);
  FIELD(fillAmount);
  FIELD(fillTex);
  FIELD(fillTex_ST);
  FIELD(fillMagnitude);
  FIELD(fa_max);
  FIELD(refractionTex);
  FIELD(refractionAmount);
}

void SpriteAnimaHintFlickering::OnFirstFrame() {
  // OnEnabled holds back until this is set, so that the first start of the pulse happens here.
  hasStarted = true;
  if (isFlickering) StartFlickering();
}

void SpriteAnimaHintFlickering::OnEnabled() {
  // Switching its object off has ended what ran.
  if (!hasStarted) return;
  if (isFlickering) StartFlickering();
  if (isHighlighted) StartHighlightBlinking();
}

void SpriteAnimaHintFlickering::OnBecameVisible() {
  SpriteBase::OnBecameVisible();
  update = true;
}

void SpriteAnimaHintFlickering::OnBecameInvisible() {
  SpriteBase::OnBecameInvisible();
  update = false;
}

void SpriteAnimaHintFlickering::OnFrame() {
  // The colour cycle rests while the sprite is out of sight; the routines for pulse and highlight
  // do not ask for `update` and run on.
  if (!update) return;
  ChangeBlock([&](PropertyBlock& values) { WriteColorCycle(values, loopduration); });
}

void SpriteAnimaHintFlickering::UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) {
  SpriteBase::UpdateCustomPropertiesRuntime(values, all);
  if (all) {
    values.SetFloat("_FlickerStrength"_shader, fillExposure);
    values.SetFloat("_OutlineAdd"_shader, outlineAdditive);
    if (colorDistortion) values.SetTexture("_ColorDistortionTexture"_shader, colorDistortion);
    values.SetVector("_ColorDistortionTexture_CST"_shader, AtlasCorrected(colorDistortion_ST));
    values.SetColor("_HighpassColor"_shader, highpassColor);
    values.SetColor("_LowpassColor"_shader, lowpassColor);
    values.SetColor("_HazeColor"_shader, hazeColor);
    values.SetColor("_HighlightColor"_shader, isHighlighted ? highlightOverLifetime.At(0) : Color::Clear());
  }
  values.SetFloat("_Flickering"_shader, isFlickering ? 1.0f : 0.0f);
}

void SpriteAnimaHintFlickering::TriggerEventAction(SpriteEventAction action) {
  // Only the object's own switch counts here. Under an inactive parent the action still sets its
  // flag, for OnEnabled to read.
  if (!object->IsActiveSelf()) return;
  switch (action) {
    case SpriteEventAction::None:
      break;
    case SpriteEventAction::StartFlicker:
      StartFlickering();
      break;
    case SpriteEventAction::StopFlicker:
      StopFlickering();
      break;
    case SpriteEventAction::BecomeInteractable:
      StartHighlightBlinking();
      break;
    case SpriteEventAction::BecomeNonInteractable:
      StopHighlightBlinking();
      break;
    case SpriteEventAction::ToggleHighlight:
      isHighlighted ? StopHighlightBlinking() : StartHighlightBlinking();
      break;
  }
}

// --- Pulse

void SpriteAnimaHintFlickering::StartFlickering() {
  isFlickering = true;
  // The flag must be set before this, because the update writes _Flickering from it.
  UpdateMaterialPropertyBlock(false);
  if (object->IsActiveInHierarchy()) Restart(flicker, Flicker());
}

void SpriteAnimaHintFlickering::StopFlickering() {
  isFlickering = false;
  flicker.Stop();
}

/// Moves on through a cycle; at its end it begins anew.
static void Advance(float& progress, float interval) {
  // An interval of 2 seconds and a frame of 0.5 add 0.25, so the fourth step wraps to 0. What goes
  // beyond 1 is dropped. An interval of 0 steps straight to the end, which holds the cycle at 0
  // and avoids the division.
  progress += interval > 0 ? Time::UnscaledDelta() / interval : 1;
  if (progress >= 1) progress = 0;
}

Routine SpriteAnimaHintFlickering::Flicker() {
  for (float progress = 0;; Advance(progress, flickerInterval)) {
    UpdateFlickerBlockValues(flickerGradient.At(progress),
                             exposureOverLifetime.At(progress) * flickerStrength, true);
    co_await NextFrame();
  }
}

void SpriteAnimaHintFlickering::UpdateFlickerBlockValues(Color tint, float exposure, bool flickering) {
  ChangeBlock([&](PropertyBlock& values) {
    values.SetColor("_FlickerTint"_shader, tint);
    values.SetFloat("_FlickerStrength"_shader, exposure);
    values.SetFloat("_Flickering"_shader, flickering ? 1.0f : 0.0f);
  });
}

// --- Highlight

void SpriteAnimaHintFlickering::StartHighlightBlinking() {
  isHighlighted = true;
  if (object->IsActiveInHierarchy()) Restart(highlight, Highlight());
}

void SpriteAnimaHintFlickering::StopHighlightBlinking() {
  highlight.Stop();
  isHighlighted = false;
  // A stopped routine leaves its last colour in the block, so it has to be cleared here.
  ShowHighlight(Color::Clear());
}

Routine SpriteAnimaHintFlickering::Highlight() {
  for (float progress = 0;; Advance(progress, highlightInterval)) {
    ShowHighlight(highlightOverLifetime.At(progress));
    co_await NextFrame();
  }
}

void SpriteAnimaHintFlickering::ShowHighlight(Color color) {
  ChangeBlock([&](PropertyBlock& values) { values.SetColor("_HighlightColor"_shader, color); });
}

// --- Pipes

void SpriteAnimaFlickerPipe::UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) {
  SpriteAnimaHintFlickering::UpdateCustomPropertiesRuntime(values, all);
  values.SetFloat("_FillAmount"_shader, fillAmount);
  if (all && fillTex) {
    values.SetTexture("_FillTex"_shader, fillTex);
    values.SetVector("_FillTex_ST"_shader, AtlasCorrected(fillTex_ST));
  }
  if (refractionTex) values.SetTexture("_Refraction"_shader, refractionTex);
  values.SetFloat("_DistortionAmplitude"_shader, refractionAmount);
}

void SpriteAnimaFlickerPipe::StartFillingPipe(float fillrate) {
  // An inactive pipe skips the flow and takes its end state at once, so that whoever waits for
  // Full is not held up.
  if (!object->IsActiveInHierarchy()) return Settle(PipeState::Full);
  Restart(running, Fill(fillrate));
}

void SpriteAnimaFlickerPipe::StartEmptyingPipe(float fillrate) {
  if (!object->IsActiveInHierarchy()) return Settle(PipeState::Empty);
  Restart(running, Empty(fillrate));
}

void SpriteAnimaFlickerPipe::OnDeactivated() {
  // The flow ended with the object, and the next pipe may wait for it.
  if (pipeState == PipeState::Filling) Settle(PipeState::Full);
  if (pipeState == PipeState::Emptying) Settle(PipeState::Empty);
}

// Sets state and level together, so that a flow that has overshot ends at exactly 1 or 0.
void SpriteAnimaFlickerPipe::Settle(PipeState state) {
  pipeState = state;
  fillAmount = state == PipeState::Full ? 1 : 0;
  UpdateMaterialPropertyBlock(true);
}

// Filling goes on from the present level, and fillMagnitude times fillrate must be above 0 for the
// loop to end. With fa_max 0.9 and steps of 0.05, a level of 0.88 becomes 0.93 and the state turns
// Full; 0.98 and 1.03 follow, and Settle brings the level back to 1.
Routine SpriteAnimaFlickerPipe::Fill(float fillrate) {
  pipeState = PipeState::Filling;
  while (fillAmount <= 1) {
    fillAmount += fillMagnitude * fillrate * Time::UnscaledDelta();
    UpdateMaterialPropertyBlock(true);
    // The next pipe can begin while this one settles.
    if (fillAmount > fa_max) pipeState = PipeState::Full;
    co_await EndOfFrame();
  }
  Settle(PipeState::Full);
}

Routine SpriteAnimaFlickerPipe::Empty(float fillrate) {
  pipeState = PipeState::Emptying;
  while (fillAmount >= 0) {
    fillAmount -= fillMagnitude * fillrate * Time::UnscaledDelta();
    UpdateMaterialPropertyBlock(true);
    // The mirror of the limit for filling: with fa_max 0.9 the pipe counts as Empty once its level
    // is below 0.1.
    if (fillAmount < 1 - fa_max) pipeState = PipeState::Empty;
    co_await EndOfFrame();
  }
  Settle(PipeState::Empty);
}

}  // namespace VesperinYsra
