/*
 * Holds the run and walk settings of the ground state as public values. Its methods have empty
 * bodies, so calling them changes nothing.
 */
#pragma once

#include "game/player/IPlayerState.h"

namespace VesperinYsra {

class PlayerStateGrounded : public IPlayerState {
 public:
  bool canRun = true;
  float runThreshold = 0.8f;
  float walkThreshold = 0.2f;
  bool runningInAir = false;

  void CheckForGroundRestrictions() {}
  void CheckForPerfectJump() {}
  void CutTurning() {}
  void TriggerActionsOnRunStep() {}
  void TriggerActionsOnSprintStart() {}
  void StartSprintCooldown() {}
};

}  // namespace VesperinYsra
