#include "game/player/states/PlayerStateGrounded.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "game/common/InputNames.h"
#include "game/common/Physics2DExtensions.h"
#include "game/common/YsraAnimator.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/Wings.h"
#include "game/player/edges/EdgeArea.h"
#include "game/player/states/PlayerStateJumping.h"
#include "game/player/states/PlayerStateZuvi.h"
#include "game/scripting/GameAction.h"
#include "game/services/input/InputManager.h"
#include "game/traversal/rails/PlayerStateOnRail.h"
#include "game/world/platforms/Platform_PressurePlate.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

using State = Character::CharacterMovementState;

COMPONENT(PlayerStateGrounded, IPlayerState) {
  FIELD(canRun);
  FIELD(canSprint);
  FIELD(moveTransitionMaxVelocityX);
  FIELD(runEdgeFallVelocityX);
  FIELD(runThreshold);
  FIELD(walkThreshold);
  FIELD(sprintCooldownTime);
  FIELD(sprintTurnAreaUpper);
  FIELD(sprintTurnAreaLower);
  FIELD(triggerOnRunStep);
  FIELD(triggerOnSprintStart);
  FIELD(triggerOnSprintStop);
  FIELD(lookAroundThreshold);
  FIELD(allowedLookAroundStates);
  FIELD(useMainControlsForLookAround);
  FIELD(frameSkipCount);
  FIELD(frameSkipIdleCount);
  FIELD(runThresholdMobile);
  FIELD(walkThreholdMobile);
  FIELD(sprintThresholdMobile);
  STATE(OnEdge);
  STATE(runningInAir);
}

namespace {

const AnimatorName lookUpState = YsraAnimator::State("Ysra_look_up_camera");
const AnimatorName lookUpBackState = YsraAnimator::State("Ysra_look_up_camera back");
const AnimatorName lookDownState = YsraAnimator::State("Ysra_look_down_camera");
const AnimatorName lookDownBackState = YsraAnimator::State("Ysra_look_down_camera back");
const AnimatorName canRunParameter = YsraAnimator::Parameter("CanRun");
const AnimatorName canSprintTurnParameter = YsraAnimator::Parameter("CanSprintTurn");
const Character::Tags climbableTags{"Climbable", "ClimbableMiddle"};
constexpr float justWalking = 0.01f;  ///< beyond the threshold of walking
constexpr float sinkSpeed = 1.5f;

/// A clone shows what the main player does: her device is jammed, so it stands still, too.
bool MainPlayerIsJammed() {
  return PlayerBehaviour::Instance &&
         PlayerBehaviour::Instance->characterAnimator->GetState().Is(YsraAnimator::zuviJammed);
}

}  // namespace

void PlayerStateGrounded::OnFirstFrame() { player->characterAnimator->SetBool(canRunParameter, canRun); }

void PlayerStateGrounded::SetCanRun(bool on) {
  canRun = on;
  player->characterAnimator->SetBool(canRunParameter, on);
}

void PlayerStateGrounded::StartState() {
  if (CheckForStairs()) return;
  player->groundCheck->SetLocalPosition(player->groundCheckGrounded->LocalPosition());
  player->onRailState->ResetCurrentLedgeAreaTrigger();
  // What led her here, like a push downward off a ladder, does not make her look down.
  lookAroundInputReset = std::abs(player->moveValueY) > lookAroundThreshold;
}

void PlayerStateGrounded::ResetState() {
  player->groundCheck->SetLocalPosition(player->groundCheckInAir->LocalPosition());
  if (player->previousMovementState == State::Sprinting) TriggerActionsOnSprintStop();
  if (edgeArea) edgeArea->resetArea = false;
  LeftEdge();
  inEdgeTransition = calculateMovementDelay = false;
  if (runningInAir) CancelRunningInAir();
  for (const AnimatorName hint : {YsraAnimator::climbAreaIdle, YsraAnimator::smallAreaClimbIdle,
                                  YsraAnimator::fenceClimbIdle, YsraAnimator::touchingHittableObstacle}) {
    player->characterAnimator->SetBool(hint, false);
  }
  StopAllRoutines();
  currentLookDirection = lookDirection::Straight;
  PlayLookAnimation();
  player->zuviState->ResetZuviJammedBehaviour();
}

