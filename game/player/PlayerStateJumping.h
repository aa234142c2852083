/*
 * Names the kinds of jump and keeps a lock flag; the jump methods have empty bodies.
 */
#pragma once

#include "game/player/PlayerStateInAir.h"

namespace VesperinYsra {

class PlayerStateJumping : public PlayerStateInAir {
 public:
  // The numbers are set by hand and leave out 2, so new kinds must not shift them.
  enum class JumpType {
    JumpUp = 0,
    JumpForward = 1,
    JumpSprint = 3,
    JumpUpEdge = 4,
    JumpFromEdge = 5,
    JumpFromLadder = 6,
    JumpFromFence = 7,
    JumpWingsUp = 8,
    JumpWingsForward = 9,
  };

  bool jumpLocked = false;

  void Jump(JumpType, bool) {}
  void WingsJump(JumpType, bool) {}
  void TriggerWingJumpActionsFromAnimation(JumpType) {}
};

}  // namespace VesperinYsra
