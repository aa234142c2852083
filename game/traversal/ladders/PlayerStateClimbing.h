#pragma once

#include "game/player/states/IPlayerState.h"

namespace VesperinYsra {

/// On ladders.
class PlayerStateClimbing : public IPlayerState {
 public:
  void AttachToLadder(Ref<Collider2D>) {}
};

}  // namespace VesperinYsra
