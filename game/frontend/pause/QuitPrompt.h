#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

/// "Leave the game?" While its object is active, everything stands still and nobody else hears the player.
class QuitPrompt : public Component {
 public:
  void Quit();  ///< for the buttons on the screen
  void Stay();

  void OnEnabled() override;
  void OnFrame() override;
  void OnDisabled() override;

 private:
  uint64_t openedInFrame = 0;
};

}  // namespace VesperinYsra
