#include "game/scripting/actions/scenes/SceneActions.h"

#include <stdexcept>

#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/core/GameManager.h"
#include "game/core/levels/SceneLoadingManager.h"

namespace VesperinYsra {

COMPONENT(EventAction_SceneLoadUnload, EventAction) {
  FIELD(actionType);
  FIELD(fadeOutTime);
  FIELD(fadeColor);
  FIELD(sceneName);
  FIELD(startingAreaName);
  FIELD(destroyPlayerAndCamera);
  FIELD(showLoadingIndicator);
  FIELD(isQueued);
}

static const ContentRule<EventAction_SceneLoadUnload> hasScene([](const EventAction_SceneLoadUnload& self,
                                                                  ContentReport& report) {
  if (self.actionType != EventAction_SceneLoadUnload::ActionType::MainMenu) report.Need("sceneName");
});

COMPONENT(EventAction_ProcessQueuedSceneOperations, EventAction) {}
COMPONENT(SubscribeToSceneActivation, Component) { FIELD(sceneActivationAction); }

COMPONENT(EventAction_CallSceneActivation, EventAction) {
  FIELD(sceneName);
  FIELD(useActiveScene);
}

COMPONENT(SceneStateListener, Component) { FIELD(actionsOnSceneActive); }

void EventAction_SceneLoadUnload::ActivationTime() {
  SceneLoadingManager& loader = *SceneLoadingManager::Instance;
  switch (actionType) {
    case ActionType::AdditiveLoad:
      StartRoutine(CompleteAfter(loader.LoadSceneAdditive(sceneName, startingAreaName, isQueued)));
      return;
    case ActionType::HardLoad:
      StartRoutine(CompleteAfter(
          loader.LoadScene(sceneName, fadeOutTime, fadeColor, showLoadingIndicator, destroyPlayerAndCamera)));
      return;
    case ActionType::Unload:
      return loader.UnloadScene(sceneName, isQueued);
    case ActionType::MainMenu:
      return loader.LoadMainMenu(fadeOutTime, fadeColor, showLoadingIndicator);
  }
  throw std::out_of_range("actionType");
}

Routine EventAction_SceneLoadUnload::CompleteAfter(RoutineHandle load) {
  co_await load;
  ActionCompleted();
}

void EventAction_ProcessQueuedSceneOperations::ActivationTime() {
  SceneLoadingManager::Instance->ProcessQueuedOperations();
}

void SubscribeToSceneActivation::OnFirstFrame() {
  GameManager::Instance->RegisterSceneActivationAction(object->GetScene()->name, sceneActivationAction);
}

void SubscribeToSceneActivation::OnDestroyed() {
  if (GameManager* game = GameManager::Instance.Get())
    game->DeregisterSceneActivation(object->GetScene()->name);
}

void EventAction_CallSceneActivation::ActivationTime() {
  if (useActiveScene) sceneName = Scenes::Active().name;
  GameManager::Instance->CallSceneActivationAction(sceneName);
  ActionCompleted();
}

void SceneStateListener::OnCreated() {
  SceneLoadingManager::Instance->SceneLoadedAndFaded.Add(this, &SceneStateListener::SceneLoadedAndFaded);
}

void SceneStateListener::SceneLoadedAndFaded(const std::string& sceneName) {
  if (sceneName == object->GetScene()->name) GameAction::ActivateAllGameActions(actionsOnSceneActive);
}

}  // namespace VesperinYsra
