#pragma once

#include "game/player/states/PlayerStateInAir.h"

namespace VesperinYsra {

/// On the way down. Who owns wings is caught by them before a heavy fall ends.
class PlayerStateFalling : public PlayerStateInAir {
 public:
  float fallMoveSpeed = 2;
  float softFallMoveSpeed = 1;
  float inAirSpeedModifier = 3;  ///< how fast she comes to these speeds
  float heavyFallDistance = 7;
  float softFallGroundThreshold = 1;  ///< so near to the ground the wings catch her
  float softFallGravityScale = 1;
  float softFallInitialYVelocity = -1.5f;
  float softFallInitialXVelocity = 0;

  void CancelSoftFallMovement();
  void CutSoftFallMovement();  ///< called by animation clips, through the player

  void StartState() override;
  void FixedUpdateState() override;
  void ResetState() override;

 private:
  void FollowWithCamera();
  bool IsHeavyFallNearGround();
  Routine StartSoftFallMovement();
  void FinishSoftFallMovement();
  void SetSoftFallVelocity(float delay);
  void SetSoftFallVelocityDelayed();
  bool IsOverStairs(float height) const;
  bool IsOverPlatform(float height) const;

  RoutineHandle currentSoftFallMovement;
};

}  // namespace VesperinYsra
