#pragma once

#include "game/player/IPlayerState.h"

namespace VesperinYsra {

/// On ladders.
class PlayerStateClimbing : public IPlayerState {
 public:
};

}  // namespace VesperinYsra
