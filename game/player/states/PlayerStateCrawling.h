#pragma once

#include "game/player/states/IPlayerState.h"

namespace VesperinYsra {

/// Through low ways.
class PlayerStateCrawling : public IPlayerState {
 public:
};

}  // namespace VesperinYsra
