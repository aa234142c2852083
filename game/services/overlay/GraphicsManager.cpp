/*
 * Sets up the overlay, resets it when a game ends, and runs the fades that cover the screen. There
 * are two faders, one for play in game time and one for loads in unscaled time, but only one fade
 * runs at once: they all go through BeginFade, which takes over from the one before. The routines
 * wait for that fade and tidy up only if it was not displaced. IsFadingScreen and coveredBy tell
 * other code whether the screen is covered and by whom.
 */
#include "game/services/overlay/GraphicsManager.h"

#include "engine/object/TypeTable.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Text.h"
#include "game/common/Fading.h"
#include "game/core/GameManager.h"
#include "game/core/levels/LevelInfoResources.h"
#include "game/core/saves/DiaryData.h"
#include "game/frontend/touch/TouchControls.h"
#include "game/narrative/dialogue/DialogAnswers.h"
#include "game/narrative/diary/Diary.h"
#include "game/narrative/diary/DiaryView.h"
#include "game/narrative/thoughts/ThoughtText.h"
#include "game/narrative/tutorial/TutorialView.h"
#include "game/scripting/EventAction.h"
#include "game/services/input/InputManager.h"
#include "game/services/localization/LocalizationManager.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/world/IndicatorAction.h"
#include "game/zuvi/view/ZuviView.h"

// The overlay's life, and how it covers the screen.

