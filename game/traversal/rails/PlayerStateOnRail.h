#pragma once

#include "game/player/states/IPlayerState.h"

namespace VesperinYsra {

/// Balancing on a rail.
class PlayerStateOnRail : public IPlayerState {
 public:
  void ResetCurrentLedgeAreaTrigger() {}
};

}  // namespace VesperinYsra
