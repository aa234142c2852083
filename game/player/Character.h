#pragma once

#include "game/core/Engine.h"

namespace VesperinYsra {

class Character : public Component {
 public:
  enum class CharacterMovementState {
    Idle = 0,
    Running = 2,
    ZuviDefault = 12,
    Sprinting = 16,
    Walking = 18,
    ClimbingStairs = 20
  };

  CharacterMovementState movementState = CharacterMovementState::Idle;
  bool facingRight = true;
  virtual void FlipCharacter() {}
};

}  // namespace VesperinYsra
