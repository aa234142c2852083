#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "game/core/saves/DiaryData.h"
#include "game/core/saves/GameSettings.h"
#include "game/core/saves/KeyValueData.h"
#include "game/core/saves/SavedSceneHandler.h"

namespace VesperinYsra {

/// What one play-through stored of one scene.
class SceneData {
 public:
  struct ProgressionEventData {
    int index = 0;  ///< in its scene's list of progression events
    std::string name;
    bool completed = false;
    bool active = false;
  };

  std::string sceneName;
  std::vector<int> eventOrder;  ///< completed progression events, by index, in the order of completion
  KeyedList<ProgressionEventData, &ProgressionEventData::name> progressionEventDataDictionary;
  SavedSceneHandler savedSceneData;

  ProgressionEventData& GetOrCreateProgressionEventData(const std::string& peName) {
    return progressionEventDataDictionary.GetOrAdd(peName);
  }
  void AfterRead() { progressionEventDataDictionary.Index(); }
};

/// One play-through of a profile.
class ProvisionalData {
 public:
  struct CheckpointData {
    std::string name;  ///< of a progression event, or of a checkpoint's object
    int zuviAmount = 0;
    std::string currentScene;
    std::string currentLevelArea;
  };

  std::string progressionScene;  ///< the scene whose progression was stored last
  CheckpointData checkpointData;
  KeyValueData keyValueData;
  KeyedList<SceneData, &SceneData::sceneName> sceneDataDictionary;

  void AfterRead() { sceneDataDictionary.Index(); }
};

/// One profile.
class SaveSlot {
 public:
  SaveSlot() = default;
  explicit SaveSlot(int index) : index(index) {}

  int index = 0;
  bool isCompleted = false;            ///< the story was finished at least once
  int64_t timePlayed = 0;              ///< whole seconds
  std::string date;                    ///< of the last full save: "12/31/2024 23:59:59", local time
  std::vector<int> unlockedBrandings;  ///< GameManager::JudgementResult, in the order reached
  DiaryData diaryData;
  KeyValueData metaKeyValues;
  ProvisionalData provisionalData;
  KeyValueData originalGameplayKeyValues;  ///< as they were when the profile was first completed
  std::vector<std::string> hollowkinsMet;

  std::string& progressionScene() { return provisionalData.progressionScene; }
  const std::string& progressionScene() const { return provisionalData.progressionScene; }
  KeyValueData& provisionalKeyValues() { return provisionalData.keyValueData; }
  const KeyValueData& provisionalKeyValues() const { return provisionalData.keyValueData; }
  ProvisionalData::CheckpointData& checkpointData() { return provisionalData.checkpointData; }
  const ProvisionalData::CheckpointData& checkpointData() const { return provisionalData.checkpointData; }

  bool HasCheckpoint() const { return !checkpointData().name.empty(); }
  /// Something would be lost with it.
  bool HasGame() const { return isCompleted || HasCheckpoint(); }
  int GetFirstJudgementResult() const;
  void AfterRead();
  SceneData& GetOrCreateSceneData(const std::string& sceneName) {
    return provisionalData.sceneDataDictionary.GetOrAdd(sceneName);
  }
};

/// Everything that is saved. Copies share nothing.
class MasterSaveData {
 public:
  static constexpr int k_currentVersionNumber = 1;
  static constexpr int k_maxSaveSlots = 5;

  MasterSaveData() { saveSlots.reserve(k_maxSaveSlots); }

  int versionNumber = k_currentVersionNumber;
  int activeSaveSlotIndex = -1;  ///< the `index` of the active profile
  KeyValueData persistentKeyValues;
  std::vector<SaveSlot> saveSlots;
  GameSettings gameSettings;

  /// The active profile, or null.
  SaveSlot* ActiveSaveSlot();
  const SaveSlot* ActiveSaveSlot() const { return const_cast<MasterSaveData*>(this)->ActiveSaveSlot(); }
  bool HasGame() const;  ///< in any profile
  void SetActiveSaveSlot(const SaveSlot& slot);
  /// Appends a profile and makes it the active one. Saves nothing.
  SaveSlot& CreateNewSaveSlot();
  void DeleteSaveSlot(int slotID);
  /// Puts the play-through of a stored chapter into the active profile, with the choices that the profile
  /// once made before that chapter. Where the scene's name has no numbers, as in Level_2_1_Works, it has
  /// those of its file. False for one without a scene.
  bool OverwriteActiveSaveSlot(const SaveSlot& overwritingSaveSlot);

  std::string ToJson() const;
  /// Takes over what the text names; the rest stays. Throws, and changes nothing, when the text is broken.
  void ReadJson(const std::string& json);
};

/// The diary and the choices of a finished profile.
struct ProfileCompletionData {
  DiaryData diaryData;
  KeyValueData keyValueData;
};

}  // namespace VesperinYsra
