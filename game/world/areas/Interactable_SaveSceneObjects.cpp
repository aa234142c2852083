/*
 * Saves the objects of up to two named scenes when activated, then ignores further requests to
 * save until a delayed call sets canSave again.
 */
#include "game/world/areas/Interactable_SaveSceneObjects.h"

#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "game/core/saves/SaveManager.h"

namespace VesperinYsra {

COMPONENT(Interactable_SaveSceneObjects, Interactable) {
  FIELD(sceneName1);
  FIELD(sceneName2);
  FIELD(cooldownTime);
  STATE(canSave);
}

void Interactable_SaveSceneObjects::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  if (!canSave) return;
  SaveSceneData(sceneName1);
  SaveSceneData(sceneName2);
  // The pause starts even if neither scene could be saved: with 5 seconds, a use at second 10
  // blocks saving until second 15.
  canSave = false;
  // Unlike a routine, the call still comes when the object is switched off meanwhile.
  CallLater(cooldownTime, &Interactable_SaveSceneObjects::AllowSaving);
}

void Interactable_SaveSceneObjects::SaveSceneData(const std::string& sceneName) {
  const Ref<Scene> scene = sceneName.empty() ? nullptr : Scenes::Find(sceneName);
  if (!scene || !scene->isLoaded || !SaveManager::Instance) return;
  SaveManager::Instance->SaveSceneObjects(sceneName);
  Log::Info("Saving Scene Objects in scene: " + sceneName);
}

}  // namespace VesperinYsra
