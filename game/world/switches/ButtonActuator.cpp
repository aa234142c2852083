/*
 * Flips a button and carries the new state to its connected buttons, its circuit and the objects
 * and actions of that state. A press is a routine that walks the player over, plays the push and
 * then calls SetButtonState, which scripts can call too. While a saved game is being set, sounds
 * are left out and the actions wait until the power is known.
 */
#include "game/world/switches/ButtonActuator.h"

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "game/core/saves/SceneRestore.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/PlayerHold.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

RECORD(ButtonActuator::AudioEvents) {
  FIELD(press);
  FIELD(toggleOn);
  FIELD(toggleOff);
}
COMPONENT(ButtonActuator, Interactable_Actuator) {
  FIELD(isOn);
  FIELD(playerFacingRightPosition);
  FIELD(playerFacingLeftPosition);
  FIELD(triggerWhenReceivingPower);
  FIELD(onStateEventAction);
  FIELD(onStateEnableObjects);
  FIELD(onStateDisableObjects);
  FIELD(triggerWhenLosingPower);
  FIELD(offStateEventAction);
  FIELD(offStateEnableObjects);
  FIELD(offStateDisableObjects);
  FIELD(actuatorOffStateEventAction);
  FIELD(actuatorOffStateEnableObjects);
  FIELD(actuatorOffStateDisableObjects);
  FIELD(connectedButtons);
  FIELD(useToggleSounds);
  FIELD(audioEvents);
  OPERATION(SetButtonState);
}

namespace {

const AnimatorName push = YsraAnimator::Parameter("Ysra_push_button");
constexpr float longestRecovery = 1;  ///< seconds after the press, should her animator go elsewhere

// Enables before it disables, so an object in both lists ends up off. The action comes last and
// finds the objects already switched.
void ApplySet(const ButtonActuator::Objects& enable, const ButtonActuator::Objects& disable,
              Ref<EventAction> action) {
  for (const Ref<SceneObject>& each : enable) {
    if (each) each->SetActive(true);
  }
  for (const Ref<SceneObject>& each : disable) {
    if (each) each->SetActive(false);
  }
  GameAction::ActivateAllGameActions(action);
}

}  // namespace

// --- Its state

void ButtonActuator::SetButtonState(bool buttonState) {
  // A copy, since an action may change the list while it is walked. The others get
  // SetInternalState, which does not pass the state on, so buttons connected both ways do not call
  // each other without end.
  const std::vector<Ref<ButtonActuator>> others = connectedButtons;
  // All states first: what one of them starts may save the game.
  for (const Ref<ButtonActuator>& other : others) {
    if (other) other->isOn = buttonState;
  }
  SetInternalState(buttonState);
  for (const Ref<ButtonActuator>& other : others) {
    if (other) other->SetInternalState(buttonState);
  }
}

void ButtonActuator::SetInternalState(bool buttonState) {
  isOn = buttonState;
  if (!SceneRestore::IsSettingMachines()) {
    const Ref<EventAction> toggleSound = isOn ? audioEvents.toggleOn : audioEvents.toggleOff;
    GameAction::ActivateAllGameActions(useToggleSounds ? toggleSound : audioEvents.press);
  }
  // Without a circuit, the position and the sound are all that changes.
  if (!ActuatorIsPowered) return;
  // Asked before the actions run, because they may change the power.
  const bool powered = ActuatorIsPowered();
  if (!DeferStateActions()) RunActionsOfState();
  if (powered) {
    AnnounceState(isOn);
  } else {
    // The position is remembered without power, but no event is sent.
    activated = isOn;
  }
}

void ButtonActuator::RunActionsOfState() {
  if (!ActuatorIsPowered()) {
    TriggerActuatorPoweredOffActions();
  } else if (isOn) {
    TriggerOnStateActions();
  } else {
    TriggerOffStateActions();
  }
}

void ButtonActuator::TriggerOnStateActions() {
  ApplySet(onStateEnableObjects, onStateDisableObjects, onStateEventAction);
}

void ButtonActuator::TriggerOffStateActions() {
  ApplySet(offStateEnableObjects, offStateDisableObjects, offStateEventAction);
}

void ButtonActuator::TriggerActuatorPoweredOffActions() {
  ApplySet(actuatorOffStateEnableObjects, actuatorOffStateDisableObjects, actuatorOffStateEventAction);
}

void ButtonActuator::ReceivedPower() {
  // The deferral is asked last because it books a later call: a button that is off books nothing.
  if (activated && triggerWhenReceivingPower && !DeferPowerActions()) TriggerOnStateActions();
}

void ButtonActuator::LostPower() {
  if (activated && triggerWhenLosingPower && !DeferPowerActions()) TriggerOffStateActions();
}

// --- Pressed by the player

void ButtonActuator::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  Restart(press, PressButton(caller));
}

Routine ButtonActuator::PressButton(Ref<PlayerBehaviour> player) {
  PlayerHold hold(*this, player);
  // With the player at x 3 and the button at x 5 she comes from the left, so she stands at
  // playerFacingRightPosition and faces right.
  const bool fromLeft = player->transform->Position().x < transform->Position().x;
  const Ref<Transform> place = fromLeft ? playerFacingRightPosition : playerFacingLeftPosition;
  if (!co_await hold.WalkTo(place->Position())) co_return;
  hold.BeginTransition();
  hold.Face(fromLeft);
  if (!co_await player->PlayAnimation(push, false)) co_return;
  // Reached only when both the walk and the push succeeded; otherwise the state stays as it was.
  SetButtonState(!isOn);
  // The press has counted by now. This just keeps the hold until she is back in her idle state.
  for (float waited = 0; !player->characterAnimator->GetState().Is(YsraAnimator::idleAlert);
       waited += Time::Delta()) {
    if (waited > longestRecovery) break;
    co_await NextFrame();
  }
  hold.Release();
}

}  // namespace VesperinYsra
