#include "game/core/Manager.h"

#include "engine/object/TypeTable.h"
#include "engine/platform/Log.h"
#include "engine/time/FrameLoop.h"
#include "game/core/GamePlatform.h"
#include "game/core/SaveManager.h"
#include "game/core/SceneLoadingManager.h"

namespace VesperinYsra {

COMPONENT(Manager, Component) { FIELD(managers); }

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

  // The start screen reads the save after its splash. A level that is started by itself has nobody else to do it.
  if (!SceneLoadingManager::IsInMainMenu() && SaveManager::Instance) SaveManager::Instance->Initialize(true);
}

}  // namespace VesperinYsra
