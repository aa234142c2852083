#include "game/scripting/actions/npc/NPCActions.h"

#include "engine/base/Log.h"
#include "engine/math/Random.h"
#include "engine/scene/Scene.h"
#include "game/npc/grid/GridObject.h"
#include "game/rendering/mirrors/ZoradWorld.h"

namespace VesperinYsra {

COMPONENT(EventAction_NPCStateChange, EventAction) {
  FIELD(resetDefaultModuleUsage);
  FIELD(changeType);
  FIELD(allowSameStateChange);
  FIELD(npc);
  FIELD(probabilityStates);
}

COMPONENT(EventAction_NPCBehaviourController, EventAction) {
  FIELD(npc);
  FIELD(actions);
  FIELD(targetableState);
  FIELD(transferTime);
}

COMPONENT(EventAction_GridObjectController, EventAction) {
  FIELD(gridObject);
  FIELD(newState);
}

COMPONENT(EventAction_ToggleZoradWorld, EventAction) {
  FIELD(state);
  FIELD(targetEnvironemnt);
}

void EventAction_NPCStateChange::ActivationTime() {
  if (EndsWithout(npc)) return;
  if (!npc) {
    Log::Warning("Event action to change state with no target NPC", this);
    return EndUnfinished();
  }
  if (resetDefaultModuleUsage) npc->OnGrid = false;
  if (probabilityStates.empty()) {
    Log::Error("The field probabilityStates names no state to change to", this);
  } else if (changeType == NPCStateChangeType::Specific) {
    npc->ChangeState(probabilityStates.front().state, allowSameStateChange);
  } else if (changeType == NPCStateChangeType::MultiProbability) {
    npc->ChangeState(GetRandomProbabilityState(probabilityStates), false);
  } else if (probabilityStates.front().probability < Random::Range(0, 101)) {
    npc->ChangeState(probabilityStates.front().state, false);
  }
  ActionCompleted();
}

bool EventAction_NPCBehaviourController::HasAction(Action flags) const { return (actions & flags) == flags; }

void EventAction_NPCBehaviourController::ActivationTime() {
  if (HasAction(Action::Targetable)) npc->SetTargetableState(targetableState);
  if (HasAction(Action::ChangeTransferTime)) npc->transferTime = transferTime;
  ActionCompleted();
}

void EventAction_GridObjectController::ActivationTime() {
  gridObject->ChangeState(newState);
  ActionCompleted();
}

void EventAction_ToggleZoradWorld::ActivationTime() {
  const std::string& scene = object->GetScene()->name;
  const auto world = ZoradWorld::Instances.find(scene);
  if (world == ZoradWorld::Instances.end() || !world->second) {
    return Log::Error("The scene " + scene + " has no ZoradWorld", this);
  }
  if (state) {
    world->second->StartRenderingEnvironment(targetEnvironemnt);
  } else {
    world->second->StopRenderingEnvironment();
  }
}

}  // namespace VesperinYsra
