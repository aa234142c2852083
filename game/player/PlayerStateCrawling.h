#pragma once

#include "game/player/IPlayerState.h"

namespace VesperinYsra {

/// Through low ways.
class PlayerStateCrawling : public IPlayerState {
 public:
};

}  // namespace VesperinYsra
