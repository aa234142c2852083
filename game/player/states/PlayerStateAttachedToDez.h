#pragma once

#include "game/player/PlayerHold.h"
#include "game/player/states/IPlayerState.h"

namespace VesperinYsra {

class NPCStateHangingGrab;

/// She hangs from the hand of Dez, until he lets go, or until she presses Interact or Jump where he can throw her.
class PlayerStateAttachedToDez : public IPlayerState {
 public:
  // In both, x counts in the direction that she faces.
  Vector2 grabOffset{-1.25f, -2.19f};  ///< her place, from his
  Vector2 boostOffset{3, 15};          ///< how far the animation of the throw has carried her

  Ref<NPCStateHangingGrab> dezGrabState;

  /// From the catch until she leaves his hand.
  bool IsCarried() const { return hold.IsHeld(); }
  void AttachToDez(Ref<NPCStateHangingGrab> grabState);
  void SetGrabPosition();
  /// She falls, and he is told.
  void DropDown();
  /// She falls if she hangs from this one; a throw that has begun goes on.
  void FallFrom(const NPCStateHangingGrab& grabState);

  void UpdateState() override;
  void LateUpdateState() override;
  void ResetState() override;

 private:
  Routine AttachToDezTransition();
  Routine BoostTransition();
  void StopListeningForDrop();
  void Fall();
  Vector2 Mirrored(Vector2 offset) const;

  PlayerHold hold;
  RoutineHandle transition;
  bool isBoosting = false;
};

}  // namespace VesperinYsra
