#include "game/scripting/EventActionChainTrigger.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/scripting/ActionChain.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

COMPONENT(EventActionChainTrigger, Interactable) {
  FIELD(triggerThisObject);
  FIELD(lastEventActionInChain);
}

void EventActionChainTrigger::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  // First of all: the chain may end inside the call that starts it. One that was used up will not be done again.
  if (lastEventActionInChain && !lastEventActionInChain->used) {
    lastEventActionInChain->ActionIsDone.Remove(this, &EventActionChainTrigger::HandleLastActionIsDone);
    lastEventActionInChain->ActionIsDone.Add(this, &EventActionChainTrigger::HandleLastActionIsDone);
    // A box that is switched on again below her would take her for somebody who enters.
    ObjectIsActive(!isTrigger);
  }
  if (triggerThisObject) {
    GameAction::ActivateAllGameActions(triggerThisObject);
  } else {
    Log::Error("Event Action is not assigned to Trigger this object field", this);
  }
}

void EventActionChainTrigger::HandleLastActionIsDone(GameAction&) {
  lastEventActionInChain->ActionIsDone.Remove(this, &EventActionChainTrigger::HandleLastActionIsDone);
  ObjectIsInactive(true);  // before what follows, which may use it again
  ActionCompleted();
  Log::Info("event chain completed", this);
}

GameFlow::GameActions EventActionChainTrigger::AlsoStarts() const {
  return {triggerEventActionsWhenTriggered, triggerThisObject};
}

/// Switched off with its last action, the chain never ends: the player who is locked by it gets up and goes.
void EventActionChainTrigger::OnDisabled() {
  if (!objectIsActive || !lastEventActionInChain || lastEventActionInChain->object->IsActiveInHierarchy())
    return;
  ObjectIsInactive(true);
  if (triggerThisObject) ActionChain::Abandon(*triggerThisObject);
}

}  // namespace VesperinYsra