namespace VesperinYsra {

COMPONENT(GraphicsManager, Component) {
  FIELD(inGameFadeTexture);
  FIELD(loadingFadeTexture);
  FIELD(loadingImage);
  FIELD(loadingImageFadeDuration);
  FIELD(subtitles);
  FIELD(dialogSpeakerName);
  FIELD(subtitlesAnimator);
  FIELD(speakerNameFadeDuration);
  FIELD(dialogAnswers);
  FIELD(skipButton);
  FIELD(skipButtonNormalSpeedIcon);
  FIELD(skipButtonFastSpeedIcon);
  FIELD(fastForwardIcon);
  FIELD(thoughtText);
  FIELD(thoughtTextComponent);
  FIELD(portraitImage);
  FIELD(logView);
  FIELD(logLineTemplate);
  FIELD(logAnswerColor);
  FIELD(continueActionButton);
  FIELD(continueActionMobile);
  FIELD(cancelActionButton);
  FIELD(skipMovieIndicator);
  FIELD(timeToSkip);
  FIELD(timerCrystalImages);
  FIELD(bonusContentNotification);
  FIELD(actionOnShowLoadingIndicator);
  FIELD(actionOnHideLoadingIndicator);
  FIELD(actionOnShowSavingIndicator);
  FIELD(actionOnHideSavingIndicator);
  FIELD(saveIndicatorCanvasGroup);
  FIELD(tutorialView);
  FIELD(contextTutorialView);
  FIELD(fullScreenImage);
  FIELD(indicatorAction);
  FIELD(vignette);
  FIELD(vignetteTargetScale);
  FIELD(vignetteMoveTime);
  FIELD(mainCanvas);
  FIELD(uICamera);
  FIELD(diaryView);
  FIELD(zuviView);
  FIELD(closeButton);
  FIELD(pauseMenuMobile);
  FIELD(quitPrompt);
  FIELD(creditsParent);
  FIELD(moviePlayer);
  FIELD(mobileButtonLayout);
  OPERATION(UpdateDialogSpeakerName);
  OPERATION(FadeInSpeakerName);
  OPERATION(FadeOutSpeakerName);
  OPERATION(ShowSkipMovieIndicator);
  OPERATION(HideSkipMovieIndicator);
  OPERATION(ToggleLogView);
  OPERATION(CloseLogView);
  OPERATION(MoveScrollView);
  OPERATION(ShowCloseButton);
  OPERATION(HideCloseButton);
  OPERATION(ShowZuviView);
  OPERATION(HideZuviView);
  OPERATION(ShowQuitPrompt);
  OPERATION(HideQuitPrompt);
  OPERATION(StartFadingIn);
  OPERATION(ShowContinueActionButton);
  OPERATION(HideContinueActionButton);
  OPERATION(ShowCancelActionButton);
  OPERATION(HideCancelActionButton);
  OPERATION(ShowLoadingIndicator);
  OPERATION(HideLoadingIndicator);
  OPERATION(NewUnlockedBonusContent);
  STATE(IsFadingScreen);
  STATE(showingSpeakerName);
  STATE(skipButtonActivated);
}

// --- Life

void GraphicsManager::OnCreated() {
  Instance = this;
  if (GameManager* game = GameManager::Instance.Get()) {
    game->OnHardLoadReset.Add(this, &GraphicsManager::OnHardLoadReset);
  }
  vignetteStartScale = vignette->LocalScale().x;
  loadingFadeTexture->SetEnabled(false);
  IsFadingScreen = false;
  // The styles are kept as they were designed, because UpdateFont overwrites them. It starts from
  // these originals each time, so changing the language repeatedly does not pile one adaptation on
  // another.
  originalSubtitleFontStyle = subtitles->fontStyle;
  originalThoughtFontStyle = thoughtTextComponent->fontStyle;
  originalDialogSpeakerFontStyle = dialogSpeakerName->fontStyle;
  originalDialogAnswerFontStyle = dialogAnswers->answerTextLeft->fontStyle;
  skipButtonImage = skipButton->GetComponent<Image>();
}

void GraphicsManager::OnFirstFrame() {
  if (LocalizationManager* texts = LocalizationManager::Instance.Get()) {
    texts->ReloadText.Add(this, &GraphicsManager::UpdateFont);
  }
  // The event only tells of later reloads, so the present language is applied here.
  UpdateFont();
  const InputManager* input = InputManager::Instance.Get();
  // The place to which SwitchOff returns the touch controls after a fade has moved them.
  if (input && input->touchControls)
    originalTouchControlsIndex = input->touchControls->transform->SiblingIndex();
}

void GraphicsManager::UpdateFont() {
  const auto adapt = [](Text& text, FontStyle original) {
    text.font = LocalizationManager::currentFont;
    text.fontStyle = LocalizationManager::GetFontStyle(original);
  };
  adapt(*subtitles, originalSubtitleFontStyle);
  adapt(*thoughtTextComponent, originalThoughtFontStyle);
  adapt(*dialogSpeakerName, originalDialogSpeakerFontStyle);
  adapt(*dialogAnswers->answerTextLeft, originalDialogAnswerFontStyle);
  // The right answer shares the style that was remembered from the left one.
  adapt(*dialogAnswers->answerTextRight, originalDialogAnswerFontStyle);
}

void GraphicsManager::OnHardLoadReset() {
  CloseLogView();
  HideDialogAnswers();
  HideSubtitles(true);
  HideSkipButton();
  HideSpeakerNameInstantly();
  HideTutorialTip();
  HideContextTutorialTip();
  CloseDiary();
  if (const Ref<Diary> diary = FindDiary())
    diary->isAccessible = true;  // a script took it for its level only
  HideFullScreenImage();
  // Ends only the fade of play. A loading fade goes on covering the screen while the rest is
  // reset.
  EndInGameFade();
  if (indicatorAction) indicatorAction->Hide(false);
  if (thoughtText) thoughtText->HideThought();
  if (zuviView) zuviView->ResetView();
  if (indicatorAction) indicatorAction->EnableGraphics();
  // The faders stop before the opacities are set to 0, since one that still ran would write its
  // own value over them.
  StopContinueObjectChecker();
  StopContinueObjectFader();
  cancelActionFader.Stop();
  continueActionButton->alpha = 0;
  continueActionMobile->alpha = 0;
  cancelActionButton->alpha = 0;
}

// --- Faded screens

Routine GraphicsManager::Fade(Ref<Image> fader, float start, float target, float duration, bool unscaled) {
  constexpr float instant = 1e-6f;
  // Keeps the division below away from zero. Such a fade is done at once and does not raise
  // DoneFadingEvent.
  if (duration <= instant) {
    fader->color.a = target;
    co_return;
  }
  float progress = 0;
  do {
    // The first pass shows the start value itself. A fade from 0 to 1 over one second, with frames
    // of 0.25 seconds, writes 0, 0.25, 0.5 and 0.75, and the line after the loop writes 1.
    fader->color.a = Lerp(start, target, progress);
    co_await NextFrame();
    progress += (unscaled ? Time::UnscaledDelta() : Time::Delta()) / duration;
  } while (progress < 1);
  // The last step usually overshoots, so the target is set exactly. SwitchOff in BeginFade and the
  // opacity kept by CoverWith build on such end values.
  fader->color.a = target;
  DoneFadingEvent(target);
}

RoutineHandle GraphicsManager::BeginFade(Ref<Image> fader, float start, float target, float duration,
                                         bool unscaled) {
  // Nobody else would bring a fade on the other fader to its end.
  if (currentFade.IsRunning() && currentFader != fader) {
    // The displaced fade jumps to its end. If a loading fade on its way to 0 is overtaken by
    // FadeOut, its fader goes to 0 and is switched off here, because the routine that waited for
    // it returns without doing so.
    currentFader->color.a = currentFadeTarget;
    if (currentFadeTarget == 0) SwitchOff(*currentFader);
  }
  currentFader = fader;
  currentFadeTarget = target;
  // Whoever wants to be known as the one who covers the screen has to say so after starting the
  // fade.
  coveredBy = nullptr;
  Restart(currentFade, Fade(fader, start, target, duration, unscaled));
  return currentFade;
}

void GraphicsManager::StopCurrentFade() {
  // The fader keeps the opacity it has reached and stays enabled.
  currentFade.Stop();
  IsFadingScreen = false;
}

void GraphicsManager::EndInGameFade() {
  // The loading fader may be the one in motion, and it has to carry on.
  if (currentFader == inGameFadeTexture) currentFade.Stop();
  SwitchOff(*inGameFadeTexture);
  coveredBy = nullptr;
}

// A screen that is dark, or getting there, does not become lighter again.
void GraphicsManager::CoverWith(Image& fader, Color color) {
  // Only the colour is replaced at once. A fader that is enabled at 0.6 keeps 0.6, and FadeOut
  // goes on from there; one that is switched off starts at 0, whatever opacity it was left with.
  fader.color = color.WithAlpha(fader.IsEnabled() ? fader.color.a : 0);
  fader.SetEnabled(true);
}

static Transform* TouchControlsPlace() {
  const InputManager* input = InputManager::Instance.Get();
  return input && input->touchControls ? input->touchControls->transform : nullptr;
}

void GraphicsManager::CoverTouchControls() {
  // The smaller index wins, so the controls only ever move down the order: with the fader at 4,
  // controls at 7 go to 4, while controls at 2 stay.
  Transform* controls = TouchControlsPlace();
  if (controls)
    controls->SetSiblingIndex(
        std::min(controls->SiblingIndex(), inGameFadeTexture->transform->SiblingIndex()));
}

void GraphicsManager::SwitchOff(Image& fader) {
  fader.SetEnabled(false);
  Transform* controls = TouchControlsPlace();
  // Only the in-game fader moves the controls, so switching off the loading fader leaves them
  // where they are.
  if (controls && &fader == inGameFadeTexture.Get()) controls->SetSiblingIndex(originalTouchControlsIndex);
}

Routine GraphicsManager::FadeOut(float duration, Color color, Ref<EventAction> actionsOnFadedOut) {
  CoverWith(*inGameFadeTexture, color);
  CoverTouchControls();
  // Stays true after the screen is dark, until a fade in or StopCurrentFade clears it.
  IsFadingScreen = true;
  // Whether it came to its end or another fade took over: somebody may wait for what follows.
  co_await BeginFade(inGameFadeTexture, inGameFadeTexture->color.a, 1, duration, false);
  GameAction::ActivateAllGameActions(actionsOnFadedOut);
}

Routine GraphicsManager::FadeIn(float duration) {
  // Cleared at the start, so play goes on while the picture is still getting brighter.
  IsFadingScreen = false;
  // If a newer fade took over, the fader is now its business; switching it off here would uncover
  // a screen that is meant to go dark.
  if (!co_await BeginFade(inGameFadeTexture, 1, 0, duration, false)) co_return;
  SwitchOff(*inGameFadeTexture);
}

void GraphicsManager::StartFadingOut(float duration, Color color, Ref<EventAction> actionsOnFadedOut) {
  StartRoutine(FadeOut(duration, color, actionsOnFadedOut));
}

void GraphicsManager::StartFadingOut(float duration, Ref<EventAction> actionsOnFadedOut) {
  StartFadingOut(duration, Color::Black(), actionsOnFadedOut);
}

void GraphicsManager::StartFadingIn(float duration) { StartRoutine(FadeIn(duration)); }

Routine GraphicsManager::LoadingFadeOut(float duration, Color color) {
  CoverWith(*loadingFadeTexture, color);
  IsFadingScreen = true;
  if (!co_await BeginFade(loadingFadeTexture, loadingFadeTexture->color.a, 1, duration, true)) co_return;
  // Only now does the loading fader hide everything, so the in-game one can go without the picture
  // flashing up between them.
  SwitchOff(*inGameFadeTexture);
}

Routine GraphicsManager::LoadingFadeIn(float duration) {
  // Unlike FadeIn, this counts as covered until the picture is fully back. A fade that displaces
  // it decides about the flag itself.
  IsFadingScreen = true;
  if (!co_await BeginFade(loadingFadeTexture, 1, 0, duration, true)) co_return;
  loadingFadeTexture->SetEnabled(false);
  IsFadingScreen = false;
}

// --- The picture of a level that loads

RoutineHandle GraphicsManager::ShowLoadingImage(const std::string& sceneName) {
  const Ref<LevelInfoResources> levels = LevelInfoResources::GetLevelInfoResources();
  currentLoadingImage = levels ? levels->GetRandomLoadingImage(sceneName) : nullptr;
  // Without a picture nothing is activated, and the caller gets an empty handle.
  if (!currentLoadingImage) return {};
  loadingImage->GetComponent<Image>()->sprite = currentLoadingImage;
  loadingImage->object->SetActive(true);
  // Uses the unscaled clock, because game time may stand still during a load.
  return StartRoutine(FadeGroup(loadingImage, 1, loadingImageFadeDuration, &Time::UnscaledClock()));
}

RoutineHandle GraphicsManager::HideLoadingImage() { return StartRoutine(HideLoadingImageFlow()); }

Routine GraphicsManager::HideLoadingImageFlow() {
  co_await FadeGroup(loadingImage, 0, loadingImageFadeDuration, &Time::UnscaledClock());
  // The sprite is taken away only after the group has faded and is inactive; earlier, an empty
  // image would be seen fading.
  loadingImage->object->SetActive(false);
  loadingImage->GetComponent<Image>()->sprite = nullptr;
  currentLoadingImage = nullptr;
}

}  // namespace VesperinYsra
