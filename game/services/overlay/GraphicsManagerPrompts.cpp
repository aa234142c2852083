/*
 * Shows and hides the prompts, indicators, tips and pictures of the overlay, partly by routines
 * that run over several frames. The continue prompt has two versions, for touch and for other
 * input, and a checker routine swaps them while the prompt is up. The film skip prompt runs a
 * timer that fills crystals and then stops the film. For continue, cancel and the timer, a new
 * call first stops what an earlier one started, through handles kept in members.
 */
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "game/common/Fading.h"
#include "game/core/saves/SaveManager.h"
#include "game/narrative/diary/DiaryView.h"
#include "game/narrative/tutorial/TutorialView.h"
#include "game/scripting/actions/story/EventAction_BeginStory.h"
#include "game/services/input/InputManager.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/services/sound/SoundManager.h"

// What asks the player for something, and what tells of things beside the play.

namespace VesperinYsra {

// --- Continue and cancel

static bool IsTouched() {
  const InputManager* input = InputManager::Instance.Get();
  // Without an InputManager the answer is false, so the prompt for other input is chosen.
  return input && input->IsUsingTouchInput();
}

void GraphicsManager::ShowContinueActionButton(float fadeTime) {
  currentContinueObject = IsTouched() ? continueActionMobile : continueActionButton;
  // Stopping the checker also ends a fade-out, since HideContinueActionButton keeps its fade in
  // the same handle. Without this the old fade would pull the alpha back to 0 against the new one.
  StopContinueObjectChecker();
  StopContinueObjectFader();
  continueObjectChecker = StartRoutine(ContinueObjectChecker(fadeTime));
}

Routine GraphicsManager::ContinueObjectChecker(float fadeTime) {
  // The fade gets its own routine so that the loop can watch for a change of input meanwhile.
  continueObjectFader = StartRoutine(FadeCanvasGroup(currentContinueObject, 1, fadeTime));
  for (;; co_await NextFrame()) {
    const Ref<CanvasGroup> wanted = IsTouched() ? continueActionMobile : continueActionButton;
    if (wanted == currentContinueObject) continue;
    // A fade still under way works on the old object, so it must stop before that one is set to 0.
    // The new one appears at once, without a fade.
    StopContinueObjectFader();
    currentContinueObject->alpha = 0;
    currentContinueObject = wanted;
    currentContinueObject->alpha = 1;
  }
}

void GraphicsManager::HideContinueActionButton(float fadeTime) {
  StopContinueObjectFader();
  StopContinueObjectChecker();
  if (!currentContinueObject) return;
  continueObjectChecker = StartRoutine(FadeCanvasGroup(currentContinueObject, 0, fadeTime));
}

void GraphicsManager::StopContinueObjectChecker() { continueObjectChecker.Stop(); }
void GraphicsManager::StopContinueObjectFader() { continueObjectFader.Stop(); }

void GraphicsManager::ShowCancelActionButton(float fadeTime) { FadeCancelActionButton(1, fadeTime); }
void GraphicsManager::HideCancelActionButton(float fadeTime) { FadeCancelActionButton(0, fadeTime); }

void GraphicsManager::FadeCancelActionButton(float target, float fadeTime) {
  Restart(cancelActionFader, FadeCanvasGroup(cancelActionButton, target, fadeTime));
}

Routine GraphicsManager::FadeCanvasGroup(Ref<CanvasGroup> group, float target, float time) {
  // On the scaled clock the fade slows down with the game's time, unlike MoveVignette, which runs
  // on the unscaled one.
  return FadeGroup(group, target, time, &Time::ScaledClock());
}

// --- Skipping a film

void GraphicsManager::ShowSkipMovieIndicator() {
  skipMovieIndicator->alpha = 1;
  StartTimer();
}

void GraphicsManager::HideSkipMovieIndicator() {
  skipMovieIndicator->alpha = 0;
  StopTimer();
}

void GraphicsManager::StartTimer() {
  StopTimer();
  currentTimer = StartRoutine(Timer(timeToSkip));
}

void GraphicsManager::StopTimer() {
  if (!currentTimer.IsRunning()) return;
  currentTimer.Stop();
  EmptyCrystals();
}

void GraphicsManager::EmptyCrystals() {
  for (Ref<Image>& crystal : timerCrystalImages) crystal->color.a = 0;
}

Routine GraphicsManager::Timer(float time) {
  co_await FadeInOneByOne(timerCrystalImages, time);
  if (EventAction_BeginStory* story = EventAction_BeginStory::Instance.Get()) story->StopTimedDialogues();
  StopMovie();
  // This comes last because it reaches StopTimer, which acts on the very routine that runs here.
  HideSkipMovieIndicator();
}

// --- News

void GraphicsManager::NewUnlockedBonusContent() {
  // A second unlock during the slide is dropped, not queued.
  if (bonusContentNotificationRoutine.IsRunning()) return;
  constexpr Vector2 way{0, -160};
  bonusContentNotificationRoutine =
      StartRoutine(diaryView->SlideInNotification(bonusContentNotification, way));
}

// What these look like is up to the designers' actions.
void GraphicsManager::ShowLoadingIndicator() {
  GameAction::ActivateAllGameActions(actionOnShowLoadingIndicator);
}
void GraphicsManager::HideLoadingIndicator() {
  GameAction::ActivateAllGameActions(actionOnHideLoadingIndicator);
}

void GraphicsManager::ShowSavingIndicator() {
  const SaveManager* saves = SaveManager::Instance.Get();
  if (saves && saves->ShouldShowSavingIndicator)
    GameAction::ActivateAllGameActions(actionOnShowSavingIndicator);
}

void GraphicsManager::HideSavingIndicator() {
  // With the flag cleared, the next ShowSavingIndicator shows nothing until it is set again.
  if (SaveManager* saves = SaveManager::Instance.Get()) saves->ShouldShowSavingIndicator = false;
  GameAction::ActivateAllGameActions(actionOnHideSavingIndicator);
}

void GraphicsManager::ShowTutorialTip(const std::string& tip) { tutorialView->ShowTip(tip); }
void GraphicsManager::HideTutorialTip() {
  if (tutorialView) tutorialView->HideCurrentTip();
}
void GraphicsManager::ShowContextTutorialTip(const std::string& tip) { contextTutorialView->ShowTip(tip); }
void GraphicsManager::HideContextTutorialTip() {
  if (contextTutorialView) contextTutorialView->HideCurrentTip();
}

void GraphicsManager::ShowFullScreenImage(Ref<Sprite> picture) {
  fullScreenImage->sprite = picture;
  fullScreenImage->object->SetActive(true);
}

void GraphicsManager::HideFullScreenImage() {
  fullScreenImage->object->SetActive(false);
  fullScreenImage->sprite = nullptr;
}

Routine GraphicsManager::MoveVignette(float targetScale) {
  // Only x is read, as the scale is kept equal on all axes; halfway from 1 to 3 gives 2.
  const float start = vignette->LocalScale().x;
  co_await Tween(1 / vignetteMoveTime, Time::UnscaledClock(), [&](float progress) {
    const float scale = SmoothStep(start, targetScale, progress);
    vignette->SetLocalScale({scale, scale, scale});
  });
}

}  // namespace VesperinYsra
