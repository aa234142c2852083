/*
 * Keeps the checkpoints and the waiting actions in two maps, and handles the loss of focus and the
 * ways out of the game. A checkpoint enters under its key, is found by scene and name, and leaves
 * the map by the same key. An action waits under its scene's name until it is called once or
 * deregistered. Losing focus, returning to the start screen and quitting are separate paths, and
 * the first two pass through the save manager if there is one.
 */
#include <algorithm>

#include "engine/app/Application.h"
#include "engine/audio/Sound.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "game/circuits/puzzles/PuzzleManager.h"
#include "game/core/GameManager.h"
#include "game/core/UserEngagement.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SaveManager.h"
#include "game/scripting/EventAction.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/world/areas/CheckPoint.h"
#include "game/world/grid/GridPlatform.h"
#include "game/zuvi/view/ZuviView.h"

// Checkpoints, actions that wait for their scene, and how the game is left.

namespace VesperinYsra {

void GameManager::SetCheckPoint(Ref<CheckPoint> checkPoint, const std::string& spawningLevelArea,
                                bool writeToDisk, const std::string& progressionEventName) {
  // Set before saving, so that anything that asks for the latest checkpoint during the save gets
  // the new one. It is also set when there is no save manager.
  LatestCheckPoint = checkPoint;
  if (SaveManager* saves = SaveManager::Instance.Get()) {
    saves->SaveCheckpointAndZuvi(spawningLevelArea, writeToDisk, progressionEventName);
  }
}

bool GameManager::RegisterCheckPoint(const std::string& key, Ref<CheckPoint> checkPoint) {
  // A key not yet known gets an empty entry here, which counts as free just like one whose
  // reference has become empty.
  Ref<CheckPoint>& entry = checkpoints[key];
  if (entry) return false;
  entry = checkPoint;
  return true;
}

void GameManager::RemoveCheckPoint(const std::string& key, const CheckPoint& checkPoint) {
  const auto entry = checkpoints.find(key);
  // The comparison matters for a checkpoint that was refused as a duplicate: when it goes, it must
  // not take the entry of the first one with it.
  if (entry != checkpoints.end() && entry->second.Get() == &checkPoint) checkpoints.erase(entry);
}

Ref<CheckPoint> GameManager::FindCheckPoint(const std::string& sceneName, const std::string& name) const {
  // Scene "Cave" and name "Start" give the key "Cave_Start". If that key is not registered, the
  // scene's own checkpoints are searched by the bare name, and the first match wins.
  const auto entry = checkpoints.find(sceneName + "_" + name);
  if (entry != checkpoints.end()) return entry->second;
  const Ref<Scene> scene = Scenes::Find(sceneName);
  if (!scene) return nullptr;
  const std::vector<Ref<CheckPoint>> all = scene->FindAll<CheckPoint>();
  const auto found =
      std::ranges::find(all, name, [](const Ref<CheckPoint>& one) { return one->object->name; });
  return found == all.end() ? nullptr : *found;
}

void GameManager::RegisterSceneActivationAction(const std::string& sceneName, Ref<EventAction> action) {
  // A second action for the same scene replaces the first.
  sceneActivationActions[sceneName] = action;
}

void GameManager::CallSceneActivationAction(const std::string& sceneName) {
  const auto entry = sceneActivationActions.find(sceneName);
  if (entry == sceneActivationActions.end() || !entry->second) return;
  // Copied and erased before it runs, so that it runs once and may itself register a new action
  // for this scene without losing it.
  const Ref<EventAction> action = entry->second;
  sceneActivationActions.erase(entry);
  GameAction::ActivateAllGameActions(action);
}

void GameManager::DeregisterSceneActivation(const std::string& sceneName) {
  sceneActivationActions.erase(sceneName);
}

void GameManager::OnFocusChanged(bool hasFocus) {
  // Menus leave the music on.
  Sound::SetState("Window", hasFocus ? "inFront" : "away");
  // The system may end the program from now on, also in the middle of the settings.
  if (SaveManager* saves = SaveManager::Instance.Get(); saves && !hasFocus) saves->FlushGameSettings();
  // In the pause menu play has already stopped, so flushing the settings above is enough.
  if (hasFocus || !showPauseEngagementWhenLosingFocus || InPauseMenu) return;
  if (SaveManager* saves = SaveManager::Instance.Get()) {
    saves->SaveBackUpDataNonThreaded();
    saves->OnApplicationFocusEvent(false);
  }
  UserEngagement::DisengageUser(UserEngagement::EngagementType::GamePausedScreen);
}

void GameManager::ReturnToStartScreen() {
  if (GraphicsManager* overlay = GraphicsManager::Instance.Get()) {
    if (overlay->zuviView) overlay->zuviView->MoveZuviOut(0, true);
    overlay->HideCredits();
  }
  if (SaveManager* saves = SaveManager::Instance.Get()) {
    // While a sync with the cloud is pending, the game data is reloaded, and the backup is neither
    // restored nor stored again.
    if (saves->gameDataStatus == SaveManager::GameDataStatus::CloudPendingSync) {
      saves->ReloadGameData();
    } else {
      SaveBackUpData();
    }
  }
  // These two are static and outlive the scene, so they must be cleared by hand before the main
  // menu loads.
  Puzzle::PuzzleManager::InPuzzle = false;
  NPC::Platform::GridPlatform::IsActivated = false;
  if (SceneLoadingManager* loader = SceneLoadingManager::Instance.Get()) loader->LoadMainMenu();
}

void GameManager::PerformHardLoadReset() { OnHardLoadReset(); }

void GameManager::SaveBackUpData() {
  SaveManager* saves = SaveManager::Instance.Get();
  if (!saves) return;
  // The order counts: storing first would write the working save instead of the one gone back to.
  saves->RevertToBackupSaveData();
  saves->SaveBackupData();
}

void GameManager::QuitGame() {
  // Set before quitting, so that whatever runs during the shutdown can already read it.
  quitFromMenu = true;
  Application::Quit();
}

void GameManager::UserLoggedIn() { LoggedIn(); }

void GameManager::UserLoggedOut() { LoggedOut(); }

}  // namespace VesperinYsra
