#include "game/core/Manager.h"

#include "engine/object/TypeTable.h"
#include "engine/scene/ObjectBuilder.h"
#include "engine/scene/WhenSceneIsReady.h"
#include "game/core/UserEngagement.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/platforms/GamePlatform.h"
#include "game/core/saves/SaveManager.h"

namespace VesperinYsra {

COMPONENT(Manager, Component) { FIELD(managers); }

/// The scene that StartGame loads at this moment, without the loader.
static std::string directScene;

static void LoadDirectly(const std::string& sceneName) {
  const Ref<SceneLoadingManager> loader = SceneLoadingManager::Instance;
  if (loader) loader->Start(sceneName);
  directScene = sceneName;
  const Ref<Scene> scene = Scenes::LoadNow(sceneName);
  directScene.clear();
  if (loader && scene) loader->RestoreStartedScene(*scene);
}

void Manager::StartGame(const std::string& sceneName) {
  const bool isStartScreen = sceneName == SceneLoadingManager::mainMenuSceneName;
  // The start screen brings its own managers; a scene that is no part of the game brings them or needs none.
  if (Scenes::BuildIndex(sceneName) < 0 || (isStartScreen && !Instance)) return LoadDirectly(sceneName);
  if (!Instance) {
    Copy(Template::Named("managers/Manager"));
    UserEngagement::EngageUser();
  }
  if (isStartScreen) {
    SceneLoadingManager::Instance->LoadMainMenu();
  } else {
    SceneLoadingManager::Instance->Start(sceneName);
    SceneLoadingManager::Instance->LoadScene(sceneName, 0);
  }
}

// It has more objects than most levels, so it does not wait for its OnCreated to remove itself.
static const WhenSceneIsReady removeLaterManager([](Scene& scene) {
  for (SceneObject* root : scene.Roots()) {
    if (Manager::Instance && root->GetComponent<Manager>()) Destroy(Ref<SceneObject>(root));
  }
});

void Manager::OnCreated() {
  transform->SetParent(nullptr);
  if (Instance) {
    Destroy(Ref<SceneObject>(object));
    return;
  }
  Instance = this;
  Scene& scene = *object->GetScene();
  object->KeepAcrossScenes();
  managers->SetActive(true);
  MultiPlatformIO::Initialize();

  // The start screen reads the save after its splash.
  // A level that is started by itself has nobody else to do it.
  if (!SceneLoadingManager::IsInMainMenu() && SaveManager::Instance) SaveManager::Instance->Initialize(true);
  if (scene.name == directScene && SceneLoadingManager::Instance) {
    SceneLoadingManager::Instance->RestoreStartedScene(scene);
  }
}

}  // namespace VesperinYsra
