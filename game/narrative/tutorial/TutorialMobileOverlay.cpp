/*
 * Fades a touch hint in and out and makes one side of it pulsate. Pulsate starts two routines with
 * the same delay, one that fades the root and one that drives the alpha of the area until pulsate
 * is cleared. HideOverlay stops both and fades the root back out, and ResetOverlay then sets every
 * alpha to 0.
 */
#include "game/narrative/tutorial/TutorialMobileOverlay.h"

#include "engine/ui/Canvas.h"
#include "game/core/GameManager.h"

namespace VesperinYsra {

COMPONENT(TutorialMobileOverlay, Component) {
  FIELD(root);
  FIELD(leftArea);
  FIELD(rightArea);
  FIELD(fadeAmount);
  FIELD(pulsateSpeed);
  STATE(pulsate);
}

void TutorialMobileOverlay::OnCreated() {
  Instance = this;
  if (GameManager::Instance)
    GameManager::Instance->OnHardLoadReset.Add(this, &TutorialMobileOverlay::HideOverlay);
}

void TutorialMobileOverlay::Pulsate(Ref<CanvasGroup> area, float delay) {
  Restart(fadeRoutine, FadeOverlay(1, delay));
  // Only a fresh start darkens both sides.
  if (!std::exchange(pulsate, true)) leftArea->alpha = rightArea->alpha = 0;
  StartRoutine(PulsateArea(area, delay));
}

void TutorialMobileOverlay::HideOverlay() {
  pulsate = false;
  StopAllRoutines();  // also an area that waits for its delay
  if (IsActiveAndEnabled()) fadeRoutine = StartRoutine(FadeOverlay(0, 0));
}

void TutorialMobileOverlay::ResetOverlay() {
  pulsate = false;
  root->alpha = leftArea->alpha = rightArea->alpha = 0;
  fadeRoutine.Stop();
}

Routine TutorialMobileOverlay::FadeOverlay(float targetAlpha, float delay) {
  constexpr float fadeTime = 1;  // seconds
  co_await Seconds(delay);
  if (!root) co_return;
  const float start = root->alpha;
  co_await Tween(fadeTime, Time::UnscaledClock(),
                 [&](float progress) { root->alpha = Lerp(start, targetAlpha, progress); });
  if (Near(root->alpha, 0)) ResetOverlay();
}

Routine TutorialMobileOverlay::PulsateArea(Ref<CanvasGroup> area, float delay) {
  co_await Seconds(delay);
  while (pulsate) {
    // The absolute sine doubles the beat: at 2 radians a second the area peaks about every 1.57
    // seconds.
    area->alpha = std::abs(float(std::sin(Time::Now() * pulsateSpeed)) * fadeAmount);
    co_await NextFrame();
  }
}

}  // namespace VesperinYsra
