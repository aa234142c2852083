#pragma once

#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

/// Of the player's colliders, triggers count only this one.
inline bool IsPlayerLegs(const Collider2D& collider) {
  return PlayerBehaviour::Instance && PlayerBehaviour::Instance->legsCollider.Get() == &collider;
}

}  // namespace VesperinYsra
