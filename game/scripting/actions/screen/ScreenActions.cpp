#include "game/scripting/actions/screen/ScreenActions.h"

#include "engine/render/Sprite.h"
#include "engine/ui/Canvas.h"
#include "game/common/Fading.h"
#include "game/core/Manager.h"
#include "game/frontend/start/StartScreenManager.h"
#include "game/narrative/thoughts/PlayingThoughtEvent.h"
#include "game/narrative/thoughts/ThoughtText.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/input/InputManager.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

COMPONENT(EventAction_FadeCameraInOut, EventAction) {
  FIELD(fadeOut);
  FIELD(fadeOutDuration);
  FIELD(overlayColor);
  FIELD(overlayDuration);
  FIELD(fadeIn);
  FIELD(fadeInDuration);
  FIELD(parentToManager);
  FIELD(destroyOnCompletion);
}
COMPONENT(EventAction_ShowFullScreenImage, EventAction) {
  FIELD(image);
  FIELD(thought);
}
COMPONENT(EventAction_ShowGlobalVignette, EventAction) { FIELD(showVignette); }
COMPONENT(EventAction_ShowHideContextActionButton, EventAction) {
  FIELD(contextActionButton);
  FIELD(show);
  FIELD(fadeTime);
}
COMPONENT(EventActionFadeCanvasGroupAlpha, EventAction) {
  FIELD(targetValue);
  FIELD(fadeTime);
  FIELD(itemsToFade);
}
COMPONENT(EventActionFadeStartScreenBlackTexture, EventAction) { FIELD(targetAlpha); }
COMPONENT(EventAction_AnimateCanvasGroup, EventAction) {
  FIELD(canvasGroup);
  FIELD(alphaTarget);
  FIELD(interpolationDuration);
  FIELD(instant);
  FIELD(useUnscaledDeltaTime);
}

// --- Fading the screen

/// Designers choose the colour in linear space.
static float GammaOf(float linear) {
  return linear <= 0.0031308f ? linear * 12.92f : 1.055f * std::pow(linear, 1 / 2.4f) - 0.055f;
}

void EventAction_FadeCameraInOut::ActivationTime() {
  GraphicsManager& overlay = *GraphicsManager::Instance;
  if (parentToManager) transform->SetParent(Manager::Instance->transform);
  if (!fadeOut && !fadeIn) return;
  isCovering = fadeOut && fadeIn;
  if (fadeOut) {
    const Color color{GammaOf(overlayColor.r), GammaOf(overlayColor.g), GammaOf(overlayColor.b),
                      overlayColor.a};
    overlay.StartFadingOut(fadeOutDuration, color, nullptr);
    overlay.coveredBy = this;
  } else {
    overlay.StartFadingIn(fadeInDuration);
  }
  AwaitFade(fadeOut ? fadeOutDuration : fadeInDuration);
}

void EventAction_FadeCameraInOut::AwaitFade(float duration) {
  GraphicsManager::Instance->DoneFadingEvent.RemoveAll(this);
  if (duration <= 0) return HandleDoneFading(0);  // it is over, and raises no event
  GraphicsManager::Instance->DoneFadingEvent.Add(this, &EventAction_FadeCameraInOut::HandleDoneFading);
}

void EventAction_FadeCameraInOut::HandleDoneFading(float) {
  GraphicsManager::Instance->DoneFadingEvent.RemoveAll(this);
  if (isCovering) {
    Restart(uncovering, WaitAndFadeIn());
  } else {
    ActionCompleted();
  }
}

Routine EventAction_FadeCameraInOut::WaitAndFadeIn() {
  co_await Seconds(overlayDuration);
  isCovering = false;
  GraphicsManager::Instance->StartFadingIn(fadeInDuration);
  AwaitFade(fadeInDuration);
}

void EventAction_FadeCameraInOut::CancelEventAction() {
  EventAction::CancelEventAction();
  isCovering = false;
  if (GraphicsManager::Instance) GraphicsManager::Instance->DoneFadingEvent.RemoveAll(this);
}

