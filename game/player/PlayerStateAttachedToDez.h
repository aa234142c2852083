#pragma once

#include "game/player/IPlayerState.h"

namespace VesperinYsra {

/// Carried by Dez.
class PlayerStateAttachedToDez : public IPlayerState {
 public:
};

}  // namespace VesperinYsra
