/*
 * Carries one use of the lever from the walk to the handle until she is free again.
 * StartActivation leads to PlayerArrived and GrabLever; from then on FollowStick turns the stick
 * into a pull, a spring back or an interruption. A pull runs as a routine that ends in
 * FinishPullingLever, where the side is switched or the hold begins. canMoveHandle admits a new
 * pull, while isMovingLever, reachedHoldPosition and interrupting tell how far the current one has
 * come.
 */
#include "engine/animation/Animator.h"
#include "game/common/InputNames.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"
#include "game/world/switches/Lever.h"

// The lever in use. "Interact" is held from the walk to the last pull; whoever lets go is led
// back by the animation that fits to the moment.

namespace VesperinYsra {

namespace {

const AnimatorName leverHold = YsraAnimator::Parameter("LeverHold");
const AnimatorName toIdle = YsraAnimator::Parameter("LeverInterruptToIdle");
const AnimatorName toNeutral = YsraAnimator::Parameter("LeverInterruptToNeutral");
const AnimatorName grab = YsraAnimator::State("Ysra_pull_lever_trans_in");
const AnimatorName grabReversed = YsraAnimator::State("Ysra_pull_lever_trans_in_reversed");
const AnimatorName neutral = YsraAnimator::State("Ysra_pull_lever_neutral");
const AnimatorName pullStart = YsraAnimator::State("Ysra_pull_lever_start");
const AnimatorName pullMiddle = YsraAnimator::State("Ysra_pull_lever_middle");
const AnimatorName pullEnd = YsraAnimator::State("Ysra_pull_lever_end");
const AnimatorName springBack = YsraAnimator::State("Ysra_pull_lever_interruption1");

}  // namespace

void Lever::SetCanMoveLever(bool can) {
  canMoveHandle = can;
  Note(can ? "CanMoveLever => true" : "CanMoveLever => false");
}

// --- Coming and going

void Lever::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  caller->characterAnimator->SetBool(leverHold, isHoldLever);
  // A use while she already stands at the handle goes no further, so she neither walks nor grabs
  // again.
  if (playerInPosition) return;
  TakePlayer(caller, true);
  caller->characterAnimator->ResetTrigger(toIdle);
  caller->characterAnimator->ResetTrigger(toNeutral);
  ForgetInterruption();
  WalkToHandle((leverIsRight ? leverRightPosition : leverLeftPosition)->Position());
}

void Lever::PlayerArrived() {
  Note("Arrived at target");
  hold.BeginTransition(toIdle);
  hold.Face(leverIsRight);
  Restart(operation, GrabLever());
}

// The handle opens only after the grab has been awaited, so the stick cannot start a pull before
// that.
Routine Lever::GrabLever() {
  co_await Grab(grab, grabReversed);
  SetCanMoveLever(true);
  playerInPosition = true;
}

void Lever::PlayerWasLost() {
  // A disabled or destroyed lever starts no swing. The flags are cleared last because SwingBack
  // still reads interrupting and reachedHoldPosition.
  if (IsActiveAndEnabled() && !IsDestroyed()) {
    StopAllRoutines();
    SwingBack();
  }
  isMovingLever = reachedHoldPosition = interrupting = false;
  SetCanMoveLever(false);
}

// --- From frame to frame

void Lever::FollowStick() {
  const Ref<PlayerBehaviour> player = ActivatingPlayer();
  if (interruptOnPlayingEventStart && player->playingEventMovementLocked) return LetGo();

  const int stick = StickDirection(InputNames::horizontal);
  if (isHoldLever && reachedHoldPosition && stick == 0) {
    InterruptHandle();
    ReleaseHolding();
    isMovingLever = reachedHoldPosition = false;
    Restart(operation, ReleaseAndGrabAgain());
  }
  // Only the direction away from the present side counts: a handle on the left needs stick 1 and
  // ignores -1.
  if (canMoveHandle && stick == (leverIsRight ? -1 : 1)) {
    StartRoutine(StartPullingLever());
    SetCanMoveLever(false);
    isMovingLever = true;
  }
  if (isMovingLever && stick == 0) {
    // A pull in its last part goes on by itself.
    if (!player->characterAnimator->GetState().Is(pullEnd)) {
      // Stopping comes first: it keeps the broken pull from reaching FinishPullingLever and spares
      // the routines started below.
      StopAllRoutines();
      InterruptHandle();
      StartInterruptionImpact();
      StartRoutine(InterruptToNeutral());
    }
    SetCanMoveLever(false);
    isMovingLever = false;
  }
}

