#pragma once

#include "game/common/Engine.h"

namespace engine {
class CanvasGroup;
}

namespace VesperinYsra {

/// "Paused": what stands between the game and a user who was away.
/// It hides an open pause menu as long as it shows.
class PauseScreenEngagement : public Component {
 public:
  static inline Ref<PauseScreenEngagement> Instance;
  bool IsActive = false;  ///< it shows

  Ref<SceneObject> contents;
  /// One of them, by what the player uses.
  Ref<SceneObject> pressButtonToContinueMessage, tapToContinueMessage;
  Ref<SceneObject> controllerDisconnectedMessage, userSignedOutMessage, establishNewControllerMessage;

  void Show();
  void Hide();  ///< one frame later

  void OnCreated() override;
  void OnFrame() override;

 private:
  void UserEngaged();
  void UserDisengaged();
  void SetMobileText();
  Routine ShowAfterLoading();
  Routine FrameDelayedHide();

  RoutineHandle waitsForLoad, hiding;
};

/// "Press any key", in the words and signs of the platform.
class EngagementUI : public Component {
 public:
  Ref<CanvasGroup> canvasGroup;
  Ref<SceneObject> xboxUI, ps4UI, switchUI, pressAnyKeyUI;

  void OnCreated() override;
};

}  // namespace VesperinYsra