void PlayerStateGrounded::UpdateWalkButton() { mobileWalkEnabled = UsesTouch() && Held(InputNames::walk); }

void PlayerStateGrounded::UpdateState() {
  const bool touch = UsesTouch();
  currentWalkThreshold = touch ? walkThreholdMobile : walkThreshold;
  currentRunThreshold = touch ? runThresholdMobile : runThreshold;
  PlayerStateJumping& jumping = *player->jumpingState;
  if (!jumping.jumpLocked && !player->characterAnimator->GetBool(YsraAnimator::fenceClimbIdle) &&
      player->movementState == State::Idle && Pressed(InputNames::jump) && !player->wings->WingsActivated() &&
      player->CheckIfUnderGrabable()) {
    jumping.StartUnderEdgeJump();
  }
  CheckForJump();
}

bool PlayerStateGrounded::CheckForJump() {
  if (player->jumpingState->jumpLocked || !Pressed(InputNames::jump)) return false;
  if (!inEdgeTransition) CheckForPerfectJump();
  return true;
}

void PlayerStateGrounded::FixedUpdateState() {
  // On the ground she is moved by position only.
  if (player->rigidBody2D->velocity != Vector2{}) player->ResetVelocity();
  CheckForEdgeBehaviour(false);
  if (inEdgeTransition || player->autoMovement) return;
  if (runningInAir && std::abs(player->moveValueX) < currentWalkThreshold) CancelRunningInAir();
  if (FallOverEdge() || CheckForSmallClimb() || CheckForPullDown() || CheckForFenceClimb()) return;
  RequestTurn();
  player->characterAnimator->SetBool(YsraAnimator::touchingHittableObstacle,
                                     player->TouchingHittableObstacle() && !player->Flip());
  if (CheckForStairs()) return;
  CalculateMovementState(MoveSpeed());
  const Ref<Collider2D> ladder = player->CheckForEnvironmentLayer(
      player->obstacleCheckUpperTop->Position(), player->obstacleCheckUpperBottom->Position(), climbableTags);
  player->characterAnimator->SetBool(YsraAnimator::climbAreaIdle, bool(ladder));
  const Ref<Platform_Moving> platform = player->currentPlatform.As<Platform_Moving>();
  if (!platform || !platform->IsMovingPhysics())
    GroundMovement();  // else the platform calls it in its own step
}

void PlayerStateGrounded::RequestTurn() {
  sprintTurnHit = Physics2DExtensions::FilterOutIgnoredCollision(
      Physics2D::OverlapArea(sprintTurnAreaUpper->Position(), sprintTurnAreaLower->Position(),
                             player->obstacleLayers),
      player->legsCollider);
  player->characterAnimator->SetBool(canSprintTurnParameter, !sprintTurnHit);
  const bool sprintsIntoWall =
      sprintTurnHit && player->movementState == State::Sprinting && player->animatedSpeed != 0;
  if (sprintsIntoWall || (onEdge && edgeArea && edgeArea->hasEdgeStop)) return;
  const float backward = player->facingRight ? -player->moveValueX : player->moveValueX;
  if (backward > currentWalkThreshold) player->SetFlip(true);
}

bool PlayerStateGrounded::CanMobileWalk() {
  if (player->isClone && PlayerBehaviour::Instance) {
    mobileWalkEnabled = PlayerBehaviour::Instance->groundState->mobileWalkEnabled;
  }
  return mobileWalkEnabled && player->CanMoveInCurrentDirection() &&
         !(InputManager::Instance &&
           InputManager::Instance->CheckForBlockedInput(InputManager::BlockedInput::Forward));
}

float PlayerStateGrounded::MoveSpeed() {
  const bool isBlocked = player->TouchingObstacle() && !player->Flip();
  const float input = std::abs(player->moveValueX);
  if (CanMobileWalk() && !isBlocked && input < currentWalkThreshold) return walkThreholdMobile + justWalking;
  return isBlocked || input < currentWalkThreshold ? 0 : input;
}

