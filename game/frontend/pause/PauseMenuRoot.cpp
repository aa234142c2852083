#include "game/frontend/pause/PauseMenuRoot.h"

#include "engine/object/TypeTable.h"
#include "engine/ui/Canvas.h"
#include "game/core/GameManager.h"
#include "game/core/platforms/GamePlatform.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/actions/input/InputActions.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

COMPONENT(PauseMenuRoot, MainMenuView) { STATE(activePauseMenuView); }
COMPONENT(PauseMenuSettingsMenu, MainMenuView) {}
COMPONENT(PauseMenuResume, MainMenuItem) {}
COMPONENT(PauseMenuQuitToMainMenu, MainMenuItem) {}
COMPONENT(PauseMenuExitGame, MainMenuItem) {}
COMPONENT(PauseMenuControls, MainMenuItem) {}
COMPONENT(PausedGUI, Component) {}

/// Beside a CanvasGroup: hides tips, news and hints of the game below the pause menu and a film that fills the screen.
class HiddenBelowMenuAndFilm : public Component {
 public:
  /// And in thoughts and films that hold her: a seat does not hear the buttons then.
  bool alsoInTalks = false;
  bool alsoInReader = false;  ///< and below a document

  void OnFrame() override {
    const GameManager* game = GameManager::Instance.Get();
    const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
    const GraphicsManager* overlay = GraphicsManager::Instance.Get();
    const bool isHidden =
        (game && game->InPauseMenu) || (game && alsoInReader && game->IsReading) ||
        (player && alsoInTalks && player->playingEventMovementLocked && !AwaitsButtonInTalk()) ||
        (overlay && overlay->moviePlayer && overlay->moviePlayer->isPlayingFullScreen());
    GetComponent<CanvasGroup>()->alpha = isHidden ? 0 : 1;
  }

 private:
  static bool AwaitsButtonInTalk() {
    const EventAction_InputReceiver* receiver = EventAction_InputReceiver::currentInputReceiver.Get();
    return receiver && !receiver->IsTalkFirst();
  }
};
COMPONENT(HiddenBelowMenuAndFilm, Component) {
  FIELD(alsoInTalks);
  FIELD(alsoInReader);
}

void PauseMenuRoot::OnCreated() {
  MainMenuView::OnCreated();
  Instance = this;
}

void PauseMenuRoot::OnEnabled() {
  // It was only out of sight: whoever comes back finds the page and the selection as they were.
  if (GameManager::Instance && GameManager::Instance->InPauseMenu) {
    MainMenuView::OnEnabled();
    return;
  }
  for (const Ref<MainMenuItem>& option : std::vector(options)) {
    if (option) option->BecameVisible();
  }
  SetIsActive(true);
  canvasGroup->alpha = 1;
}

void PauseMenuResume::Select() { GameManager::Instance->UnPause(); }

void PauseMenuQuitToMainMenu::Select() { GameManager::Instance->ReturnToStartScreen(); }

void PauseMenuExitGame::OnFirstFrame() {
  MainMenuItem::OnFirstFrame();
  if (!GamePlatform::IsWindowsLinuxOrMac()) PauseMenuRoot::Instance->RemoveOption(this);
}

void PauseMenuExitGame::Select() { GameManager::Instance->QuitGame(); }

}  // namespace VesperinYsra
