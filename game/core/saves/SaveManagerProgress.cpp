#include <algorithm>

#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "game/core/GameManager.h"
#include "game/core/levels/LevelAreaManager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SaveManager.h"
#include "game/core/saves/SceneRestore.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/MoveAction.h"
#include "game/scripting/progression/ProgressionEvent.h"
#include "game/scripting/progression/ProgressionEventManager.h"
#include "game/world/areas/CheckPoint.h"
#include "game/zuvi/device/Zuvi.h"

// How far the player came, and how to get back there.

namespace VesperinYsra {

/// What is stored of a scene must be read before it is written again. What happens on the way to the start
/// screen or to a checkpoint, or while a scene is destroyed, is no progress.
static bool MayStore(const std::string& sceneName) {
  const Ref<Scene> scene = Scenes::Find(sceneName);
  const SceneLoadingManager* loader = SceneLoadingManager::Instance.Get();
  const bool isGoingBack =
      SceneLoadingManager::IsReturningToTheMainMenu ||
      (SceneLoadingManager::IsLoadingOrFading && loader && loader->IsCheckpointRequested());
  return !isGoingBack && !SceneRestore::IsPending(sceneName) && !(scene && scene->isUnloading);
}

static bool MayStoreProgression(const std::string& sceneName, const SaveManager& saves) {
  if (SceneRestore::IsPending(sceneName)) {
    Log::Error("The scene " + sceneName + " is not restored yet, its progression is not saved", &saves);
  }
  return MayStore(sceneName);
}

void SaveManager::SaveProgression(const std::string& sceneToSave, bool writeToDisk) {
  Log::Info("Saving progression...");
  if (SceneLoadingManager::IsLoadingOrFading && !SceneRestore::IsFinishing()) {
    Log::Error(
        "Saving progression while loading a scene! This should not be happening as it could result in your "
        "save data being overwritten before the scene is set up.",
        this);
  }
  const Ref<ProgressionEventManager> story = ProgressionEventManager::Of(sceneToSave);
  SaveSlot* slot = ActiveSaveSlot();
  if (!slot || !MayStoreProgression(sceneToSave, *this)) return;
  SceneData& scene = slot->GetOrCreateSceneData(sceneToSave);
  slot->progressionScene() = sceneToSave;
  if (story) {
    for (size_t i = 0; i < story->progressionEvents.size(); ++i) {
      const Ref<ProgressionEvent>& event = story->progressionEvents[i];
      SceneData::ProgressionEventData& data = scene.GetOrCreateProgressionEventData(event->object->name);
      data.completed = event->completed;
      data.active = event->active;
      data.index = int(i);
    }
  } else {
    Log::Error("The scene " + sceneToSave + " has no ProgressionEventManager: its story is not saved", this);
  }
  SaveDiaryTabAndPage();
  // Key values are saved as a whole, so the one-shots of a neighbouring level that set them must be, too.
  SaveObjectsOfAllScenes();
  if (writeToDisk) {
    ShouldShowSavingIndicator = true;
    SaveGameData();
  }
}

void SaveManager::MarkCompletedEvent(ProgressionEvent& completedPE) {
  const std::string& sceneName = completedPE.object->GetScene()->name;
  const Ref<ProgressionEventManager> story = ProgressionEventManager::Of(sceneName);
  SaveSlot* slot = ActiveSaveSlot();
  if (!slot || !story || !MayStore(sceneName)) return;
  const auto place = std::ranges::find(story->progressionEvents, Ref<ProgressionEvent>(completedPE));
  const int index =
      place == story->progressionEvents.end() ? -1 : int(place - story->progressionEvents.begin());
  std::vector<int>& order = slot->GetOrCreateSceneData(sceneName).eventOrder;
  if (!std::ranges::count(order, index)) order.push_back(index);
}

bool SaveManager::LoadProgression(ProgressionEventManager& peManager) {
  const bool isRestored = RestoreProgression(peManager);
  // From here on what happens in the scene counts.
  SceneRestore::StoryIsRestored(peManager.sceneName);
  return isRestored;
}

const SceneData* SaveManager::FindSceneData(const std::string& sceneName) const {
  const SaveSlot* slot = ActiveSaveSlot();
  return slot ? slot->provisionalData.sceneDataDictionary.Find(sceneName) : nullptr;
}

bool SaveManager::HasStoredProgression(const std::string& sceneName) const {
  const SceneData* scene = FindSceneData(sceneName);
  return scene && !scene->progressionEventDataDictionary.empty();
}

void SaveManager::BeginAnewIfStoryIsOver(const Scene& scene) {
  const std::vector<Ref<ProgressionEvent>> steps = scene.FindAll<ProgressionEvent>();
  if (steps.empty() || !HasStoredProgression(scene.name)) return;
  steps.front()->CutRings();
  const SceneData::ProgressionEventData* last =
      FindSceneData(scene.name)
          ->progressionEventDataDictionary.Find(ProgressionEvent::FindEndPoint(steps.front())->object->name);
  if (last && last->completed) ClearProvisionalData();
}

/// Also in a scene that has not started yet. Steps on objects that are off are no part of the story.
static bool HasRecordOfEveryEvent(const SceneObject& object, const SceneData& data) {
  if (!object.IsActiveSelf()) return true;
  if (object.GetComponent<ProgressionEvent>() && !data.progressionEventDataDictionary.Find(object.name)) {
    return false;
  }
  return std::ranges::all_of(object.GetTransform().Children(), [&](const Transform* child) {
    return HasRecordOfEveryEvent(*child->object, data);
  });
}

bool SaveManager::StoredProgressionFits(const Scene& scene) const {
  if (!HasStoredProgression(scene.name)) return true;
  for (const SceneObject* root : scene.Roots()) {
    for (const auto& story : root->GetComponentsInChildren<ProgressionEventManager>(true)) {
      if (!HasRecordOfEveryEvent(*story->object, *FindSceneData(scene.name))) return false;
    }
  }
  return true;
}

bool SaveManager::RestoreProgression(ProgressionEventManager& peManager) {
  if (!HasStoredProgression(peManager.sceneName)) return false;
  // Restored events run actions, and those may store something: what is restored is what was stored before.
  const auto stored = FindSceneData(peManager.sceneName)->progressionEventDataDictionary;

  // One event, the starts of its branches, and what follows it.
  const auto restore = [&](const auto& self, Ref<ProgressionEvent> event) -> void {
    for (; event; event = event->nextProgressionEvent) {
      const std::string& name = event->object->name;
      const SceneData::ProgressionEventData* data = stored.Find(name);
      if (!data) throw std::runtime_error("the progression event '" + name + "' was never saved");
      if (data->completed) {
        if (data->active) {
          Log::Error("Progression event '" + name +
                         "' has been loaded from a save file and is marked both Complete and Active. This "
                         "should not be possible",
                     event.Get());
        }
        event->CompleteEvent(true);
      } else if (data->active) {
        event->ActivateEvent(true);
      }
      if (event->completeCondition != ProgressionEvent::CompleteCondition::BranchingProgressionEvent)
        continue;
      for (const ProgressionEvent::ProgressionBranch& branch : event->needsToBeCompletedBranches) {
        self(self, branch.startPoint);
      }
    }
  };
  try {
    if (!peManager.progressionEvents.empty()) restore(restore, peManager.progressionEvents.front());
    for (const Ref<ProgressionEvent>& track : peManager.optionalProgressionTracks) restore(restore, track);
    return true;
  } catch (const std::exception& error) {
    Log::Error("The progression of " + peManager.sceneName + " could not be restored: " + error.what(),
               &peManager);
    return false;
  }
}

void SaveManager::SaveCheckpointAndZuvi(const std::string& spawningLevelArea, bool writeToDisk,
                                        std::string progressionEventName) {
  const GameManager* game = GameManager::Instance.Get();
  SaveSlot* slot = ActiveSaveSlot();
  if (!game || !game->LatestCheckPoint || !slot) return;
  const SceneObject& checkPoint = *game->LatestCheckPoint->object;
  const std::string sceneName = checkPoint.GetScene()->name;
  if (!MayStoreProgression(sceneName, *this)) return;
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  ProvisionalData::CheckpointData& data = slot->checkpointData();
  data.name = progressionEventName.empty() ? checkPoint.name : progressionEventName;
  data.zuviAmount = player && player->zuvi ? int(player->zuvi->AmountToSave()) : 0;
  data.currentScene = sceneName;
  data.currentLevelArea = spawningLevelArea;
  for (const Ref<MoveAction>& action : SceneObject::FindAll<MoveAction>(true)) action->SettleAtCheckpoint();
  SaveProgression(sceneName, writeToDisk);
}

Ref<ProgressionEventManager> SaveManager::FindProgressionEventManager() const {
  const SaveSlot* slot = ActiveSaveSlot();
  Ref<ProgressionEventManager> story =
      slot ? ProgressionEventManager::Of(slot->checkpointData().currentScene) : nullptr;
  if (!story) story = SceneObject::FindFirst<ProgressionEventManager>();
  if (!story) Log::Error("Could not find ProgressionEventManager in scene: " + Scenes::Active().name, this);
  return story;
}

Ref<ProgressionEvent> SaveManager::GetCheckpointProgressionEvent() const {
  const Ref<ProgressionEventManager> story = FindProgressionEventManager();
  const SaveSlot* slot = ActiveSaveSlot();
  if (!story || !slot || !slot->HasCheckpoint()) return nullptr;
  for (const Ref<ProgressionEvent>& event : story->progressionEvents) {
    if (event->object->name == slot->checkpointData().name) return event;
  }
  return nullptr;
}

bool SaveManager::LoadCheckpointAndZuvi() {
  const SaveSlot* slot = ActiveSaveSlot();
  if (!FindProgressionEventManager() || !slot || !slot->HasCheckpoint()) return false;
  const ProvisionalData::CheckpointData data = slot->checkpointData();
  PlayerBehaviour* player = PlayerBehaviour::Instance.Get();

  Ref<CheckPoint> checkPoint;
  if (const Ref<ProgressionEvent> event = GetCheckpointProgressionEvent()) {
    checkPoint = event->checkPoint;
  } else {
    const GameManager* game = GameManager::Instance.Get();
    checkPoint = game ? game->FindCheckPoint(data.currentScene, data.name) : nullptr;
    if (!checkPoint) {
      Log::Error("Checkpoint " + data.currentScene + "_" + data.name + " could not be found!", this);
      return false;
    }
  }
  bool isInArea = false;
  if (checkPoint) {
    checkPoint->playerIsRestoredHere = true;
    if (const Ref<LevelAreaManager> areas = LevelAreaManager::Find(data.currentScene)) {
      isInArea = areas->Initialize(checkPoint->levelArea());
    }
    if (player) {
      player->transform->SetPosition(checkPoint->transform->Position());
      if (player->facingRight != checkPoint->playerFacingRight) player->FlipCharacter();
    }
  }
  if (player && player->zuvi) {
    player->zuvi->animaAmount = Zuvi::AnimaAmount(data.zuviAmount);
    player->zuvi->UpdateAnimaGraphics();
  }
  return isInArea;
}

std::string SaveManager::GetStartScene() const {
  const SaveSlot* slot = ActiveSaveSlot();
  if (slot && !slot->checkpointData().currentScene.empty()) return slot->checkpointData().currentScene;
  Log::Error("Missing Current Scene in Save File", this);
  return "";
}

std::string SaveManager::GetStartLevelArea() const {
  const SaveSlot* slot = ActiveSaveSlot();
  if (slot && !slot->checkpointData().currentLevelArea.empty())
    return slot->checkpointData().currentLevelArea;
  Log::Error("Missing Start Level Area in Save File", this);
  return "";
}

std::string SaveManager::GetProgressionScene() const {
  const SaveSlot* slot = ActiveSaveSlot();
  return slot ? slot->progressionScene() : "";
}

// --- Saved scene objects

void SaveManager::RegisterSavedScene(Scene& scene) {
  if (SaveSlot* slot = ActiveSaveSlot())
    slot->GetOrCreateSceneData(scene.name).savedSceneData.ParseScene(scene);
}

void SaveManager::UnregisterSavedScene(Scene& scene) {
  SaveSlot* slot = ActiveSaveSlot();
  SceneData* data = slot ? slot->provisionalData.sceneDataDictionary.Find(scene.name) : nullptr;
  if (data) data->savedSceneData.ClearObjectReferences();
}

void SaveManager::SaveSceneObjects(const std::string& sceneName) {
  SaveSlot* slot = ActiveSaveSlot();
  SceneData* data = slot ? slot->provisionalData.sceneDataDictionary.Find(sceneName) : nullptr;
  if (data && MayStore(sceneName)) data->savedSceneData.Save();
}

void SaveManager::SaveObjectsOfAllScenes() {
  for (const Ref<Scene>& scene : Scenes::All()) {
    if (scene->isLoaded) SaveSceneObjects(scene->name);
  }
}

void SaveManager::LoadSceneObjects(const std::string& sceneName, RestoreStage stage) {
  if (SaveSlot* slot = ActiveSaveSlot()) slot->GetOrCreateSceneData(sceneName).savedSceneData.Load(stage);
}

}  // namespace VesperinYsra
