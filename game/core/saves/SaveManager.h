#pragma once

#include <memory>
#include <set>
#include <string>

#include "game/common/Engine.h"
#include "game/core/saves/MasterSaveData.h"

namespace engine {
class BackgroundTask;
class Scene;
}  // namespace engine

namespace VesperinYsra {

namespace GameFlow {
class KeyVariable;
}
class PlatformAdapter;
class ProgressionEvent;
class ProgressionEventManager;

/// The one save service. It keeps two copies of everything that is saved: the working copy, which play
/// changes, and the backup copy, the last durable state. Saving is only asked for; it happens on a worker at
/// the end of a frame, into a new file that takes the old one's place when it is complete.
class SaveManager : public Component {
 public:
  /// What is known of the copy in the cloud.
  enum class GameDataStatus {
    Default = 0,           ///< no conflict: saves go there, too
    CloudUnsynced = 1,     ///< it differs from the file; saves go to the file only
    CloudPendingSync = 2,  ///< the user chose it: the next load takes it
    CloudPutOff = 3,       ///< as CloudUnsynced, and not asked about before the next start
  };
  enum class ThreadOperation { SaveGameData = 0, SaveBackupData = 1 };
  enum class Problem { CannotWrite, SaveUnreadable };
  struct KeyNames {
    Ref<GameFlow::KeyVariable> judgementResult;  ///< of the play-through, Provisional
    Ref<GameFlow::KeyVariable> branding;         ///< the profile's first judgement, Meta
    /// The first profile that was judged, Persistent; -1: none.
    Ref<GameFlow::KeyVariable> firstBrandingProfileIndex;
  };

  static inline Ref<SaveManager> Instance;

  /// Starts the storage and, if asked, reads the save; a first start makes one.
  void Initialize(bool loadSaveDataIntoMemory);
  bool IsInitialized() const;
  void Terminate();
  static inline Global<Event<>> IsFullyInitializedCallback;  ///< the save was read or made
  static inline Global<Event<>> FailedInitializationCallback;

  // Requests. They are carried out at the end of a frame, one at a time;
  // a full save makes a backup save needless.
  void SaveGameData();
  void SaveBackupData();
  /// A save is on its way to the disk.
  static bool IsSaving();
  bool HasUnwrittenSave() const;  ///< that, or one is requested
  /// Shows the player an alert, once in a run for each kind.
  void TellOnce(Problem problem);
  /// The next save that is written shows the indicator.
  static inline Global<bool> ShouldShowSavingIndicator;

  // The two copies.
  void ReloadGameData();
  void RevertToBackupSaveData();
  void SaveBackUpDataNonThreaded();  ///< at once, before the system may end the program
  void OnApplicationFocusEvent(bool focus);
  void FlushGameSettings();
  void DeleteGameData();

  // Key values, by the lifetime that they need.
  int GetValue(std::string_view key, KeyValueData::KeyType keyType) const;
  bool HasValue(std::string_view key, KeyValueData::KeyType keyType) const;
  bool GetBoolValue(std::string_view key, KeyValueData::KeyType keyType) const;
  void SetKeyValue(std::string_view key, int value, KeyValueData::KeyType keyType);
  void IncrementKeyValue(std::string_view key, KeyValueData::KeyType keyType);
  const KeyValueData::Dictionary& GetKeyValueDictionary(KeyValueData::KeyType keyType) const;

  // Profiles.
  SaveSlot* ActiveSaveSlot() { return masterSaveData.ActiveSaveSlot(); }  ///< or null
  const SaveSlot* ActiveSaveSlot() const { return masterSaveData.ActiveSaveSlot(); }
  void ClearProvisionalData();       ///< a new play-through
  void SaveProfileCompletionData();  ///< the story ended
  bool FinishedPlaythroughOnSaveSlot(const SaveSlot& slot) const;
  int GetFirstBrandedProfileID() const;
  void SetFirstBrandedProfileID(int profileID);
  bool HasFirstBrandedProfileID() const;

  // Progression and checkpoint.
  void SaveProgression(const std::string& sceneToSave, bool writeToDisk);
  void MarkCompletedEvent(ProgressionEvent& completedPE);
  /// False when nothing is stored, or the stored state could not be restored.
  bool LoadProgression(ProgressionEventManager& peManager);
  bool HasStoredProgression(const std::string& sceneName) const;
  /// A developer starts this scene, which has not started yet. One whose story is over begins a new play-through.
  void BeginAnewIfStoryIsOver(const Scene& scene);
  /// False when the scene has a story step that its stored progression does not know.
  bool StoredProgressionFits(const Scene& scene) const;
  void SaveCheckpointAndZuvi(const std::string& spawningLevelArea, bool writeToDisk,
                             std::string progressionEventName);
  /// False when the player was not put into a level area.
  bool LoadCheckpointAndZuvi();
  Ref<ProgressionEvent> GetCheckpointProgressionEvent() const;
  std::string GetStartScene() const;
  std::string GetStartLevelArea() const;
  std::string GetProgressionScene() const;
  void LoadCheckpointScene();  ///< goes on there

