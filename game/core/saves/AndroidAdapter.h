#pragma once

#include <filesystem>

#include "engine/platform/services/CloudStore.h"
#include "game/common/Engine.h"
#include "game/core/saves/PlatformAdapter.h"
#include "game/core/saves/SaveFiles.h"

namespace VesperinYsra {

class SaveManager;

/// The phone's storage: one file in the user's data,
/// and the same text in the cloud while the user is signed in.
class AndroidAdapter : public PlatformAdapter {
 public:
  static constexpr const char* saveFileName = "VesperinYsra-Save.json";
  static std::filesystem::path SaveFilePath();
  /// The save before the newest one.
  static std::filesystem::path EarlierSaveFilePath();

  explicit AndroidAdapter(SaveManager& owner);

  std::string LoggingHeader() const override { return "AndroidAdapter"; }
  void OnApplicationFocus(bool focus) override;
  void Initialize(std::function<void()> DoneInitializing, std::function<void()> FailedInitializing) override;
  void Terminate() override;
  void Update() override {}
  bool SavedGameDataExists() override;
  void LoadGameData(std::function<void(const std::string& json)> GameDataLoaded) override;
  std::optional<std::string> GetGameDataString(Storage fromStorage) override;
  void DeleteGameData() override;
  std::string WriteGameData(const std::string& gameData) override;
  void GameDataWritten(const std::string& storedText) override;

  bool CloudInitialized() const { return cloudInitialized; }

 private:
  bool CloudSavingPossible() const;
  void InitializeCloudSaving();
  void StopCloudSaving();
  void SyncToCloud();
  void DeleteGameDataFromCloud();
  void CheckForCloudConflict();
  /// Any text that this device's game has not grown out of is kept in a file before it is replaced.
  void MirrorToCloud(const std::string& storedText);
  void ReportConflict();

  void LoggedInToGameServices();
  void LoggedOutOfGameServices();
  void OnCloudInitialized(bool success);
  void OnCloudSynchronized(bool success);
  void OnCloudChanged(CloudStore::Reason reason);

  Ref<SaveManager> owner;
  SaveFiles files;                       ///< the save worker's while it runs
  std::optional<std::string> localText;  ///< read or written last
  bool cloudInitialized = false;
  bool isCloudCompared = false;  ///< since the sign-in; nothing is mirrored before
  bool syncingToCloud = false;
  uint64_t loggedIn = 0, loggedOut = 0, initialized = 0, synchronized = 0, changed = 0;  ///< subscriptions
};

}  // namespace VesperinYsra
