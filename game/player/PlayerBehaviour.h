#pragma once

#include <vector>

#include "game/player/Character.h"

namespace engine {
class Collider2D;
class Rigidbody2D;
}

namespace VesperinYsra {

class IPlayerState;
class LevelArea;
class Zuvi;

/// Ysra, as the player steers her.
class PlayerBehaviour : public Character {
 public:
  static inline Ref<PlayerBehaviour> Instance;

  Ref<Collider2D> legsCollider;
  std::vector<Ref<Collider2D>> colliders;
  Ref<Rigidbody2D> rigidBody2D;
  Ref<IPlayerState> currentState;
  Ref<IPlayerState> groundState;
  float mobileXThresholdForY = 0.5f;               ///< beyond this the stick points sideways, not up or down
  float currentInteractableInputThreshold = 0.5f;  ///< how far it must point up or down to use something
  Ref<Collider2D> LastGround;  ///< what she stood on last
  Ref<LevelArea> ActiveLevelArea;
  Event<Ref<LevelArea>> ActiveAreaChanged;
  Ref<Zuvi> zuvi;

  bool PlayerLocked() const { return false; }
  void UnParent() {}
};

}  // namespace VesperinYsra
