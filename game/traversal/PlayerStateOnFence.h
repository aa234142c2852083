#pragma once

#include "game/player/IPlayerState.h"

namespace VesperinYsra {

/// Behind a fence.
class PlayerStateOnFence : public IPlayerState {
 public:
};

}  // namespace VesperinYsra
