/*
 * Gives the rest of the game one place to ask for fades, indicators and menus, reached through
 * Instance. The calls have empty bodies, and the two fades are routines that end without waiting,
 * so a caller that awaits one goes straight on. Instance and the views are not assigned here, so
 * test them for null before use.
 */
#pragma once

#include <string>

#include "engine/math/Color.h"
#include "game/core/Engine.h"

namespace VesperinYsra {

class DiaryView;
class IndicatorAction;
class MoviePlayer;
class ZuviView;

/// What lies over the picture of the game: faded screens, indicators, and the views that open on top.
class GraphicsManager : public Component {
 public:
  static inline Ref<GraphicsManager> Instance;

  Ref<DiaryView> diaryView;
  Ref<ZuviView> zuviView;
  Ref<MoviePlayer> moviePlayer;
  Ref<SceneObject> quitPrompt;
  Ref<IndicatorAction> indicatorAction;
  bool skipButtonActivated = false;

  bool IsFadingScreen = false;
  void ShowVignette(bool) {}
  void HideVignette(bool) {}

  void OpenDiary() {}
  void CloseDiary() {}
  void ShowPauseMenu() {}
  void HidePauseMenu() {}
  void HideCredits() {}
  void SetBloomComponent() {}
  void HideSkipButton() {}

  void ShowLoadingIndicator() {}
  void HideLoadingIndicator() {}
  void ShowSavingIndicator() {}
  void HideSavingIndicator() {}

  Routine LoadingFadeOut(float, Color) { co_return; }
  Routine LoadingFadeIn(float) { co_return; }
  RoutineHandle ShowLoadingImage(const std::string&) { return {}; }
  RoutineHandle HideLoadingImage() { return {}; }
};

}  // namespace VesperinYsra
