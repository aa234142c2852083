#pragma once

#include "game/player/IPlayerState.h"

namespace VesperinYsra {

/// On stairs that lead into the picture.
class PlayerStateClimbingStairs : public IPlayerState {
 public:
};

}  // namespace VesperinYsra
