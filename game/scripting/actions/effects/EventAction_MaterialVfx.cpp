/*
 * Passes shade events to the LocalSpriteShadeManager registered under the name of the action's
 * scene. The settings choose between a pair of opposite events, the event of a shade state, and a
 * single named event. Each way ends by clearing isInitialState and completing, without waiting for
 * the event to play out.
 */
#include "game/scripting/actions/effects/EventAction_MaterialVfx.h"

#include <utility>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/Scene.h"
#include "game/rendering/shading/LocalSpriteShadeManager.h"

namespace VesperinYsra {

COMPONENT(EventAction_MaterialVfx, EventAction) {
  FIELD(localEvent1);
  FIELD(localEvent2);
  FIELD(isInitialState);
  FIELD(direction);
  FIELD(sqType);
  FIELD(storeHistory);
  FIELD(setDefault);
  FIELD(useShadeState);
  FIELD(shadeState);
}

// Searches the scene's roots for a manager instead of using Instances, and takes the first one
// found.
static const ContentRule<EventAction_MaterialVfx> eventsExist([](const EventAction_MaterialVfx& self,
                                                                 ContentReport& report) {
  Ref<LocalSpriteShadeManager> manager;
  for (const SceneObject* root : self.object->GetScene()->Roots()) {
    if (!manager) manager = root->GetComponentInChildren<LocalSpriteShadeManager>(true);
  }
  if (!manager) return;  // a template: its scene will have one
  const auto check = [&](const std::string& name, const char* field) {
    if (manager->GetIndexOfEvent(name) < 0) report.Add("there is no shade event \"" + name + "\"", field);
  };
  if (!self.useShadeState) check(self.localEvent1, "localEvent1");
  if (self.sqType == EventAction_MaterialVfx::SequeceType::Switch) check(self.localEvent2, "localEvent2");
});

void EventAction_MaterialVfx::ActivationTime() {
  const std::string& scene = object->GetScene()->name;
  const auto found = LocalSpriteShadeManager::Instances.find(scene);
  // A registered name whose reference is empty counts as no manager.
  if (found == LocalSpriteShadeManager::Instances.end() || !found->second) {
    Log::Error("there is no LocalSpriteShadeManager in " + scene, this);
    return EndUnfinished();
  }
  LocalSpriteShadeManager& manager = *found->second;
  if (sqType == SequeceType::Switch) {
    // The last three arguments are storeHistory, isInitialState and setDefault. A switch fixes
    // them, so the action's own values don't count here.
    manager.TriggerEvent(localEvent1, direction, true, false, false);
    manager.TriggerEvent(localEvent2, Opposite(direction), true, false, false);
  } else if (useShadeState) {
    manager.TriggerEvent(shadeState->shadeEventName, direction, false, isInitialState, true);
  } else {
    manager.TriggerEvent(localEvent1, direction, storeHistory, isInitialState, setDefault);
  }
  // Used up by this activation, so the next one plays normally.
  isInitialState = false;
  ActionCompleted();
}

// Calls ActivationTime directly, without going through Activate. The flag is put back afterwards
// because ActivationTime clears it: an initial state still waiting for its first activation is not
// lost, and an early return doesn't leave the flag set.
void EventAction_MaterialVfx::TriggerAsInitialState() {
  const bool before = std::exchange(isInitialState, true);
  ActivationTime();
  isInitialState = before;
}

bool EventAction_MaterialVfx::CallsSameEventAs(const EventAction_MaterialVfx& other) const {
  // The second event counts only for a switch; a leftover name in localEvent2 makes no difference
  // between two one-directional actions.
  return direction == other.direction && sqType == other.sqType && localEvent1 == other.localEvent1 &&
         (sqType != SequeceType::Switch || localEvent2 == other.localEvent2);
}

}  // namespace VesperinYsra
