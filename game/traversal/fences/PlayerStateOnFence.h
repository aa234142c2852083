#pragma once

#include "engine/physics/Collider2D.h"
#include "game/player/states/IPlayerState.h"

namespace VesperinYsra {

/// Behind a fence.
class PlayerStateOnFence : public IPlayerState {
 public:
  void StartFenceClimb(Ref<BoxCollider2D>, bool) {}
  void FromAirToFence(Ref<Collider2D>, bool) {}
};

}  // namespace VesperinYsra
