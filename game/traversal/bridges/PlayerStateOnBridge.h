#pragma once

#include "game/player/states/IPlayerState.h"

namespace VesperinYsra {

/// On a bridge that leads into the picture.
class PlayerStateOnBridge : public IPlayerState {
 public:
};

}  // namespace VesperinYsra
