#include "game/scripting/progression/ProgressionEventManager.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/Scene.h"
#include "game/core/levels/LevelInfoResources.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SaveManager.h"
#include "game/scripting/progression/ProgressionEvent.h"

namespace VesperinYsra {

COMPONENT(ProgressionEventManager, Component) { STATE(localVariableValues); }

Global<std::map<std::string, Ref<ProgressionEventManager>>> ProgressionEventManager::Instances;

Ref<ProgressionEventManager> ProgressionEventManager::Of(const std::string& sceneName) {
  auto found = Instances.find(sceneName);
  return found == Instances.end() ? nullptr : found->second;
}

void ProgressionEventManager::OnCreated() {
  progressionEvents = GetComponentsInChildren<ProgressionEvent>();
  for (auto& event : progressionEvents) {
    event->CutRings();
    if (event->isRoot && event->transform->SiblingIndex() != 0) optionalProgressionTracks.push_back(event);
  }
  if (!progressionEvents.empty())
    lastProgressionEvent = ProgressionEvent::FindEndPoint(progressionEvents.front());
  sceneName = object->GetScene()->name;
  Ref<ProgressionEventManager>& registered = Instances[sceneName];
  if (registered) {
    Log::Error("the scene \"" + sceneName + "\" has a second ProgressionEventManager, which is left out",
               this);
  } else {
    registered = this;
  }
}

void ProgressionEventManager::OnDestroyed() {
  if (Of(sceneName).Get() == this) Instances.erase(sceneName);
}

void ProgressionEventManager::LoadProgression() {
  if (SaveManager::Instance && SaveManager::Instance->LoadProgression(*this)) return;
  if (progressionEvents.empty()) return;
  const Scene& scene = *object->GetScene();
  auto loading = SceneLoadingManager::Instance;
  // A stored progression that no longer fits the scene still proves that the story came this far.
  const bool wasReached = SaveManager::Instance && SaveManager::Instance->HasStoredProgression(sceneName);
  if (!wasReached && loading && loading->levelInfoResources &&
      loading->levelInfoResources->IndexOfLevel(scene) > 0) {
    if (const auto before = Of(loading->levelInfoResources->GetPreviousLevelName(scene))) {
      // Its last event calls SetupInitialState when the story gets there.
      if (!before->lastProgressionEvent || !before->lastProgressionEvent->completed) return;
    } else if (!loading->IsStartedByName(sceneName)) {
      Log::Error(
          "We should never end up here! This is most likely cause by the fact the we have a checkpoint "
          "between the last PE of a scene and the first PE of the next scene. That is not allowed by "
          "design!");
      return;
    }
  }
  SetupInitialState();
}

void ProgressionEventManager::SetupInitialState() {
  if (progressionEvents.empty()) return;
  progressionEvents.front()->ActivateEvent(false);
  for (auto& track : optionalProgressionTracks) track->ActivateEvent(false);
}

void ProgressionEventManager::SetLocalVariable(const std::string& name, int value) {
  localVariableValues[name] = value;
}
void ProgressionEventManager::IncrementLocalVariable(const std::string& name) { ++localVariableValues[name]; }
int ProgressionEventManager::GetLocalVariable(const std::string& name) const {
  auto found = localVariableValues.find(name);
  return found == localVariableValues.end() ? 0 : found->second;
}

}  // namespace VesperinYsra
