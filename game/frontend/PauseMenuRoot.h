#pragma once

#include "game/frontend/MainMenuView.h"

namespace VesperinYsra {

/// The first page of the pause menu.
class PauseMenuRoot : public Component {
 public:
  static inline Ref<PauseMenuRoot> Instance;
  Ref<MainMenuView> view;
  Ref<MainMenuView> activePauseMenuView;  ///< the page that shows
};

}  // namespace VesperinYsra
