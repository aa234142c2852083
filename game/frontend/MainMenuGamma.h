#pragma once

#include "game/frontend/MainMenuView.h"

namespace VesperinYsra {

/// Where the brightness is set, with a picture to compare.
class MainMenuGamma : public MainMenuView {
 public:
  void ShowAdjustmentView() {}
  void HideAdjustmentView() {}
};

}  // namespace VesperinYsra
