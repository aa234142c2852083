/*
 * Turns the player's contact with trigger boxes into requests to SceneLoadingManager to load,
 * change or unload scenes. SceneLoadUnload runs a list of actions picked by side and direction,
 * while the other three act on a single scene name. The manager's instance must exist before a box
 * is activated.
 */
#include "game/world/areas/SceneTriggers.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/world/areas/AreaTriggers.h"

namespace VesperinYsra {

RECORD(SceneLoadUnload::TriggerAction) {
  FIELD(triggerType);
  FIELD(loadingAction);
  FIELD(sceneName);
  FIELD(isQueued);
  FIELD(startingAreaName);
}

COMPONENT(SceneLoadUnload, Interactable) { FIELD(actions); }

COMPONENT(SceneChangeLevel, Interactable) {
  FIELD(sceneName);
  FIELD(fadeOutTime);
  FIELD(fadeColor);
}

COMPONENT(SceneMerge, Interactable) {
  FIELD(sceneName);
  FIELD(startingLevelAreaName);
}

COMPONENT(SceneUnload, Interactable) { FIELD(sceneName); }

template <class T>
static void NeedScene(const T& self, ContentReport& report) {
  if (self.sceneName.empty()) report.Add("no scene is named", "sceneName");
}
static const ContentRule<SceneChangeLevel> changeHasScene(NeedScene<SceneChangeLevel>);
static const ContentRule<SceneMerge> mergeHasScene(NeedScene<SceneMerge>);
static const ContentRule<SceneUnload> unloadHasScene(NeedScene<SceneUnload>);

// --- At a seam

static bool IsRightOf(const PlayerBehaviour& player, const Interactable& trigger) {
  // Equal x counts as left: with the trigger at 10, a player at 10.2 is on the right, and one at
  // exactly 10 is on the left.
  return TriggerPoint(trigger).x < PlayerPoint(player).x;
}

void SceneLoadUnload::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  Run(IsRightOf(*caller, *this) ? TriggerType::EnterFromRight : TriggerType::EnterFromLeft);
}

void SceneLoadUnload::StartActivationOnExit(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivationOnExit(caller);
  Run(IsRightOf(*caller, *this) ? TriggerType::ExitToRight : TriggerType::ExitToLeft);
}

void SceneLoadUnload::Run(TriggerType type) const {
  SceneLoadingManager& loader = *SceneLoadingManager::Instance;
  // Several actions may match one crossing; they run in the order of the list, and those without a
  // scene name are skipped.
  for (const TriggerAction& action : actions) {
    if (action.triggerType != type || action.sceneName.empty()) continue;
    if (action.loadingAction == LoadingAction::LoadAdditive) {
      loader.LoadSceneAdditive(action.sceneName, action.startingAreaName, action.isQueued);
    } else {
      loader.UnloadScene(action.sceneName, action.isQueued);
    }
  }
}

// --- Single changes

void SceneChangeLevel::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  SceneLoadingManager::Instance->LoadScene(sceneName, fadeOutTime, fadeColor, true, false);
}

void SceneMerge::StartActivation(Ref<PlayerBehaviour>) {
  if (sceneName.empty()) {
    Log::Error("Scene field is empty!", this);
    return;
  }
  // The base StartActivation is not called, so its part is done here; the object is destroyed
  // last, after the load has been requested and completion reported.
  ObjectIsActive(true);
  SceneLoadingManager::Instance->LoadSceneAdditive(sceneName, startingLevelAreaName, false);
  ActionCompleted();
  Destroy(Ref<SceneObject>(object));
}

void SceneUnload::StartActivation(Ref<PlayerBehaviour>) {
  if (sceneName.empty()) {
    Log::Error("Scene field is empty!", this);
    return;
  }
  ObjectIsActive(true);
  // The unload is left to the next OnFrame, so activation and its completion are finished before
  // the scene is asked to go.
  doUnload = true;
  ActionCompleted();
}

void SceneUnload::OnFrame() {
  if (!doUnload) return;
  doUnload = false;
  SceneLoadingManager::Instance->UnloadScene(sceneName, false);
}

}  // namespace VesperinYsra
