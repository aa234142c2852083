#include "game/scripting/actions/scenes/LevelAreaActions.h"

#include <algorithm>

#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/core/levels/LevelArea.h"
#include "game/core/levels/LevelAreaManager.h"

namespace VesperinYsra {

COMPONENT(EventAction_TriggerAreaTransition, EventAction) {
  FIELD(ignoreVfx);
  FIELD(levelArea);
  FIELD(transitionName);
}

COMPONENT(EventAction_ActivateLevelAreaInScene, EventAction) {
  FIELD(levelAreaName);
  FIELD(sceneName);
}

static const ContentRule<EventAction_TriggerAreaTransition> wayExists(
    +[](const EventAction_TriggerAreaTransition& self, ContentReport& report) {
      if (!self.levelArea || self.transitionName.empty()) return;
      if (!std::ranges::count(self.levelArea->transitions, self.transitionName, &LevelAreaTransition::name)) {
        report.Add("the area has no transition \"" + self.transitionName + "\"", "transitionName");
      }
    });

void EventAction_TriggerAreaTransition::ActivationTime() {
  if (levelArea) levelArea->TriggerTransition(transitionName, !ignoreVfx);
  ActionCompleted();
}

void EventAction_ActivateLevelAreaInScene::ActivationTime() {
  if (levelAreaName.empty()) return;
  if (const Ref<LevelAreaManager> areas = LevelAreaManager::Find(sceneName)) areas->Initialize(levelAreaName);
}

}  // namespace VesperinYsra
