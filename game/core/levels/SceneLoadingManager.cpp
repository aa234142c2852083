/*
 * Keeps the loader's records in step with the engine's scene events and supplies the steps from
 * which loads are composed. A scene with saved state starts its restore when it is built, and
 * PerformPostLoadAction finishes it once the scene has loaded; unloading makes SceneRestore forget
 * it. Requests for the next load lie in postSceneLoadActions until PerformPostLoadAction clears
 * them, so the player has to be placed before that call. Sound banks and dependency scenes follow
 * the level's entry in levelInfoResources, and a scene without an entry has none.
 */
#include "game/core/levels/SceneLoadingManager.h"

#include <algorithm>

#include "engine/audio/Sound.h"
#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/camera/CameraInGame.h"
#include "game/core/GameManager.h"
#include "game/core/bundles/AnimationBundleManager.h"
#include "game/core/levels/LevelAreaManager.h"
#include "game/core/levels/LevelInfoResources.h"
#include "game/core/saves/SaveManager.h"
#include "game/core/saves/SceneRestore.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/progression/ProgressionEventManager.h"
#include "game/services/input/InputManager.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/services/sound/SoundManager.h"

// What the loader knows of scenes, and the steps that all loads share. The other source files:
// SceneLoadingManagerWorld (loads that replace the world) and SceneLoadingManagerAdditive.

