#pragma once

#include "game/player/IPlayerState.h"

namespace VesperinYsra {

/// Hanging from a ledge.
class PlayerStateLedging : public IPlayerState {
 public:
  void CutLedgeClimbMovement() {}
  void CutLedgePullUpMovement() {}
};

}  // namespace VesperinYsra
