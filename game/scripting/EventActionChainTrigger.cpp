#include "game/scripting/EventActionChainTrigger.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/common/YsraAnimator.h"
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
    lastEventActionInChain->ActionIsDone.Remove(this, &EventActionChainTrigger::HandleLastActionIsDone);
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

/// Switched off with its last action, the chain never ends: the player who is locked by it gets up and goes.
void EventActionChainTrigger::OnDisabled() {
  if (!objectIsActive || !lastEventActionInChain || lastEventActionInChain->object->IsActiveInHierarchy())
    return;
  ObjectIsInactive(true);
  const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
  const Ref<GameAction> lock = player ? player->lockedBy.As<GameAction>() : nullptr;
  if (!lock || !player->movementLocked || !Starts(*lock)) return;
  player->UnlockMovement();
  player->characterAnimator->SetTrigger(YsraAnimator::toIdle);
}

/// Directly, or through the actions between.
bool EventActionChainTrigger::Starts(const GameAction& action) const {
  if (!triggerThisObject) return false;
  std::vector<const SceneObject*> chain{triggerThisObject->object};
  for (size_t i = 0; i < chain.size(); ++i) {
    if (chain[i] == action.object) return true;
    for (const Ref<GameAction>& link : chain[i]->GetComponents<GameAction>()) {
      for (const Ref<GameAction>& next : link->activateWhenCompleted) {
        if (next && std::ranges::find(chain, next->object) == chain.end()) chain.push_back(next->object);
      }
    }
  }
  return false;
}

// Still listens to the last action, which another branch of the chain may reach.
void EventActionChainTrigger::ChainIsCancelled(const GameAction& action) {
  for (const Ref<EventActionChainTrigger>& trigger : SceneObject::FindAll<EventActionChainTrigger>(true)) {
    if (trigger->objectIsActive && trigger->Starts(action)) trigger->ObjectIsInactive(true);
  }
}

}  // namespace VesperinYsra
