#pragma once

#include <vector>

#include "engine/math/Color.h"
#include "game/scripting/EventAction.h"

namespace engine {
class CanvasGroup;
class Sprite;
}  // namespace engine

// Actions that cover the screen, show prompts and fade parts of the interface.

namespace VesperinYsra {

class PlayingThoughtEvent;
class ThoughtText;

/// The screen goes dark, light, or dark for a moment.
class EventAction_FadeCameraInOut : public EventAction {
 public:
  bool fadeOut = true;
  float fadeOutDuration = 1;  ///< seconds, like the other two
  Color overlayColor = Color::Black();
  float overlayDuration = 0;  ///< how long it stays covered
  bool fadeIn = false;
  float fadeInDuration = 1;
  bool parentToManager = false;  ///< lives through a change of scenes
  bool destroyOnCompletion = false;

  void ActionCompleted() override;
  void CancelEventAction() override;
  bool EverCompletes() const override { return fadeOut || fadeIn; }
  bool UncoversScreen() const override { return fadeIn; }

 protected:
  void ActivationTime() override;

 private:
  void AwaitFade(float duration);
  void HandleDoneFading(float target);
  Routine WaitAndFadeIn();

  bool isCovering = false;  ///< and will uncover the screen again, as its chain does when it is cut
  RoutineHandle uncovering;
};

/// A picture over the whole screen, for as long as a thought lasts. Never done; the thought is.
class EventAction_ShowFullScreenImage : public EventAction {
 public:
  Ref<Sprite> image;
  Ref<PlayingThoughtEvent> thought;

  void CancelEventAction() override;
  bool EverCompletes() const override { return false; }

 protected:
  void ActivationTime() override;

 private:
  void HideImage();
  Ref<ThoughtText> awaitedBox;
};

class EventAction_ShowGlobalVignette : public EventAction {
 public:
  bool showVignette = false;

  bool EverCompletes() const override { return false; }

 protected:
  void ActivationTime() override;
};

/// "Continue" and "Cancel" beside a scene that waits for the player.
class EventAction_ShowHideContextActionButton : public EventAction {
 public:
  enum class ContextActionButton { Continue = 0, Cancel = 1 };
  ContextActionButton contextActionButton = ContextActionButton::Continue;
  bool show = true;
  float fadeTime = 1;  ///< seconds

 protected:
  void ActivationTime() override;
};

/// Fades several groups together. Nothing can be pressed meanwhile. Never done.
class EventActionFadeCanvasGroupAlpha : public EventAction {
 public:
  float targetValue = 0;
  float fadeTime = 0.5f;  ///< seconds
  std::vector<Ref<CanvasGroup>> itemsToFade;

  void CancelEventAction() override;
  bool EverCompletes() const override { return false; }

 protected:
  void ActivationTime() override;

 private:
  Routine Fade();
  void BlockInput(bool block);
  bool isBlocking = false;
};

/// Darkens what is behind the menu of the start screen, or lights it again:
/// at once, and each time. Never done.
class EventActionFadeStartScreenBlackTexture : public EventAction {
 public:
  float targetAlpha = 0;

  void Activate(Ref<PlayerBehaviour> caller = nullptr) override;
  bool EverCompletes() const override { return false; }
};

/// Fades one group. A newer one of these on the same group takes over. Only the instant form is ever done.
class EventAction_AnimateCanvasGroup : public EventAction {
 public:
  Ref<CanvasGroup> canvasGroup;
  float alphaTarget = 0;
  float interpolationDuration = 0;  ///< seconds
  bool instant = false;
  bool useUnscaledDeltaTime = false;  ///< goes on while the game stands still

  bool EverCompletes() const override { return instant; }

 protected:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
