#pragma once

#include "game/player/IPlayerState.h"

namespace VesperinYsra {

/// What jumping and falling share.
class PlayerStateInAir : public IPlayerState {
 public:
  void JustLandedOnGround() {}
};

}  // namespace VesperinYsra
