#pragma once

#include "game/camera/CameraInGame.h"
#include "game/core/levels/SceneLoadingManager.h"

namespace VesperinYsra {

/// The object of the camera that shows the world: the start screen's or the level's. None between two levels.
inline Ref<SceneObject> ShownCamera() {
  if (SceneLoadingManager::IsInMainMenu()) return SceneObject::FindByTag("MenuCamera");
  return CameraInGame::Instance ? CameraInGame::Instance->object : nullptr;
}

}  // namespace VesperinYsra
