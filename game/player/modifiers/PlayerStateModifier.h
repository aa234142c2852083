#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

class PlayerBehaviour;

/// Changes how the player moves for a while: tired, hunted, in disguise.
class PlayerStateModifier : public Component {
 public:
  bool isActive = false;
  Ref<PlayerBehaviour> player;  ///< set when the player is created
};

class PlayerStateModifier_DressUpBehaviour : public PlayerStateModifier {
 public:
  bool IsBlockingMovement() const { return false; }
  bool GesturesAreBlocked() const { return false; }
};

}  // namespace VesperinYsra
