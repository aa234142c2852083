#pragma once

#include "game/player/states/IPlayerState.h"

namespace VesperinYsra {

/// Carried by Dez.
class PlayerStateAttachedToDez : public IPlayerState {
 public:
};

}  // namespace VesperinYsra
