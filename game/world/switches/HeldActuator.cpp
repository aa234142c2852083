/*
 * Runs the player's use of a handle from the walk to the release. Flags tell the phase, and
 * OnFrame reads them together with the button to choose between breaking off the walk, undoing the
 * grab, following the stick and letting go. Derived classes supply what happens at the handle. The
 * callbacks that TakePlayer sets clear the flags and free the actuator when the hold ends.
 */
#include "game/world/switches/HeldActuator.h"

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

COMPONENT(HeldActuator, Interactable_Actuator) {
  STATE(movingToPosition);
  STATE(grabbing);
  STATE(playerInPosition);
  STATE(canMoveHandle);
}

namespace {

constexpr auto gameplay = InputManager::InputType::Gameplay;

}  // namespace

int HeldActuator::StickDirection(std::string_view axis) {
  const float stick = InputManager::Instance->GetAxis(axis, gameplay);
  // Exactly 0.5 still counts as rest: 0.6 gives 1, and -0.6 gives -1.
  return stick > k_inputAxisThreshold ? 1 : stick < -k_inputAxisThreshold ? -1 : 0;
}

// --- Coming

void HeldActuator::TakePlayer(Ref<PlayerBehaviour> player, bool disableCollider) {
  hold.Take(*this, player);
  // Undoes what TakePlayer and the phases have set, so other methods need only release the hold.
  hold.OnEnd([this, player, disableCollider] {
    movingToPosition = grabbing = playerInPosition = canMoveHandle = false;
    if (player) player->MovementLocked.Remove(this, &HeldActuator::OnMovementLocked);
    SetInHands(false);
    ObjectIsInactive(disableCollider);
  });
  hold.OnInterrupted([this] {
    operation.Stop();
    // While she is still walking, the handle has not been touched and needs no settling.
    if (!movingToPosition) PlayerWasLost();
  });
  player->MovementLocked.Add(this, &HeldActuator::OnMovementLocked);
  SetInHands(true);
  ObjectIsActive(disableCollider);
}

void HeldActuator::WalkToHandle(Vector3 place) {
  movingToPosition = true;
  StartRoutine(Walk(place));
  if (!IsActiveAndEnabled()) hold.Release();  // the actions of its use have switched it off
}

Routine HeldActuator::Walk(Vector3 place) {
  if (!co_await hold.WalkTo(place)) co_return;
  movingToPosition = false;
  PlayerArrived();
}

Routine HeldActuator::Grab(AnimatorName state, AnimatorName undo) {
  grabState = state;
  grabUndoState = undo;
  grabbing = true;
  co_await ActivatingPlayer()->PlayAnimation(state, 0.0f);
  grabbing = false;
}

// --- Letting go

void HeldActuator::OnFrame() {
  if (!hold.IsHeld() || GameManager::IsTimeFrozen()) return;
  const bool holds = InputManager::Instance->GetButton(InputNames::interact, gameplay);
  // If the grab may not be broken off, the release is noticed again once she is in position.
  if (!holds && CanInterruptGrabbing()) {
    if (movingToPosition) return InterruptMovingToPosition();
    if (grabbing) return InterruptGrabbing();
  }
  if (!playerInPosition) return;
  if (holds) {
    FollowStick();
  } else {
    InterruptInPosition();
  }
}

void HeldActuator::OnMovementLocked(Character&) {
  if (playerInPosition) StartRoutine(LetGoOfButton());
}

// Ends the use the usual way, by making OnFrame see a released button. It waits out a pause first,
// because OnFrame returns early while time is frozen and would miss the one blocked frame.
Routine HeldActuator::LetGoOfButton() {
  while (GameManager::IsTimeFrozen()) co_await NextFrame();
  // The next frame reads it as released.
  InputManager::Instance->BlockInputForOneFrame(InputManager::BlockedInput::Interact);
}

void HeldActuator::InterruptMovingToPosition() { hold.Release(); }

void HeldActuator::InterruptGrabbing() {
  // In the frame of her arrival the walk is still the current state.
  const AnimatorState now = ActivatingPlayer()->characterAnimator->GetState();
  // A grab broken off at 0.3 is undone from 0.7. If the grab is not the current state yet,
  // progress is 0 and the undo starts at 1, its end.
  const float progress = now.Is(grabState) ? Clamp01(now.normalizedTime) : 0;
  grabbing = playerInPosition = false;
  Restart(operation, UndoGrab(1 - progress));
}

Routine HeldActuator::UndoGrab(float normalizedTime) {
  if (co_await ActivatingPlayer()->PlayAnimation(grabUndoState, normalizedTime)) {
    GivePlayerBack();
  } else {
    hold.Release();  // something else animates her
  }
}

void HeldActuator::GivePlayerBack() {
  ActivatingPlayer()->characterAnimator->Play(YsraAnimator::idleAlert);
  hold.Release();
}

}  // namespace VesperinYsra