bool PlayerStateGrounded::SprintInput(float currentMoveSpeed) const {
  return UsesTouch() ? currentMoveSpeed > sprintThresholdMobile : Held(InputNames::sprint);
}

void PlayerStateGrounded::CalculateMovementState(float currentMoveSpeed) {
  if (player->isClone && MainPlayerIsJammed()) {
    if (!player->characterAnimator->GetState().Is(YsraAnimator::idleAlert))
      player->characterAnimator->Play(YsraAnimator::idleAlert);
    player->SetMovementState(State::Idle);
    player->SetFlip(false);
    return;
  }
  // A thumb that slips for a moment does not end a run.
  const bool isRunning = player->movementState == State::Sprinting || player->movementState == State::Running;
  if (!calculateMovementDelay && currentMoveSpeed < currentRunThreshold && isRunning) {
    calculateMovementDelay = true;
    frameDelayCounter = frameDelayIdleCounter = 0;
  }
  if (calculateMovementDelay) {
    ++frameDelayCounter;
    if (player->moveValueX != 0) {
      frameDelayIdleCounter = 0;
      if (frameDelayCounter < frameSkipCount) return;
    } else if (++frameDelayIdleCounter < frameSkipIdleCount) {
      return;
    }
    calculateMovementDelay = false;
  }

  const bool sprints = canSprint && canRun && !sprintCooldown && SprintInput(currentMoveSpeed);
  const bool goesSlowly = Held(InputNames::walk);
  if (sprints && currentMoveSpeed > currentWalkThreshold) {
    player->SetMovementState(State::Sprinting);
    player->rigidBody2D->freeze = PlayerBehaviour::rotationOnly;
  } else if (goesSlowly && currentMoveSpeed > currentWalkThreshold) {
    player->SetMovementState(State::Walking);
    player->rigidBody2D->freeze = PlayerBehaviour::rotationOnly;
  }
  if ((!goesSlowly && !sprints) || currentMoveSpeed < currentWalkThreshold) {
    if (player->movementState == State::Sprinting) TriggerActionsOnSprintStop();
    player->SetMovementState(canRun && currentMoveSpeed > currentRunThreshold ? State::Running
                             : currentMoveSpeed > currentWalkThreshold        ? State::Walking
                                                                              : State::Idle);
  }
  if (player->movementState != State::Idle) playedUniqueIdleAnimation = false;
}

void PlayerStateGrounded::StayInPlace() {
  staysInPlace = true;
  player->FreezeXPosition();
}

void PlayerStateGrounded::CheckForGroundRestrictions() {
  if (staysInPlace) {  // until the stop animation is over
    staysInPlace = player->movementState == State::Idle &&
                   player->characterAnimator->GetState().HasTag(YsraAnimator::groundMovementTag);
  }
  player->rigidBody2D->freeze = player->animatedSpeed == 0 || staysInPlace ? PlayerBehaviour::xAndRotation
                                                                           : PlayerBehaviour::rotationOnly;
}

void PlayerStateGrounded::GroundMovement() {
  if (inEdgeTransition || player->AutoMovement()) return;
  CheckForGroundRestrictions();
  const float speed = staysInPlace || (player->isClone && MainPlayerIsJammed()) ? 0 : player->animatedSpeed;
  const Vector2 direction =
      player->groundNormalCheckHit ? player->directionVector : Vector2{player->facingRight ? 1.0f : -1.0f, 0};
  player->rigidBody2D->MoveTo(player->rigidBody2D->Position() + direction * (Time::PhysicsStep() * speed) +
                              Sink());
}

/// She counts as landed a little above the ground.
/// What moves by position does not fall: she is let down onto it.
Vector2 PlayerStateGrounded::Sink() const {
  const RaycastHit2D& ground = player->groundNormalCheckHit;
  if (!ground || runningInAir) return {};
  const Vector2 legs = player->legsCollider->Bounds().Center();
  const float gap = Dot(legs - ground.point, ground.normal) - player->legsCollider->WorldRadius();
  return {0, -std::clamp(gap, 0.0f, sinkSpeed * Time::PhysicsStep())};
}

