#include "game/player/states/PlayerStateJumping.h"

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "game/common/Physics2DExtensions.h"
#include "game/common/YsraAnimator.h"
#include "game/player/CharacterSoundManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/edges/EdgeArea.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/scripting/GameAction.h"
#include "game/services/achievements/AchievementManager.h"
#include "game/services/sound/AudioProperties.h"
#include "game/traversal/fences/FenceArea.h"
#include "game/traversal/ledges/PlayerStateLedging.h"
#include "game/traversal/stairs/PlayerStateOnSideStairs.h"

namespace VesperinYsra {

using State = Character::CharacterMovementState;

COMPONENT(PlayerStateJumping, PlayerStateInAir) {
  FIELD(jumpLocked);
  FIELD(wingsJumpAnticipation);
  FIELD(wingsJumpUpForce);
  FIELD(wingsJumpForwardAnticipation);
  FIELD(wingsJumpForwardUpForce);
  FIELD(wingsJumpForwardForce);
  FIELD(jumpUpLedgeForce);
  FIELD(jumpForwardLedgeForce);
  FIELD(jumpUpLadderForce);
  FIELD(jumpForwardLadderForce);
  FIELD(jumpUpAnticipation);
  FIELD(jumpUpForce);
  FIELD(jumpUpEdgeAnticipation);
  FIELD(jumpUpEdgeForce);
  FIELD(jumpForwardAnticipation);
  FIELD(jumpForwardUpForce);
  FIELD(jumpForwardForce);
  FIELD(jumpSprintAnticipation);
  FIELD(jumpSprintUpForce);
  FIELD(jumpSprintForwardForce);
  FIELD(wingsJumpInAirMovementSpeed);
  FIELD(wingsJumpInAirSpeedModifier);
  FIELD(minGroundDistForControlWings);
  FIELD(inAirMovementSpeed);
  FIELD(inAirSpeedModifier);
  FIELD(minGroundDistForControlNormal);
  FIELD(actionsOnWingsJumpUp);
  FIELD(actionsOnWingsJumpForward);
  STATE(currentJumpType);
  OPERATION(SetJumpLocked);
}

namespace {

const AnimatorName jumpUpStartState = YsraAnimator::State("Ysra_jump_up_start");
const AnimatorName jumpForwardStartState = YsraAnimator::State("Ysra_jump_forward_start");
const AnimatorName jumpLedgeSideState = YsraAnimator::State("Ysra_jump_ledge_side");
const AnimatorName wingsUpStartState = YsraAnimator::State("Ysra_wingmode_jump_up_start");
const AnimatorName wingsUpTransState = YsraAnimator::State("Ysra_wingmode_jump_up_trans");
const AnimatorName wingsForwardStartState = YsraAnimator::State("Ysra_wingmode_jump_forward_start");
const AnimatorName wingsForwardTransState = YsraAnimator::State("Ysra_wingmode_jump_forward_trans");
constexpr float nearEnoughToJump = 0.2f;
constexpr float aboveTheFloor = 0.05f;
constexpr float beforeTheWall = 0.02f;  ///< the wall under a ledge is no obstacle on the way to it

}  // namespace

void PlayerStateJumping::SetJumpLocked(bool locked) {
  jumpLocked = locked;
  player->characterAnimator->SetBool(YsraAnimator::jumpLocked, locked);
}

void PlayerStateJumping::Jump(JumpType jumpType, bool playAnimation) {
  if (jumpLocked) return;
  if (player->currentState == player->groundState) {
    const Ref<Collider2D> stairs = player->onSideStairsState->CheckIfOnStairs(false);
    player->CheckForObstacleHits();
    const bool standsOnStairs = player->movementState != State::OnSideStairs && stairs &&
                                std::abs(stairs->transform->Position().y - player->transform->Position().y) <
                                    player->onSideStairsState->stepSizeSteep;
    if (standsOnStairs || (player->TouchingObstacle() && !player->Flip())) jumpType = JumpType::JumpUp;
  }
  StartRoutine(StartJumpMovement(jumpType, playAnimation));
}

void PlayerStateJumping::WingsJump(JumpType jumpType, bool playAnimation) {
  if (!jumpLocked) StartRoutine(StartWingsJump(jumpType, playAnimation));
}

PlayerStateJumping::TakeOff PlayerStateJumping::TakeOffOf(JumpType type, bool playAnimation) const {
  switch (type) {
    case JumpType::JumpUp:
      return {jumpUpAnticipation, jumpUpForce, 0, playAnimation ? jumpUpStartState : AnimatorName()};
    case JumpType::JumpForward:
      return {jumpForwardAnticipation, jumpForwardUpForce, jumpForwardForce,
              playAnimation ? jumpForwardStartState : AnimatorName()};
    case JumpType::JumpSprint:
      return {jumpSprintAnticipation, jumpSprintUpForce, jumpSprintForwardForce};
    case JumpType::JumpUpEdge:
      return {jumpUpEdgeAnticipation, jumpUpEdgeForce, 0, jumpLedgeSideState};
    case JumpType::JumpFromEdge:
    case JumpType::JumpFromFence:
      return {0, jumpUpLedgeForce, jumpForwardLedgeForce};
    case JumpType::JumpFromLadder:
      return {0, jumpUpLadderForce, jumpForwardLadderForce};
    case JumpType::JumpWingsUp:
      return {wingsJumpAnticipation, wingsJumpUpForce, 0, playAnimation ? wingsUpStartState : AnimatorName()};
    case JumpType::JumpWingsForward:
      return {wingsJumpForwardAnticipation, wingsJumpForwardUpForce, wingsJumpForwardForce,
              playAnimation ? wingsForwardStartState : AnimatorName()};
  }
  return {};
}

/// The body stands still until the take-off; a platform goes on carrying it.
void PlayerStateJumping::Gather(JumpType type) {
  player->SetMovementState(State::Jumping);
  player->EnablePhysics();
  player->SetFlip(false);
  if (AudioProperties* audio = player->GetAudioProperties()) audio->SetSwitch("playerMovement", "jumping");
  currentJumpType = type;
}

void PlayerStateJumping::LeaveGround(float forward, float up) {
  player->rigidBody2D->freeze = PlayerBehaviour::rotationOnly;
  if (player->soundManager)
    player->soundManager->PlaySingleSound(CharacterSoundManager::CharacterSound::Jump);
  player->rigidBody2D->velocity = {player->facingRight ? forward : -forward, up};
  startedJumpMovement = true;
}

Routine PlayerStateJumping::RiseAndReach() {
  while (player->rigidBody2D->velocity.y > 0) {
    CheckForGrabHit(false, true);
    co_await NextFrame();
  }
}

Routine PlayerStateJumping::StartJumpMovement(JumpType type, bool playAnimation) {
  Gather(type);
  const bool withWings = type == JumpType::JumpWingsUp || type == JumpType::JumpWingsForward;
  const TakeOff takeOff = withWings ? TakeOff() : TakeOffOf(type, playAnimation);
  if (takeOff.animation.hash != 0) player->characterAnimator->Play(takeOff.animation);
  if (!player->currentPlatform) player->rigidBody2D->freeze = {true, true, true};
  player->ResetVelocity();
  for (float elapsed = 0; elapsed < takeOff.wait;) {
    elapsed += Time::Delta();
    co_await NextFrame();
  }
  LeaveGround(takeOff.forward, takeOff.up);
  co_await RiseAndReach();
}

Routine PlayerStateJumping::StartWingsJump(JumpType type, bool playAnimation) {
  Gather(type);
  const bool withWings = type == JumpType::JumpWingsUp || type == JumpType::JumpWingsForward;
  const TakeOff takeOff = withWings ? TakeOffOf(type, playAnimation) : TakeOff();
  if (takeOff.animation.hash != 0) player->characterAnimator->Play(takeOff.animation);
  if (!player->currentPlatform) player->rigidBody2D->freeze = {true, true, true};
  player->ResetVelocity();
  co_await Seconds(takeOff.wait);
  LeaveGround(takeOff.forward, takeOff.up);
  if (AchievementManager::Instance) AchievementManager::Instance->RegisterWingJump();
  co_await RiseAndReach();
  StartDescent();
}

/// At the highest point. With several physics steps in a frame one of them sees it before the routine.
void PlayerStateJumping::StartDescent() {
  if (currentJumpType == JumpType::JumpWingsUp) player->characterAnimator->Play(wingsUpTransState);
  if (currentJumpType == JumpType::JumpWingsForward) player->characterAnimator->Play(wingsForwardTransState);
  player->SetMovementState(State::Falling);
}

void PlayerStateJumping::TriggerWingJumpActionsFromAnimation(JumpType jumpType) {
  const Ref<GameAction> actions = jumpType == JumpType::JumpWingsForward ? actionsOnWingsJumpForward
                                  : jumpType == JumpType::JumpWingsUp    ? actionsOnWingsJumpUp
                                                                         : nullptr;
  if (actions) GameAction::ActivateAllGameActions(actions);
}

// She was switched off before the take-off, which will not come any more.
void PlayerStateJumping::OnEnabled() {
  if (!player || player->movementState != State::Jumping || startedJumpMovement) return;
  player->rigidBody2D->freeze = PlayerBehaviour::rotationOnly;
  player->SetMovementState(State::Idle);
}

void PlayerStateJumping::ResetState() {
  PlayerStateInAir::ResetState();
  startedJumpMovement = false;
  StopAllRoutines();
}

void PlayerStateJumping::FixedUpdateState() {
  if (!startedJumpMovement) return;
  switch (currentJumpType) {
    case JumpType::JumpUp:
      if (AirControlPossible(minGroundDistForControlNormal)) {
        TurnToInput();
        Steer(inAirMovementSpeed, inAirSpeedModifier);
      }
      break;
    case JumpType::JumpWingsUp:
    case JumpType::JumpWingsForward:
      if (AirControlPossible(minGroundDistForControlWings)) {
        if (TurnToInput()) flippedInAir = true;
        // A leap keeps its own speed until she turns.
        if (currentJumpType == JumpType::JumpWingsUp || flippedInAir) {
          Steer(wingsJumpInAirMovementSpeed, wingsJumpInAirSpeedModifier);
        }
      }
      break;
    default:
      break;
  }
  PlayerStateInAir::FixedUpdateState();
  if (player->rigidBody2D->velocity.y < 0 && !player->grounded) StartDescent();
}

bool PlayerStateJumping::AirControlPossible(float minGroundDistance) {
  static const LayerMask defaultLayer = LayerMask::Of("Default");
  const RaycastHit2D ground = Physics2DExtensions::FilterOutIgnoredCollision(
      Physics2D::Raycast(player->legsCollider->Bounds().min, {0, -1}, minGroundDistance, defaultLayer),
      player->legsCollider);
  if (ground || std::abs(player->moveValueX) < player->groundState->walkThreshold) return false;
  player->rigidBody2D->freeze = PlayerBehaviour::rotationOnly;
  return true;
}

void PlayerStateJumping::StartUnderEdgeJump() {
  currentGrabCheck = player->CheckIfUnderGrabable();
  if (!currentGrabCheck) return;
  currentEdgeArea = currentGrabCheck->object->GetComponent<EdgeArea>();
  if (!currentEdgeArea || !currentEdgeArea->canAutoJump) {
    if (currentEdgeArea && currentEdgeArea->playTryGrabAnimation) {
      ArrivedUnderEdge();
    } else if (currentGrabCheck->object->GetComponent<FenceArea>()) {
      StartRoutine(StartJumpMovement(JumpType::JumpUpEdge, false));
    } else {
      player->characterAnimator->Play(jumpUpStartState);
    }
    return;
  }
  const Rect ledge = currentGrabCheck->Bounds();
  const float outward = player->legsCollider->WorldRadius() - player->ledgingState->animationHangingXOffset;
  const Vector3 place = player->transform->Position();
  const float standX =
      currentGrabCheck->object->HasTag("GrabableLeft") ? ledge.min.x - outward : ledge.max.x + outward;
  const float way = standX - place.x;
  const int found =
      Physics2D::CircleCastNonAlloc(player->legsCollider->Bounds().Center() + Vector2{0, aboveTheFloor},
                                    player->legsCollider->WorldRadius(), {way, 0}, underEdgeObstacleHits,
                                    std::max(std::abs(way) - beforeTheWall, 0.0f), player->obstacleLayers);
  const bool isBlocked = Physics2DExtensions::FilterOutIgnoredCollisionsNonAlloc(
                             {underEdgeObstacleHits.data(), size_t(found)}, player->legsCollider) > 0;
  if (isBlocked) {
    player->characterAnimator->Play(jumpUpStartState);
  } else if (std::abs(way) <= nearEnoughToJump) {
    ArrivedUnderEdge();
  } else {
    player->WalkThere(*this, {standX, place.y, place.z}, {.canRun = true, .walkThreshold = 0},
                      [this](bool arrived) {
                        if (arrived) ArrivedUnderEdge();
                      });
  }
}

void PlayerStateJumping::ArrivedUnderEdge() {
  player->SetMovementState(State::MovementTransition);
  const bool isLeft = currentGrabCheck && currentGrabCheck->object->HasTag("GrabableLeft");
  const bool isRight = currentGrabCheck && currentGrabCheck->object->HasTag("GrabableRight");
  const bool walksThere = currentEdgeArea && currentEdgeArea->canAutoJump;
  if ((walksThere && isLeft && !player->facingRight) || (isRight && player->facingRight)) {
    player->characterAnimator->Play(YsraAnimator::idleAlert);
    player->SetFlip(true);
    player->Flipped.Remove(this, &PlayerStateJumping::PlayerFlipped);
    player->Flipped.Add(this, &PlayerStateJumping::PlayerFlipped);
  } else {
    StartRoutine(StartJumpMovement(JumpType::JumpUpEdge, false));
  }
}

void PlayerStateJumping::PlayerFlipped(Character&) {
  player->Flipped.Remove(this, &PlayerStateJumping::PlayerFlipped);
  const bool stillWantsToJump = player->movementState == State::MovementTransition;
  if (stillWantsToJump) StartRoutine(StartJumpMovement(JumpType::JumpUpEdge, false));
}

}  // namespace VesperinYsra