namespace VesperinYsra {

COMPONENT(SceneLoadingManager, Component) {
  FIELD(levelInfoResources);
  FIELD(defaultFadeOutDuration);
  FIELD(defaultFadeInDuration);
  FIELD(defaultFadeHoldDuration);
  OPERATION(LoadSceneFromMainMenu);
  STATE(IsInMainMenu);
}

void SceneLoadingManager::OnFrame() { AnimationBundleManager::AdvanceOperations(); }

void SceneLoadingManager::OnCreated() {
  Instance = this;
  Scenes::Built.Add(this, &SceneLoadingManager::OnSceneBuilt);
  Scenes::Loaded.Add(this, &SceneLoadingManager::OnSceneLoaded);
  Scenes::Unloaded.Add(this, &SceneLoadingManager::OnSceneUnloaded);
  Scenes::Activated.Add(this, &SceneLoadingManager::OnActiveSceneChanged);
}

bool SceneLoadingManager::IsInMainMenu() {
  const GameManager* game = GameManager::Instance.Get();
  return Scenes::Active().name == mainMenuSceneName && !(game && game->InIntroFlow);
}

bool SceneLoadingManager::IsGameplayScene(const std::string& sceneName) const {
  return levelInfoResources && levelInfoResources->FindLevel(sceneName);
}

bool SceneLoadingManager::IsMainMenuOrChapterSelect(const std::string& sceneName) {
  return sceneName == mainMenuSceneName || sceneName == chapterSelectSceneName;
}

// A level of the catalogue qualifies in any case. A scene marked by MarkStartedByName qualifies
// too, unless it is a menu: marking StartScreen changes nothing.
bool SceneLoadingManager::HasSavedState(const std::string& sceneName) const {
  return IsGameplayScene(sceneName) || (IsStartedByName(sceneName) && !IsMainMenuOrChapterSelect(sceneName));
}

bool SceneLoadingManager::IsCheckpointRequested() const {
  return std::ranges::count(postSceneLoadActions, PostSceneLoadAction::LoadPlayerPositionAndZuvi) > 0;
}

// With no world requested any scene may take the steps, which is how a level added from the start
// screen gets its checkpoint.
bool SceneLoadingManager::TakesRequests(const std::string& sceneName) const {
  return requestedWorld.empty() || requestedWorld == sceneName;
}

void SceneLoadingManager::OnSceneBuilt(Scene& scene) {
  // From here on LoadSceneAdditive and UnloadScene accept calls again, so the new world can ask
  // for its neighbours.
  if (scene.name == nextWorld) nextWorld.clear();
  if (!HasSavedState(scene.name)) return;
  if (scene.name == sceneToStart) BeginAnewIfStoryIsOver(scene);
  // Done for a scene listed as loading, since the loads that list it go on to
  // PerformPostLoadAction, which finishes the restore.
  if (scenesLoadingInProgress.contains(scene.name)) SceneRestore::Expect(scene.name);
  SceneRestore::Begin(scene);
}

// No load routine follows such a scene, so this method begins the restore itself and leaves the
// finish to RestoreAfterFirstFrames. The mark comes first because HasSavedState depends on it for
// a scene outside the catalogue.
void SceneLoadingManager::RestoreStartedScene(Scene& scene) {
  MarkStartedByName(scene.name);
  if (!HasSavedState(scene.name)) return;
  BeginAnewIfStoryIsOver(scene);
  SceneRestore::Expect(scene.name);
  SceneRestore::Begin(scene);
  StartRoutine(RestoreAfterFirstFrames(scene.name));
}

void SceneLoadingManager::BeginAnewIfStoryIsOver(const Scene& scene) {
  // Cleared even if nothing begins anew, so a later load of the same scene keeps its story. A
  // requested checkpoint also prevents the new beginning.
  sceneToStart.clear();
  if (SaveManager* saves = SaveManager::Instance.Get(); saves && !IsCheckpointRequested())
    saves->BeginAnewIfStoryIsOver(scene);
}

Routine SceneLoadingManager::RestoreAfterFirstFrames(std::string sceneName) {
  co_await NextFrame();
  // A restore that is no longer pending was finished or forgotten during the wait and is not run
  // again.
  if (SceneRestore::IsPending(sceneName)) PerformPostLoadAction(sceneName);
}

void SceneLoadingManager::OnSceneLoaded(Scene& scene) {
  SceneSetupChanged();
  if (scene.name.empty()) return;
  if (IsGameplayScene(scene.name)) {
    Scenes::SetActive(scene);
    if (SoundManager* sound = SoundManager::Instance.Get()) sound->ActivateSoundSuppressionOnLoad(scene.name);
    // A pause starts it at its end.
    if (!GameManager::IsTimeFrozen()) GameManager::GameplayStopwatch.Start();
  }
  StartRoutine(AnnounceLoadedScene(scene.name));
}

// Takes the name by value: the routine outlives its caller, and a reference could dangle after the
// first wait.
Routine SceneLoadingManager::AnnounceLoadedScene(std::string sceneName) {
  co_await Until([] { return !IsLoadingOrFading; });
  SceneLoadedAndFaded(sceneName);
}

void SceneLoadingManager::OnSceneUnloaded(Scene& scene) {
  SceneSetupChanged();
  if (IsMainMenuOrChapterSelect(scene.name)) return;
  SceneRestore::Forget(scene.name);
  if (SaveManager* saves = SaveManager::Instance.Get()) saves->UnregisterSavedScene(scene);
  // Unloading routines leave the banks to this event. A load that fails has no scene to unload and
  // must release them itself.
  UnloadDependencySoundBanks(scene.name);
}

void SceneLoadingManager::OnActiveSceneChanged(Scene&) { SceneSetupChanged(); }

void SceneLoadingManager::LoadDependencySoundBanks(const std::string& sceneName) {
  const auto* level = levelInfoResources ? levelInfoResources->FindLevel(sceneName) : nullptr;
  if (!level) return;
  for (const std::string& bank : level->soundBanks) Sound::LoadBank(bank);
}

void SceneLoadingManager::UnloadDependencySoundBanks(const std::string& sceneName) {
  const auto* level = levelInfoResources ? levelInfoResources->FindLevel(sceneName) : nullptr;
  if (!level) return;
  for (const std::string& bank : level->soundBanks) Sound::UnloadBank(bank);
}

Routine SceneLoadingManager::LoadSceneDependencies(std::string sceneName) {
  const auto* level = levelInfoResources ? levelInfoResources->FindLevel(sceneName) : nullptr;
  if (!level) co_return;
  std::vector<std::string> paths;
  for (const SceneAssetField& dependency : level->dependencySceneAssets)
    paths.push_back(dependency.AssetPath());
  for (const std::string& path : paths) {
    if (path.empty()) continue;
    // Counted before any waiting, so that another level leaving meanwhile sees the need. With one
    // user the count goes from 1 to 2; when that user unloads it falls back to 1 and the scene
    // stays.
    ++dependencyScenesReferences[path];
    // A dependency on its way out could still be found and be mistaken for a usable one; after the
    // wait it is loaded afresh.
    if (scenesUnloading.contains(path))
      co_await Until([this, path] { return !scenesUnloading.contains(path); });
    if (!Scenes::Find(path)) Scenes::Load(path, LoadMode::Add);
    // Another level may be loading it at this moment. One that cannot be loaded disappears from the list.
    co_await Until([path] {
      const Ref<Scene> scene = Scenes::Find(path);
      return !scene || scene->isLoaded;
    });
  }
}

// Sound fades alongside the picture, since just the picture's fade is awaited; the indicator
// appears once the screen is covered. The diary stays blocked until EndLoadingScreen, so a call
// needs its counterpart.
Routine SceneLoadingManager::BeginLoadingScreen(float duration, Color color, bool showIndicator) {
  if (GameManager* game = GameManager::Instance.Get())
    game->BlockDiary(GameManager::DiaryBlockedState::SceneLoading);
  if (SoundManager* sound = SoundManager::Instance.Get()) sound->FadeOutMasterVolume(duration);
  if (GraphicsManager* overlay = GraphicsManager::Instance.Get()) {
    co_await overlay->StartRoutine(overlay->LoadingFadeOut(duration, color));
    if (showIndicator) overlay->ShowLoadingIndicator();
  }
}

// Gives the scene one frame before the picture returns, and unblocks the diary after the fade-in.
Routine SceneLoadingManager::EndLoadingScreen(float duration) {
  co_await NextFrame();
  if (SoundManager* sound = SoundManager::Instance.Get()) sound->FadeInMasterVolume(duration);
  if (GraphicsManager* overlay = GraphicsManager::Instance.Get()) {
    overlay->HideLoadingIndicator();
    co_await overlay->StartRoutine(overlay->LoadingFadeIn(duration));
  }
  if (GameManager* game = GameManager::Instance.Get())
    game->UnblockDiary(GameManager::DiaryBlockedState::SceneLoading);
}

Routine SceneLoadingManager::PlacePlayerAtCheckpoint(std::string sceneName) {
  SaveManager* saves = SaveManager::Instance.Get();
  // The order of the tests matters: LoadCheckpointAndZuvi acts as well as answers, and must run
  // only for the scene that takes a requested checkpoint. If it returns false, or there is no
  // SaveManager, the player starts from the ground.
  if (!TakesRequests(sceneName) || !IsCheckpointRequested() || (saves && saves->LoadCheckpointAndZuvi()))
    co_return;
  if (const Ref<LevelAreaManager> areas = LevelAreaManager::Find(sceneName)) {
    areas->StartFromGround();
  }
}

void SceneLoadingManager::PerformPostLoadAction(const std::string& sceneName) {
  const Ref<Scene> scene = Scenes::Find(sceneName);
  if (!scene || !scene->isLoaded || !HasSavedState(sceneName)) return;
  // Read before the requests are cleared, or it would be false for every load. A neighbour that
  // does not take them leaves the list untouched for the requested world.
  const bool atCheckpoint = TakesRequests(sceneName) && IsCheckpointRequested();
  if (TakesRequests(sceneName)) postSceneLoadActions.clear();
  if (IsGameplayScene(sceneName) && !ProgressionEventManager::Of(sceneName)) {
    Log::Error("The scene " + sceneName + " has no ProgressionEventManager: its story cannot begin", this);
  }
  SceneRestore::Finish(*scene, atCheckpoint);
}

void SceneLoadingManager::DestroyPlayerAndInGameCamera() {
  if (PlayerBehaviour* player = PlayerBehaviour::Instance.Get()) {
    Destroy(Ref<SceneObject>(player->object));
    // Cleared at once, so that code running after this finds no player rather than one given up
    // for destruction.
    PlayerBehaviour::Instance = nullptr;
    Log::Info("Destroying Player instance");
  }
  if (CameraInGame* camera = CameraInGame::Instance.Get()) {
    Destroy(camera->FocalTarget());
    Transform* rig = camera->transform->Parent();
    Destroy(Ref<SceneObject>(rig ? rig->object : camera->object));
    Log::Info("Destroying Camera instance");
  }
  if (InputManager* input = InputManager::Instance.Get()) {
    // Blocks still set when the player goes would otherwise carry over to the next one.
    input->blockedInputsFromState.clear();
    input->blockedInputsFromEA.clear();
  }
}

void SceneLoadingManager::SetGatherDebugInfo(bool on) {
  m_GatherDebugInfo = on;
  if (!on) DebugInfoStringBuilder.clear();
}

void SceneLoadingManager::AddDebugInfo(const std::string& line) {
  if (!m_GatherDebugInfo) return;
  DebugInfoStringBuilder += line;
  DebugInfoUpdate();
}

std::string SceneLoadingManager::SecondsSince(double realTime) {
  return Value(Time::RealNow() - realTime).ToText();
}

}  // namespace VesperinYsra
