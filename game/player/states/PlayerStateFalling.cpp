#include "game/player/states/PlayerStateFalling.h"

#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/camera/CameraInGame.h"
#include "game/common/Physics2DExtensions.h"
#include "game/common/YsraAnimator.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/Wings.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/player/states/PlayerStateJumping.h"
#include "game/traversal/stairs/PlayerStateOnSideStairs.h"
#include "game/world/platforms/Platform_PressurePlate.h"

namespace VesperinYsra {

using State = Character::CharacterMovementState;

COMPONENT(PlayerStateFalling, PlayerStateInAir) {
  FIELD(fallMoveSpeed);
  FIELD(softFallMoveSpeed);
  FIELD(inAirSpeedModifier);
  FIELD(heavyFallDistance);
  FIELD(softFallGroundThreshold);
  FIELD(softFallGravityScale);
  FIELD(softFallInitialYVelocity);
  FIELD(softFallInitialXVelocity);
}

namespace {

const AnimatorName landSoftenedState = YsraAnimator::State("Ysra_land_softened");
constexpr float catchDelay = 0.17f;  ///< seconds until the wings have opened
constexpr float stopHeight = 1;      ///< above stairs and platforms that move: lower, the fall ends at once

}  // namespace

void PlayerStateFalling::StartState() {
  PlayerStateInAir::StartState();
  player->jumpingState->reachedForGrabable = false;
  player->rigidBody2D->freeze = PlayerBehaviour::rotationOnly;
  player->AssignTopPosition();
}

void PlayerStateFalling::ResetState() {
  PlayerStateInAir::ResetState();
  if (!player->isClone && CameraInGame::Instance && CameraInGame::Instance->tempFollowSpeedAssigned) {
    CameraInGame::Instance->ResetFollowSpeedSmoothly(cameraFollowSpeedResetTime);
  }
  CancelSoftFallMovement();
}

void PlayerStateFalling::FixedUpdateState() {
  FollowWithCamera();
  if (IsHeavyFallNearGround()) {
    currentSoftFallMovement = StartRoutine(StartSoftFallMovement());
    return;
  }
  if (player->characterAnimator->GetState().Is(YsraAnimator::fall)) {
    if (TurnToInput()) flippedInAir = true;
    if (std::abs(player->moveValueX) >= player->groundState->walkThreshold) {
      Steer(player->movementState == State::SoftFall ? softFallMoveSpeed : fallMoveSpeed, inAirSpeedModifier);
    }
  }
  PlayerStateInAir::FixedUpdateState();
}

void PlayerStateFalling::FollowWithCamera() {
  const Ref<CameraInGame> camera = CameraInGame::Instance;
  if (player->isClone || !camera || camera->tempFollowSpeedAssigned) return;
  if (player->GetPlayerDistanceToGround() > camera->playerFallingAnticipationThreshold) {
    // Other speeds may just be on their way back to those of the zone.
    camera->StopAssignFollowSpeedSmoothly();
    camera->AssignTempFollowSpeed(camera->originalXFollowSpeed, cameraYFollowSpeed,
                                  camera->originalZFollowSpeed);
  }
}

bool PlayerStateFalling::IsHeavyFallNearGround() {
  if (player->movementState != State::Falling || !player->wings->hasWings || !player->IsTopPositionValid())
    return false;
  const int found = Physics2D::CircleCastNonAlloc(player->transform->Position(), player->groundCheckRadius,
                                                  {0, -1}, groundHits, 100, player->groundLayers);
  std::span hits(groundHits.data(), size_t(found));
  Physics2DExtensions::FilterOutIgnoredCollisionsNonAlloc(hits, player->legsCollider);
  for (const RaycastHit2D& hit : hits) {
    if (!hit) continue;
    return Distance(player->rigidBody2D->Position(), hit.point) <= softFallGroundThreshold &&
           std::abs(hit.point.y - player->topPosition.y) >= heavyFallDistance;
  }
  return false;
}

Routine PlayerStateFalling::StartSoftFallMovement() {
  player->SetMovementState(State::SoftFall);
  SetSoftFallVelocity(catchDelay);
  player->characterAnimator->SetBool(YsraAnimator::touchingHittableObstacle,
                                     player->TouchingHittableObstacle());
  co_await player->PlayAnimation(landSoftenedState, 0.0f);
  FinishSoftFallMovement();
}

void PlayerStateFalling::FinishSoftFallMovement() {
  if (IsOverStairs(softFallGroundThreshold + 1)) {
    player->SetMovementState(State::MovementTransition);
  } else {
    player->SetMovementState(State::Idle);
    player->characterAnimator->SetTrigger(YsraAnimator::toIdle);
  }
  JustLandedOnGround();
}

void PlayerStateFalling::SetSoftFallVelocity(float delay) {
  CancelCalls(&PlayerStateFalling::SetSoftFallVelocityDelayed);
  if (!IsOverStairs(stopHeight) && !IsOverPlatform(stopHeight)) {
    CallLater(delay, &PlayerStateFalling::SetSoftFallVelocityDelayed);
    return;
  }
  player->ResetGravity();
  player->ResetVelocity();
  player->FreezeXPosition();
  player->characterAnimator->SetBool(YsraAnimator::onStairSlope, true);
}

void PlayerStateFalling::SetSoftFallVelocityDelayed() {
  player->rigidBody2D->velocity = {softFallInitialXVelocity, softFallInitialYVelocity};
  player->rigidBody2D->gravityScale = softFallGravityScale;
}

bool PlayerStateFalling::IsOverStairs(float height) const {
  return bool(Below(height, player->onSideStairsState->stairLayerMask));
}

bool PlayerStateFalling::IsOverPlatform(float height) const {
  const RaycastHit2D hit = Below(height, LayerMask::Of("Default"));
  return hit && hit.collider->object->GetComponent<Platform_PressurePlate>();
}

void PlayerStateFalling::CancelSoftFallMovement() {
  currentSoftFallMovement.Stop();
  CancelCalls(&PlayerStateFalling::SetSoftFallVelocityDelayed);
  player->ResetGravity();
}

void PlayerStateFalling::CutSoftFallMovement() {
  Log::Info("cut soft fall", this);
  CancelSoftFallMovement();
  player->SetMovementState(State::Idle);
  JustLandedOnGround();
}

}  // namespace VesperinYsra