void EventAction_FadeCameraInOut::ActionCompleted() {
  EventAction::ActionCompleted();
  if (destroyOnCompletion) Destroy(Ref<SceneObject>(object));
}

// --- On the overlay

void EventAction_ShowFullScreenImage::ActivationTime() {
  thought->StartActivation(PlayerBehaviour::Instance);
  GraphicsManager::Instance->ShowFullScreenImage(image);
  if (awaitedBox) return;
  awaitedBox = GraphicsManager::Instance->thoughtText;
  awaitedBox->TextIsFinished.Add(this, [this](ThoughtText&) { HideImage(); });
}

void EventAction_ShowFullScreenImage::CancelEventAction() {
  HideImage();
  EventAction::CancelEventAction();
}

void EventAction_ShowFullScreenImage::HideImage() {
  if (!awaitedBox) return;
  std::exchange(awaitedBox, nullptr)->TextIsFinished.RemoveAll(this);
  GraphicsManager::Instance->HideFullScreenImage();
}

void EventAction_ShowGlobalVignette::ActivationTime() {
  if (showVignette) {
    GraphicsManager::Instance->ShowVignette(true);
  } else {
    GraphicsManager::Instance->HideVignette(true);
  }
}

void EventAction_ShowHideContextActionButton::ActivationTime() {
  GraphicsManager& overlay = *GraphicsManager::Instance;
  if (contextActionButton == ContextActionButton::Continue) {
    show ? overlay.ShowContinueActionButton(fadeTime) : overlay.HideContinueActionButton(fadeTime);
  } else {
    show ? overlay.ShowCancelActionButton(fadeTime) : overlay.HideCancelActionButton(fadeTime);
  }
  CallLater(fadeTime, &EventAction::ActionCompleted);
}

// --- Groups

void EventActionFadeCanvasGroupAlpha::ActivationTime() { StartRoutine(Fade()); }

Routine EventActionFadeCanvasGroupAlpha::Fade() {
  BlockInput(true);
  std::vector<float> starts;
  for (const Ref<CanvasGroup>& group : itemsToFade) starts.push_back(group ? group->alpha : 0);
  const auto fade = [&](float progress) {
    for (size_t i = 0; i < itemsToFade.size(); ++i) {
      if (itemsToFade[i]) itemsToFade[i]->alpha = SmoothStep(starts[i], targetValue, progress);
    }
  };
  co_await Tween(fadeTime, Time::UnscaledClock(), fade,
                 fadeTime > 0 ? TweenWait::NextFrame : TweenWait::NotAfterLastStep);
  BlockInput(false);
}

void EventActionFadeCanvasGroupAlpha::BlockInput(bool block) {
  if (block == isBlocking || !InputManager::Instance) return;
  InputManager::Instance->InputBlocked = isBlocking = block;
}

void EventActionFadeCanvasGroupAlpha::CancelEventAction() {
  EventAction::CancelEventAction();
  BlockInput(false);
}

void EventActionFadeStartScreenBlackTexture::Activate(Ref<PlayerBehaviour> caller) {
  EventAction::Activate(caller);
  if (StartScreenManager* screen = StartScreenManager::Instance.Get()) screen->FadeBlackTexture(targetAlpha);
}

/// The one animation that runs on each group.
static Global<RoutinePerTarget> runningActions;

void EventAction_AnimateCanvasGroup::ActivationTime() {
  if (EndsWithout(canvasGroup)) return;
  if (!canvasGroup) return EndUnfinished();
  if (instant) {
    runningActions.Stop(*canvasGroup);
    canvasGroup->alpha = alphaTarget;
    return ActionCompleted();
  }
  runningActions.Restart(*this, *canvasGroup,
                         FadeGroup(canvasGroup, alphaTarget, interpolationDuration,
                                   useUnscaledDeltaTime ? &Time::UnscaledClock() : &Time::ScaledClock()));
}

}  // namespace VesperinYsra
