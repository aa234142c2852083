#pragma once

#include <string>
#include <vector>

#include "engine/math/Color.h"
#include "game/scripting/EventAction.h"

// Scripts that load scenes, and scripts that scenes start when they are there.

namespace VesperinYsra {

/// The two loads complete when the loader is done; a queued one when its scene is held ready. The other two
/// never do.
class EventAction_SceneLoadUnload : public EventAction {
 public:
  enum class ActionType { AdditiveLoad = 0, HardLoad = 1, Unload = 2, MainMenu = 3 };

  ActionType actionType = ActionType::AdditiveLoad;
  float fadeOutTime = 3;  ///< seconds, and as many to fade in
  Color fadeColor{0, 0, 0, 0};
  SceneName sceneName;
  std::string startingAreaName;         ///< of an added scene
  bool destroyPlayerAndCamera = false;  ///< before a hard load
  bool showLoadingIndicator = true;
  bool isQueued = false;  ///< adding or unloading waits for EventAction_ProcessQueuedSceneOperations

  bool EverCompletes() const override {
    return actionType == ActionType::AdditiveLoad || actionType == ActionType::HardLoad;
  }

 private:
  void ActivationTime() override;
  Routine CompleteAfter(RoutineHandle load);
};

/// Carries out the queued loads and unloads. Never done.
class EventAction_ProcessQueuedSceneOperations : public EventAction {
 public:
  EventAction_ProcessQueuedSceneOperations() { timeScaleIndependantActivation = true; }

  bool EverCompletes() const override { return false; }

 private:
  void ActivationTime() override;
};

/// Leaves an action with the game under the name of its scene, to be started once: by a new game, or by the
/// action below.
class SubscribeToSceneActivation : public Component {
 public:
  Ref<EventAction> sceneActivationAction;

  void OnFirstFrame() override;
  void OnDestroyed() override;
};

class EventAction_CallSceneActivation : public EventAction {
 public:
  SceneName sceneName;
  bool useActiveScene = false;

 private:
  void ActivationTime() override;
};

/// Starts actions when its scene is loaded and no loading screen hides it.
class SceneStateListener : public Component {
 public:
  std::vector<Ref<GameAction>> actionsOnSceneActive;

  void OnCreated() override;

 private:
  void SceneLoadedAndFaded(const std::string& sceneName);
};

}  // namespace VesperinYsra
