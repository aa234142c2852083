#include "game/core/saves/SceneRestore.h"

#include <algorithm>
#include <map>
#include <vector>

#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "engine/time/FrameLoop.h"
#include "game/core/saves/SaveManager.h"
#include "game/scripting/progression/ProgressionEvent.h"
#include "game/scripting/progression/ProgressionEventManager.h"

namespace VesperinYsra {

namespace {

struct DeferredWork {
  Ref<Component> owner;
  std::function<void()> work;
};

struct Restore {
  bool isPending = false;
  bool hasBegun = false;
  std::vector<DeferredWork> deferred;
};

std::map<std::string, Restore> restores;  ///< by scene name
const Scene* finishingScene = nullptr;
bool isSettingMachines = false, isResumingStory = false, isAtCheckpoint = false, isStartingOnLoad = false;
std::vector<DeferredWork> whenMachinesAreSet;

const AtStage reset(Stage::Reset, [] { restores.clear(); });

std::vector<DeferredWork>& DeferredWorkFor(const Component& owner) {
  return restores[(isSettingMachines ? finishingScene : owner.object->GetScene())->name].deferred;
}

void Attempt(const std::string& what, const Scene& scene, const std::function<void()>& step) {
  try {
    step();
  } catch (const std::exception& error) {
    Log::Error("Restoring " + what + " of " + scene.name + " failed: " + error.what());
  }
}

void AddOnce(std::vector<DeferredWork>& list, Component& owner, std::function<void()> work) {
  const auto isOwn = [&](const DeferredWork& entry) { return entry.owner.Get() == &owner; };
  if (std::ranges::none_of(list, isOwn)) list.push_back({owner, std::move(work)});
}

void Run(const std::vector<DeferredWork>& list, const Scene& scene) {
  for (const DeferredWork& entry : list) {
    if (entry.owner) Attempt(entry.owner->object->Path(), scene, entry.work);
  }
}

void RestoreStory(const Scene& scene, bool atCheckpoint) {
  const Ref<ProgressionEventManager> story = ProgressionEventManager::Of(scene.name);
  if (!story) return;
  story->LoadProgression();
  if (!atCheckpoint || !SaveManager::Instance) return;
  if (const Ref<ProgressionEvent> event = SaveManager::Instance->GetCheckpointProgressionEvent()) {
    isStartingOnLoad = true;
    event->TriggerActionsOnLoad();
  }
}

}  // namespace

void SceneRestore::Expect(const std::string& sceneName) { restores[sceneName].isPending = true; }

bool SceneRestore::IsPending(const std::string& sceneName) {
  const auto restore = restores.find(sceneName);
  return restore != restores.end() && restore->second.isPending;
}

void SceneRestore::StoryIsRestored(const std::string& sceneName) {
  if (IsPending(sceneName)) restores[sceneName].isPending = false;
}

void SceneRestore::Forget(const std::string& sceneName) { restores.erase(sceneName); }

void SceneRestore::Begin(Scene& scene) {
  SaveManager* saves = SaveManager::Instance.Get();
  if (!saves || std::exchange(restores[scene.name].hasBegun, true)) return;
  saves->RegisterSavedScene(scene);
  // A story that begins anew needs its one-shots again.
  if (saves->StoredProgressionFits(scene)) saves->LoadSceneObjects(scene.name, RestoreStage::UsedUp);
}

void SceneRestore::Finish(Scene& scene, bool atCheckpoint) {
  Begin(scene);
  finishingScene = &scene;
  isAtCheckpoint = atCheckpoint;
  if (SaveManager* saves = SaveManager::Instance.Get()) {
    Attempt("the diary", scene, [&] { saves->LoadDiaryAndCollectibles(); });
    isSettingMachines = true;
    Attempt("the machines", scene, [&] { saves->LoadSceneObjects(scene.name, RestoreStage::Machines); });
    isSettingMachines = false;
    isResumingStory = saves->HasStoredProgression(scene.name) && saves->StoredProgressionFits(scene);
    Run(std::exchange(whenMachinesAreSet, {}), scene);
  }
  Attempt("the story", scene, [&] { RestoreStory(scene, atCheckpoint); });
  isStartingOnLoad = false;

  const std::vector<DeferredWork> deferred = std::move(restores[scene.name].deferred);
  Forget(scene.name);
  Run(deferred, scene);
  finishingScene = nullptr;
  isResumingStory = isAtCheckpoint = false;
}

bool SceneRestore::IsFinishing() { return finishingScene; }

bool SceneRestore::IsResumingStory() { return isResumingStory; }

bool SceneRestore::IsAtCheckpoint() { return isAtCheckpoint; }

bool SceneRestore::IsStartingOnLoad() { return isStartingOnLoad; }

bool SceneRestore::IsSettingMachines() { return isSettingMachines; }

void SceneRestore::WhenMachinesAreSet(Component& owner, std::function<void()> work) {
  AddOnce(whenMachinesAreSet, owner, std::move(work));
}

void SceneRestore::Defer(Component& owner, std::function<void()> work) {
  DeferredWorkFor(owner).push_back({owner, std::move(work)});
}

void SceneRestore::DeferOnce(Component& owner, std::function<void()> work) {
  AddOnce(DeferredWorkFor(owner), owner, std::move(work));
}

}  // namespace VesperinYsra
