/*
 * Adds and removes levels beside the current world, at once or through two queues. A queued load
 * stops just before activation until RunQueuedOperations activates it; both kinds then pass
 * through FinishAdditiveLoad, which starts areas, places the player and restores the level, or
 * takes back what a failed load had claimed. A level stays in additiveLoads from the accepted
 * request to that end, and in scenesUnloading while it leaves; a load of a leaving level waits
 * until it has gone. Loads and unloads must keep dependencyScenesReferences in balance, since the
 * count decides when a shared scene goes.
 */
#include <algorithm>

#include "engine/base/Log.h"
#include "engine/object/Value.h"
#include "engine/physics/Collider2D.h"
#include "game/core/GameManager.h"
#include "game/core/levels/LevelArea.h"
#include "game/core/levels/LevelAreaManager.h"
#include "game/core/levels/LevelInfoResources.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SaveManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/overlay/GraphicsManager.h"

// Levels that come and go while the player walks.

namespace VesperinYsra {

static bool IsLoaded(const std::string& sceneName) {
  const Ref<Scene> scene = Scenes::Find(sceneName);
  return scene && scene->isLoaded;
}

// An empty handle means that no load was started: the name is empty, a new world is coming, or the
// level is already there or on its way.
RoutineHandle SceneLoadingManager::LoadSceneAdditive(const std::string& sceneName,
                                                     const std::string& startingLevelAreaName, bool queued) {
  if (sceneName.empty()) Log::Error("There is no scene to add: the name is empty", this);
  if (sceneName.empty() || !nextWorld.empty()) return {};
  std::erase(queuedUnloads, sceneName);  // she turned round before the queue was processed
  // A level that is still loaded but leaving is let through; its routine waits for the unload and
  // then loads it again.
  if (IsLoaded(sceneName) && !scenesUnloading.contains(sceneName)) return {};
  if (!scenesLoadingInProgress.insert(sceneName).second) return {};
  additiveLoads.insert(sceneName);
  return StartRoutine(LoadSceneAdditiveRoutine(sceneName, startingLevelAreaName, queued));
}

void SceneLoadingManager::EndAdditiveLoad(const std::string& sceneName) {
  scenesLoadingInProgress.erase(sceneName);
  additiveLoads.erase(sceneName);
}

Routine SceneLoadingManager::LoadSceneAdditiveRoutine(std::string sceneName,
                                                      std::string startingLevelAreaName, bool queued) {
  const double begin = Time::RealNow();
  AddDebugInfo((queued ? "\n Start Q Loading " : "\n Start Loading ") + sceneName);
  // She may have turned round in a seam.
  if (scenesUnloading.contains(sceneName)) {
    co_await Until([this, sceneName] { return !scenesUnloading.contains(sceneName); });
  }
  // Dependencies are loaded and banks requested before the level, whose objects may rely on them
  // from the start.
  co_await LoadSceneDependencies(sceneName);
  LoadDependencySoundBanks(sceneName);
  const Ref<SceneOperation> load = Scenes::Load(sceneName, LoadMode::Add, queued);
  if (queued) {
    // Listed before the load is ready, so a queue run that starts meanwhile waits for it. The
    // routine then ends without EndAdditiveLoad, and the level remains in additiveLoads until it
    // is activated.
    queuedAdditiveLoadsActivations.push_back({sceneName, startingLevelAreaName, load});
    co_await Until([load] { return !load || load->failed || load->progress >= 0.9f; });
    AddDebugInfo("\n Done Q Loading " + sceneName + " in " + SecondsSince(begin) + " seconds");
    co_return;
  }
  co_await Until([load] { return !load || load->isDone || load->failed; });
  co_await FinishAdditiveLoad(sceneName, startingLevelAreaName);
  AddDebugInfo("\n Done Loading " + sceneName + " in :" + SecondsSince(begin));
}

// Whether the scene is there decides, not the state of the operation. On failure the banks and
// dependency counts taken in advance are given back. Both ways end in EndAdditiveLoad, without
// which FinishRunningLoads would wait for ever.
Routine SceneLoadingManager::FinishAdditiveLoad(std::string sceneName, std::string startingLevelAreaName) {
  if (IsLoaded(sceneName)) {
    co_await PostprocessAdditiveSceneLoad(sceneName, startingLevelAreaName);
  } else {
    UnloadDependencySoundBanks(sceneName);
    co_await UnloadSceneDependencies(sceneName);
  }
  EndAdditiveLoad(sceneName);
}

// The caller has checked that the scene is loaded, so the result of Find is used directly. The
// restore comes last, because PerformPostLoadAction clears the checkpoint request that
// PlacePlayerAtCheckpoint reads.
Routine SceneLoadingManager::PostprocessAdditiveSceneLoad(std::string sceneName,
                                                          std::string startingLevelAreaName) {
  Scenes::SetActive(*Scenes::Find(sceneName));
  if (!HasSavedState(sceneName)) co_return;
  co_await StartAreas(sceneName, startingLevelAreaName);
  co_await PlacePlayerAtCheckpoint(sceneName);
  co_await EndOfFrame();
  PerformPostLoadAction(sceneName);
}

Routine SceneLoadingManager::StartAreas(std::string sceneName, std::string startingLevelAreaName) {
  const Ref<LevelAreaManager> areas = LevelAreaManager::Find(sceneName);
  if (!areas) co_return;
  if (!startingLevelAreaName.empty()) {
    areas->Initialize(startingLevelAreaName);
  } else {
    for (const Ref<LevelArea>& area : areas->areas) area->IgnoreCollision(true);
  }
}

RoutineHandle SceneLoadingManager::ProcessQueuedOperations() {
  // Who asks while they are processed waits for the same run: it takes what was queued since, too.
  if (!queueRun.IsRunning()) queueRun = StartRoutine(ProcessQueuedOperationsRoutine());
  return queueRun;
}

Routine SceneLoadingManager::ProcessQueuedOperationsRoutine() {
  constexpr auto reason = GameManager::GameplayPausedState::ProcessingSceneOperations;
  IsProcessingQueuedSceneOperations = true;
  if (GameManager* game = GameManager::Instance.Get()) game->PauseGameplay(reason);
  // Awaited as a routine of its own, so that an error in it still leads back here and gameplay is
  // resumed.
  co_await RunQueuedOperations();
  IsProcessingQueuedSceneOperations = false;
  if (GameManager* game = GameManager::Instance.Get()) game->ResumeGameplay(reason);
}

// Both queues are looked at again after each step, activations first. With A and B held and C
// waiting to be unloaded, the order is A, B, C; if D is held while C unloads, D is activated next,
// ahead of any other unload. The loop ends when both are empty.
Routine SceneLoadingManager::RunQueuedOperations() {
  GraphicsManager* overlay = GraphicsManager::Instance.Get();
  bool indicatorIsShown = false;
  for (;;) {
    if (!queuedAdditiveLoadsActivations.empty()) {
      // A copy, because pop_front destroys the entry while its values are still needed across the
      // waits.
      const AdditiveLoadActivation activation = queuedAdditiveLoadsActivations.front();
      queuedAdditiveLoadsActivations.pop_front();
      const Ref<SceneOperation> load = activation.asyncOperation;
      const auto isReady = [load] { return !load || load->failed || load->progress >= 0.9f; };
      if (!isReady() && !indicatorIsShown && overlay) {
        overlay->ShowLoadingIndicator();
        indicatorIsShown = true;
      }
      co_await Until(isReady);
      if (load) load->mayActivate = true;
      co_await Until([load] { return !load || load->isDone || load->failed; });
      co_await FinishAdditiveLoad(activation.sceneName, activation.startingLevelArea);
    } else if (!queuedUnloads.empty()) {
      const std::string sceneName = queuedUnloads.front();
      queuedUnloads.pop_front();
      co_await UnloadAsync(sceneName);
    } else {
      break;
    }
  }
  if (indicatorIsShown) overlay->HideLoadingIndicator();
}

// A queued name is not checked here. UnloadAsync checks it when its turn comes, so a name queued
// twice unloads once.
void SceneLoadingManager::UnloadScene(const std::string& sceneName, bool queued) {
  if (!nextWorld.empty()) return;
  if (queued) {
    queuedUnloads.push_back(sceneName);
  } else if (IsLoaded(sceneName)) {
    StartRoutine(UnloadAsync(sceneName));
  }
}

Routine SceneLoadingManager::UnloadAsync(std::string sceneName) {
  if (!IsLoaded(sceneName) || !scenesUnloading.insert(sceneName).second) co_return;
  const double begin = Time::RealNow();
  AddDebugInfo("\n Start Unloading " + sceneName);
  co_await UnloadWithDependencies(sceneName);
  scenesUnloading.erase(sceneName);
  GiveActiveSceneToPlayersGround(sceneName);
  AddDebugInfo("\n Done Unloading " + sceneName + " in: " + SecondsSince(begin));
}

static Routine Unload(std::string sceneName) {
  if (!IsLoaded(sceneName)) co_return;
  const Ref<SceneOperation> unload = Scenes::Unload(sceneName);
  co_await Until([unload] { return !unload || unload->isDone || unload->failed; });
}

// The player is taken out first, since she would go with the scene, and the objects are saved
// while they still exist.
Routine SceneLoadingManager::UnloadWithDependencies(std::string sceneName) {
  KeepPlayerOutOf(*Scenes::Find(sceneName));
  co_await UnloadSceneDependencies(sceneName);
  // Whoever comes back finds the level as it was left.
  if (SaveManager* saves = SaveManager::Instance.Get()) saves->SaveSceneObjects(sceneName);
  co_await Unload(sceneName);
}

Routine SceneLoadingManager::UnloadSceneDependencies(std::string sceneName) {
  const auto* level = levelInfoResources ? levelInfoResources->FindLevel(sceneName) : nullptr;
  if (!level) co_return;
  const std::vector<SceneAssetField> dependencies = level->dependencySceneAssets;
  for (const SceneAssetField& dependency : dependencies) {
    const std::string path = dependency.AssetPath();
    const auto references = dependencyScenesReferences.find(path);
    // A path with no count is passed over. Otherwise one user is taken off: from 2 to 1 the scene
    // stays, from 1 to 0 it is unloaded.
    if (references == dependencyScenesReferences.end() || --references->second > 0) continue;
    // The entry goes before the wait. A level that asks for the path meanwhile starts a new count
    // of 1 and waits until scenesUnloading no longer lists it.
    dependencyScenesReferences.erase(references);
    scenesUnloading.insert(path);
    co_await Unload(path);
    scenesUnloading.erase(path);
  }
}

void SceneLoadingManager::KeepPlayerOutOf(const Scene& scene) {
  PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!player || player->object->GetScene() != &scene) return;
  if (player->transform->Parent()) {
    player->UnParent();
  } else {
    player->object->KeepAcrossScenes();
  }
}

