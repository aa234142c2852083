#pragma once

namespace VesperinYsra {

/// Animation clips hand these numbers to the player.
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

}  // namespace VesperinYsra
