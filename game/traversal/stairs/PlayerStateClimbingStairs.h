#pragma once

#include "game/player/states/IPlayerState.h"

namespace VesperinYsra {

/// On stairs that lead into the picture.
class PlayerStateClimbingStairs : public IPlayerState {
 public:
};

}  // namespace VesperinYsra
