#pragma once

#include "game/player/states/IPlayerState.h"

namespace VesperinYsra {

/// While she looks through the Zuvi.
class PlayerStateZuvi : public IPlayerState {
 public:
  enum class ZuviStatus { Normal = 0, Locked = 1, Jamed = 2 };
  ZuviStatus zuviStatus = ZuviStatus::Normal;
  void StartUsingZuvi() {}
  void ResetZuviJammedBehaviour() {}
};

}  // namespace VesperinYsra
