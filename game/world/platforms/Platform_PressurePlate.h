#pragma once

#include "engine/physics/Collider2D.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

class PlayerBehaviour;

/// A platform that knows who stands on it.
class Platform_PressurePlate : public Component {
 public:
  bool exitOnJump = false;  ///< a jump leaves it at once
  Ref<Collider2D> OwnCollider2D;

  virtual void OnPlatformEnter(Ref<PlayerBehaviour>) {}
  virtual void OnPlatformExit(Ref<PlayerBehaviour>) {}
};

/// One that carries who stands on it.
class Platform_Moving : public Platform_PressurePlate {
 public:
  bool applyEdgeFallCheck = false;  ///< who lands with the heels over its end goes on falling

  bool IsMoving() const { return false; }
  bool IsMovingPhysics() const { return false; }  ///< it moves the player itself
};

}  // namespace VesperinYsra
