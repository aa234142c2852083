/*
 * Runs the loads that change the whole world behind a faded screen, one after another. LoadScene,
 * LoadMainMenu and LoadSceneFromMainMenu store their routine in worldChange and hand it the
 * previous one, which it awaits first. The outer routines own the screen, the flags and the music,
 * while ReplaceWorld and ReplaceWorldByMainMenu do the exchange. During an exchange nextWorld
 * turns away additive loads and unloads, so that FinishRunningLoads can bring those under way to
 * an end.
 */
#include "engine/base/Log.h"
#include "game/core/GameManager.h"
#include "game/core/levels/LevelAreaManager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SaveManager.h"
#include "game/frontend/pause/PauseScreenEngagement.h"
#include "game/frontend/start/StartScreenManager.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/services/sound/SoundManager.h"

// Loads behind a faded screen: into a level, back to the start screen, and out of it.

namespace VesperinYsra {

RoutineHandle SceneLoadingManager::LoadScene(const std::string& sceneName, float fadeOutTime, Color fadeColor,
                                             bool showLoadingIndicator, bool destroyPlayerAndCamera) {
  if (sceneName.empty()) {
    Log::Error("There is no scene to load: the name is empty", this);
    CancelLoad();
    return {};
  }
  // As a neighbour it may be on its way for ever, held in the queue: it comes with the old world, and goes with it.
  const bool comesAsNeighbour = additiveLoads.contains(sceneName) && !IsLoadingOrFading;
  // A scene already loading is refused with an empty handle, save one that is on its way as a
  // neighbour while no screen is up.
  if (!scenesLoadingInProgress.insert(sceneName).second && !comesAsNeighbour) return {};
  IsLoadingOrFading = true;
  // An earlier request keeps its claim on the requested steps; LoadSceneRoutine sets the name
  // again when its own turn comes.
  if (requestedWorld.empty()) requestedWorld = sceneName;
  // The old handle is passed on before the new one replaces it: with A running, the routine for B
  // starts but waits for A to end.
  return worldChange = StartRoutine(LoadSceneRoutine(worldChange, sceneName, fadeOutTime, fadeColor,
                                                     showLoadingIndicator, destroyPlayerAndCamera));
}

Routine SceneLoadingManager::LoadSceneRoutine(RoutineHandle before, std::string sceneName, float fadeOutTime,
                                              Color fadeColor, bool showLoadingIndicator,
                                              bool destroyPlayerAndCamera) {
  co_await before;
  // Set again, because the world change just awaited cleared the flag at its end.
  IsLoadingOrFading = true;
  requestedWorld = sceneName;
  co_await BeginLoadingScreen(fadeOutTime, fadeColor, showLoadingIndicator);
  co_await ShowLoadingImage(sceneName);
  // False if ReplaceWorld ended with an exception. The records below are cleared in both cases, or
  // nextWorld would go on blocking additive loads.
  const bool replaced = co_await ReplaceWorld(sceneName, destroyPlayerAndCamera);
  nextWorld.clear();
  if (requestedWorld == sceneName) requestedWorld.clear();
  scenesLoadingInProgress.erase(sceneName);
  if (replaced) {
    co_await HoldLoadingScreen();
  } else {
    CancelLoad();
  }
  co_await HideLoadingImage();
  SoundManager* sound = SoundManager::Instance.Get();
  if (sound && replaced) sound->PlayMusicEvent();
  co_await EndLoadingScreen(fadeOutTime);
  IsLoadingOrFading = false;
}

Routine SceneLoadingManager::ReplaceWorld(std::string sceneName, bool destroyPlayerAndCamera) {
  const double begin = Time::RealNow();
  AddDebugInfo("\n Start Loading " + sceneName);
  // Set before running loads are finished, so that no new ones join them and the wait can end.
  nextWorld = sceneName;
  co_await FinishRunningLoads();
  scenesLoadingInProgress.insert(sceneName);  // a neighbour of that name has come to its end
  LoadDependencySoundBanks(sceneName);
  // The player goes only when the new scene is complete:
  // one that cannot be loaded leaves the old world as it was.
  const Ref<SceneOperation> load = Scenes::Load(sceneName, LoadMode::Replace, true);
  // A held load counts as ready at 0.9; isDone has to wait until mayActivate is set.
  co_await Until([load] { return !load || load->failed || load->progress >= 0.9f; });
  if (!load || load->failed) {
    UnloadDependencySoundBanks(sceneName);
    throw std::runtime_error("The scene \"" + sceneName + "\" cannot be loaded");
  }
  // A level that she leaves through a door stays as it is; going back to a checkpoint drops what came after it.
  SaveManager* saves = SaveManager::Instance.Get();
  if (saves && !destroyPlayerAndCamera && !IsCheckpointRequested()) saves->SaveObjectsOfAllScenes();
  if (destroyPlayerAndCamera) DestroyPlayerAndInGameCamera();
  // The replacing load removes the scenes counted here. A stale 1 would become 2 with the next
  // user, fall back to 1 when it leaves, and keep the dependency loaded.
  dependencyScenesReferences.clear();
  if (GraphicsManager* overlay = GraphicsManager::Instance.Get()) overlay->EndInGameFade();
  load->mayActivate = true;
  co_await Until([load] { return !load || load->isDone; });

  const Ref<Scene> scene = Scenes::Find(sceneName);
  Scenes::SetActive(*scene);
  const Ref<LevelAreaManager> areas = LevelAreaManager::Find(sceneName);
  // Placement comes before PerformPostLoadAction, which clears the request tested here.
  if (IsCheckpointRequested()) {
    co_await PlacePlayerAtCheckpoint(sceneName);
  } else if (areas && !destroyPlayerAndCamera) {
    areas->StartFromGround();  // she is still the one who found her first ground in another level
  }
  co_await Until([sceneName] { return SoundManager::GetSceneBankLoader(sceneName).IsDoneLoading(); });
  PerformPostLoadAction(sceneName);
  // Dependencies come last here, unlike in an additive load: scenes added before the replacement
  // would have gone with the old world.
  co_await LoadSceneDependencies(sceneName);
  AddDebugInfo("\n Done Loading " + sceneName + " in :" + SecondsSince(begin));
}

// A held level ends only through a queue run, while one still loading needs frames to pass, hence
// the two branches. A queued level that is waiting for its dependencies is not in the queue yet,
// so the loop looks again each frame.
Routine SceneLoadingManager::FinishRunningLoads() {
  co_await ProcessQueuedOperations();
  while (!additiveLoads.empty() || !scenesUnloading.empty()) {
    if (queuedAdditiveLoadsActivations.empty()) {
      co_await NextFrame();
    } else {
      co_await ProcessQueuedOperations();
    }
  }
}

Routine SceneLoadingManager::HoldLoadingScreen() {
  // What the new level adds to itself comes first. Held levels may wait for the player to walk there.
  co_await Until([this] { return additiveLoads.size() == queuedAdditiveLoadsActivations.size(); });
  co_await Seconds(defaultFadeHoldDuration, Time::RealClock());
}

// The requests are dropped so that the next load does not carry out the steps of the failed one.
void SceneLoadingManager::CancelLoad() {
  postSceneLoadActions.clear();
  LoadFailed();
}

Routine SceneLoadingManager::ShowLoadingImage(std::string sceneName) {
  if (GraphicsManager* overlay = GraphicsManager::Instance.Get())
    co_await overlay->ShowLoadingImage(sceneName);
}

Routine SceneLoadingManager::HideLoadingImage() {
  if (GraphicsManager* overlay = GraphicsManager::Instance.Get()) co_await overlay->HideLoadingImage();
}

void SceneLoadingManager::LoadMainMenu() { LoadMainMenu(defaultFadeOutDuration, Color::Black(), true); }

// A second call is ignored until the first return has ended. The flags are raised at once, though
// the routine may still wait for another world change.
void SceneLoadingManager::LoadMainMenu(float fadeOutTime, Color fadeColor, bool showLoadingIndicator) {
  if (IsReturningToTheMainMenu) return;
  IsLoadingOrFading = true;
  IsReturningToTheMainMenu = true;
  worldChange = StartRoutine(LoadMainMenuRoutine(worldChange, fadeOutTime, fadeColor, showLoadingIndicator));
}

Routine SceneLoadingManager::LoadMainMenuRoutine(RoutineHandle before, float fadeOutTime, Color fadeColor,
                                                 bool showLoadingIndicator) {
  co_await before;
  IsLoadingOrFading = true;
  IsReturningToTheMainMenu = true;
  co_await BeginLoadingScreen(fadeOutTime, fadeColor, showLoadingIndicator);
  nextWorld = mainMenuSceneName;
  co_await ReplaceWorldByMainMenu();
  if (SoundManager* sound = SoundManager::Instance.Get()) sound->PlayMusicEvent();
  nextWorld.clear();
  scenesStartedByName.clear();
  co_await EndLoadingScreen(fadeOutTime);
  if (StartScreenManager* screen = StartScreenManager::Instance.Get()) {
    screen->SetGUICameraDepthBehindLoadingScreen(false);
  }
  IsLoadingOrFading = false;
  IsReturningToTheMainMenu = false;
}

Routine SceneLoadingManager::ReplaceWorldByMainMenu() {
  GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (overlay && overlay->moviePlayer) overlay->moviePlayer->StopMovie();
  co_await FinishRunningLoads();
  GameManager* game = GameManager::Instance.Get();
  if (game) game->PerformHardLoadReset();
  dependencyScenesReferences.clear();
  const Ref<SceneOperation> load = Scenes::Load(mainMenuSceneName, LoadMode::Replace);
  co_await Until([load] { return !load || load->isDone || load->failed; });

  if (StartScreenManager* screen = StartScreenManager::Instance.Get()) {
    screen->SetGUICameraDepthBehindLoadingScreen(true);
  }
  // Replacing the world is not enough, since KeepPlayerOutOf may have marked the player to be kept
  // across scenes.
  DestroyPlayerAndInGameCamera();
  if (PauseScreenEngagement* engagement = PauseScreenEngagement::Instance.Get()) engagement->Hide();
  if (game) game->UnPause();
  GameManager::GameplayStopwatch.Reset();
}

void SceneLoadingManager::LoadSceneFromMainMenu(const std::string& sceneName) {
  IsLoadingOrFading = true;
  worldChange = StartRoutine(LoadSceneFromMainMenuRoutine(worldChange, sceneName));
}

// The level is added beside the start screen, which is unloaded only when the level is there, so a
// failed load leaves the menu in place. This routine does not set nextWorld, because
// LoadSceneAdditive would then refuse the call.
Routine SceneLoadingManager::LoadSceneFromMainMenuRoutine(RoutineHandle before, std::string sceneName) {
  co_await before;
  IsLoadingOrFading = true;
  co_await BeginLoadingScreen(defaultFadeOutDuration, Color::Black(), true);
  co_await ShowLoadingImage(sceneName);
  const bool isMenu = IsMainMenuOrChapterSelect(sceneName);
  if (!isMenu) co_await LoadSceneAdditive(sceneName, "", false);
  // The scene itself is looked up, because the handle is empty if the load was refused. A menu
  // name is not loaded here and takes the failing branch.
  const Ref<Scene> scene = Scenes::Find(sceneName);
  if (!isMenu && scene && scene->isLoaded) {
    const Ref<SceneOperation> unload = Scenes::Unload(mainMenuSceneName);
    co_await Until([unload] { return !unload || unload->isDone || unload->failed; });
    co_await HoldLoadingScreen();
    if (SoundManager* sound = SoundManager::Instance.Get()) sound->PlayMusicEvent();
  } else {
    Log::Error("The start screen stays: the scene \"" + sceneName + "\" cannot be loaded", this);
    CancelLoad();
  }
  co_await HideLoadingImage();
  co_await EndLoadingScreen(defaultFadeInDuration);
  IsLoadingOrFading = false;
}

}  // namespace VesperinYsra
