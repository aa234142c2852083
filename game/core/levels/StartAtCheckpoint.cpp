#include "game/core/levels/StartAtCheckpoint.h"

#include <algorithm>

#include "engine/base/Strings.h"
#include "engine/scene/Scene.h"
#include "game/core/Manager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SaveManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/progression/ProgressionEvent.h"
#include "game/world/areas/CheckPoint.h"

namespace VesperinYsra {

namespace {

/// What the save holds of a level when the player has come to a checkpoint.
struct Arrival {
  std::string name;  ///< of the step that records the checkpoint, else of the checkpoint
  std::vector<SceneData::ProgressionEventData> steps;
};

/// Completes the steps from one to another, or to the end, with their branches. Answers the step that follows.
Ref<ProgressionEvent> Complete(Ref<ProgressionEvent> step, Ref<ProgressionEvent> last);

/// Activates a step and the starts of its branches.
void Activate(Ref<ProgressionEvent> step) {
  if (!step || step->active || step->completed) return;
  step->active = true;
  for (const auto& branch : step->needsToBeCompletedBranches) Activate(branch.startPoint);
}

Ref<ProgressionEvent> Complete(Ref<ProgressionEvent> step, Ref<ProgressionEvent> last) {
  for (; step && !step->completed; step = step->nextProgressionEvent) {
    step->completed = true;
    for (const auto& branch : step->needsToBeCompletedBranches) {
      Complete(branch.startPoint, nullptr);
      if (!step->allMustBeCompleted) break;
    }
    if (step == last) return step->nextProgressionEvent;
  }
  return nullptr;
}

/// Works on the flags of a sleeping scene, so that no step does anything.
Arrival FindArrival(const Scene& scene, const std::string& place) {
  const std::vector<Ref<ProgressionEvent>> steps = scene.FindAll<ProgressionEvent>();
  const auto recorder = std::ranges::find_if(steps, [&](const Ref<ProgressionEvent>& step) {
    return step->checkPoint && (step->object->name == place || step->checkPoint->object->name == place);
  });
  if (recorder == steps.end()) {
    std::string names;
    for (const Ref<CheckPoint>& checkPoint : scene.FindAll<CheckPoint>()) {
      if (checkPoint->object->name == place) return {place};
      names += " " + Quote(checkPoint->object->name);
    }
    throw std::runtime_error(scene.name + " has no checkpoint " + Quote(place) + "; it has" + names);
  }
  Activate(Complete(steps.front(), *recorder));
  for (const Ref<ProgressionEvent>& step : steps) {
    if (step->isRoot) Activate(step);
  }
  Arrival arrival{(*recorder)->object->name};
  for (const Ref<ProgressionEvent>& step : steps)
    arrival.steps.push_back({int(arrival.steps.size()), step->object->name, step->completed, step->active});
  return arrival;
}

/// What the save has of these steps goes beyond them.
bool IsBack(const Arrival& arrival, const SceneData& saved) {
  return std::ranges::any_of(saved.progressionEventDataDictionary, [&](const auto& past) {
    return past.completed && std::ranges::none_of(arrival.steps, [&](const auto& step) {
             return step.completed && step.name == past.name;
           });
  });
}

Routine Store(std::string sceneName, Arrival arrival) {
  while (!SaveManager::Instance->ActiveSaveSlot()) co_await NextFrame();
  SaveSlot& slot = *SaveManager::Instance->ActiveSaveSlot();
  // The keys of later steps would be in her way: a machine that has done its work stands still.
  if (IsBack(arrival, slot.GetOrCreateSceneData(sceneName))) slot.provisionalData = {};
  slot.checkpointData().name = arrival.name;
  slot.checkpointData().currentScene = sceneName;
  SceneData& data = slot.GetOrCreateSceneData(sceneName) = {sceneName};
  for (const auto& step : arrival.steps) data.GetOrCreateProgressionEventData(step.name) = step;
}

void PutPlayerAt(const Scene& scene, const std::string& place) {
  if (!PlayerBehaviour::Instance) throw std::runtime_error(scene.name + " has no player");
  Ref<SceneObject> target = SceneObject::FindByPath(place);
  for (const Ref<CheckPoint>& checkPoint : scene.FindAll<CheckPoint>()) {
    if (!target && checkPoint->object->name == place) target = checkPoint->object;
  }
  if (!target) throw std::runtime_error(scene.name + " has no object or checkpoint " + Quote(place));
  PlayerBehaviour::Instance->transform->SetPosition(target->GetTransform().Position());
}

}  // namespace

void StartAtCheckpoint(const std::string& sceneName, const std::string& place) {
  if (Scenes::BuildIndex(sceneName) < 0) {
    Manager::StartGame(sceneName);
    return PutPlayerAt(*Scenes::Find(sceneName), place);
  }
  Arrival arrival;
  Scenes::Inspect(sceneName, [&](const Scene& scene) { arrival = FindArrival(scene, place); });
  // The player who is there already belongs to what was played before.
  if (SceneLoadingManager::Instance) SceneLoadingManager::Instance->DestroyPlayerAndInGameCamera();
  Manager::StartGame(sceneName);
  SceneLoadingManager::Instance->postSceneLoadActions = {PostSceneLoadAction::LoadPlayerPositionAndZuvi};
  Manager::Instance->StartRoutine(Store(sceneName, arrival));
}

}  // namespace VesperinYsra
