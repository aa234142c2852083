#include <algorithm>

#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "game/core/GameManager.h"
#include "game/core/levels/CheckPoint.h"
#include "game/core/levels/LevelAreaManager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SaveManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/progression/ProgressionEvent.h"
#include "game/scripting/progression/ProgressionEventManager.h"
#include "game/zuvi/device/Zuvi.h"

// How far the player came, and how to get back there.

namespace VesperinYsra {

static Ref<ProgressionEventManager> StoryOf(const std::string& sceneName) {
  const auto entry = ProgressionEventManager::Instances.find(sceneName);
  return entry == ProgressionEventManager::Instances.end() ? nullptr : entry->second;
}

/// What is stored of a scene must be read before it is written again.
static bool MayStore(const std::string& sceneName, const SaveManager& saves) {
  const SceneLoadingManager* loader = SceneLoadingManager::Instance.Get();
  if (!loader || !loader->IsWaitingForRestore(sceneName)) return true;
  Log::Error("The scene " + sceneName + " is not restored yet, its progression is not saved", &saves);
  return false;
}

void SaveManager::SaveProgression(const std::string& sceneToSave, bool writeToDisk) {
  Log::Info("Saving progression...");
  if (SceneLoadingManager::IsLoadingOrFading) {
    Log::Error(
        "Saving progression while loading a scene! This should not be happening as it could result in your "
        "save data being overwritten before the scene is set up.",
        this);
  }
  const Ref<ProgressionEventManager> story = StoryOf(sceneToSave);
  SaveSlot* slot = ActiveSaveSlot();
  if (!slot || !MayStore(sceneToSave, *this)) return;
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
  SaveSceneObjects(sceneToSave);
  if (writeToDisk) {
    ShouldShowSavingIndicator = true;
    SaveGameData();
  }
}

void SaveManager::MarkCompletedEvent(ProgressionEvent& completedPE) {
  const std::string& sceneName = completedPE.object->GetScene()->name;
  const Ref<ProgressionEventManager> story = StoryOf(sceneName);
  SaveSlot* slot = ActiveSaveSlot();
  if (!slot || !story) return;
  const auto place = std::ranges::find(story->progressionEvents, Ref<ProgressionEvent>(completedPE));
  const int index =
      place == story->progressionEvents.end() ? -1 : int(place - story->progressionEvents.begin());
  std::vector<int>& order = slot->GetOrCreateSceneData(sceneName).eventOrder;
  if (!std::ranges::count(order, index)) order.push_back(index);
}

bool SaveManager::LoadProgression(ProgressionEventManager& peManager) {
  const bool isRestored = RestoreProgression(peManager);
  // From here on what happens in the scene counts.
  if (SceneLoadingManager* loader = SceneLoadingManager::Instance.Get())
    loader->SceneIsRestored(peManager.sceneName);
  return isRestored;
}

bool SaveManager::RestoreProgression(ProgressionEventManager& peManager) {
  const SaveSlot* slot = ActiveSaveSlot();
  const SceneData* scene =
      slot ? slot->provisionalData.sceneDataDictionary.Find(peManager.sceneName) : nullptr;
  if (!scene || scene->progressionEventDataDictionary.empty()) return false;
  // Restored events run actions, and those may store something: what is restored is what was stored before.
  const auto stored = scene->progressionEventDataDictionary;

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
  if (!MayStore(sceneName, *this)) return;
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  ProvisionalData::CheckpointData& data = slot->checkpointData();
  data.name = progressionEventName.empty() ? checkPoint.name : progressionEventName;
  data.zuviAmount = player && player->zuvi ? int(player->zuvi->animaAmount) : 0;
  data.currentScene = sceneName;
  data.currentLevelArea = spawningLevelArea;
  SaveProgression(sceneName, writeToDisk);
}

Ref<ProgressionEventManager> SaveManager::FindProgressionEventManager() const {
  const SaveSlot* slot = ActiveSaveSlot();
  Ref<ProgressionEventManager> story = slot ? StoryOf(slot->checkpointData().currentScene) : nullptr;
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

void SaveManager::LoadCheckpointAndZuvi() {
  const SaveSlot* slot = ActiveSaveSlot();
  if (!FindProgressionEventManager() || !slot || !slot->HasCheckpoint()) return;
  const ProvisionalData::CheckpointData data = slot->checkpointData();
  PlayerBehaviour* player = PlayerBehaviour::Instance.Get();

  Ref<CheckPoint> checkPoint;
  if (const Ref<ProgressionEvent> event = GetCheckpointProgressionEvent()) {
    checkPoint = event->checkPoint;
  } else {
    const std::string key = data.currentScene + "_" + data.name;
    const GameManager* game = GameManager::Instance.Get();
    checkPoint = game ? game->FindCheckPoint(key) : nullptr;
    if (!checkPoint) {
      Log::Error("Checkpoint " + key + " could not be found!", this);
      return;
    }
  }
  if (checkPoint) {
    if (const Ref<LevelAreaManager> areas = LevelAreaManager::Find(data.currentScene)) {
      areas->Initialize(checkPoint->levelArea());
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
  if (SaveSlot* slot = ActiveSaveSlot()) slot->GetOrCreateSceneData(sceneName).savedSceneData.Save();
}

void SaveManager::LoadSceneObjects(const std::string& sceneName) {
  if (SaveSlot* slot = ActiveSaveSlot()) slot->GetOrCreateSceneData(sceneName).savedSceneData.Load();
}

}  // namespace VesperinYsra
