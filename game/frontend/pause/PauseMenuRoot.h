#pragma once

#include "game/frontend/framework/MainMenuView.h"

namespace VesperinYsra {

/// The first page of the pause menu. GameManager opens and closes it.
class PauseMenuRoot : public MainMenuView {
 public:
  static inline Ref<PauseMenuRoot> Instance;
  Ref<MainMenuView> activePauseMenuView;  ///< the page that shows

  void OnCreated() override;
  void OnEnabled() override;
};

class PauseMenuSettingsMenu : public MainMenuView {};

// Its entries.

class PauseMenuResume : public MainMenuItem {
 public:
  void Select() override;
};

class PauseMenuQuitToMainMenu : public MainMenuItem {
 public:
  void Select() override;
};

/// Phones end their programs themselves.
class PauseMenuExitGame : public MainMenuItem {
 public:
  void Select() override;
  void OnFirstFrame() override;
};

class PauseMenuControls : public MainMenuItem {};

/// Marks what belongs to the pause menu.
class PausedGUI : public Component {};

}  // namespace VesperinYsra
