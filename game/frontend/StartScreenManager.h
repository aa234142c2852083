#pragma once

#include "game/core/Engine.h"

namespace VesperinYsra {

/// The first screen of the game.
class StartScreenManager : public Component {
 public:
  static inline Ref<StartScreenManager> Instance;
  static inline bool showingSplashScreen = false;
  void SetGUICameraDepthBehindLoadingScreen(bool) {}
};

}  // namespace VesperinYsra