// An additive load makes its level the active scene, so after an unload the choice is made anew by
// the ground the player stands on. With no player, or no ground found, the method sets nothing.
void SceneLoadingManager::GiveActiveSceneToPlayersGround(const std::string& unloadedScene) {
  PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!player) return;
  // What she stood on may have gone with the scene, and no physics step has looked since.
  if (!player->LastGround) player->CheckForGround(player->touchedGroundAfterAwake, false);
  const Collider2D* ground = player->LastGround.Get();
  if (!ground) {
    Log::Error(
        "PlayerBehaviour.LastGround is null! This means we cannot properly set the Active Scene when scene " +
            unloadedScene + " is unloaded",
        player);
    Log::Error("Current Player Position: " + Value(player->transform->Position()).ToText(), player);
    return;
  }
  Scenes::SetActive(*ground->object->GetScene());
  // An area that still exists is kept; otherwise one is looked up from the ground.
  if (player->ActiveLevelArea) return;
  player->ActiveLevelArea = ground->GetComponentInParent<LevelArea>();
  if (!player->ActiveLevelArea) {
    Log::Error(
        "PlayerBehaviour.LastGround does not belong to a Level Area. Colliders the player is standing on "
        "should be parented under a LevelArea!",
        ground);
  }
}

}  // namespace VesperinYsra
