#pragma once

#include <vector>

#include "game/player/Character.h"

namespace engine {
class Collider2D;
}

namespace VesperinYsra {

class LevelArea;
class Zuvi;

/// Ysra, as the player steers her.
class PlayerBehaviour : public Character {
 public:
  static inline Ref<PlayerBehaviour> Instance;

  Ref<Collider2D> legsCollider;
  std::vector<Ref<Collider2D>> colliders;
  Ref<Collider2D> LastGround;  ///< what she stood on last
  Ref<LevelArea> ActiveLevelArea;
  Event<Ref<LevelArea>> ActiveAreaChanged;
  Ref<Zuvi> zuvi;

  bool PlayerLocked() const { return false; }
  void UnParent() {}
};

}  // namespace VesperinYsra
