#include "game/frontend/pause/PauseMenuRoot.h"

#include "engine/object/TypeTable.h"
#include "engine/ui/Canvas.h"
#include "game/core/GameManager.h"
#include "game/core/platforms/GamePlatform.h"
#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

COMPONENT(PauseMenuRoot, MainMenuView) { STATE(activePauseMenuView); }
COMPONENT(PauseMenuSettingsMenu, MainMenuView) {}
COMPONENT(PauseMenuResume, MainMenuItem) {}
COMPONENT(PauseMenuQuitToMainMenu, MainMenuItem) {}
COMPONENT(PauseMenuExitGame, MainMenuItem) {}
COMPONENT(PauseMenuControls, MainMenuItem) {}
COMPONENT(PausedGUI, Component) {}

/// Beside a CanvasGroup: hides what can be pressed in the game while the hints of the pause menu stand there.
class HiddenBelowPauseMenu : public Component {
 public:
  bool alsoInTalks = false;  ///< and in thoughts and films that hold her: they have the buttons

  void OnFrame() override {
    const GameManager* game = GameManager::Instance.Get();
    const PlayerBehaviour* player = alsoInTalks ? PlayerBehaviour::Instance.Get() : nullptr;
    const bool isHidden = (game && game->InPauseMenu) || (player && player->playingEventMovementLocked);
    GetComponent<CanvasGroup>()->alpha = isHidden ? 0 : 1;
  }
};
COMPONENT(HiddenBelowPauseMenu, Component) { FIELD(alsoInTalks); }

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
