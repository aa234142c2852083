// Walking somewhere by herself, and small moves by an offset.

#include <charconv>

#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "game/common/Physics2DExtensions.h"
#include "game/common/YsraAnimator.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/PlayerHold.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/player/states/PlayerStateInAir.h"
#include "game/traversal/TraversalState.h"
#include "game/traversal/stairs/PlayerStateOnSideStairs.h"
#include "game/traversal/tunnels/PlayerStateCrawling.h"
#include "game/world/platforms/Platform_PressurePlate.h"

namespace VesperinYsra {

namespace {

constexpr float nearEnoughToStand = 0.2f;  ///< no step is worth it below this distance
constexpr float behindHer = 0.05f;         ///< a target farther back than this makes her turn
constexpr float stoppingDistance = 0.2f;   ///< of the clip with which she stops walking
constexpr float slowestStep = 0.3f;        ///< units a second; more slowly she does not arrive
constexpr float patience = 3;              ///< seconds for which she walks against what is in her way

/// Stands for a walk to those who await it. EndWalk finishes or stops it.
Routine WaitUntilEnded() {
  co_await Until([] { return false; });
}

}  // namespace

bool WalkProgress::IsBlocked(float distance) {
  blockedFor = distance < nearest ? 0 : blockedFor + Time::PhysicsStep();
  nearest = std::min(nearest, distance);
  if (blockedFor <= patience) return false;
  Log::Info("She cannot walk on: something is in her way");  // perhaps a crate that she has pushed there
  return true;
}

void PlayerBehaviour::MoveToTarget(Vector3 target, bool targetIsEdge) {
  MoveToTarget(target, false, groundState->canRun, autoMoveWalkThreshold, targetIsEdge);
}

void PlayerBehaviour::MoveToTarget(Vector3 target, bool useInput, bool canRun, bool targetIsEdge) {
  MoveToTarget(target, useInput, canRun, autoMoveWalkThreshold, targetIsEdge);
}

void PlayerBehaviour::MoveToTarget(Vector3 target, bool useInput, bool canRun, float walkThreshold,
                                   bool targetIsEdge) {
  PlayerHold::InterruptTransitions(*this);
  const bool crawls = currentState == crawlingState && crawlingState->IsUnderRoof();
  if (!crawls) TraversalState::LetGoOfAll(*this);
  movementByOffset.Stop();
  StopAutomovement();
  if (currentState == onSideStairsState) onSideStairsState->PutOnSlope();
  if (crawls) {
    crawlingState->destination = target.x;
  } else {
    LeaveCurrentState();
  }
  useNormalAutoMove = true;
  Ref<Platform_Moving> platform = currentPlatform.As<Platform_Moving>();
  if (platform && !crawls && (targetIsEdge || platform->IsMoving())) {
    useNormalAutoMove = false;
    StartAutoMovementToTargetOnPlatform(target, walkThreshold);
  } else {
    currentAutoMovement =
        StartRoutine(AutoMovementToTarget(target, {useInput, canRun, walkThreshold, targetIsEdge}));
  }
  Log::Info("Start automovement", this);
}

void PlayerBehaviour::LeaveCurrentState() {
  if (!currentState) return;
  currentState->ResetState();
  currentState = previousState = nullptr;
}

void PlayerBehaviour::WalkThere(Component& owner, Vector3 target, const WalkManner& manner, AfterWalk then) {
  MoveToTarget(target, manner.useInput, manner.canRun, manner.walkThreshold, manner.targetIsEdge);
  afterWalkOwner = owner;
  afterWalk = std::move(then);
}

void PlayerBehaviour::WalkThere(Component& owner, Vector3 target, AfterWalk then) {
  WalkThere(owner, target, DefaultWalkManner(), std::move(then));
}

WalkManner PlayerBehaviour::DefaultWalkManner() const {
  return {.canRun = groundState->canRun, .walkThreshold = autoMoveWalkThreshold};
}

RoutineHandle PlayerBehaviour::WalkTo(Vector3 target, const WalkManner& manner) {
  MoveToTarget(target, manner.useInput, manner.canRun, manner.walkThreshold, manner.targetIsEdge);
  return Restart(awaitedWalk, WaitUntilEnded());
}

void PlayerBehaviour::EndWalk(bool arrived) {
  AfterWalk then = std::exchange(afterWalk, nullptr);
  RoutineHandle walk = std::exchange(awaitedWalk, {});
  PlayerHold::WalkEnded(*this, arrived);
  if (arrived) {
    walk.Finish();
  } else {
    walk.Stop();
  }
  if (then && afterWalkOwner) then(arrived);
}

void PlayerBehaviour::StopAutomovement() {
  const bool wasWalking = AutoMovement();
  SetAutoMovement(false);
  autoMovementPaused = false;
  autoMovingFromStairs = false;
  currentAutoMovement.Stop();
  characterAnimator->SetInt(YsraAnimator::movementState, int(movementState));  // she may have been stopping
  TakeUpState(wasWalking);
  Log::Info("Stop automovement", this);
  EndWalk(false);
}

/// While she walked by herself, only the value of her movement state changed.
void PlayerBehaviour::TakeUpState(bool wasWalking) {
  if (wasWalking && currentState && currentState != StateOf(movementState)) LeaveCurrentState();
  const bool isInTransition = movementState == CharacterMovementState::MovementTransition && !wasWalking;
  if (currentState || isInTransition) return;
  if (IgnoreStateAssignment) {
    SetMovementState(CharacterMovementState::Idle);
  } else if (StateOf(movementState).As<PlayerStateInAir>()) {
    SetMovementState(CharacterMovementState::MovementTransition);  // so that falling begins anew
    SetMovementState(CharacterMovementState::Falling);
  } else {
    currentState = groundState;
    // Under a lock it does not act, and she would run on the spot.
    if (PlayerMovementLocked()) SetMovementState(CharacterMovementState::Idle);
  }
}

void PlayerBehaviour::PauseAutoMovement() {
  if (!autoMovement) return;
  autoMovementPaused = true;
  ResetVelocity();
}

Vector2 PlayerBehaviour::AutoStep() {
  const Vector2 direction =
      groundNormalCheckHit ? directionVector.Normalized() : Vector2{facingRight ? 1.0f : -1.0f, 0};
  const Vector2 next = rigidBody2D->Position() + direction * (animatedSpeed * Time::PhysicsStep());
  rigidBody2D->MoveTo(next);
  return next;
}

void PlayerBehaviour::ShowAutoStep(bool runs) {
  SetMovementState(runs ? CharacterMovementState::Running : CharacterMovementState::Walking);
  if (!characterAnimator->GetState().HasTag(YsraAnimator::groundMovementTag)) {
    characterAnimator->Play(runs ? YsraAnimator::runStart : YsraAnimator::walkStart);
  }
}

Routine PlayerBehaviour::AutoMovementToTarget(Vector3 target, WalkManner manner) {
  SetAutoMovement(true);
  if (inLateUpdate) co_await NextFrame();
  co_await EndOfFrame();
  if (currentState == crawlingState) co_await crawlingState->CrawlToDestination();
  if (movementState != CharacterMovementState::Crawling) {
    LeaveCurrentState();  // she has come out of a passage
    co_await WalkOnFeetTo(target.x, manner);
  }

  const Vector3 place = transform->Position();
  transform->SetPosition({target.x, place.y, place.z});
  SetAutoMovement(false);
  autoMovingFromStairs = false;
  co_await NextPhysicsStep();
  Arrive();
  // Whoever heard of it may have begun something else.
  if (movementState == CharacterMovementState::MovementTransition) {
    FreezeXPosition();
  } else if (!AutoMovement() && (!currentState || currentState == groundState)) {
    const float input = manner.useInput && !PlayerMovementLocked() ? std::abs(moveValueX) : 0;
    if (manner.canRun && input > groundState->runThreshold) {
      SetMovementState(CharacterMovementState::Running);
    } else if (input > groundState->walkThreshold) {
      SetMovementState(CharacterMovementState::Walking);
    } else {
      SetMovementState(CharacterMovementState::Idle);
      groundState->StayInPlace();
    }
    if (!currentState && !IgnoreStateAssignment) currentState = groundState;
  }
}

/// A walk that begins in a jump waits for its end.
bool PlayerBehaviour::HasLandedToWalk() {
  if (!StateOf(movementState).As<PlayerStateInAir>()) return true;
  if (!grounded) return false;
  ResetTopPosition();
  ResetGravity();
  ResetVelocity();
  SetMovementState(CharacterMovementState::Idle);
  return true;
}

Routine PlayerBehaviour::WalkOnFeetTo(float targetX, WalkManner manner) {
  while (!HasLandedToWalk()) co_await NextPhysicsStep();
  const bool isOnStairs = bool(onSideStairsState->CheckIfOnStairs(false));
  if (!isOnStairs) {
    co_await Until([this] {
      const AnimatorState state = characterAnimator->GetState();
      return state.HasTag(YsraAnimator::groundMovementTag) || state.HasTag(YsraAnimator::idleTag);
    });
  }
  if (characterAnimator->GetState().Is(YsraAnimator::zuviJammed))
    characterAnimator->SetTrigger(YsraAnimator::toIdle);

  const float way = targetX - transform->Position().x;
  const bool mustTurn = facingRight ? way < -behindHer : way > behindHer;
  if (std::abs(way) < nearEnoughToStand) {
    if (mustTurn) FlipCharacter();
  } else {
    rigidBody2D->freeze = rotationOnly;
    if (mustTurn && isOnStairs) FlipCharacter();  // no clip turns her there
    SetFlip(mustTurn && !isOnStairs);
    while (flip) {  // the turn clip answers
      characterAnimator->SetBool(YsraAnimator::touchingHittableObstacle, TouchingHittableObstacle());
      co_await NextPhysicsStep();
    }
    rigidBody2D->freeze = rotationOnly;
    float left = way;
    WalkProgress progress;
    bool isStopping = false;
    const auto hasStopped = [&] {
      return isStopping && grounded && !autoMovementPaused && animatedSpeed < slowestStep;
    };
    while (way * left > 0 && !hasStopped()) {
      if (!grounded) {
        if (movementState != CharacterMovementState::Falling &&
            GetPlayerDistanceToGround() > automovementFallThreshold) {
          characterAnimator->Play(YsraAnimator::runOverEdge);
          SetMovementState(CharacterMovementState::Falling);
        }
      } else if (!autoMovementPaused) {
        if (facingRight != way > 0) FlipCharacter();  // a script has turned her meanwhile
        left = targetX - AutoStep().x;
        const float distance = std::abs(targetX - transform->Position().x);
        if (progress.IsBlocked(distance)) {
          StopAutomovement();
          co_return;
        }
        const bool mayWalk = !manner.useInput || std::abs(moveValueX) < groundState->runThreshold;
        isStopping = isStopping || (!manner.useInput && distance < stoppingDistance &&
                                    characterAnimator->GetState().Is(YsraAnimator::walk));
        if (isStopping) {  // only for the eye: she has yet to arrive
          characterAnimator->SetInt(YsraAnimator::movementState, int(CharacterMovementState::Idle));
        } else {
          ShowAutoStep(!(mayWalk && (distance <= manner.walkThreshold || !manner.canRun)));
        }
      }
      co_await NextPhysicsStep();
    }
    SetFlip(false);
  }
}

void PlayerBehaviour::Arrive() {
  EndWalk(true);
  CharacterArrivedAtTargetEvent();
}

void PlayerBehaviour::StartAutoMovementToTargetOnPlatform(Vector3 target, float walkThreshold) {
  const Vector3 position = transform->Position();
  platformTargetPosition = {target.x, position.y, target.z};
  platformStartDirectionVector = platformTargetPosition - position;
  autoMovePlatformWalkThreshold = walkThreshold;
  platformWalk = {};
  if (target.x > position.x ? !facingRight : target.x < position.x && facingRight) SetFlip(true);
  autoMovement = true;
}

void PlayerBehaviour::AutoMovementToTargetOnPlatform(Vector3 platformOffset) {
  if (!AutoMovementOnPlatform()) return;  // an ordinary walk on a platform that rests carries itself
  platformTargetPosition += platformOffset;
  if (!HasLandedToWalk() || flip || autoMovementPaused) return;
  rigidBody2D->freeze = rotationOnly;
  const float way = platformStartDirectionVector.x;
  if (way != 0 && facingRight != way > 0) FlipCharacter();
  const Vector2 next = AutoStep() + Vector2(platformOffset);
  const float distance = std::abs(platformTargetPosition.x - transform->Position().x);
  if (platformWalk.IsBlocked(distance)) return StopAutomovement();
  ShowAutoStep(distance > autoMovePlatformWalkThreshold && groundState->canRun);
  const Vector2 left = Vector2(platformTargetPosition) - next;
  if (grounded && Dot(left, Vector2(platformStartDirectionVector)) > 0) return;
  autoMovement = false;
  if (grounded) {
    SetMovementState(CharacterMovementState::Idle);
  } else {
    characterAnimator->Play(YsraAnimator::runOverEdge);
    SetMovementState(CharacterMovementState::Falling);
  }
  Arrive();
}

bool PlayerBehaviour::IsObstacleOnTheWay(Vector2 offset) {
  const Rect body = bodyCollider->Bounds();
  const int found = Physics2D::BoxCastNonAlloc(body.Center(), body.Size(), 0, offset, raycastHits,
                                               offset.Length(), obstacleLayers);
  return Physics2DExtensions::FilterOutIgnoredCollisionsNonAlloc({raycastHits.data(), size_t(found)},
                                                                 legsCollider) > 0;
}

/// At once: a requested move would lose against the next step on the ground.
void PlayerBehaviour::MoveByOffset(Vector2 offset) {
  if (!facingRight) offset.x = -offset.x;
  if (offset == Vector2{} || IsObstacleOnTheWay(offset)) return;
  transform->SetPosition(transform->Position() +
                         Vector3(GetDirectionVector(groundNormalCheckHit.normal, offset, 45)));
}

void PlayerBehaviour::MoveByOffsetFrameDelay(Vector2 offset) {
  movementByOffset.Stop();
  MoveByOffset(offset);
}

void PlayerBehaviour::MoveByOffsetTimeDelay(Vector2 offset, float waitTime) {
  Restart(movementByOffset, DelayedMoveByOffset(offset, waitTime));
}

Routine PlayerBehaviour::DelayedMoveByOffset(Vector2 offset, float waitTime) {
  co_await Seconds(waitTime);
  MoveByOffset(offset);
}

void PlayerBehaviour::MoveByOffsetFromAnimation(const std::string& offset) {
  const size_t comma = offset.find(',');
  if (comma == offset.npos) return;
  auto number = [](std::string_view text) {
    while (!text.empty() && text.front() == ' ') text.remove_prefix(1);
    float value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
  };
  const float x = number(std::string_view(offset).substr(0, comma));
  const float y = number(std::string_view(offset).substr(comma + 1));
  transform->SetPosition(transform->Position() + Vector3{facingRight ? x : -x, y, 0});
  CheckForGround(true, true);
}

}  // namespace VesperinYsra
