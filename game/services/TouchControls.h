#pragma once

#include "game/core/Engine.h"
#include "game/core/GameSettings.h"

namespace VesperinYsra {

/// The stick and the buttons on the screen.
class TouchControls : public Component {
 public:
  using JoystickMode = TouchJoystickMode;
  void SetJoystickMode(JoystickMode) {}
};

}  // namespace VesperinYsra
