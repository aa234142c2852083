#include "engine/animation/Animator.h"
#include "game/common/InputNames.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"
#include "game/services/input/InputManager.h"
#include "game/world/switches/Lever.h"

// The lever in use. "Interact" is held from the walk to the last pull; whoever lets go is led
// back by the animation that fits to the moment.

namespace VesperinYsra {

namespace {

constexpr auto gameplay = InputManager::InputType::Gameplay;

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

bool Holds() { return InputManager::Instance->GetButton(InputNames::interact, gameplay); }
float Stick() { return InputManager::Instance->GetAxis(InputNames::horizontal, gameplay); }

}  // namespace

void Lever::SetCanMoveLever(bool can) {
  m_canMoveLever = can;
  Note(can ? "CanMoveLever => true" : "CanMoveLever => false");
}

// --- Coming and going

void Lever::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  caller->characterAnimator->SetBool(leverHold, isHoldLever);
  if (atLever) return;
  hold.Take(*this, caller);
  hold.OnEnd([this] { ObjectIsInactive(true); });
  hold.OnInterrupted([this] { LosePlayer(); });
  SetInHands(true);
  caller->characterAnimator->ResetTrigger(toIdle);
  caller->characterAnimator->ResetTrigger(toNeutral);
  ForgetInterruption();
  caller->MovementLocked.Remove(this, &Lever::InstanceOnMovementLocked);
  caller->MovementLocked.Add(this, &Lever::InstanceOnMovementLocked);

  movingToPosition = true;
  ObjectIsActive(true);
  StartRoutine(WalkToLever());
}

Routine Lever::WalkToLever() {
  const Ref<Transform> place = leverIsRight ? leverRightPosition : leverLeftPosition;
  if (co_await hold.WalkTo(place->Position())) PlayerArrivedAtLever();
}

void Lever::PlayerArrivedAtLever() {
  Note("Arrived at target");
  movingToPosition = false;
  hold.BeginTransition(toIdle);
  hold.Face(leverIsRight);
  StartRoutine(GrabLever());
}

Routine Lever::GrabLever() {
  grabbingLever = true;
  co_await ActivatingPlayer()->PlayAnimation(grab, 0.0f);
  grabbingLever = false;
  SetCanMoveLever(true);
  atLever = true;
}

void Lever::ObjectIsInactive(bool enableCollider) {
  Interactable::ObjectIsInactive(enableCollider);
  SetInHands(false);
  if (const Ref<PlayerBehaviour> player = ActivatingPlayer()) {
    player->MovementLocked.Remove(this, &Lever::InstanceOnMovementLocked);
  }
}

void Lever::InstanceOnMovementLocked(Character&) {
  // The next frame reads the button as released, and she lets go.
  if (atLever) InputManager::Instance->BlockInputForOneFrame(InputManager::BlockedInput::Interact);
}

void Lever::LosePlayer() {
  if (!movingToPosition && IsActiveAndEnabled() && !IsDestroyed()) {
    StopAllRoutines();
    SwingBack();
  }
  movingToPosition = grabbingLever = atLever = isMovingLever = reachedHoldPosition = interrupting = false;
  SetCanMoveLever(false);
}

// --- From frame to frame

void Lever::OnFrame() {
  if (!movingToPosition && !grabbingLever && !atLever) return;
  const Ref<PlayerBehaviour> player = ActivatingPlayer();
  const bool holds = Holds();

  if (movingToPosition && !holds) {
    movingToPosition = false;
    hold.Release();
  }
  if (grabbingLever && !holds) {
    // In the frame of her arrival the walk is still the current state.
    const AnimatorState now = player->characterAnimator->GetState();
    const float progress = now.Is(grab) ? Clamp01(now.normalizedTime) : 0;
    grabbingLever = false;
    StopAllRoutines();
    StartRoutine(InterruptGrabbingLever(1 - progress));
  }
  if (!atLever) return;
  if (!holds || (interruptOnPlayingEventStart && player->playingEventMovementLocked)) return LetGo();

  const float stick = Stick();
  if (isHoldLever && reachedHoldPosition && std::abs(stick) < horizontalInputAxisThreshold) {
    InterruptHandle();
    ReleaseHolding();
    isMovingLever = reachedHoldPosition = false;
    StartRoutine(ReleaseAndGrabAgain());
  }
  const float away = leverIsRight ? -stick : stick;
  if (m_canMoveLever && away > horizontalInputAxisThreshold) {
    StartRoutine(StartPullingLever());
    SetCanMoveLever(false);
    isMovingLever = true;
  }
  if (isMovingLever && std::abs(stick) < horizontalInputAxisThreshold) {
    // A pull in its last part goes on by itself.
    if (!player->characterAnimator->GetState().Is(pullEnd)) {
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
    if (!interrupting) InterruptHandle();
    StartInterruptionImpact();
  }
  if (isHoldLever && reachedHoldPosition) ReleaseHolding();
}

void Lever::LetGo() {
  SwingBack();
  atLever = isMovingLever = reachedHoldPosition = interrupting = false;
  SetCanMoveLever(false);
  StartRoutine(InterruptToIdle());
}

// --- Pulls

Routine Lever::StartPullingLever() {
  CallStartPullAudioEvents();
  StartRoutine(PlayLeverAnimation(!IsOnPoweredSide()));
  for (const AnimatorName part : {pullStart, pullMiddle, pullEnd}) {
    if (co_await ActivatingPlayer()->PlayAnimation(part, 0.0f)) continue;
    // Something else moves her: the handle slips out of her hands.
    if (atLever) LetGo();
    co_return;
  }
  FinishPullingLever();
}

void Lever::FinishPullingLever() {
  PlacePlayer(!leverIsRight);
  if (atLever) ActivatingPlayer()->characterAnimator->Play(neutral);
  isMovingLever = false;
  if (isHoldLever) {
    reachedHoldPosition = true;
    HoldLever();
    if (atLever || !reachedHoldPosition) return;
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
  player->FlipCharacter();
  Vector3 place = player->transform->Position();
  place.x = (right ? leverRightPosition : leverLeftPosition)->Position().x;
  player->transform->SetPosition(place);
}

// --- Ways back

Routine Lever::InterruptGrabbingLever(float normalizedTime) {
  const Ref<PlayerBehaviour> player = ActivatingPlayer();
  co_await player->PlayAnimation(grabReversed, normalizedTime);
  hold.Release();
}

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
  SetCanMoveLever(atLever);
}

Routine Lever::ReleaseAndGrabAgain() {
  GameAction::ActivateAllGameActions(actionsOnInterruptToGrab);
  atLever = false;
  co_await ActivatingPlayer()->PlayAnimation(springBack, 0.0f);
  PlacePlayer(leverIsRight);
  co_await GrabLever();
}

}  // namespace VesperinYsra
