/*
 * Carries her along a flight seen from the side by playing an animation for each step and moving
 * an index along the points of the flight. StartStairMovement sets up the flight and brings her to
 * a step; StairMovement then weighs the step, the direction and the input, and starts the up, down
 * or idle routine. These hand over to one another by starting the next and returning, and share
 * the step index and the remembered jump press. She leaves by a jump or at an end, where physics
 * and camera are given back and floors that she is still inside of are ignored for a while.
 */
#include "game/traversal/stairs/PlayerStateOnSideStairs.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "game/camera/CameraInGame.h"
#include "game/common/InputNames.h"
#include "game/common/Physics2DExtensions.h"
#include "game/common/YsraAnimator.h"
#include "game/core/GameManager.h"
#include "game/core/levels/LevelArea.h"
#include "game/player/CharacterSoundManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/Wings.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/player/states/PlayerStateJumping.h"
#include "game/services/achievements/AchievementManager.h"
#include "game/traversal/stairs/StairSide.h"

namespace VesperinYsra {

using State = Character::CharacterMovementState;
using JumpType = PlayerStateJumping::JumpType;
using Sound = CharacterSoundManager::CharacterSound;

COMPONENT(PlayerStateOnSideStairs, IPlayerState) {
  FIELD(stairCheckUpper);
  FIELD(stairCheckLower);
  FIELD(inFrontOfStairDistance);
  FIELD(normalLowerEnterOffset);
  FIELD(normalLowerExitOffset);
  FIELD(normalUpperEnterOffset);
  FIELD(normalUpperExitOffset);
  FIELD(steepLowerEnterOffset);
  FIELD(steepLowerExitOffset);
  FIELD(steepUpperEnterOffset);
  FIELD(steepUpperExitOffset);
  FIELD(endBottomWalkDistance);
  FIELD(normalStairAngle);
  FIELD(stepSize);
  FIELD(stepOffsetX);
  FIELD(stepOffsetY);
  FIELD(normalSkipStepsUp);
  FIELD(normalSkipStepsDown);
  FIELD(normalSprintSkipsSteps);
  FIELD(normalInitialStepDownOffset);
  FIELD(normalInitialStepUpOffset);
  FIELD(normalEndingStepUpOffset);
  FIELD(normalOffsetIdleUp);
  FIELD(normalOffsetIdleDown);
  FIELD(normalOffsetStepUp);
  FIELD(normalOffsetStepDown);
  FIELD(normalJumpOffsetUp);
  FIELD(normalJumpOffsetDown);
  FIELD(steepStairAngle);
  FIELD(stepSizeSteep);
  FIELD(stepOffsetSteepX);
  FIELD(stepOffsetSteepY);
  FIELD(steepSkipStepsUp);
  FIELD(steepSkipStepsDown);
  FIELD(steepSprintSkipsSteps);
  FIELD(steepInitialStepDownOffset);
  FIELD(steepInitialSteepUpOffset);
  FIELD(steepEndingStepUpOffset);
  FIELD(steepOffsetIdleUp);
  FIELD(steepOffsetIdleDown);
  FIELD(steepOffsetStepUp);
  FIELD(steepOffsetStepDown);
  FIELD(steepJumpOffsetUp);
  FIELD(steepJumpOffsetDown);
  FIELD(weakOffsetIdleUp);
  FIELD(weakOffsetIdleDown);
  FIELD(weakOffsetStepUp);
  FIELD(weakOffsetStepDown);
  FIELD(stairMovementInputThreshold);
  FIELD(stairMovementInputThresholdMobile);
  FIELD(cameraFollowSpeedX);
  FIELD(cameraFollowSpeedY);
  OPERATION(StartGoingUpEvent);
  OPERATION(StartGoingDownEvent);
  OPERATION(StopGoingUpEvent);
  OPERATION(StopGoingDownEvent);
  OPERATION(GoingUpEvent);
  OPERATION(GoingDownEvent);
  OPERATION(IdleUpEvent);
  OPERATION(IdleDownEvent);
  OPERATION(EndGoingUpEvent);
  OPERATION(EndGoingDownEvent);
  STATE(currentStepPointIndex);
}

namespace {

const AnimatorName upStartState = YsraAnimator::State("Ysra_stairs_side_up_start");
const AnimatorName upIdleState = YsraAnimator::State("Ysra_stairs_side_up_idle");
const AnimatorName downIdleState = YsraAnimator::State("Ysra_stairs_side_down_idle");
const AnimatorName downLeftSteepState = YsraAnimator::State("Ysra_stairs_side_down_left_steep");
const AnimatorName downLeftState = YsraAnimator::State("Ysra_stairs_side_down_left");
const AnimatorName downRightSteepState = YsraAnimator::State("Ysra_stairs_side_down_right_steep");
const AnimatorName downRightState = YsraAnimator::State("Ysra_stairs_side_down_right");
const AnimatorName upFastLeftState = YsraAnimator::State("Ysra_stairs_side_up_fast_left");
const AnimatorName upFastRightState = YsraAnimator::State("Ysra_stairs_side_up_fast_right");
const AnimatorName upLeftSteepState = YsraAnimator::State("Ysra_stairs_side_up_left_steep");
const AnimatorName upLeftState = YsraAnimator::State("Ysra_stairs_side_up_left");
const AnimatorName upRightSteepState = YsraAnimator::State("Ysra_stairs_side_up_right_steep");
const AnimatorName upRightState = YsraAnimator::State("Ysra_stairs_side_up_right");
const AnimatorName downStopState = YsraAnimator::State("Ysra_stairs_side_down_stopmove");
const AnimatorName upStopState = YsraAnimator::State("Ysra_stairs_side_up_stopmove");
const AnimatorName downStartMoveState = YsraAnimator::State("Ysra_stairs_side_down_startmove");
const AnimatorName upStartMoveState = YsraAnimator::State("Ysra_stairs_side_up_startmove");
const AnimatorName endWeakWalkState = YsraAnimator::State("Ysra_stairs_side_end_weak_walk");
const AnimatorName stopMoveWeakState = YsraAnimator::State("Ysra_stop_move_weak");

// Fixed, while the walk at the bottom has its own field, endBottomWalkDistance.
constexpr float topWalkDistance = 0.6f;
constexpr float cameraResetTime = 1;

}  // namespace

void PlayerStateOnSideStairs::OnCreated() {
  stairLayer = Layers::Number("Stair");
  stairLayerMask = LayerMask::Of("Stair");
}

// The step routines look at a jump only between animations, so a press in the middle of a step is
// kept until that step ends. A press while jumping is locked is not kept.
void PlayerStateOnSideStairs::UpdateState() {
  if (Pressed(InputNames::jump) && !player->jumpingState->jumpLocked) willDoStairJump = true;
}

// Stopping the routines can cut a step short before GoingUpMovement clears fastMovement, so both
// flags are cleared here and do not leak into the next flight.
void PlayerStateOnSideStairs::ResetState() {
  DisableStairMovement();
  fastMovement = false;
  willDoStairJump = false;
}

// The order matters: PassThroughFloors starts a routine of its own, which StopAllRoutines would
// end if it came later. This also ends the stair routine that called it, so callers have nothing
// left to wait for afterwards.
void PlayerStateOnSideStairs::DisableStairMovement() {
  player->StopAutomovement();
  StopAllRoutines();
  GiveBackPhysicsAndCamera();
  PassThroughFloors();
}

// Also called when the walk to the stairs is broken off, since StartStairMovement has taken
// physics and camera speed away before that walk begins. A clone leaves the camera alone.
void PlayerStateOnSideStairs::GiveBackPhysicsAndCamera() {
  if (!player->isClone && CameraInGame::Instance)
    CameraInGame::Instance->ResetFollowSpeedSmoothly(cameraResetTime);
  player->EnablePhysics();
}

float PlayerStateOnSideStairs::InputThreshold() const {
  return UsesTouch() ? stairMovementInputThresholdMobile : stairMovementInputThreshold;
}

// On touch devices the walk mode counts as movement even with the stick at rest. CheckForFlip does
// not look at that mode, so she then keeps the direction she faces.
bool PlayerStateOnSideStairs::HasMovingInput() const {
  return std::abs(player->moveValueX) > InputThreshold() || player->groundState->mobileWalkEnabled;
}

// The sign is turned so that a positive value points behind her. With a threshold of 0.5, facing
// right and a stick at -0.7 gives 0.7 and a flip; -0.3 gives 0.3 and none.
bool PlayerStateOnSideStairs::CheckForFlip() const {
  return (player->facingRight ? -player->moveValueX : player->moveValueX) > InputThreshold();
}

// Not a mere test: when it returns true she has already been turned, and the caller has to go on
// in the new direction.
bool PlayerStateOnSideStairs::CheckForDirectionChangeOnStairs() {
  if (!CheckForFlip()) return false;
  player->FlipCharacter();
  return true;
}

// --- coming onto a flight

void PlayerStateOnSideStairs::StartStairMovement(Ref<Collider2D> stairCollider, bool fromAir) {
  StopAllRoutines();
  // The line above has also ended the routine that waits to restore passed floors, so they are
  // restored here; otherwise they would stay ignored.
  TouchFloors();
  player->DisablePhysics();
  player->SetFlip(false);
  if (const Ref<CameraInGame> camera = CameraInGame::Instance; camera && !player->isClone) {
    camera->StopAssignFollowSpeedSmoothly();
    camera->AssignTempFollowSpeed(cameraFollowSpeedX, cameraFollowSpeedY, camera->originalZFollowSpeed);
  }
  currentStairSide = stairCollider->object->GetComponent<StairSide>();
  // Has to be known before the offsets and step counts below are used, because Either() chooses
  // between the normal and the steep values by it.
  isSteepStairs = currentStairSide->stairType == StairSide::StairType::SteepStairs;
  CalculateStairsPoints(*stairCollider.As<EdgeCollider2D>());
  // The two lowest and the two highest steps count as ends, to which she walks. With ten steps, 2
  // to 7 are the middle, where she is put on a step at once; 0, 1, 8 and 9 lead to WalkToStairs.
  const int nearest = NearestStep(player->transform->Position());
  if (fromAir) {
    LandOnStairs();
  } else if (nearest > 1 && nearest < Count() - 2) {
    StandOn(LandingStep(player->transform->Position()));  // something else had put her there
  } else {
    WalkToStairs();
  }
}

// Passes true for fromAir, so that without input she just stands there and does not play the step
// onto the flight.
void PlayerStateOnSideStairs::StandOn(int step) {
  currentStepPointIndex = step;
  PlaceOnStep({});
  StartRoutine(StairMovement(!CheckIfGoingDown(), true));
}

// The ray starts at the centre of her legs collider and reaches half a unit below its lower edge.
// The point it hits, and not her own position, decides the step.
void PlayerStateOnSideStairs::LandOnStairs() {
  const RaycastHit2D hit = Physics2DExtensions::FilterOutIgnoredCollision(
      Physics2D::Raycast(player->legsCollider->Bounds().Center(), {0, -1},
                         player->legsCollider->WorldRadius() + 0.5f, stairLayerMask),
      player->legsCollider);
  if (!hit) {  // beside the flight: she stands on what else is there, or falls
    DisableStairMovement();
    player->SetMovementState(State::Idle);
    return;
  }
  StandOn(LandingStep(hit.point));
}

// Takes the nearer entry point, sets the index to the end that belongs to it, and turns her
// towards the flight. The walk is steered by her input and may be given up; the index is then left
// at that end.
void PlayerStateOnSideStairs::WalkToStairs() {
  const Vector2 place = player->transform->Position();
  const bool fromAbove =
      Distance(place, Vector2(upperEnterStairPoint)) < Distance(place, Vector2(lowerEnterStairPoint));
  const Vector3 target = fromAbove ? upperEnterStairPoint : lowerEnterStairPoint;
  currentStepPointIndex = fromAbove ? Count() - 1 : 0;
  if (fromAbove != CheckIfGoingDown()) player->FlipCharacter();
  // Already level with the flight or beyond its entry: facing right with the entry at x = 5, she
  // may stand at 5.2. Walking there would lead her backwards, so the climb begins directly.
  if (player->facingRight ? place.x > target.x : place.x < target.x) {
    AtFirstStairPoint(true);
    return;
  }
  const WalkManner manner{.useInput = true,
                          .canRun = player->groundState->canRun,
                          .walkThreshold = player->autoMoveWalkThreshold};
  player->WalkThere(*this, target, manner, [this](bool arrived) {
    jumpCheck.Stop();
    arrived ? AtFirstStairPoint(false) : GiveBackPhysicsAndCamera();
  });
  player->autoMovingFromStairs = true;
  // Started after the walk, because CheckForJump ends as soon as no automatic walk is running.
  jumpCheck = StartRoutine(CheckForJump(fromAbove));
}

// The index tells the direction: with ten steps, 9 is the top and leads down, and 0 leads up.
void PlayerStateOnSideStairs::AtFirstStairPoint(bool fromAir) {
  StartRoutine(StairMovement(Count() != currentStepPointIndex + 1, fromAir));
}

Routine PlayerStateOnSideStairs::CheckForJump(bool goingDown) {
  for (; player->AutoMovement(); co_await NextFrame()) {
    if (GameManager::IsTimeFrozen() || !Pressed(InputNames::jump) || player->jumpingState->jumpLocked)
      continue;
    player->StopAutomovement();
    StairJump(goingDown);
    co_return;
  }
}

// Leaves the index alone; StairMovement adds stepOnFirst afterwards. InitialStepDown, in contrast,
// moves the index itself.
Routine PlayerStateOnSideStairs::StepOntoFirst() {
  StartGoingUp();
  co_await player->PlayAnimation(upStartState, 0.0f);
}

Routine PlayerStateOnSideStairs::InitialStepDown() {
  ApplyInitialStepDownOffset();
  GoingDown();
  co_await player->PlayAnimation(Either(downRightState, downRightSteepState), 0.0f);
  // With the default values this is one step on a normal flight and three on a steep one, so from
  // step 9 she comes to 8 or 6. The lower limit keeps a short steep flight from leading below step
  // 0.
  const int steps = 1 + (isSteepStairs ? steepSkipStepsDown + 1 : normalSkipStepsDown);
  currentStepPointIndex = std::max(currentStepPointIndex - steps, 0);
}

// Chooses how the climb begins. Direction and input are read once at the start, before any
// animation is awaited, and the branches are sorted by them: turning back in the middle, turning
// back on the lowest step, going up, going down. An end that is already reached is left at once.
Routine PlayerStateOnSideStairs::StairMovement(bool firstStepUp, bool fromAir) {
  player->SetMovementState(State::OnSideStairs);
  player->DisablePhysics();
  player->rigidBody2D->freeze = PlayerBehaviour::rotationOnly;
  player->SetFlip(false);
  const bool reversing = CheckForFlip(), moving = HasMovingInput();
  const int last = Count() - 1;
  // On a steep flight the first step up brings her to step 1, as long as she is not weak;
  // otherwise she stays on step 0 and the next animation moves her on.
  const int stepOnFirst = isSteepStairs && !weakMovement ? 1 : 0;
  int& step = currentStepPointIndex;

  // She is turned first, then goes against the planned direction. Turning upwards needs room: with
  // ten steps she climbs from step 7 or lower, but from 8 or 9 she leaves at the top.
  if (moving && reversing && (step != 0 || !firstStepUp)) {
    player->FlipCharacter();
    if (firstStepUp) {
      StartRoutine(GoingDownMovement(false));
    } else if (step < last - 1) {
      StartRoutine(GoingUpMovement(false));
    } else {
      EndStairsMovementTop();
    }
  } else if (moving && reversing) {  // one foot on the first step, and back again
    co_await StepOntoFirst();
    step += stepOnFirst;
    PlaceOnStep({});
    SetStairsIdleOffset(false);
    player->characterAnimator->Play(upIdleState);
    co_await Seconds(0.2f);
    // The input is read again after the pause: if it still points back she turns and leaves at the
    // bottom, otherwise she stays on the stairs.
    if (CheckForDirectionChangeOnStairs()) {
      EndStairsMovementBottom();
    } else {
      StartRoutine(IdleMovement(false));
    }
  } else if (firstStepUp) {
    if (step >= last - 1) {
      EndStairsMovementTop();
    } else if (step != 0) {
      StartRoutine(moving ? GoingUpMovement(false) : IdleMovement(false));
    } else {
      // Landing on the lowest step without input plays no step, since she is already on it.
      if (moving || !fromAir) co_await StepOntoFirst();
      if (moving) {
        step += stepOnFirst;
        StartRoutine(GoingUpMovement(true));
      } else {
        if (!fromAir && !weakMovement) co_await Seconds(0.02f);
        step += stepOnFirst;
        PlaceOnStep({});
        StartRoutine(IdleMovement(false));
      }
    }
  } else if (step == 0) {
    EndStairsMovementBottom();
  } else {
    const bool fromTop = step == last;
    if (fromTop) co_await InitialStepDown();
    StartRoutine(moving ? GoingDownMovement(fromTop) : IdleMovement(true));
  }
}

// --- step by step

bool PlayerStateOnSideStairs::IsFastStep(bool goingUpRight) const {
  if (!UsesTouch()) return Held(InputNames::sprint);
  const float forward = goingUpRight ? player->moveValueX : -player->moveValueX;
  return !weakMovement && forward > player->groundState->sprintThresholdMobile;
}

Routine PlayerStateOnSideStairs::GoingUpMovement(bool startRightLeg) {
  SetStepMovementOffset(false);
  const bool goingUpRight = player->facingRight;
  for (bool rightLeg = startRightLeg;;) {
    fastMovement = IsFastStep(goingUpRight);
    // The index grows by one more than the skipped steps. By default that is 1, or 2 when
    // sprinting, on a normal flight, and 2 or 3 on a steep one.
    const int skipSteps = fastMovement ? Either(normalSprintSkipsSteps, steepSprintSkipsSteps)
                                       : Either(normalSkipStepsUp, steepSkipStepsUp);
    if (player->soundManager) player->soundManager->PlaySingleSound(Sound::GoingUpTheStairs);
    // The limit depends on this step's length, so a change of pace can reach it. With ten steps
    // and the default values, a plain step on a normal flight from 8 is below the limit of 9, but
    // a sprint step from there meets its limit of 8 and gets the ending offset.
    if (currentStepPointIndex >= Count() - skipSteps - 1) {
      player->transform->SetPosition(player->transform->Position() +
                                     Vector3(Either(normalEndingStepUpOffset, steepEndingStepUpOffset)));
    }
    GoingUp();
    co_await player->PlayAnimation(
        rightLeg ? (fastMovement ? upFastRightState : Either(upRightState, upRightSteepState))
                 : (fastMovement ? upFastLeftState : Either(upLeftState, upLeftSteepState)),
        0.0f);
    rightLeg = !rightLeg;
    if (AchievementManager::Instance) AchievementManager::Instance->RegisterStairStep();
    currentStepPointIndex += skipSteps + 1;
    // A long step can carry the index past the last point: from 8 a sprint step leads to 10 of ten
    // steps. There is no step to stand on then, and the test below takes her off at the top.
    if (currentStepPointIndex < Count()) SetStepMovementOffset(false);
    fastMovement = false;
    // Asked before the end of the flight, so a press during the last step still becomes a jump. A
    // refused jump lets the routine go on.
    if (willDoStairJump && StairJump(false)) co_return;
    if (currentStepPointIndex >= Count() - skipSteps - 1) {
      EndStairsMovementTop();
      co_return;
    }
    if (player->PlayerLocked() || !HasMovingInput()) {
      StartRoutine(IdleMovement(false));
      co_return;
    }
    if (CheckForDirectionChangeOnStairs()) {
      StartRoutine(GoingDownMovement(false));
      co_return;
    }
  }
}

// Mirrors GoingUpMovement, but without sprinting, so the step length is fixed for the whole way: 1
// on a normal flight and 2 on a steep one by default.
Routine PlayerStateOnSideStairs::GoingDownMovement(bool startRightLeg) {
  const int skipSteps = Either(normalSkipStepsDown, steepSkipStepsDown);
  SetStepMovementOffset(true);
  for (bool rightLeg = startRightLeg;;) {
    if (player->soundManager) player->soundManager->PlaySingleSound(Sound::GoingDownTheStairs);
    GoingDown();
    co_await player->PlayAnimation(
        rightLeg ? Either(downRightState, downRightSteepState) : Either(downLeftState, downLeftSteepState),
        0.0f);
    rightLeg = !rightLeg;
    if (AchievementManager::Instance) AchievementManager::Instance->RegisterStairStep();
    currentStepPointIndex -= skipSteps + 1;
    SetStepMovementOffset(true);
    if (willDoStairJump && StairJump(true)) co_return;
    // Less or equal, because a steep step of two from step 1 jumps over 0.
    if (currentStepPointIndex <= 0) {
      EndStairsMovementBottom();
      co_return;
    }
    if (player->PlayerLocked() || !HasMovingInput()) {
      StartRoutine(IdleMovement(true));
      co_return;
    }
    if (CheckForDirectionChangeOnStairs()) {
      StartRoutine(GoingUpMovement(false));
      co_return;
    }
  }
}

// Plays the stopping animation to its end, then checks the input frame by frame. Without input, or
// while she is locked, she stays in the idle pose, from which a jump is still possible.
Routine PlayerStateOnSideStairs::IdleMovement(bool wentDown) {
  SetStairsIdleOffset(wentDown);
  (wentDown ? StopGoingDown : StopGoingUp)();
  co_await player->PlayAnimation(wentDown ? downStopState : upStopState, 0.0f);
  (wentDown ? IdleDown : IdleUp)();
  player->characterAnimator->Play(wentDown ? downIdleState : upIdleState);
  for (;; co_await NextFrame()) {
    if (player->PlayerLocked() || !HasMovingInput()) {
      if (willDoStairJump) StairJump(wentDown);
      continue;
    }
    // Turned before the direction is asked for, so that the jump, the offset and the starting
    // animation below agree with where she now faces.
    CheckForDirectionChangeOnStairs();
    const bool down = CheckIfGoingDown();
    if (down && currentStepPointIndex <= 0) {
      EndStairsMovementBottom();
      co_return;
    }
    if (willDoStairJump && StairJump(down)) co_return;
    SetStairsIdleOffset(down);
    (down ? StartGoingDown : StartGoingUp)();
    co_await player->PlayAnimation(down ? downStartMoveState : upStartMoveState, 0.0f);
    StartRoutine(down ? GoingDownMovement(false) : GoingUpMovement(false));
    co_return;
  }
}

// --- leaving it

bool PlayerStateOnSideStairs::StairJump(bool goingDown) {
  // Cleared before the checks, so that a refused press does not go off at some later step.
  willDoStairJump = false;
  if (weakMovement || player->jumpingState->jumpLocked) return false;
  const bool withWings = player->wings->WingsActivated();
  // A forward jump needs input and leads downhill; uphill she jumps straight up even with the
  // stick pushed.
  const bool forward = goingDown && std::abs(player->moveValueX) > InputThreshold();
  Vector3 place = player->transform->Position();
  // On a steep flight a long step can leave the index at or beyond the last point, so the last
  // point itself is the place to jump from.
  if (isSteepStairs && currentStepPointIndex >= Count() - 1) {
    place = slopePoints.back();
  } else {
    place += Vector3(goingDown ? Either(normalJumpOffsetDown, steepJumpOffsetDown)
                               : Either(normalJumpOffsetUp, steepJumpOffsetUp));
  }
  player->transform->SetPosition(place);
  if (withWings) {
    player->jumpingState->WingsJump(forward ? JumpType::JumpWingsForward : JumpType::JumpWingsUp, true);
  } else {
    player->jumpingState->Jump(forward ? JumpType::JumpForward : JumpType::JumpUp, true);
  }
  return true;
}

// The target lies in the direction she faces: from x = 4, facing left, a distance of 0.6 leads to
// 3.4.
void PlayerStateOnSideStairs::WalkOff(float distance) {
  player->characterAnimator->Play(YsraAnimator::walk);
  const Vector3 place = player->transform->Position();
  player->MoveToTarget({place.x + (player->facingRight ? distance : -distance), place.y, place.z}, true,
                       player->groundState->canRun, false);
  player->autoMovingFromStairs = true;
}

// She is moved to the exit first, because DisableStairMovement looks for floors around the place
// where she is. The walk comes last, since the same call stops any automatic walk. Her depth is
// kept.
void PlayerStateOnSideStairs::EndStairsMovementTop() {
  const float depth = player->transform->Position().z;
  player->transform->SetPosition({upperExitStairPoint.x, upperExitStairPoint.y, depth});
  DisableStairMovement();
  EndGoingUp();
  WalkOff(topWalkDistance);
}

void PlayerStateOnSideStairs::EndStairsMovementBottom() {
  player->SnapPlayerToGround(true, true);  // first: her feet may be in the floor, which would count as passed
  DisableStairMovement();
  // Has to follow DisableStairMovement, which would stop this routine too.
  StartRoutine(StartEndStairsMovementBottom());
}

// When weak she is not moved to the exit point and does not walk off by herself: she plays her own
// ending, and the stick then decides between stopping and going on. Otherwise the automatic walk
// takes over.
Routine PlayerStateOnSideStairs::StartEndStairsMovementBottom() {
  if (!weakMovement) {
    const float depth = player->transform->Position().z;
    player->transform->SetPosition({lowerExitStairPoint.x, lowerExitStairPoint.y, depth});
    EndGoingDown();
    WalkOff(endBottomWalkDistance);
    co_return;
  }
  co_await player->PlayAnimation(endWeakWalkState, 0.0f);
  if (std::abs(player->moveValueX) < player->groundState->walkThreshold) {
    co_await player->PlayAnimation(stopMoveWeakState, 0.0f);
    player->characterAnimator->Play(YsraAnimator::idleAlert);
  } else {
    player->characterAnimator->Play(YsraAnimator::walk);
  }
  player->SetMovementState(State::Idle);
}

// --- through the floor above

/// Not the one that her feet have sunk into by less than their radius: it lifts them.
std::vector<Ref<Collider2D>> PlayerStateOnSideStairs::FloorsAroundHer() const {
  // The area has no width: it is an upright line from the centre of her legs collider to the top
  // of her body. Triggers are dropped from what it meets, as they do not hold her up.
  const Vector2 feet = player->legsCollider->Bounds().Center();
  const float head = player->defaultBodycollider->Bounds().max.y;
  auto floors = Physics2D::OverlapAreaAll(feet, {feet.x, head}, player->groundLayers);
  std::erase_if(floors, [](const Ref<Collider2D>& floor) { return floor->isTrigger; });
  return floors;
}

void PlayerStateOnSideStairs::PassThroughFloors() {
  // Floors from an earlier call are restored first; the list is overwritten below, and nothing
  // would remember them. The filter then leaves out floors that were ignored for other reasons, so
  // that TouchFloors does not switch them on later.
  TouchFloors();
  passedFloors = Physics2DExtensions::FilterOutIgnoredCollisions(FloorsAroundHer(), player->legsCollider);
  if (passedFloors.empty()) return;
  for (const Ref<Collider2D>& floor : passedFloors) {
    for (const Ref<Collider2D>& own : player->colliders) Physics2D::IgnoreCollision(own, floor);
  }
  StartRoutine(TouchFloorsOnceOutside());
}

Routine PlayerStateOnSideStairs::TouchFloorsOnceOutside() {
  // Compares with the passed floors alone, so another floor that she touches does not prolong the
  // wait.
  auto isInside = [this] {
    const std::vector<Ref<Collider2D>> floors = FloorsAroundHer();
    return std::ranges::find_first_of(floors, passedFloors) != floors.end();
  };
  // On her way up she has not come out yet.
  do co_await NextPhysicsStep();
  while (player->rigidBody2D->velocity.y > 0 || isInside());
  TouchFloors();
}

// A floor may be gone by now and is skipped. One whose level area is ignored stays ignored; the
// others, also those without an area, collide with her again.
void PlayerStateOnSideStairs::TouchFloors() {
  for (const Ref<Collider2D>& floor : passedFloors) {
    if (!floor) continue;
    const Ref<LevelArea> area = floor->GetComponentInParent<LevelArea>();
    for (const Ref<Collider2D>& own : player->colliders)
      Physics2D::IgnoreCollision(own, floor, area && area->IsIgnored());
  }
  passedFloors.clear();
}

}  // namespace VesperinYsra
