#include "game/scripting/GameAction.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/scripting/keys/KeyValues.h"

namespace VesperinYsra {

COMPONENT(ProgressionEventObject, SerializableBehaviour) {}

COMPONENT(GameAction, ProgressionEventObject) {
  FIELD(activateWhenCompleted);
  FIELD(activator);
  FIELD(gameStatesOnComplete);
  FIELD(gameConditionsOnComplete);
  FIELD(keyValueSettersOnComplete);
  FIELD(hiddenInInspector);
  OPERATION(ActionCompleted);
}

namespace {

/// Completion is one deep chain of calls. Actions that start each other in a circle would fill the stack.
constexpr size_t longestChain = 400;
std::vector<const GameAction*> chain;
bool isCut = false;  ///< after such a circle, nothing more of the chain begins

void ReportLoop(GameAction& action) {
  std::string loop = action.object->Path();
  for (size_t i = chain.size(); i-- > 0;) {
    loop = chain[i]->object->Path() + " > " + loop;
    if (chain[i] == &action || chain.size() - i > 12) break;
  }
  Log::Error("these actions start each other without end: " + loop, &action);
}

/// One more link of the chain.
template <class Start>
void StartInChain(GameAction& action, Start start) {
  if (isCut) return;
  if (chain.size() >= longestChain) {
    isCut = true;
    return ReportLoop(action);
  }
  struct Link {
    explicit Link(const GameAction& action) { chain.push_back(&action); }
    ~Link() {
      chain.pop_back();
      if (chain.empty()) isCut = false;
    }
  } link(action);
  start();
}

}  // namespace

void GameAction::ActivateAllGameActions(Ref<GameAction> target) {
  if (!target) return;
  StartInChain(*target, [&] {
    if (target->StartsAlone()) return target->Activate();
    for (Ref<GameAction> action : target->GetComponents<GameAction>()) {
      if (action && !action->hiddenInInspector) action->Activate();
    }
  });
}

void GameAction::ActivateAllGameActions(const GameFlow::GameActions& targets) {
  const GameFlow::GameActions snapshot = targets;
  for (Ref<GameAction> target : snapshot) ActivateAllGameActions(target);
}

void GameAction::Activate(Ref<PlayerBehaviour>) { ActionIsActivated(*this); }

void GameAction::ActionCompleted() {
  ProgressionEventObject::ActionCompleted();
  GameAction::TriggerActionsOnComplete();
  ActionIsDone(*this);
}

void GameAction::TriggerActionsOnComplete() {
  const GameFlow::GameActions next = activateWhenCompleted;
  for (Ref<GameAction> action : next) {
    if (action && action->object->IsActiveInHierarchy()) ActivateAllGameActions(action);
  }
  GameFlow::ActivateFollowers(gameStatesOnComplete, gameConditionsOnComplete, keyValueSettersOnComplete);
}

}  // namespace VesperinYsra

namespace VesperinYsra::GameFlow {

void ActivateFollowers(const GameStates& states, const GameConditions& conditions,
                       const KeyValueSetters& setters) {
  for (const GameStateActivator& state : GameStates(states)) state.Activate();
  for (Ref<EventAction_CheckKeyValue> check : GameConditions(conditions)) {
    if (check) StartInChain(*check, [&] { check->Activate(); });
  }
  for (Ref<EventAction_SetKeyValue> setter : KeyValueSetters(setters)) {
    if (setter) StartInChain(*setter, [&] { setter->Activate(); });
  }
}

}  // namespace VesperinYsra::GameFlow
