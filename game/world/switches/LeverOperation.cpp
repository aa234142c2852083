#include "engine/animation/Animator.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"
#include "game/services/input/InputManager.h"
#include "game/world/switches/Lever.h"

// The lever in use. "Interact" is held from the walk to the last pull; whoever lets go is led
// back by the animation that fits to the moment.

namespace VesperinYsra {

namespace {

constexpr auto gameplay = InputManager::InputType::Gameplay;
constexpr const char* grab = "Ysra_pull_lever_trans_in";

bool Holds() { return InputManager::Instance->GetButton("Interact", gameplay); }
float Stick() { return InputManager::Instance->GetAxis("Horizontal", gameplay); }

}  // namespace

void Lever::SetCanMoveLever(bool can) {
  m_canMoveLever = can;
  Note(can ? "CanMoveLever => true" : "CanMoveLever => false");
}

// --- Coming and going

void Lever::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  SetInHands(true);
  caller->characterAnimator->SetBool("LeverHold", isHoldLever);
  if (atLever) return;
  caller->characterAnimator->ResetTrigger("LeverInterruptToIdle");
  caller->characterAnimator->ResetTrigger("LeverInterruptToNeutral");
  leverAnimator->ResetTrigger("Interrupt");
  caller->MovementLocked.Remove(this, &Lever::InstanceOnMovementLocked);
  caller->MovementLocked.Add(this, &Lever::InstanceOnMovementLocked);

  movingToPosition = true;
  ObjectIsActive(true);
  const Ref<Transform> place = leverIsRight ? leverRightPosition : leverLeftPosition;
  caller->WalkThere(*this, place->Position(), [this](bool arrived) {
    if (!movingToPosition) return;
    movingToPosition = false;
    if (arrived) {
      PlayerArrivedAtLever();
    } else {
      ObjectIsInactive(true);
    }
  });
}

void Lever::PlayerArrivedAtLever() {
  Note("Arrived at target");
  const Ref<PlayerBehaviour> player = ActivatingPlayer();
  player->SetMovementState(Character::CharacterMovementState::MovementTransition);
  if (player->facingRight != leverIsRight) player->FlipCharacter();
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

void Lever::OnDisabled() {
  Interactable_Actuator::OnDisabled();
  if (!movingToPosition && !grabbingLever && !atLever && !objectIsActive) return;
  // Its routines are gone; without them nobody would give her back.
  const bool held = !movingToPosition;
  movingToPosition = grabbingLever = atLever = isMovingLever = reachedHoldPosition = interrupting = false;
  const Ref<PlayerBehaviour> player = ActivatingPlayer();
  if (held && player && player->movementState == Character::CharacterMovementState::MovementTransition) {
    player->characterAnimator->SetTrigger("LeverInterruptToIdle");
    player->SetMovementState(Character::CharacterMovementState::Idle);
  }
  ObjectIsInactive(true);
}

// --- From frame to frame

void Lever::OnFrame() {
  if (!movingToPosition && !grabbingLever && !atLever) return;
  const Ref<PlayerBehaviour> player = ActivatingPlayer();
  const bool holds = Holds();

  if (movingToPosition && !holds) {
    movingToPosition = false;
    player->StopAutomovement();
    ObjectIsInactive(true);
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
    leverAnimator->SetTrigger("Interrupt");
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
    if (!player->characterAnimator->GetState().Is("Ysra_pull_lever_end")) {
      StopAllRoutines();
      leverAnimator->SetTrigger("Interrupt");
      StartInterruptionImpact();
      StartRoutine(InterruptToNeutral());
    }
    SetCanMoveLever(false);
    isMovingLever = false;
  }
}

void Lever::LetGo() {
  if (!HandleRests()) {
    StopAllRoutines();
    if (!interrupting) leverAnimator->SetTrigger("Interrupt");
    StartInterruptionImpact();
  }
  if (isHoldLever && reachedHoldPosition) ReleaseHolding();
  atLever = isMovingLever = reachedHoldPosition = interrupting = false;
  SetCanMoveLever(false);
  StartRoutine(InterruptToIdle());
}

// --- Pulls

Routine Lever::StartPullingLever() {
  CallStartPullAudioEvents();
  StartRoutine(PlayLeverAnimation(!IsOnPoweredSide()));
  for (const char* part : {"Ysra_pull_lever_start", "Ysra_pull_lever_middle", "Ysra_pull_lever_end"}) {
    if (co_await ActivatingPlayer()->PlayAnimation(part, 0.0f)) continue;
    // Something else moves her: the handle slips out of her hands.
    if (atLever) LetGo();
    co_return;
  }
  FinishPullingLever();
}

void Lever::FinishPullingLever() {
  PlacePlayer(!leverIsRight);
  isMovingLever = false;
  if (isHoldLever) {
    reachedHoldPosition = true;
    HoldLever();
    if (atLever) return;
    leverAnimator->SetTrigger("Interrupt");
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
  co_await player->PlayAnimation("Ysra_pull_lever_trans_in_reversed", normalizedTime);
  player->SetMovementState(Character::CharacterMovementState::Idle);
  ObjectIsInactive(true);
}

Routine Lever::InterruptToIdle() {
  const Ref<PlayerBehaviour> player = ActivatingPlayer();
  GameAction::ActivateAllGameActions(actionsOnInterruptToIdle);
  co_await player->PlayAnimation("LeverInterruptToIdle", false);
  player->SetMovementState(Character::CharacterMovementState::Idle);
  ObjectIsInactive(true);
}

Routine Lever::InterruptToNeutral() {
  GameAction::ActivateAllGameActions(actionsOnInterruptToNeutral);
  interrupting = true;
  co_await ActivatingPlayer()->PlayAnimation("LeverInterruptToNeutral", false);
  interrupting = false;
  SetCanMoveLever(atLever);
}

Routine Lever::ReleaseAndGrabAgain() {
  GameAction::ActivateAllGameActions(actionsOnInterruptToGrab);
  atLever = false;
  co_await ActivatingPlayer()->PlayAnimation("Ysra_pull_lever_interruption1", 0.0f);
  PlacePlayer(leverIsRight);
  co_await GrabLever();
}

}  // namespace VesperinYsra
