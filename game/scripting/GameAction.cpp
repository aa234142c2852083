#include "game/scripting/GameAction.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/Scene.h"
#include "game/core/saves/SceneRestore.h"
#include "game/scripting/keys/KeyValues.h"
#include "game/scripting/progression/GameState.h"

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

constexpr size_t longestChain = 800;  ///< links; most actions take two
constexpr size_t longestReportedLoop = 12;
std::vector<const Component*> chain;
bool isCut = false;  ///< after a loop, nothing more of the chain begins

void ReportLoop(const Component& action) {
  std::string loop = action.object->Path();
  const SceneObject* later = action.object;
  size_t named = 0;
  for (size_t i = chain.size(); i-- > 0 && named < longestReportedLoop;) {
    if (chain[i]->object == later) continue;
    later = chain[i]->object;
    loop = later->Path() + " > " + loop;
    ++named;
    if (later == action.object) break;
  }
  if (named == 0) loop += " > " + loop;
  Log::Error("these actions start each other without end: " + loop, &action);
}

}  // namespace

ActivationLink::ActivationLink(const Component& action) {
  if (!isCut && chain.size() >= longestChain) {
    isCut = true;
    ReportLoop(action);
  }
  mayStart = !isCut && !action.object->GetScene()->isUnloading;
  chain.push_back(&action);
}

ActivationLink::~ActivationLink() {
  chain.pop_back();
  if (chain.empty()) isCut = false;
}

void GameAction::ActivateAllGameActions(Ref<GameAction> target) {
  if (!target) return;
  if (SceneRestore::IsSettingMachines()) {
    return SceneRestore::Defer(*target, [target] { ActivateAllGameActions(target); });
  }
  const ActivationLink link(*target);
  if (!link.mayStart) return;
  if (target->StartsAlone()) return target->Activate();
  for (Ref<GameAction> action : target->GetComponents<GameAction>()) {
    if (action && !action->hiddenInInspector) action->Activate();
  }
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

GameFlow::GameActions GameAction::StartsNext() const {
  const GameFlow::GameActions conditions(gameConditionsOnComplete.begin(), gameConditionsOnComplete.end());
  GameFlow::GameActions all = GameFlow::Joined(activateWhenCompleted, conditions);
  for (const GameFlow::GameActions& more :
       {AlsoStarts(), GameFlow::StartedBy(gameStatesOnComplete), GameFlow::StartedByThoseWhoAwait(*this)})
    all = GameFlow::Joined(std::move(all), more);
  return all;
}

}  // namespace VesperinYsra

namespace VesperinYsra::GameFlow {

void ActivateFollowers(const GameStates& states, const GameConditions& conditions,
                       const KeyValueSetters& setters) {
  for (const GameStateActivator& state : GameStates(states)) state.Activate();
  for (Ref<EventAction_CheckKeyValue> check : GameConditions(conditions)) {
    if (check) check->Activate();
  }
  for (Ref<EventAction_SetKeyValue> setter : KeyValueSetters(setters)) {
    if (setter) setter->Activate();
  }
}

}  // namespace VesperinYsra::GameFlow
