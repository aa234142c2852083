#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra::NPC::Platform {

/// A platform that is driven along a grid.
class GridPlatform : public Component {
 public:
  static inline Global<bool> IsActivated;  ///< one is under the player's control

  // Not built yet.
  void Activate(Ref<Transform> /*actuatorTransform*/) {}
  void Deactivate() {}
};

}  // namespace VesperinYsra::NPC::Platform
