#include "game/scripting/EventActionChainTrigger.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

COMPONENT(EventActionChainTrigger, Interactable) {
  FIELD(triggerThisObject);
  FIELD(lastEventActionInChain);
}

void EventActionChainTrigger::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  // First of all: the chain may end inside the call that starts it.
  if (lastEventActionInChain) {
    lastEventActionInChain->ActionIsDone.Add(this, &EventActionChainTrigger::HandleLastActionIsDone);
    ObjectIsActive(true);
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

}  // namespace VesperinYsra
