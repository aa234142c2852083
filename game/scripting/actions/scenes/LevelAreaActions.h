#pragma once

#include <string>

#include "game/scripting/EventAction.h"

namespace VesperinYsra {

class LevelArea;

/// Takes a way from one level area into another.
class EventAction_TriggerAreaTransition : public EventAction {
 public:
  bool ignoreVfx = false;
  Ref<LevelArea> levelArea;  ///< where the way begins
  std::string transitionName;

 protected:
  void ActivationTime() override;
};

/// Starts a scene at one of its areas. It never completes.
class EventAction_ActivateLevelAreaInScene : public EventAction {
 public:
  std::string levelAreaName;
  SceneName sceneName;

  bool EverCompletes() const override { return false; }

 protected:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
