// Climbing a ladder, and the ways off it.

#include <algorithm>

#include "engine/animation/Animator.h"
#include "game/common/InputNames.h"
#include "game/common/YsraAnimator.h"
#include "game/core/GameManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/edges/EdgeArea.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/player/states/PlayerStateJumping.h"
#include "game/traversal/ladders/ClimbArea.h"
#include "game/traversal/ladders/PlayerStateClimbing.h"
#include "game/traversal/ledges/PlayerStateLedging.h"
#include "game/traversal/rails/PlayerStateOnRail.h"

namespace VesperinYsra {

namespace {

const AnimatorName grab = YsraAnimator::State("Ysra_ladder_grab");
const AnimatorName sideUpLeft = YsraAnimator::State("Ysra_ladder_climb_up_side_left");
const AnimatorName sideUpRight = YsraAnimator::State("Ysra_ladder_climb_up_side_right");
const AnimatorName sideDownLeft = YsraAnimator::State("Ysra_ladder_climb_down_side_left");
const AnimatorName sideDownRight = YsraAnimator::State("Ysra_ladder_climb_down_side_right");
const AnimatorName sideIdleLeft = YsraAnimator::State("Ysra_ladder_climb_side_idle_left");
const AnimatorName sideEnd = YsraAnimator::State("Ysra_ladder_climb_down_end_side");
const AnimatorName middleUpLeft = YsraAnimator::State("Ysra_ladder_climb_up_back_left");
const AnimatorName middleUpRight = YsraAnimator::State("Ysra_ladder_climb_up_back_right");
const AnimatorName middleDownRight = YsraAnimator::State("Ysra_ladder_climb_down_back_right");
const AnimatorName middleEnd = YsraAnimator::State("Ysra_ladder_climb_down_end_back");
const AnimatorName middleFall = YsraAnimator::State("Ysra_ladder_back_fall");
const AnimatorName lookout = YsraAnimator::State("Ysra_ladder_lookout");
const AnimatorName lookoutIdle = YsraAnimator::State("Ysra_ladder_lookout_idle");
const AnimatorName lookoutReversed = YsraAnimator::State("Ysra_ladder_lookout_reversed");
const AnimatorName jumpOff = YsraAnimator::State("Ysra_ladder_jumpoff");
const AnimatorName jumpOffFall = YsraAnimator::State("Ysra_ladder_jumpoff_fall");
const AnimatorName fallTrigger = YsraAnimator::Parameter("Fall");

}  // namespace

// --- What the stick asks for

float PlayerStateClimbing::InputThreshold() const {
  return UsesTouch() ? climbInputThresholdMobile : climbInputThreshold;
}

bool PlayerStateClimbing::IsMiddle() const { return currentClimbArea->middleClimb; }

bool PlayerStateClimbing::LeansAway() const {
  return !IsMiddle() && PushesAway(lookoutInputThreshold) &&
         !PlayerBehaviour::IsUpOrDown({player->moveValueX, player->moveValueY});
}

bool PlayerStateClimbing::GoingUp() const {
  return !player->PlayerMovementLocked() && PushesVertically(1, InputThreshold(), !goingDown) && !LeansAway();
}

bool PlayerStateClimbing::GoingDown() const {
  return !player->PlayerMovementLocked() && PushesVertically(-1, InputThreshold(), goingDown) && !LeansAway();
}

bool PlayerStateClimbing::Idling() const {
  const bool stickRests =
      std::abs(player->moveValueY) < InputThreshold() && !player->groundState->mobileWalkEnabled;
  return player->PlayerMovementLocked() || stickRests || LeansAway();
}

// --- Her place

void PlayerStateClimbing::PlaceOnStep(int index) {
  Place(ladderSteps.at(size_t(std::clamp(index, 0, int(ladderSteps.size()) - 1))));
}

void PlayerStateClimbing::ApplyStepOffset() {
  MoveBy(IsMiddle() ? ladderMiddleStepOffset
                    : Vector2{ladderSideStepOffset.x * Facing(), ladderSideStepOffset.y});
}

/// The first step after a change of direction covers the same span as the last one.
void PlayerStateClimbing::SnapPlayerToStep(bool down) {
  if (goingDown == down || (IsMiddle() && currentStepIndex == 0)) {
    currentStepIndex = std::clamp(currentStepIndex + (down ? -currentStepsTaken : currentStepsTaken), 0,
                                  int(ladderSteps.size()) - 1);
  }
  PlaceOnStep(currentStepIndex);
  ApplyStepOffset();
  goingDown = down;
}

// --- Climbing. Each way off the ladder stops this routine.

Routine PlayerStateClimbing::ClimbMovement(bool startRightLeg, bool grabbed) {
  rightLeg = startRightLeg;
  if (grabbed) {
    initialMovement = false;
    co_await Play(grab);
    player->characterAnimator->Play(sideDownLeft, 1.0f);
  }
  ApplyStepOffset();
  while (true) {
    while (GoingUp()) co_await StepUp();
    while (GoingDown()) co_await StepDown();
    if (Idling()) co_await Rest();
    co_await NextFrame();
  }
}

Routine PlayerStateClimbing::StepUp() {
  while (GameManager::IsTimeFrozen()) co_await NextFrame();
  const bool middle = IsMiddle();
  const int limit =
      int(ladderSteps.size()) - (middle ? ladderMiddleMaxUpperStepOffset : ladderSideMaxUpperStepOffset);
  const bool isAtTop = currentStepIndex + currentStepsTaken >= limit;
  const bool mayLeave = (!middle || initialMovement == goingDown) &&
                        currentClimbArea->upperClimbTrigger->object->IsActiveSelf();
  if (isAtTop && mayLeave) {
    middle ? EndClimbMiddleUp() : EndClimbSideUp();
    co_return;
  }
  if (isAtTop && !goingDown && !initialMovement) {
    co_await NextFrame();
    co_return;
  }
  if (middle && goingDown) rightLeg = !rightLeg;
  RequestSound(Sound::Ladder);
  currentClimbArea->TriggerActionsOnReachedStepUp(currentStepIndex, *player);
  if (!WatchMarker()) co_return;
  if (initialMovement) {
    goingDown = false;
  } else {
    SnapPlayerToStep(false);
  }
  co_await Play(middle ? (rightLeg ? middleUpRight : middleUpLeft) : (rightLeg ? sideUpRight : sideUpLeft));
  initialMovement = false;
  rightLeg = !rightLeg;
}

Routine PlayerStateClimbing::StepDown() {
  while (GameManager::IsTimeFrozen()) co_await NextFrame();
  if (currentStepIndex - currentStepsTaken < 0 && (currentStepIndex != 0 || initialMovement)) {
    if (currentClimbArea->lowerClimbTrigger->object->IsActiveSelf()) {
      co_await StepOff();
    } else {
      co_await NextFrame();
    }
    co_return;
  }
  const bool middle = IsMiddle();
  if (middle && initialMovement) ++currentStepIndex;
  RequestSound(Sound::Ladder);
  if (middle && !goingDown) rightLeg = !rightLeg;
  SnapPlayerToStep(true);
  co_await Play(middle ? (rightLeg ? middleDownRight : middleDownLeft)
                       : (rightLeg ? sideDownRight : sideDownLeft));
  rightLeg = !rightLeg;
  initialMovement = currentStepIndex == 0;
  currentClimbArea->TriggerActionsOnReachedStepDown(currentStepIndex, *player);
}

Routine PlayerStateClimbing::Rest() {
  if (!IsMiddle()) {
    PlaceOnStep(initialMovement || goingDown ? currentStepIndex : currentStepIndex + currentStepsTaken);
    MoveBy({ladderSideIdleOffset.x * Facing(), ladderSideIdleOffset.y});
    if (!initialMovement) Show(rightLeg ? sideIdleRight : sideIdleLeft);
  }
  while (Idling()) {
    while (player->PlayerMovementLocked() || GameManager::IsTimeFrozen()) co_await NextFrame();
    if (Pressed(InputNames::jump) && !player->jumpingState->jumpLocked) {
      co_await NextFrame();
      if (currentStepIndex == 0 && !initialMovement) PlaceOnStep(1);
      StopClimbingAndFall();
      co_return;
    }
    if (currentClimbArea->canSideJump && LeansAway()) co_await LookOut();
    co_await NextFrame();
  }
}

/// "Jump" in its clips leads into the jump off the ladder, which stops this routine.
Routine PlayerStateClimbing::LookOut() {
  MoveBy(lookOutOffset);
  co_await Play(lookout);
  if (player->characterAnimator->GetState().Is(jumpOff)) {
    StartJumpOff();
    co_return;
  }
  Show(lookoutIdle);
  while (LeansAway()) co_await NextFrame();
  co_await Play(lookoutReversed);
  MoveBy(-lookOutOffset);
  Show(sideIdleLeft);
  rightLeg = false;
}

// --- Getting off

void PlayerStateClimbing::StopClimbing() {
  player->EnablePhysics();
  player->rigidBody2D->freeze = PlayerBehaviour::rotationOnly;
  StopAllRoutines();
}

Routine PlayerStateClimbing::StepOff() {
  PlaceOnStep(0);
  co_await Play(IsMiddle() ? middleEnd : sideEnd);
  StopClimbing();
  // Before the change of state, which forgets what has run.
  currentClimbArea->TriggerActionsOnReachedStepDown(currentStepIndex, *player);
  player->SetMovementState(State::Idle);
  currentClimbArea->ReachedBottom(*player);
}

void PlayerStateClimbing::StopClimbingAndFall() {
  if (!WatchMarker()) return;
  StopClimbing();
  const bool stepsOff = currentStepIndex <= 0 && initialMovement &&
                        currentClimbArea->lowerClimbTrigger->object->IsActiveInHierarchy();
  currentClimbArea->TriggerActionsOnReachedStepDown(0, *player);
  if (!IsAttached()) return;
  if (stepsOff) {
    player->characterAnimator->SetTrigger(YsraAnimator::toIdle);
  } else if (IsMiddle()) {
    Show(middleFall);
  } else {
    player->characterAnimator->SetTrigger(fallTrigger);
  }
  player->SetMovementState(stepsOff ? State::Idle : State::Falling);
}

bool PlayerStateClimbing::ReachTop() {
  const int topStep = int(ladderSteps.size()) - 1;
  currentClimbArea->ReachedTop(*player);
  if (!IsAttached()) return false;
  currentClimbArea->TriggerActionsOnReachedStepUp(topStep, *player);
  StopAllRoutines();
  return IsAttached();
}

void PlayerStateClimbing::EndClimbSideUp() {
  if (!ReachTop()) return;
  const Ref<InteractableClimbTrigger> top = currentClimbArea->upperClimbTrigger;
  player->ledgingState->StartPullingUp(top->GetComponent<BoxCollider2D>(), currentClimbArea->faceRight,
                                       top->GetComponent<EdgeArea>()->GetToMovementState());
}

void PlayerStateClimbing::EndClimbMiddleUp() {
  if (!ReachTop()) return;
  player->onRailState->StartPullingUpFromLedge(
      currentClimbArea->upperClimbTrigger->GetComponent<BoxCollider2D>());
}

void PlayerStateClimbing::StartJumpOff() {
  // The jump plays the clip that calls this once more.
  if (jumpingOff || player->currentState.Get() != this) return;
  jumpingOff = true;
  StopAllRoutines();
  StartRoutine(JumpOff());
}

Routine PlayerStateClimbing::JumpOff() {
  co_await Play(jumpOff);
  if (player->jumpingState->jumpLocked) {
    StopClimbingAndFall();
    co_return;
  }
  player->FlipCharacter();
  MoveBy({jumpOffLadderOffset.x * Facing(), jumpOffLadderOffset.y});
  Show(jumpOffFall);
  player->jumpingState->Jump(JumpType::JumpFromLadder, false);
}

}  // namespace VesperinYsra
