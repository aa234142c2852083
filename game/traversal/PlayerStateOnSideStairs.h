#pragma once

#include "game/player/IPlayerState.h"

namespace VesperinYsra {

/// On stairs seen from the side.
class PlayerStateOnSideStairs : public IPlayerState {
 public:
  int stairLayer = -1;

  Ref<Collider2D> CheckIfOnStairs(bool) { return nullptr; }
};

}  // namespace VesperinYsra
