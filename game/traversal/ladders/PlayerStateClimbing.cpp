// The ways onto a ladder.

#include "game/traversal/ladders/PlayerStateClimbing.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "game/common/InputNames.h"
#include "game/common/YsraAnimator.h"
#include "game/player/PlayerBehaviour.h"
#include "game/traversal/ladders/ClimbArea.h"
#include "game/traversal/ledges/PlayerStateLedging.h"
#include "game/traversal/rails/PlayerStateOnRail.h"

namespace VesperinYsra {

COMPONENT(PlayerStateClimbing, TraversalState) {
  FIELD(ladderSideIdleOffset);
  FIELD(ladderSideStepOffset);
  FIELD(ladderMiddleStepOffset);
  FIELD(lookOutOffset);
  FIELD(jumpOffLadderOffset);
  FIELD(ladderStepHeight);
  FIELD(ladderSideInitialUpperStepIndexOffset);
  FIELD(ladderSideInitialLowerStepIndexOffset);
  FIELD(ladderSideStepsTaken);
  FIELD(ladderSideMaxUpperStepOffset);
  FIELD(ladderMiddleInitialUpperStepIndexOffset);
  FIELD(ladderMiddleInitialLowerStepIndexOffset);
  FIELD(ladderMiddleStepsTaken);
  FIELD(ladderMiddleMaxUpperStepOffset);
  FIELD(climbInputThreshold);
  FIELD(climbInputThresholdMobile);
  FIELD(lookoutInputThreshold);
  FIELD(grabLadderInAirInputThreshold);
  STATE(currentClimbArea);
  STATE(currentStepIndex);
  STATE(goingDown);
}

const AnimatorName PlayerStateClimbing::sideIdleRight =
    YsraAnimator::State("Ysra_ladder_climb_side_idle_right");
const AnimatorName PlayerStateClimbing::middleDownLeft =
    YsraAnimator::State("Ysra_ladder_climb_down_back_left");

namespace {

const AnimatorName startSide = YsraAnimator::State("Ysra_ladder_climb_up_start_side");
const AnimatorName startMiddle = YsraAnimator::State("Ysra_ladder_climb_up_start_back");

}  // namespace

void PlayerStateClimbing::StartState() { player->DisablePhysics(); }

void PlayerStateClimbing::ResetState() {
  Detach();
  if (currentClimbArea) currentClimbArea->ResetVariables();
  StopClimbing();
  ladderSteps.clear();
  jumpingOff = false;
}

// --- From its ends

void PlayerStateClimbing::StartTransitionToClimb(bool faceRight, bool down, Ref<ClimbArea> climbArea,
                                                 State fromMovementState) {
  StartRoutine(TransitionToClimb(faceRight, down, climbArea, fromMovementState));
  goingDown = down;
}

void PlayerStateClimbing::StartTransitionToClimbMiddle(bool faceRight, bool down, Ref<ClimbArea> climbArea) {
  StartRoutine(TransitionToClimbMiddle(faceRight, down, climbArea));
  goingDown = down;
}

bool PlayerStateClimbing::CheckForClimbInterruption(Ref<ClimbArea> climbArea, bool down) const {
  if (!climbArea || !climbArea->IsActiveAndEnabled()) return true;
  const Ref<InteractableClimbTrigger> end =
      down ? climbArea->upperClimbTrigger : climbArea->lowerClimbTrigger;
  return !end->CheckInputButtonDown() || Pressed(InputNames::jump);
}

RoutineHandle PlayerStateClimbing::WalkToLadder(float x, Ref<ClimbArea> climbArea, bool down) {
  return WalkWhile(x, false, [=, this] { return !CheckForClimbInterruption(climbArea, down); });
}

void PlayerStateClimbing::BeginTransition(Ref<ClimbArea> climbArea) {
  player->SetMovementState(State::MovementTransition);
  Attach(climbArea);
}

Routine PlayerStateClimbing::TransitionToClimb(bool faceRight, bool down, Ref<ClimbArea> climbArea,
                                               State fromMovementState) {
  if (down) {
    co_await player->ledgingState->PullDown(faceRight, climbArea->climbArea, State::Climbing,
                                            fromMovementState);
    co_return;
  }
  const float x = climbArea->GetSideLadderXPoint(*player) + climbArea->stepOffset.x;
  if (!co_await WalkToLadder(x, climbArea, false)) co_return;
  BeginTransition(climbArea);
  Face(faceRight);
  co_await Play(startSide);
  StartClimbMovement(true, true, false, false, climbArea);
}

Routine PlayerStateClimbing::TransitionToClimbMiddle(bool faceRight, bool down, Ref<ClimbArea> climbArea) {
  if (!co_await WalkToLadder(climbArea->climbArea->Bounds().Center().x, climbArea, down)) co_return;
  BeginTransition(climbArea);
  if (!WatchMarker()) co_return;
  while (player->Flip()) {
    if (CheckForClimbInterruption(climbArea, down)) {
      Detach();
      player->SetMovementState(State::Idle);
      co_return;
    }
    co_await NextPhysicsStep();
  }
  Face(faceRight);
  if (down) {
    co_await player->onRailState->PullDownLedge(climbArea->upperClimbTrigger->GetComponent<BoxCollider2D>());
  } else {
    co_await Play(startMiddle);
  }
  player->characterAnimator->Play(middleDownLeft, 1.0f);
  StartClimbMovement(down, down, down, false, climbArea);
}

void PlayerStateClimbing::ClimbOnFromEdge(Ref<ClimbArea> climbArea) {
  Show(sideIdleRight);
  StartClimbMovement(true, true, true, false, climbArea);
}

// --- Out of the air

void PlayerStateClimbing::AttachToLadder(Ref<Collider2D> climbHit) {
  currentClimbArea = climbHit->GetComponentInParent<ClimbArea>();
  if (!currentClimbArea || player->facingRight != currentClimbArea->faceRight) return;
  const Rect box = climbHit->Bounds();
  const bool isOnOpenSide = player->facingRight ? Position().x < box.min.x : Position().x > box.max.x;
  const bool steersToIt = player->moveValueX * Facing() > grabLadderInAirInputThreshold;
  if (!isOnOpenSide || (climbHit == player->currentlyGrabbedCollider && !steersToIt)) return;
  player->ResetVelocity();
  StartClimbMovement(false, true, true, true, currentClimbArea);
}

// --- Onto its steps

void PlayerStateClimbing::StartClimbMovement(bool startRightLeg, bool snapToStep, bool down, bool grabbed,
                                             Ref<ClimbArea> climbArea) {
  currentClimbArea = climbArea;
  const bool middle = IsMiddle();
  ladderSteps = climbArea->StepsFor(*player, climbArea->climbArea->transform->Position().z);
  const int count = int(ladderSteps.size());
  if (snapToStep) {
    const int leftOut =
        middle ? ladderMiddleInitialUpperStepIndexOffset : ladderSideInitialUpperStepIndexOffset;
    currentStepIndex = NearestOf(std::span(ladderSteps).first(size_t(std::clamp(count - leftOut, 0, count))));
    PlaceOnStep(currentStepIndex);
  }
  if (!down) {
    const int first =
        middle ? ladderMiddleInitialLowerStepIndexOffset : ladderSideInitialLowerStepIndexOffset;
    currentStepIndex = std::clamp(first, 0, count - 1);
    PlaceOnStep(currentStepIndex);
  }
  currentStepsTaken = middle ? ladderMiddleStepsTaken : ladderSideStepsTaken;
  StopAllRoutines();
  goingDown = down;
  initialMovement = true;
  player->SetMovementState(State::Climbing);
  Attach(climbArea);
  player->currentlyGrabbedCollider = climbArea->climbArea;

  if (down) climbArea->TriggerActionsOnReachedStepDown(currentStepIndex, *player);
  if (!grabbed && down) climbArea->StartTop(*player);
  if (!grabbed && !down) climbArea->StartBottom(*player);
  if (WatchMarker()) StartRoutine(ClimbMovement(startRightLeg, grabbed));
}

}  // namespace VesperinYsra
