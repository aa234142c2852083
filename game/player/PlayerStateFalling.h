/*
 * Adds an empty CutSoftFallMovement to PlayerStateInAir; calling it has no effect.
 */
#pragma once

#include "game/player/PlayerStateInAir.h"

namespace VesperinYsra {

class PlayerStateFalling : public PlayerStateInAir {
 public:
  void CutSoftFallMovement() {}
};

}  // namespace VesperinYsra
