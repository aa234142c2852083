#pragma once

#include "game/core/Engine.h"

namespace VesperinYsra {

/// One page of a menu.
class MainMenuView : public Component {
 public:
  bool active = false;
  void ResetMenu() {}
  void ShowHideButtonLabels(bool) {}
};

}  // namespace VesperinYsra
