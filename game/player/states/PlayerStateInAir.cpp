#include "game/player/states/PlayerStateInAir.h"

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "game/common/Physics2DExtensions.h"
#include "game/common/YsraAnimator.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/states/PlayerStateFalling.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/traversal/fences/PlayerStateOnFence.h"
#include "game/traversal/ladders/PlayerStateClimbing.h"
#include "game/traversal/ledges/PlayerStateLedging.h"
#include "game/traversal/stairs/PlayerStateOnSideStairs.h"
#include "game/world/platforms/Platform_PressurePlate.h"

namespace VesperinYsra {

using State = Character::CharacterMovementState;

COMPONENT(PlayerStateInAir, IPlayerState) {
  FIELD(cameraYFollowSpeed);
  FIELD(cameraFollowSpeedResetTime);
  STATE(landingDistanceY);
}

namespace {

const Character::LayerNames interactableLayers{"InteractableArea"};
const Character::LayerNames grabableLayers{"EnvironmentLayer", "InteractableArea"};
const Character::Tags grabableTags{"GrabableLeft", "GrabableRight"};
constexpr Vector2 down{0, -1};

}  // namespace

void PlayerStateInAir::ResetState() {
  player->currentlyGrabbedCollider = nullptr;
  player->ResetGravity();
}

void PlayerStateInAir::FixedUpdateState() {
  if (HasLanded()) {
    JustLandedOnGround();
  } else if (!CheckForGrabHit(true, false)) {
    CatchSomething();
  }
}

bool PlayerStateInAir::HasLanded() const {
  const AnimatorState animation = player->characterAnimator->GetState();
  if (player->grounded) {
    if (player->movementState == State::Falling || animation.Is(YsraAnimator::fall)) return true;
    // The ground that a jump leaves is no landing; neither is there a reason to wait once she no longer
    // rises, as below a low ceiling.
    if (player->movementState == State::Jumping &&
        (!player->WasGrounded() || player->rigidBody2D->velocity.y <= 0)) {
      return true;
    }
  }
  return animation.HasTag(YsraAnimator::idleTag) || animation.HasTag(YsraAnimator::groundMovementTag);
}

bool PlayerStateInAir::CheckForGrabHit(bool fromAir, bool useObstacleCheck) {
  const Ref<Collider2D> ledge =
      useObstacleCheck ? player->CheckForEnvironmentLayer(player->obstacleCheckUpperTop->Position(),
                                                          player->obstacleCheckLowerBottom->Position(),
                                                          grabableTags, grabableLayers)
                       : player->CheckForEnvironmentLayer(player->grabCheck->Position(), player->grabRadius,
                                                          grabableTags, grabableLayers);
  if (!ledge || ledge == player->currentlyGrabbedCollider) return false;
  player->ledgingState->StartAttachingToGrabable(ledge.As<BoxCollider2D>(), fromAir);
  return true;
}

bool PlayerStateInAir::CatchSomething() {
  const Vector2 top = player->obstacleCheckUpperTop->Position();
  const Ref<Collider2D> fence = player->CheckForEnvironmentLayer(
      top, player->obstacleCheckLowerBottom->Position(), {"Fence"}, interactableLayers);
  player->characterAnimator->SetBool(YsraAnimator::fenceClimbIdle, bool(fence));
  if (fence && fence != player->currentlyGrabbedCollider) {
    player->fallingState->CancelSoftFallMovement();
    player->onFenceState->FromAirToFence(fence, true);
    return true;
  }
  const Vector2 middle = player->obstacleCheckUpperBottom->Position();
  const Ref<BoxCollider2D> step =
      player->CheckForEnvironmentLayer(top, middle, {"SmallClimb"}, interactableLayers).As<BoxCollider2D>();
  if (step) {
    player->fallingState->CancelSoftFallMovement();
    player->ledgingState->LandedOnLedge(step);
    return true;
  }
  if (const Ref<Collider2D> ladder = player->CheckForEnvironmentLayer(top, middle, {"Climbable"})) {
    player->climbingState->AttachToLadder(ladder);
    return true;
  }
  const Ref<Collider2D> ground = player->CurrentGround();
  if (player->previousMovementState != State::OnSideStairs && ground &&
      ground->object->Layer() == player->onSideStairsState->stairLayer) {
    player->characterAnimator->SetBool(YsraAnimator::onStairSlope, true);
    player->onSideStairsState->StartStairMovement(ground, true);
    return true;
  }
  return false;
}

bool PlayerStateInAir::LandsBesidePlatform() {
  const Ref<Collider2D> ground = player->CurrentGround();
  const Ref<Platform_Moving> platform = player->CurrentGroundPlatform.As<Platform_Moving>();
  if (!ground || !platform || !platform->applyEdgeFallCheck) return false;
  const bool isOnRightHalf = player->transform->Position().x > ground->Bounds().Center().x;
  if (isOnRightHalf == player->facingRight) return false;
  const Rect legs = player->legsCollider->Bounds();
  const float radius = player->legsCollider->WorldRadius();
  const float inward = radius * player->groundEdgeDetectMulti;
  const Vector2 heel{player->facingRight ? legs.min.x + inward : legs.max.x - inward, legs.Center().y};
  const int found = Physics2D::RaycastNonAlloc(heel, down, groundHits, radius + 0.5f, player->groundLayers);
  return Physics2DExtensions::FilterOutIgnoredCollisionsNonAlloc({groundHits.data(), size_t(found)},
                                                                 player->legsCollider) == 0;
}

void PlayerStateInAir::JustLandedOnGround() {
  if (player->movementState == State::SoftFall) return;  // which lands by itself
  Animator& animator = *player->characterAnimator;
  if (LandsBesidePlatform()) {
    animator.SetBool(YsraAnimator::ground, false);
    return;
  }
  if (player->IsTopPositionValid()) {
    landingDistanceY = std::abs(player->topPosition.y - player->transform->Position().y);
  }
  animator.SetFloat(YsraAnimator::landingHeight, landingDistanceY);
  player->ResetTopPosition();
  player->ResetGravity();
  const float speedX = player->rigidBody2D->velocity.x;
  player->ResetVelocity();
  const Ref<Collider2D> fence = player->CheckForEnvironmentLayer(
      player->groundCheck->Position(), player->groundCheckRadius, {"Fence"}, interactableLayers);
  if (fence) {
    player->onFenceState->FromAirToFence(fence, false);
    return;
  }
  const Ref<Collider2D> ground = player->CurrentGround();
  if (ground && ground->object->Layer() == player->onSideStairsState->stairLayer) {
    animator.SetBool(YsraAnimator::onStairSlope, true);
    player->onSideStairsState->StartStairMovement(ground, true);
    return;
  }
  player->SetMovementState(State::Idle);
  player->CheckForPlatform();
  // The ground state acts from the next step on. Who runs on does not stand still in this one.
  const bool runsOn =
      player->moveValueX * speedX > 0 && std::abs(player->moveValueX) > player->groundState->runThreshold;
  if (runsOn)
    player->rigidBody2D->MoveTo(player->rigidBody2D->Position() + Vector2{speedX * Time::PhysicsStep(), 0});
}

RaycastHit2D PlayerStateInAir::Below(float distance, LayerMask layers) const {
  return Physics2DExtensions::FilterOutIgnoredCollision(
      Physics2D::Raycast(player->transform->Position(), down, distance, layers), player->legsCollider);
}

bool PlayerStateInAir::TurnToInput() {
  const float backward = player->facingRight ? -player->moveValueX : player->moveValueX;
  if (backward <= 0) return false;
  player->FlipCharacter();
  return true;
}

void PlayerStateInAir::Steer(float speed, float rate) {
  Vector2& velocity = player->rigidBody2D->velocity;
  velocity.x = Lerp(velocity.x, player->facingRight ? speed : -speed, Time::PhysicsStep() * rate);
}

}  // namespace VesperinYsra
