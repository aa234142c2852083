// Entries of the debug menu that load and unload scenes, and show what is loaded.

#include <filesystem>

#include "engine/audio/Sound.h"
#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/Scene.h"
#include "game/core/Manager.h"
#include "game/core/levels/LevelInfoResources.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SaveManager.h"
#include "game/debug/DebugText.h"
#include "game/debug/menu/DebugManager.h"
#include "game/debug/menu/DebugViewItemSubmenu.h"
#include "game/debug/menu/DebugViewList.h"
#include "game/frontend/start/StartScreenManager.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/zuvi/view/ZuviView.h"

namespace VesperinYsra {

class DebugViewItemLoadScene : public DebugViewItem {
 public:
  SceneName sceneName;

  void Activate() override {
    constexpr float fadeOutTime = 1;
    DebugViewItem::Activate();
    DebugManager::Instance->CloseMenu(true);
    const bool isInMainMenu = SceneLoadingManager::IsInMainMenu();
    if (isInMainMenu && StartScreenManager::Instance)
      StartScreenManager::Instance->StopMenuMusicAndAmbiance();
    GraphicsManager::Instance->zuviView->MoveZuviOut(0, true);
    SceneLoadingManager& loader = *SceneLoadingManager::Instance;
    SaveManager::Instance->RevertToBackupSaveData();
    const SaveSlot* slot = SaveManager::Instance->ActiveSaveSlot();
    if (slot && slot->checkpointData().currentScene == sceneName) {
      loader.postSceneLoadActions.push_back(PostSceneLoadAction::LoadPlayerPositionAndZuvi);
      loader.MarkStartedByName(sceneName);
    } else {
      loader.Start(sceneName);
    }
    loader.LoadScene(sceneName, fadeOutTime, Color::Black(), true, !isInMainMenu);
  }
};
COMPONENT(DebugViewItemLoadScene, DebugViewItem) { FIELD(sceneName); }

class DebugViewItemSubmenuScenes : public DebugViewItemSubmenu {
 public:
  Ref<DebugViewItemLoadScene> itemTemplate;

  bool HasSubmenu() const override { return !DebugManager::Instance->scenes.empty(); }
  void OnFirstFrame() override {
    DebugViewItemSubmenu::OnFirstFrame();
    for (const SceneName& name : DebugManager::Instance->scenes) Add(itemTemplate, name).sceneName = name;
  }
};
COMPONENT(DebugViewItemSubmenuScenes, DebugViewItemSubmenu) { FIELD(itemTemplate); }

class DebugViewItemLoadUnloadSceneAdditive : public DebugViewItem {
 public:
  SceneName sceneName;

  void Activate() override {
    DebugViewItem::Activate();
    if (IsLoaded()) {
      SceneLoadingManager::Instance->UnloadScene(sceneName, false);
    } else if (!IsLoading()) {
      SceneLoadingManager::Instance->MarkStartedByName(sceneName);
      SceneLoadingManager::Instance->LoadSceneAdditive(sceneName, "", false);
    }
  }
  void OnFrame() override {
    SetLabel(sceneName + " -isLoaded: " + (IsLoaded() ? k_True : IsLoading() ? k_InProgress : k_False));
  }

 private:
  static constexpr const char *k_True = "True", *k_False = "False", *k_InProgress = "In Progress";

  bool IsLoaded() const {
    const Ref<Scene> scene = Scenes::Find(sceneName);
    return scene && scene->isLoaded;
  }
  bool IsLoading() const {
    return SceneLoadingManager::Instance->scenesLoadingInProgress.contains(sceneName);
  }
};
COMPONENT(DebugViewItemLoadUnloadSceneAdditive, DebugViewItem) { FIELD(sceneName); }

class DebugViewItemSubmenuAdditiveSceneLoadUnload : public DebugViewItemSubmenu {
 public:
  Ref<DebugViewItemLoadUnloadSceneAdditive> itemTemplate;

  void Expand() override {
    ExpandWith([this] {
      for (const auto& level : SceneLoadingManager::Instance->levelInfoResources->levelInfoList)
        Add(itemTemplate).sceneName = std::filesystem::path(level.sceneAsset.AssetPath()).stem().string();
    });
  }
};
COMPONENT(DebugViewItemSubmenuAdditiveSceneLoadUnload, DebugViewItemSubmenu) { FIELD(itemTemplate); }

/// In the empty scene: starts the game anew once the old managers are gone.
class RestartWithoutManagers : public Component {
 public:
  static inline Global<std::string> sceneName;

  void OnFrame() override {
    if (Manager::Instance) return;
    SetEnabled(false);
    Time::SetScale(1);
    Manager::StartGame(sceneName);
    const SaveSlot* slot = SaveManager::Instance ? SaveManager::Instance->ActiveSaveSlot() : nullptr;
    if (slot && slot->checkpointData().currentScene == *sceneName)
      SceneLoadingManager::Instance->postSceneLoadActions = {PostSceneLoadAction::LoadPlayerPositionAndZuvi};
  }
};
COMPONENT(RestartWithoutManagers, Component) {}

/// Takes everything down, the managers too, by way of an empty scene.
class DebugViewItemReloadActiveScene : public DebugViewItem {
 public:
  void Activate() override {
    DebugViewItem::Activate();
    DebugManager::Instance->CloseMenu(true);
    RestartWithoutManagers::sceneName = Scenes::Active().name;
    DebugManager::Instance->StartRoutine(TearDown());
  }
  void OnFrame() override { SetLabel("Reload active scene: " + Scenes::Active().name); }

 private:
  // The managers go only after the level that leans on them. Each Instance becomes none with its object.
  static Routine TearDown() {
    const Ref<SceneOperation> load = Scenes::Load("EmptyScene", LoadMode::Replace);
    co_await Until([=] { return !load || load->isDone; });
    SceneLoadingManager::Instance->DestroyPlayerAndInGameCamera();
    Destroy(Ref<SceneObject>(Manager::Instance->object));
    Log::Info("Destroying Manager Instance");
  }
};
COMPONENT(DebugViewItemReloadActiveScene, DebugViewItem) {}

class DebugViewItemSubmenuSceneSetup : public DebugViewItemSubmenu {
 public:
  Ref<DebugViewItem> itemTemplate;

  void Expand() override {
    ExpandWith([this] {
      for (const Ref<Scene>& scene : Scenes::All()) {
        Add(itemTemplate, scene->name + " -isLoaded: " + TrueOrFalse(scene->isLoaded) +
                              (scene.Get() == &Scenes::Active() ? " (ACTIVE)" : ""));
      }
    });
  }
};
COMPONENT(DebugViewItemSubmenuSceneSetup, DebugViewItemSubmenu) { FIELD(itemTemplate); }

class DebugViewItemSubmenuSoundBanks : public DebugViewItemSubmenu {
 public:
  Ref<DebugViewItem> itemTemplate;

  bool HasSubmenu() const override { return !Sound::LoadedBanks().empty(); }
  void Expand() override {
    ExpandWith([this] {
      for (const auto& [name, count] : Sound::LoadedBanks())
        Add(itemTemplate, name + " --- refcount: " + std::to_string(count));
    });
  }
};
COMPONENT(DebugViewItemSubmenuSoundBanks, DebugViewItemSubmenu) { FIELD(itemTemplate); }

}  // namespace VesperinYsra