void Lever::SwingBack() {
  if (!HandleRests()) {
    StopAllRoutines();
    // A handle that is already swinging back must not be sent back twice, but its impact starts
    // anew.
    if (!interrupting) InterruptHandle();
    StartInterruptionImpact();
  }
  if (isHoldLever && reachedHoldPosition) ReleaseHolding();
}

void Lever::LetGo() {
  SwingBack();
  playerInPosition = isMovingLever = reachedHoldPosition = interrupting = false;
  SetCanMoveLever(false);
  StartRoutine(InterruptToIdle());
}

// --- Pulls

Routine Lever::StartPullingLever() {
  CallStartPullAudioEvents();
  // The handle moves in a routine of its own beside her three parts. With the right side powered
  // and the handle on the left, IsOnPoweredSide is false, so the activating animation is asked
  // for.
  StartRoutine(PlayLeverAnimation(!IsOnPoweredSide()));
  for (const AnimatorName part : {pullStart, pullMiddle, pullEnd}) {
    if (co_await ActivatingPlayer()->PlayAnimation(part, 0.0f)) continue;
    // Something else moves her: the handle slips out of her hands.
    if (playerInPosition) LetGo();
    co_return;
  }
  FinishPullingLever();
}

void Lever::FinishPullingLever() {
  // leverIsRight still names the side the pull came from, hence the negation.
  PlacePlayer(!leverIsRight);
  if (playerInPosition) ActivatingPlayer()->characterAnimator->Play(neutral);
  isMovingLever = false;
  if (isHoldLever) {
    reachedHoldPosition = true;
    HoldLever();
    // Whatever runs inside HoldLever may end the hold. If LetGo did, it has released the lever and
    // cleared reachedHoldPosition, and a second release must not follow. If only the player is
    // gone, the lever springs back here.
    if (playerInPosition || !reachedHoldPosition) return;
    InterruptHandle();
    ReleaseHolding();
    reachedHoldPosition = false;
  } else {
    if (IsOnPoweredSide()) {
      DeactivateLever(true, true);
    } else {
      ActivateLever(true, true);
    }
    SetCanMoveLever(true);
  }
}

void Lever::PlacePlayer(bool right) {
  const Ref<PlayerBehaviour> player = ActivatingPlayer();
  // Flips her on each call, whichever way she faces, so call this once for each change of sides.
  // Only x is replaced; her height stays.
  player->FlipCharacter();
  Vector3 place = player->transform->Position();
  place.x = (right ? leverRightPosition : leverLeftPosition)->Position().x;
  player->transform->SetPosition(place);
}

// --- Ways back

Routine Lever::InterruptToIdle() {
  const Ref<PlayerBehaviour> player = ActivatingPlayer();
  GameAction::ActivateAllGameActions(actionsOnInterruptToIdle);
  co_await player->PlayAnimation(toIdle, false);
  hold.Release();
}

Routine Lever::InterruptToNeutral() {
  GameAction::ActivateAllGameActions(actionsOnInterruptToNeutral);
  interrupting = true;
  co_await ActivatingPlayer()->PlayAnimation(toNeutral, false);
  interrupting = false;
  // If she left during the animation, the handle stays closed.
  SetCanMoveLever(playerInPosition);
}

Routine Lever::ReleaseAndGrabAgain() {
  GameAction::ActivateAllGameActions(actionsOnInterruptToGrab);
  // She does not count as being at the lever until GrabLever has run again.
  playerInPosition = false;
  co_await ActivatingPlayer()->PlayAnimation(springBack, 0.0f);
  PlacePlayer(leverIsRight);
  co_await GrabLever();
}

}  // namespace VesperinYsra
