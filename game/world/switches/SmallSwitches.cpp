/*
 * Answers a use on the spot, by running actions, toggling machines or showing and hiding objects.
 * InteractableButtonRelease alone spans several frames: StartActivation makes it busy, OnFrame
 * waits for the release, and Reenable ends the cycle through ObjectIsInactive. BinaryInteractable
 * reacts to power instead of a use, and LightSwitchChain redraws both groups from one flag.
 */
#include "game/world/switches/SmallSwitches.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/physics/Collider2D.h"
#include "game/core/GameManager.h"
#include "game/core/GameobjectExtension.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

COMPONENT(InteractableSwitch, Interactable) {
  FIELD(obj);
  FIELD(activated);
}
COMPONENT(InteractableButtonRelease, Interactable) {
  FIELD(triggerEventActionsWhenButtonReleased);
  FIELD(reenableInteractionOnCompleted);
  FIELD(useReenableTime);
  FIELD(reenableTime);
  FIELD(actionsOnReenable);
  STATE(buttonIsDown);
}
COMPONENT(BinaryInteractable, Interactable_Actuator) {
  FIELD(shouldTransferPower);
  FIELD(powerOnInteractable);
  FIELD(powerOffInteractable);
}
INTERFACE(ICanBeAutomated);
COMPONENT(AutomaticMachineSwitch, Interactable) { FIELD(machines); }
COMPONENT(LightSwitchChain, Interactable) {
  FIELD(lightGroupA);
  FIELD(lightGroupB);
  FIELD(lightGroupAIsOn);
  OPERATION(FlipSwitch);
}

namespace {

void Show(const Ref<SceneObject>& object, bool on) {
  // An unassigned object is skipped, so one of a pair may be left empty.
  if (object) object->SetActive(on);
}

}  // namespace

void InteractableSwitch::StartActivation(Ref<PlayerBehaviour>) {
  if (!obj || activated) return;
  // Set before the actions run, so that a one-shot used again by its own actions stops at the
  // check above.
  if (oneShot) activated = true;
  GameobjectExtension::ActivateAllGameActions(obj);
}

// --- Hold and release

void InteractableButtonRelease::OnCreated() {
  isTrigger = false;
  Interactable::OnCreated();
}

void InteractableButtonRelease::OnFirstFrame() {
  // Listens for completion only when that decides. A set useReenableTime takes precedence, here as
  // in OnFrame.
  if (!reenableInteractionOnCompleted || useReenableTime) return;
  reenableInteractionOnCompleted->ActionIsDone.Add(this, [this](GameAction&) { Reenable(); });
}

void InteractableButtonRelease::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  Log::Info("activate", this);
  ObjectIsActive(true);
  buttonIsDown = true;
}

void InteractableButtonRelease::OnFrame() {
  if (!buttonIsDown || GameManager::IsTimeFrozen() || !CheckInputButtonUp()) return;
  buttonIsDown = false;
  GameAction::ActivateAllGameActions(triggerEventActionsWhenButtonReleased);
  // With a time of 1 it is usable again one second after the release. Without a time but with an
  // action assigned, nothing happens here: the handler from OnFirstFrame calls Reenable.
  if (useReenableTime) {
    CallLater(reenableTime, &InteractableButtonRelease::Reenable);
  } else if (!reenableInteractionOnCompleted) {
    Reenable();
  }
  Log::Info("Button released", this);
}

void InteractableButtonRelease::ObjectIsInactive(bool enableCollider) {
  Interactable::ObjectIsInactive(enableCollider);
  // Each way of becoming usable again passes through here, so these actions also run when the
  // component is disabled.
  GameAction::ActivateAllGameActions(actionsOnReenable);
}

void InteractableButtonRelease::OnDisabled() {
  // A timed call still pending would otherwise reenable it a second time later.
  CancelCalls();
  if (!IsDestroyed()) Reenable();
}

// --- The others

void BinaryInteractable::OnFirstFrame() {
  AnnounceState(shouldTransferPower);
  if (const Ref<Collider2D> collider = GetComponent<Collider2D>()) collider->SetEnabled(false);
}

void BinaryInteractable::ReceivedPower() {
  Show(powerOnInteractable, true);
  Show(powerOffInteractable, false);
}

void BinaryInteractable::LostPower() {
  Show(powerOnInteractable, false);
  Show(powerOffInteractable, true);
}

void AutomaticMachineSwitch::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  for (const Ref<SceneObject>& machine : machines) {
    const Ref<ICanBeAutomated> automated = machine ? machine->GetComponent<ICanBeAutomated>() : nullptr;
    // Each machine is toggled from its own state, so a running and a stopped one trade places.
    if (automated) automated->IsRunningAutomatically = !automated->IsRunningAutomatically;
  }
}

void LightSwitchChain::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  FlipSwitch();
}

void LightSwitchChain::FlipSwitch() {
  lightGroupAIsOn = !lightGroupAIsOn;
  // Redraws by the same path as enabling: a flag that goes from true to false shows A and hides B.
  OnEnabled();
}

void LightSwitchChain::OnEnabled() {
  Show(lightGroupA, !lightGroupAIsOn);
  Show(lightGroupB, lightGroupAIsOn);
}

void LightSwitchChain::OnDisabled() {
  // Both go dark but the flag is kept, so enabling brings back the same group.
  Show(lightGroupA, false);
  Show(lightGroupB, false);
}

}  // namespace VesperinYsra
