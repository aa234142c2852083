#pragma once

#include "game/player/IPlayerState.h"

namespace VesperinYsra {

/// Balancing on a rail.
class PlayerStateOnRail : public IPlayerState {
 public:
  void ResetCurrentLedgeAreaTrigger() {}
};

}  // namespace VesperinYsra
