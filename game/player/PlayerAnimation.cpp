// Playing animations on her, turning her, and what her clips call.

#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "game/common/YsraAnimator.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/Wings.h"
#include "game/player/states/PlayerStateFalling.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/player/states/PlayerStateJumping.h"
#include "game/player/states/PlayerStateZuvi.h"
#include "game/services/achievements/AchievementManager.h"
#include "game/services/achievements/AnalyticsManager.h"
#include "game/traversal/ladders/PlayerStateClimbing.h"
#include "game/traversal/ledges/PlayerStateLedging.h"

namespace VesperinYsra {

// The routines keep a copy of the name for the animator's messages: the caller's text may be gone by then.
Routine PlayerBehaviour::PlayAnimation(AnimatorName trigger, bool resetTrigger) {
  return TriggerAndWait(trigger.hash, std::string(trigger.text), resetTrigger);
}

Routine PlayerBehaviour::PlayAnimation(AnimatorName state, float normalizedTime) {
  return PlayAndWait(state.hash, std::string(state.text), normalizedTime);
}

Routine PlayerBehaviour::TriggerAndWait(int hash, std::string name, bool resetTrigger) {
  if (inLateUpdate) co_await NextFrame();
  characterAnimator->SetTrigger(name.empty() ? AnimatorName(hash) : name);
  if (!co_await Restart(currentWaitForAnimation, WaitForTriggeredAnimation(hash, resetTrigger)))
    throw Interrupted();
}

Routine PlayerBehaviour::PlayAndWait(int hash, std::string name, float normalizedTime) {
  if (inLateUpdate) co_await NextFrame();
  characterAnimator->Play(name.empty() ? AnimatorName(hash) : name, normalizedTime);
  if (!co_await Restart(currentWaitForAnimation, WaitForAnimation(normalizedTime))) throw Interrupted();
}

Routine PlayerBehaviour::WaitForAnimation(float normalizedTime) {
  co_await EndOfFrame();
  co_await Seconds(characterAnimator->GetState().length * (1 - normalizedTime));
  AnimationFinishedEvent();
}

Routine PlayerBehaviour::WaitForTriggeredAnimation(int triggerHash, bool resetTrigger) {
  co_await EndOfFrame();
  if (resetTrigger) characterAnimator->ResetTrigger(triggerHash);
  co_await Until([this] { return !characterAnimator->IsInTransition(); });
  co_await Seconds(characterAnimator->GetState().length);
  AnimationFinishedEvent();
}

void PlayerBehaviour::SetFlip(bool turn) {
  flip = turn;
  characterAnimator->SetBool(YsraAnimator::flip, turn);
}

void PlayerBehaviour::FlipFromAnimation(bool forceFlip) {
  if (forceFlip || flip) {
    FlipCharacter();
  } else {
    Log::Info("Flipping canceled", this);
  }
}

void PlayerBehaviour::FlipCharacter() {
  facingRight = !facingRight;
  const Vector3 scale = transform->LocalScale();
  transform->SetLocalScale({facingRight ? std::abs(scale.x) : -std::abs(scale.x), scale.y, scale.z});
  SetFlip(false);
  characterAnimator->SetBool(YsraAnimator::facingRight, facingRight);
  Log::Info("Flipped", this);
  FlippedEvent();
}

bool PlayerBehaviour::MayJumpFromAnimation() const {
  return !PlayerLocked() && movementState != CharacterMovementState::Crawling &&
         movementState != CharacterMovementState::Jumping &&
         movementState != CharacterMovementState::MovementTransition;
}

void PlayerBehaviour::TriggerJump(JumpType jumpType) {
  if (jumpType != JumpType::JumpUpEdge && MayJumpFromAnimation()) jumpingState->Jump(jumpType, false);
}

void PlayerBehaviour::TriggerWingsJump(JumpType jumpType) {
  if (MayJumpFromAnimation()) jumpingState->WingsJump(jumpType, false);
}

void PlayerBehaviour::TriggerActionsFromWingsJump(JumpType jumpType) {
  jumpingState->TriggerWingJumpActionsFromAnimation(jumpType);
}

void PlayerBehaviour::CheckForPerfectJump() { groundState->CheckForPerfectJump(); }
void PlayerBehaviour::CutTurning() { groundState->CutTurning(); }
void PlayerBehaviour::TriggerActionsOnRunStep() { groundState->TriggerActionsOnRunStep(); }
void PlayerBehaviour::TriggerActionsOnSprintStart() { groundState->TriggerActionsOnSprintStart(); }
void PlayerBehaviour::StartSprintCooldown() { groundState->StartSprintCooldown(); }
void PlayerBehaviour::CutLedgeClimbMovement() { ledgingState->CutLedgeClimbMovement(); }
void PlayerBehaviour::CutLedgePullUpMovement() { ledgingState->CutLedgePullUpMovement(); }
void PlayerBehaviour::CutSoftFallMovement() { fallingState->CutSoftFallMovement(); }
void PlayerBehaviour::StartJumpOff() { climbingState->StartJumpOff(); }
void PlayerBehaviour::JustLandedOnGround() { fallingState->JustLandedOnGround(); }
void PlayerBehaviour::TriggerAnimaVision() { zuviState->StartUsingZuvi(); }
void PlayerBehaviour::TriggerInteract() { Log::Info("Interact triggered from animation", this); }
void PlayerBehaviour::InterruptReflectionsTimer() {
  if (AchievementManager::Instance) AchievementManager::Instance->InterruptReflectionsTimer();
}

namespace {
void SetDepth(Ref<Wings> wings, float depth) {
  if (!wings) return;
  const Vector3 place = wings->transform->LocalPosition();
  wings->transform->SetLocalPosition({place.x, place.y, depth});
}
}  // namespace

void PlayerBehaviour::MoveWingsToFront() { SetDepth(wings, -0.1f); }
void PlayerBehaviour::MoveWingsToBack() { SetDepth(wings, 0.1f); }

void PlayerBehaviour::SpawnDust() {
  if (dustParticles && dustPosition)
    Destroy(Copy(*dustParticles, dustPosition->Position()), dustParticlesLifetime);
}

void PlayerBehaviour::SpawnSand() {
  if (showSandParticles && sandParticles && sandPosition) {
    Destroy(Copy(*sandParticles, sandPosition->Position()), sandPartcilesLifeTime);
  }
}

void PlayerBehaviour::SpawnSplash(FootSplashState footSplashState) {
  struct Splash {
    Ref<Transform> position;
    const char* state;
  };
  const Splash splashes[] = {{splashPositionLight, "Effect_footsplash3"},
                             {splashPositionMedium, "Effect_footsplash2"},
                             {splashPositionHeavy, "Effect_footsplash"}};
  if (!showSplash || !splashGraphics || size_t(footSplashState) >= std::size(splashes)) return;
  const Splash& splash = splashes[size_t(footSplashState)];
  SceneObject& copy = Copy(*splashGraphics->object, splash.position->Position());
  Vector3 scale = splash.position->LocalScale();
  scale.x *= Sign(transform->WorldScale().x);
  copy.GetTransform().SetLocalScale(scale);
  Ref<Animator> animator = copy.GetComponent<Animator>();
  animator->Play(splash.state);
  Destroy(copy, animator->GetState().length);
}

void PlayerBehaviour::StopCurrentStateCoroutines() {
  if (!currentState) return;
  currentState->StopAllRoutines();
  Log::Info("Stopped coroutine on state: " + currentState->object->name, this);
}

void PlayerBehaviour::TrackPlayer() {
  const Vector3 position = transform->Position();
  AnalyticsManager::SendHeatmapEvent("PlayerPosition", position.x, position.y, float(Time::Now()));
  CallLater(0.5f, &PlayerBehaviour::TrackPlayer);
}

}  // namespace VesperinYsra
