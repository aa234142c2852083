#pragma once

#include "game/core/Engine.h"

namespace VesperinYsra {

/// "Paused": what stands between the game and a user who was away.
class PauseScreenEngagement : public Component {
 public:
  static inline Ref<PauseScreenEngagement> Instance;
  bool IsActive = false;
  void Hide() {}
};

}  // namespace VesperinYsra
