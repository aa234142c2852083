/*
 * Drives a lever that either changes sides for good or, as a hold lever, is on while held and then
 * goes back. Changes of state end in Switch, which records them, sends the event if there is power
 * and runs the matching actions. The Simulate methods work without the player: they play the pull
 * first and change the state after it. changeOfSide marks such a pull, so that a second toggle can
 * cancel it and disabling the lever can complete it.
 */
#include "game/world/switches/Lever.h"

#include "engine/animation/Animator.h"
#include "engine/animation/AnimatorNeeds.h"
#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/scripting/EventAction.h"
#include "game/services/sound/AudioProperties.h"

namespace VesperinYsra {

namespace {

// Has to stand above the names, which are taken from it: variables like these are initialised in
// the order of their definition.
AnimatorNeeds<Lever> handle(&Lever::leverAnimator);
const AnimatorName isHold = handle.Parameter("IsHoldLever");
const AnimatorName restsRight = handle.Parameter("RestsRight");
const AnimatorName setLeft = handle.Parameter("SetLeft");
const AnimatorName setRight = handle.Parameter("SetRight");
const AnimatorName holdLeft = handle.Parameter("HoldLeft");
const AnimatorName holdRight = handle.Parameter("HoldRight");
const AnimatorName interrupt = handle.Parameter("Interrupt");
const AnimatorName restLeft = handle.State("Lever_default_left");
const AnimatorName restRight = handle.State("Lever_default_right");
const AnimatorName pullLeft = handle.State("Lever_pull_left_middle");
const AnimatorName pullRight = handle.State("Lever_pull_right_middle");

}  // namespace

RECORD(Lever::Actions) {
  FIELD(triggerWhenReceivingPower);
  FIELD(triggerWhenLosingPower);
  FIELD(actionsOnPullRight);
  FIELD(actionsOnPullLeft);
  FIELD(actionsOnHold);
  FIELD(actionsOnRelease);
}
RECORD(Lever::AudioEvents) {
  FIELD(pullRightStart);
  FIELD(pullRightEnd);
  FIELD(pullLeftStart);
  FIELD(pullLeftEnd);
  FIELD(interruptionImpact);
}
COMPONENT(Lever, HeldActuator) {
  FIELD(printLogs);
  FIELD(leverLeftPosition);
  FIELD(leverRightPosition);
  FIELD(leverPivotPoint);
  FIELD(leverAnimator);
  FIELD(leverIsRight);
  FIELD(rightIsPowered);
  FIELD(isHoldLever);
  FIELD(interruptOnPlayingEventStart);
  FIELD(poweredOnActions);
  FIELD(poweredOffActions);
  FIELD(actionsOnInterruptToIdle);
  FIELD(actionsOnInterruptToNeutral);
  FIELD(actionsOnInterruptToGrab);
  FIELD(connectedLevers);
  FIELD(audioEvents);
  FIELD(rtpcImpactVelocity);
  FIELD(leverLeftDefaultAngle);
  FIELD(interruptionAngleRange);
  OPERATION(SimulateActivateLever);
  OPERATION(SimulateDeactivateLever);
  OPERATION(SimulateHoldLever);
  OPERATION(InterruptHoldLever);
  STATE(IsOn);
  STATE(grabbingLever);
  STATE(atLever);
  STATE(isMovingLever);
  STATE(reachedHoldPosition);
}

// --- Life

void Lever::OnEnabled() { ShowSide(); }

void Lever::OnFirstFrame() {
  ShowSide();
  if (IsOnPoweredSide()) {
    ActivatedEvent();
  } else {
    DeactivatedEvent();
  }
}

void Lever::OnDisabled() {
  Interactable_Actuator::OnDisabled();
  if (IsDestroyed()) return;
  if (changeOfSide.IsRunning()) {  // the pull is at its end, as a save made meanwhile has it
    changeOfSide.Stop();
    // changeMovesOthers is what the stopped pull was started with, so the connected levers follow
    // or stay just as they would have.
    MoveTo(!IsOn(), false, changeMovesOthers);
  }
  if (!isHoldLever || !activated || IsOnPoweredSide()) return;
  // Nobody holds it any more. What is switched off makes no sound.
  StopSimulations();
  InterruptHandle();
  Switch(false, &Actions::actionsOnRelease);
  MoveConnectedHandles(false);
}

void Lever::ShowSide() {
  leverAnimator->SetTrigger(leverIsRight ? setRight : setLeft);
  leverAnimator->SetBool(isHold, isHoldLever);
}

void Lever::InterruptHandle() {
  leverAnimator->SetBool(restsRight, leverIsRight);
  leverAnimator->SetTrigger(interrupt);
}

// An interrupt trigger that is still pending would cut into the pull about to start.
void Lever::ForgetInterruption() { leverAnimator->ResetTrigger(interrupt); }

void Lever::Note(const char* step) const {
  if (printLogs) Log::Info(std::string("LEVER: ") + step, this);
}

// --- Changing sides

void Lever::ActivateLever(bool triggerAnimation, bool syncronizeLevers) {
  MoveTo(true, triggerAnimation, syncronizeLevers);
}

void Lever::DeactivateLever(bool triggerAnimation, bool syncronizeLevers) {
  MoveTo(false, triggerAnimation, syncronizeLevers);
}

void Lever::MoveTo(bool on, bool triggerAnimation, bool syncronizeLevers) {
  if (IsOn() == on) return;
  if (!isHoldLever) {
    // On goes to the powered side and off to the other: with rightIsPowered false, on is left and
    // off is right. A hold lever skips this, so its leverIsRight remains the side it returns to.
    // The new side must be set before PullActions reads it.
    leverIsRight = on == rightIsPowered;
    if (triggerAnimation) leverAnimator->SetTrigger(leverIsRight ? setRight : setLeft);
  }
  if (syncronizeLevers) SynchronizeConnectedLevers();
  Switch(on, PullActions());
}

Ref<EventAction> Lever::Actions::*Lever::PullActions() const {
  return leverIsRight ? &Actions::actionsOnPullRight : &Actions::actionsOnPullLeft;
}

void Lever::Switch(bool on, Ref<EventAction> Actions::*actions) {
  if (!ActuatorIsPowered) return;
  // Read once, before the event, so that the event and the actions agree even if a listener
  // changes the power.
  const bool powered = ActuatorIsPowered();
  activated = on;
  if (powered) (on ? Activated : Deactivated)(*this);
  if (!DeferStateActions()) RunActions(powered, actions);
}

void Lever::RunActionsOfState() { RunActions(ActuatorIsPowered(), PullActions()); }

void Lever::RunActions(bool powered, Ref<EventAction> Actions::*actions) {
  GameAction::ActivateAllGameActions((powered ? poweredOnActions : poweredOffActions).*actions);
}

void Lever::SynchronizeConnectedLevers() {
  // Toggles the connected levers rather than giving them this one's state. They are told not to
  // pass it on, so the change goes one step and cannot circle. A lever with isMovingOthers set is
  // the source of the change and is left out.
  for (const Ref<Lever>& lever : std::vector(connectedLevers)) {
    if (!lever || lever->isMovingOthers) continue;
    if (lever->changeOfSide.IsRunning()) {  // toggled twice within one pull
      // Two toggles cancel out: the pull stops before its change of state, and the handle is sent
      // back.
      lever->changeOfSide.Stop();
      lever->InterruptHandle();
    } else if (lever->IsOn()) {
      lever->SimulateDeactivateLever(false);
    } else {
      lever->SimulateActivateLever(false);
    }
  }
}

void Lever::HoldLever() {
  Note("Is Holding Lever In Position");
  Switch(true, &Actions::actionsOnHold);
  MoveConnectedHandles(true);
}

void Lever::ReleaseHolding() {
  Note("Release holding");
  CallHoldReleaseAudioEvents();
  StartInterruptionImpact();
  Switch(false, &Actions::actionsOnRelease);
  MoveConnectedHandles(false);
}

void Lever::MoveConnectedHandles(bool held) {
  isMovingOthers = true;
  for (const Ref<Lever>& lever : std::vector(connectedLevers)) {
    if (!lever) continue;
    // The side is this lever's own. Resting right, it sends the others left when held (true ==
    // true) and right when released (true == false).
    lever->leverAnimator->SetTrigger(leverIsRight == held ? holdLeft : holdRight);
    if (held) {
      lever->ActivateLever(true, true);
    } else {
      lever->DeactivateLever(true, true);
    }
  }
  isMovingOthers = false;
}

void Lever::ReceivedPower() {
  if (!activated || !poweredOnActions.triggerWhenReceivingPower || !IsOnPoweredSide()) return;
  if (!DeferPowerActions()) RunActions(true, PullActions());
}

void Lever::LostPower() {
  // Only a hold lever is on while its handle rests on the other side.
  if (!activated || !poweredOnActions.triggerWhenLosingPower || IsOnPoweredSide()) return;
  if (!DeferPowerActions()) RunActions(false, PullActions());
}

// --- Without the player

RoutineHandle Lever::Simulate(Routine simulation) {
  // Drops finished routines so that the list does not grow; the rest is what StopSimulations has
  // to stop.
  std::erase_if(simulations, [](const RoutineHandle& each) { return !each.IsRunning(); });
  const RoutineHandle started = StartRoutine(std::move(simulation));
  simulations.push_back(started);
  return started;
}

void Lever::StopSimulations() {
  for (RoutineHandle& simulation : std::exchange(simulations, {})) simulation.Stop();
}

void Lever::SimulateActivateLever(bool syncronizeLever) {
  if (IsOn()) return;
  // An inactive lever changes at once, without clip, sound of the pull or routine.
  if (!object->IsActiveInHierarchy()) return ActivateLever(false, syncronizeLever);
  ForgetInterruption();
  changeMovesOthers = syncronizeLever;
  changeOfSide = Simulate(ActivateLeverSimulation(syncronizeLever));
}

void Lever::SimulateDeactivateLever(bool syncronizeLever) {
  if (!IsOn()) return;
  if (!object->IsActiveInHierarchy()) return DeactivateLever(false, syncronizeLever);
  ForgetInterruption();
  changeMovesOthers = syncronizeLever;
  changeOfSide = Simulate(DeactivateLeverSimulation(syncronizeLever));
}

Routine Lever::ActivateLeverSimulation(bool syncronizeLever) {
  CallStartPullAudioEvents();
  co_await PlayLeverAnimation(true);
  // Cleared before the change, while this routine is still running. Otherwise an action that
  // switches the lever off would make OnDisabled take the pull as unfinished and move the lever
  // back again.
  changeOfSide = {};
  ActivateLever(false, syncronizeLever);
}

Routine Lever::DeactivateLeverSimulation(bool syncronizeLever) {
  CallStartPullAudioEvents();
  co_await PlayLeverAnimation(false);
  changeOfSide = {};
  DeactivateLever(false, syncronizeLever);
}

void Lever::SimulateHoldLever(float secondsToHold) { Simulate(HoldLeverSimulation(secondsToHold)); }

Routine Lever::HoldLeverSimulation(float secondsToHold) {
  ForgetInterruption();
  CallStartPullAudioEvents();
  co_await PlayLeverAnimation(true);
  HoldLever();
  co_await Seconds(secondsToHold);
  // Comes first because ReleaseHolding does not move this lever's own handle; it only waits for it
  // to come to rest.
  InterruptHandle();
  ReleaseHolding();
}

void Lever::InterruptHoldLever() {
  // A timed hold that went on running would release the lever a second time.
  StopSimulations();
  if (playerInPosition) {
    LetGo();
    if (!isHoldLever || !activated) return;
  }
  InterruptHandle();
  ReleaseHolding();
}

AnimatorName Lever::GetLeverAnimationName(bool shouldActivateLevel) const {
  // The same rule as in MoveTo: with rightIsPowered false, switching on pulls left and switching
  // off pulls right.
  return shouldActivateLevel == rightIsPowered ? pullRight : pullLeft;
}

Routine Lever::PlayLeverAnimation(bool shouldActivateLevel) {
  leverAnimator->Play(GetLeverAnimationName(shouldActivateLevel), 0.0f);
  // The animator has to pass a frame before it reports the clip just started, whose length is
  // needed here. The second such wait lets it move on to the end part. Lengths of 0.4 and 0.3
  // seconds make a pull of 0.7 seconds and a few frames.
  co_await EndOfFrame();
  co_await Seconds(leverAnimator->GetState().length);
  co_await EndOfFrame();
  CallFinishedPullAudioEvents();
  Note("Play Lever Animation on Exit (End part)");
  co_await Seconds(leverAnimator->GetState().length);
}

// --- Sound

void Lever::CallStartPullAudioEvents() {
  // leverIsRight is still the side that the handle leaves, since MoveTo changes it after the
  // clips: from the right, the pull goes left.
  GameAction::ActivateAllGameActions(leverIsRight ? audioEvents.pullLeftStart : audioEvents.pullRightStart);
}

void Lever::CallFinishedPullAudioEvents() {
  GameAction::ActivateAllGameActions(leverIsRight ? audioEvents.pullLeftEnd : audioEvents.pullRightEnd);
}

void Lever::CallHoldReleaseAudioEvents() {
  // The reverse of the pull: a hold lever that rests right was pulled left, and now goes back to
  // the right.
  GameAction::ActivateAllGameActions(leverIsRight ? audioEvents.pullRightStart : audioEvents.pullLeftStart);
}

bool Lever::HandleRests() const { return leverAnimator->GetState().Is(leverIsRight ? restRight : restLeft); }

void Lever::StartInterruptionImpact() { Restart(impact, SendInterruptionImpactAudioEvent()); }

Routine Lever::SendInterruptionImpactAudioEvent() {
  const float rest = leverIsRight ? -leverLeftDefaultAngle : leverLeftDefaultAngle;
  // With a default angle of 30, a lever that rests right has its rest at -30. Let go at 10 it has
  // 40 degrees to travel, and a range of 80 turns that into 50. This is measured at the release,
  // while the sound waits until the handle rests.
  const float way = std::abs(DeltaAngle(leverPivotPoint->LocalAngles().z, rest));
  if (const Ref<AudioProperties> emitter = GetComponent<AudioProperties>()) {
    emitter->SetRTPC(rtpcImpactVelocity, way / interruptionAngleRange * 100);
  }
  co_await Until([this] { return HandleRests(); });
  GameAction::ActivateAllGameActions(audioEvents.interruptionImpact);
}

}  // namespace VesperinYsra
