#pragma once

#include "game/common/Engine.h"

namespace engine {
class Image;
}

namespace VesperinYsra {

/// The last picture of the game. After a moment "Jump" fades it to black, and leads to the start screen.
class EndScreen : public Component {
 public:
  Ref<Image> blackTexture;
  float fadeTime = 3, canQuitAfter = 2;  ///< seconds
  bool canQuit = false;

  void CanQuit() { canQuit = true; }
  Routine FadeOut();

  void OnFirstFrame() override { CallLater(canQuitAfter, &EndScreen::CanQuit); }
  void OnFrame() override;
};

}  // namespace VesperinYsra
