#include "game/core/Manager.h"

#include "engine/object/TypeTable.h"
#include "engine/scene/ObjectBuilder.h"
#include "game/core/UserEngagement.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/platforms/GamePlatform.h"
#include "game/core/saves/SaveManager.h"

namespace VesperinYsra {

COMPONENT(Manager, Component) { FIELD(managers); }

void Manager::StartGame(const std::string& sceneName) {
  const bool isStartScreen = sceneName == SceneLoadingManager::mainMenuSceneName;
  // The start screen brings its own managers; a scene that is no part of the game needs none.
  if (Scenes::BuildIndex(sceneName) < 0 || (isStartScreen && !Instance)) {
    Scenes::LoadNow(sceneName);
    return;
  }
  if (!Instance) {
    Copy(Template::Named("managers/Manager"));
    UserEngagement::EngageUser();
  }
  if (isStartScreen) {
    SceneLoadingManager::Instance->LoadMainMenu();
  } else {
    SceneLoadingManager::Instance->LoadScene(sceneName, 0);
  }
}

void Manager::OnCreated() {
  transform->SetParent(nullptr);
  if (Instance) {
    Destroy(Ref<SceneObject>(object));
    return;
  }
  Instance = this;
  object->KeepAcrossScenes();
  managers->SetActive(true);
  MultiPlatformIO::Initialize();

  // The start screen reads the save after its splash. A level that is started by itself has nobody else to do
  // it.
  if (!SceneLoadingManager::IsInMainMenu() && SaveManager::Instance) SaveManager::Instance->Initialize(true);
}

}  // namespace VesperinYsra