  // Saved scene objects.
  void RegisterSavedScene(Scene& scene);
  void UnregisterSavedScene(Scene& scene);
  void SaveSceneObjects(const std::string& sceneName);
  void SaveObjectsOfAllScenes();
  void LoadSceneObjects(const std::string& sceneName, RestoreStage stage);

  // Diary and creatures met.
  void SaveDiary();
  void SaveCollectables();
  void SaveDiaryTabAndPage();
  void LoadDiaryAndCollectibles();
  void LoadDiaryTabAndPage();
  bool HasMetHollowkin(const std::string& speakerName) const;
  void RegisterMetHollowkin(const std::string& speakerName);

  // Plain files for developers, and the starts of chapters.
  static std::string CustomSaveDirectory();
  static std::string ChapterSaveDirectory();
  void SaveCurrentSaveAs(const std::string& customSaveName, const std::string& progressionSceneName);
  void LoadSaveFile(const std::string& path, bool alsoLoadScene);
  void LoadChapter(const std::string& chapterSavePath);

  // The copy in the cloud.
  GameDataStatus gameDataStatus = GameDataStatus::Default;
  /// Asks which game to keep. Where only one side has a game, that one is taken without a question.
  void ShowCloudUnsyncedAlert();
  bool ShowingUnsyncAlert = false;

  KeyNames Keys;
  MasterSaveData masterSaveData;  ///< the working copy

  SaveManager();
  ~SaveManager() override;
  const MasterSaveData& GetBackupSaveData() const { return *backupSaveData; }
  void OnCreated() override;
  void OnFrame() override;
  void OnDestroyed() override;
  void OnQuit() override;

 private:
  /// A save on its way. The worker fills in what it wrote.
  struct Job {
    ThreadOperation operation;
    std::shared_ptr<const MasterSaveData> data;
    std::shared_ptr<MasterSaveData> outdated;  ///< left to the worker to be cleared away
    std::string storedText;
    std::string error;
  };

  void CreatePlatformSpecificAdapter();
  void DoneInitializing();
  /// The newest save that can be read; false when there is none.
  bool ReadStoredData();
  void DeserializeLoadedData(const std::string& json);
  void MakeFirstSave();
  /// A setting that fails never makes a save unreadable.
  void ApplyGameSettings();

  Routine EndOfFrameLoop();
  void StartRequestedOperation();
  void CountPlayTime();
  void StartWorker(ThreadOperation operation);
  void WriteSave(Job& job);
  void FinishWrittenSave();
  void ReportFailedSave(const std::string& reason);
  /// Waits until nothing is on its way to the disk.
  void WaitForWorker();

  bool ReadCustomSaveFromDisk(const std::string& path);
  void CloseCloudUnsyncedAlert(const std::string& buttonPressed);
  void TakeCloud();
  void KeepThisDevice();
  /// Achievements among them. What this save has stays as it is.
  void AddPersistentKeysOf(const MasterSaveData& replaced);
  Routine ShowProblemAlert(Problem problem);
  static KeyValueData* StoreOf(MasterSaveData& data, KeyValueData::KeyType keyType);
  const KeyValueData& Store(KeyValueData::KeyType keyType) const;
  Ref<ProgressionEventManager> FindProgressionEventManager() const;
  const SceneData* FindSceneData(const std::string& sceneName) const;
  bool RestoreProgression(ProgressionEventManager& peManager);
  /// A requested save may still wait for the one before it, and must not be lost with a checkpoint.
  void TakeRequestedSaveIntoBackup();
  /// The backup copy for writing: a worker that still reads it keeps the old state.
  MasterSaveData& BackupSaveData();

  std::shared_ptr<MasterSaveData> backupSaveData;
  std::unique_ptr<PlatformAdapter> platformAdapter;
  std::set<ThreadOperation> requestedThreadOperations;
  double retryAt = 0;        ///< real time; a disk that refused a save is left alone for a while
  std::shared_ptr<Job> job;  ///< none while nothing is being written
  std::shared_ptr<BackgroundTask> worker;
  std::set<Problem> toldProblems;
  std::string m_buttonsArray[2];  ///< of the cloud question: the cloud, this device
};

}  // namespace VesperinYsra