void PlayerStateGrounded::StartSprintCooldown() {
  if (sprintCooldown) return;
  sprintCooldown = true;
  CallLater(sprintCooldownTime, &PlayerStateGrounded::EnableSprint);
}

/// The player runs it: a jump that ends the turn ends the routines of this state.
void PlayerStateGrounded::CutTurning() { player->StartRoutine(FlipAtEndOfFrame()); }

Routine PlayerStateGrounded::FlipAtEndOfFrame() {
  co_await EndOfFrame();
  player->FlipCharacter();
}

void PlayerStateGrounded::TriggerActionsOnRunStep() {
  if (triggerOnRunStep) GameAction::ActivateAllGameActions(triggerOnRunStep);
}

void PlayerStateGrounded::TriggerActionsOnSprintStart() {
  if (triggerOnSprintStart) GameAction::ActivateAllGameActions(triggerOnSprintStart);
}

void PlayerStateGrounded::TriggerActionsOnSprintStop() {
  if (triggerOnSprintStop) GameAction::ActivateAllGameActions(triggerOnSprintStop);
}

void PlayerStateGrounded::LateUpdateState() {
  if (inEdgeTransition) return;
  if (!player->isClone && player->zuvi && player->zuvi->active && player->HasPressed(InputNames::zuvi))
    player->zuviState->StartUsingZuvi();
  LookAround();
}

void PlayerStateGrounded::LookAround() {
  float input = InputManager::Instance ? InputManager::Instance->GetAxis(InputNames::lookVertical,
                                                                         InputManager::InputType::Gameplay)
                                       : 0;
  if (useMainControlsForLookAround) input = std::clamp(input + player->moveValueY, -1.0f, 1.0f);
  if (lookAroundInputReset) {
    if (std::abs(input) < lookAroundThreshold) lookAroundInputReset = false;
    return;
  }
  if (player->movementState != State::Idle) return;
  lookDirection wanted = currentLookDirection;
  switch (currentLookDirection) {
    case lookDirection::Straight: {
      if (std::abs(input) < std::abs(lookAroundThreshold)) return;
      const AnimatorState state = player->characterAnimator->GetState();
      if (std::none_of(allowedLookAroundStates.begin(), allowedLookAroundStates.end(),
                       [&](const std::string& name) { return state.Is(name); })) {
        return;
      }
      if (input > std::abs(lookAroundThreshold)) wanted = lookDirection::Up;
      if (input < -std::abs(lookAroundThreshold)) wanted = lookDirection::Down;
      break;
    }
    case lookDirection::Down:
      if (input > -std::abs(lookAroundThreshold)) wanted = lookDirection::Straight;
      break;
    case lookDirection::Up:
      if (input < std::abs(lookAroundThreshold)) wanted = lookDirection::Straight;
      break;
  }
  currentLookDirection = wanted;
  PlayLookAnimation();
}

/// A look that is taken back begins in the middle, where it has come to.
void PlayerStateGrounded::PlayLookAnimation() {
  if (!lookAnimationEnabled) return;
  struct Look {
    lookDirection direction;
    AnimatorName there, back;
  };
  static const Look looks[] = {{lookDirection::Up, lookUpState, lookUpBackState},
                               {lookDirection::Down, lookDownState, lookDownBackState}};
  Animator& animator = *player->characterAnimator;
  const AnimatorState state = animator.GetState();
  const float rest = state.normalizedTime > 1 ? 0 : 1 - std::fmod(state.normalizedTime, 1.0f);
  for (const Look& look : looks) {
    const bool wanted = currentLookDirection == look.direction;
    if (state.Is(look.there)) {
      if (!wanted) animator.Play(look.back, rest);
      return;
    }
    if (state.Is(look.back)) {
      if (wanted) animator.Play(look.there, rest);
      return;
    }
  }
  for (const Look& look : looks) {
    if (currentLookDirection == look.direction) animator.Play(look.there, 0.0f);
  }
}

}  // namespace VesperinYsra
