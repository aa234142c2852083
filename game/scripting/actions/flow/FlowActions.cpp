#include "game/scripting/actions/flow/FlowActions.h"

#include <algorithm>

#include "engine/math/Random.h"
#include "engine/physics/Collider2D.h"
#include "engine/scene/Scene.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/CallbackTrigger.h"
#include "game/scripting/Interactable.h"

namespace VesperinYsra {

COMPONENT(EventAction_SelfComplete, EventAction) {}
COMPONENT(EventAction_InvokeEventList, EventAction) { FIELD(eventToActivate); }
COMPONENT(EventAction_OnSceneLoad, EventAction) { FIELD(onlyInsideActiveScene); }
COMPONENT(EventAction_CancelEventAction, EventAction) {
  FIELD(eventActionToCancel);
  FIELD(cancelAll);
}
COMPONENT(EventAction_ActivateInteractable, EventAction) { FIELD(interactable); }
COMPONENT(EventAction_ActivateRandomEA, EventAction) { FIELD(eventActions); }
COMPONENT(EventAction_IncrementalActionTrigger, EventAction) {
  FIELD(actionsTriggeredInOrder);
  FIELD(loopActions);
  STATE(actionCounter);
}
COMPONENT(EventAction_ActionOrderListener, EventAction) {
  FIELD(actionsToActivateInOrder);
  FIELD(actionsRemaining);
  FIELD(actionsOnFailed);
  STATE(currentIndex);
  STATE(active);
}
COMPONENT(EventAction_InsideTriggerListener, EventAction) {
  FIELD(triggers);
  FIELD(activateAction);
}

void EventAction_InvokeEventList::ActivationTime() {
  CallAll(eventToActivate);
  ActionCompleted();
}

void EventAction_OnSceneLoad::OnFirstFrame() {
  if (onlyInsideActiveScene && object->GetScene()->name != Scenes::Active().name) return;
  ActionCompleted();
}

void EventAction_CancelEventAction::ActivationTime() {
  if (cancelAll) {
    eventActionToCancel->CancelAllEventActions();
  } else {
    eventActionToCancel->CancelEventAction();
  }
  ActionCompleted();
}

void EventAction_ActivateInteractable::ActivationTime() {
  if (interactable) interactable->Activate(PlayerBehaviour::Instance);
  ActionCompleted();
}

GameFlow::GameActions EventAction_ActivateInteractable::AlsoStarts() const { return {interactable}; }

void EventAction_ActivateRandomEA::ActivationTime() {
  if (eventActions.empty()) return EndUnfinished();
  ActivateAllGameActions(eventActions[size_t(Random::Range(0, int(eventActions.size())))]);
  ActionCompleted();
}

// --- One after the other

void EventAction_IncrementalActionTrigger::ActivationTime() {
  const int count = int(actionsTriggeredInOrder.size());
  if (actionCounter < count) {
    ActivateAllGameActions(actionsTriggeredInOrder[size_t(actionCounter)]);
    if (++actionCounter < count) return EndUnfinished();
    if (loopActions) actionCounter = 0;
    ActionCompleted();
  } else {
    if (!loopActions && count > 0) ActivateAllGameActions(actionsTriggeredInOrder.back());
    EndUnfinished();
  }
}

void EventAction_IncrementalActionTrigger::OnDisabled() {
  EventAction::OnDisabled();
  actionCounter = 0;
}

// --- In the right order

void EventAction_ActionOrderListener::ActivationTime() {
  if (active) return;
  for (const Ref<GameAction>& action : actionsToActivateInOrder) {
    if (action) action->ActionIsDone.Add(this, &EventAction_ActionOrderListener::Ga_ActionIsDone);
  }
  for (const Ref<GameAction>& action : actionsRemaining) {
    if (action) action->ActionIsDone.Add(this, &EventAction_ActionOrderListener::WrongActionDone);
  }
  currentIndex = -1;
  active = true;
}

void EventAction_ActionOrderListener::Ga_ActionIsDone(GameAction& gameAction) {
  const auto& order = actionsToActivateInOrder;
  const int place = int(std::find(order.begin(), order.end(), Ref<GameAction>(gameAction)) - order.begin());
  if (place != currentIndex + 1) return WrongActionDone(gameAction);
  currentIndex = place;
  if (place + 1 < int(order.size())) return;
  UnSubscribeFromActions();  // before what follows, which may start it again
  ActionCompleted();
}

void EventAction_ActionOrderListener::WrongActionDone(GameAction&) {
  currentIndex = -1;
  ActivateAllGameActions(actionsOnFailed);
}

void EventAction_ActionOrderListener::UnSubscribeFromActions() {
  for (const Ref<GameAction>& action : actionsToActivateInOrder) {
    if (action) action->ActionIsDone.Remove(this, &EventAction_ActionOrderListener::Ga_ActionIsDone);
  }
  for (const Ref<GameAction>& action : actionsRemaining) {
    if (action) action->ActionIsDone.Remove(this, &EventAction_ActionOrderListener::WrongActionDone);
  }
  active = false;
}

void EventAction_ActionOrderListener::OnDisabled() {
  EventAction::OnDisabled();
  currentIndex = -1;
  UnSubscribeFromActions();
}

// --- Everywhere at once

void EventAction_InsideTriggerListener::OnFirstFrame() {
  for (const Ref<CallbackTrigger>& trigger : triggers) {
    trigger->TriggerEnterExpanded.Add(this, &EventAction_InsideTriggerListener::Ct_TriggerEnterExpanded);
    trigger->TriggerExitExpanded.Add(this, &EventAction_InsideTriggerListener::Ct_TriggerExitExpanded);
  }
}

void EventAction_InsideTriggerListener::Ct_TriggerEnterExpanded(Collider2D&, CallbackTrigger& trigger) {
  const Ref<CallbackTrigger> entered = trigger;
  if (std::find(activatedTriggers.begin(), activatedTriggers.end(), entered) == activatedTriggers.end()) {
    activatedTriggers.push_back(entered);
  }
  if (activatedTriggers.size() != triggers.size()) return;
  ActivateAllGameActions(activateAction);
  ActionCompleted();
}

void EventAction_InsideTriggerListener::Ct_TriggerExitExpanded(Collider2D&, CallbackTrigger& trigger) {
  std::erase(activatedTriggers, Ref<CallbackTrigger>(trigger));
}

void EventAction_InsideTriggerListener::ActionCompleted() {
  EventAction::ActionCompleted();
  for (const Ref<CallbackTrigger>& trigger : triggers) {
    trigger->TriggerEnterExpanded.Remove(this, &EventAction_InsideTriggerListener::Ct_TriggerEnterExpanded);
    trigger->TriggerExitExpanded.Remove(this, &EventAction_InsideTriggerListener::Ct_TriggerExitExpanded);
  }
}

}  // namespace VesperinYsra
