#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

class PlayerBehaviour;

/// Changes how the player moves for a while: tired, hunted, in disguise. EventAction_ChangeMovementBehaviour
/// switches all of them off and one on. Nothing of it is saved.
class PlayerStateModifier : public Component {
 public:
  bool isActive = false;
  Ref<PlayerBehaviour> player;  ///< set when the player is created

  bool IsActive() const { return isActive; }
  // Each does nothing when the modifier is so already.
  virtual void Activate() = 0;
  virtual void Deactivate() = 0;

 protected:
  /// With her legs and with her wings.
  void AllowJumping(bool allowed);
};

}  // namespace VesperinYsra
