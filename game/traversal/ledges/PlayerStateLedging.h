#pragma once

#include "engine/physics/Collider2D.h"
#include "game/player/Character.h"
#include "game/player/states/IPlayerState.h"

namespace VesperinYsra {

/// Hanging from a ledge.
class PlayerStateLedging : public IPlayerState {
 public:
  float animationHangingXOffset = 0;
  float pullDownInputThreshold = 0.5f;

  void StartAttachingToGrabable(Ref<BoxCollider2D>, bool) {}
  void StartLedgeClimb(Ref<BoxCollider2D>) {}
  void LandedOnLedge(Ref<BoxCollider2D>) {}
  void StartPullingDown(bool, Ref<BoxCollider2D>, Character::CharacterMovementState,
                        Character::CharacterMovementState) {}
  void CutLedgeClimbMovement() {}
  void CutLedgePullUpMovement() {}
};

}  // namespace VesperinYsra
