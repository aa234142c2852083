#pragma once

#include "engine/animation/AnimatorName.h"
#include "game/player/states/JumpType.h"
#include "game/player/states/PlayerStateInAir.h"

namespace VesperinYsra {

class Character;
class EdgeArea;
class GameAction;

/// Every jump: she gathers herself while the body stands still, takes off with one push, and reaches for
/// ledges while she rises. Most jumps are started by the animation that shows them.
/// Speeds are in units a second.
class PlayerStateJumping : public PlayerStateInAir {
 public:
  using JumpType = VesperinYsra::JumpType;

  JumpType currentJumpType = JumpType::JumpUp;
  bool jumpLocked = false;
  bool reachedForGrabable = false;

  // Seconds before the take-off, and the speeds that it gives.
  float wingsJumpAnticipation = 0.5f, wingsJumpUpForce = 10;
  float wingsJumpForwardAnticipation = 0.2f, wingsJumpForwardUpForce = 10, wingsJumpForwardForce = 10;
  float jumpUpLedgeForce = 3, jumpForwardLedgeForce = 6;
  float jumpUpLadderForce = 5, jumpForwardLadderForce = 6;
  float jumpUpAnticipation = 0.2f, jumpUpForce = 6;
  float jumpUpEdgeAnticipation = 0.5f, jumpUpEdgeForce = 7;
  float jumpForwardAnticipation = 0.1f, jumpForwardUpForce = 4.5f, jumpForwardForce = 7.5f;
  float jumpSprintAnticipation = 0.1f, jumpSprintUpForce = 5, jumpSprintForwardForce = 8;
  // Steering in the air: the speed to come to, how fast, and the free space that it needs below the feet.
  float wingsJumpInAirMovementSpeed = 1, wingsJumpInAirSpeedModifier = 1, minGroundDistForControlWings = 1;
  float inAirMovementSpeed = 1, inAirSpeedModifier = 1, minGroundDistForControlNormal = 0.2f;
  Ref<GameAction> actionsOnWingsJumpUp, actionsOnWingsJumpForward;

  void SetJumpLocked(bool locked);
  void Jump(JumpType jumpType, bool playAnimation);
  void WingsJump(JumpType jumpType, bool playAnimation);
  /// Under a ledge: walks to where she can reach it, and jumps up.
  void StartUnderEdgeJump();
  void TriggerWingJumpActionsFromAnimation(JumpType jumpType);

  void StartState() override { flippedInAir = false; }
  void FixedUpdateState() override;
  void ResetState() override;
  void OnEnabled() override;
  void OnFirstFrame() override { SetJumpLocked(jumpLocked); }

 private:
  struct TakeOff {
    float wait = 0, up = 0, forward = 0;
    AnimatorName animation;
  };
  TakeOff TakeOffOf(JumpType type, bool playAnimation) const;
  Routine StartJumpMovement(JumpType type, bool playAnimation);
  Routine StartWingsJump(JumpType type, bool playAnimation);
  void StartDescent();
  void Gather(JumpType type);
  void LeaveGround(float forward, float up);
  Routine RiseAndReach();
  void ArrivedUnderEdge();
  void PlayerFlipped(Character&);
  bool AirControlPossible(float minGroundDistance);

  bool startedJumpMovement = false;
  Ref<Collider2D> currentGrabCheck;  ///< the ledge above her
  Ref<EdgeArea> currentEdgeArea;
  std::array<RaycastHit2D, 50> underEdgeObstacleHits;
};

}  // namespace VesperinYsra
