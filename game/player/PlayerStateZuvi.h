#pragma once

#include "game/player/IPlayerState.h"

namespace VesperinYsra {

/// While she looks through the Zuvi.
class PlayerStateZuvi : public IPlayerState {
 public:
  void StartUsingZuvi() {}
  void ResetZuviJammedBehaviour() {}
};

}  // namespace VesperinYsra
