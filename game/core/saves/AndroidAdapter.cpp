#include "game/core/saves/AndroidAdapter.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/platform/Platform.h"
#include "engine/platform/services/GameServices.h"
#include "game/core/GameManager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SaveCipher.h"
#include "game/core/saves/SaveManager.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

using Status = SaveManager::GameDataStatus;

namespace fs = std::filesystem;

fs::path AndroidAdapter::SaveFilePath() { return Folders::Data() / saveFileName; }

fs::path AndroidAdapter::EarlierSaveFilePath() { return Folders::Data() / "VesperinYsra-Save.earlier.json"; }

void AndroidAdapter::Initialize(std::function<void()> DoneInitializing, std::function<void()>) {
  IsInitialized = true;
  if (DoneInitializing) DoneInitializing();
  SaveManager* manager = owner.Get();
  if (GameManager* game = GameManager::Instance.Get()) {
    loggedIn = game->LoggedIn.Add(manager, [this] { LoggedInToGameServices(); });
    loggedOut = game->LoggedOut.Add(manager, [this] { LoggedOutOfGameServices(); });
  }
  initialized = CloudStore::Initialized.Add(manager, [this](bool success) { OnCloudInitialized(success); });
  synchronized =
      CloudStore::Synchronized.Add(manager, [this](bool success) { OnCloudSynchronized(success); });
  changed = CloudStore::ChangedOutside.Add(
      manager,
      [this](CloudStore::Reason reason, const std::vector<std::string>&) { OnCloudChanged(reason); });
  if (CloudSavingPossible()) InitializeCloudSaving();
}

void AndroidAdapter::Terminate() {
  if (GameManager* game = GameManager::Instance.Get()) {
    game->LoggedIn.Remove(loggedIn);
    game->LoggedOut.Remove(loggedOut);
  }
  CloudStore::Initialized.Remove(initialized);
  CloudStore::Synchronized.Remove(synchronized);
  CloudStore::ChangedOutside.Remove(changed);
}

// --- The file

bool AndroidAdapter::SavedGameDataExists() {
  if (cloudInitialized) return !CloudStore::Get(saveFileName).empty();
  return fs::exists(SaveFilePath());
}

std::optional<std::string> AndroidAdapter::GetGameDataString(Storage fromStorage) {
  if (fromStorage == Storage::Cloud) {
    if (!cloudInitialized || !CloudStore::Has(saveFileName)) return {};
    return CloudStore::Get(saveFileName);
  }
  if (!fs::exists(SaveFilePath())) return {};
  return ReadWholeFile(SaveFilePath());
}

void AndroidAdapter::LoadGameData(std::function<void(const std::string& json)> GameDataLoaded) {
  const bool hasFile = fs::exists(SaveFilePath());
  if (cloudInitialized && (!hasFile || owner->gameDataStatus == Status::CloudPendingSync)) {
    owner->gameDataStatus = Status::Default;
    const std::string cloudText = CloudStore::Get(saveFileName);
    if (!cloudText.empty()) {
      GameDataLoaded(SaveCipher::DecryptString(cloudText));
      return;
    }
  }
  if (hasFile) {
    GameDataLoaded(SaveCipher::DecryptString(ReadWholeFile(SaveFilePath())));
    return;
  }
  Logger::LogError("No data has been loaded!", LogCategory::Save, {LoggingHeader()});
  GameDataLoaded("");
}

std::string AndroidAdapter::WriteGameData(const std::string& gameData) {
  std::string storedText = SaveCipher::EncryptString(gameData);
  std::error_code error;  // there may be no save yet
  fs::copy_file(SaveFilePath(), EarlierSaveFilePath(), fs::copy_options::overwrite_existing, error);
  try {
    WriteFileSafely(SaveFilePath(), storedText);
  } catch (const std::exception&) {
    // On a full disk the earlier one makes room.
    if (!fs::remove(EarlierSaveFilePath(), error)) throw;
    WriteFileSafely(SaveFilePath(), storedText);
  }
  return storedText;
}

static Routine ShowIndicator() {
  if (GraphicsManager* overlay = GraphicsManager::Instance.Get()) overlay->ShowSavingIndicator();
  co_await Seconds(2, Time::RealClock());
  if (GraphicsManager* overlay = GraphicsManager::Instance.Get()) overlay->HideSavingIndicator();
}

void AndroidAdapter::GameDataWritten(const std::string& storedText) {
  if (GameManager* game = GameManager::Instance.Get()) game->StartRoutine(ShowIndicator());
  if (cloudInitialized && owner->gameDataStatus == Status::Default) {
    CloudStore::Set(saveFileName, storedText);
    SyncToCloud();
  }
}

void AndroidAdapter::DeleteGameData() {
  fs::remove(SaveFilePath());
  fs::remove(EarlierSaveFilePath());
  DeleteGameDataFromCloud();
}

std::string AndroidAdapter::SetAsideUnreadableData() {
  fs::path place;
  int number = 1;
  do {
    place = Folders::Data() / ("VesperinYsra-Unreadable" + std::to_string(number++) + ".json");
  } while (fs::exists(place));
  std::error_code error;
  fs::rename(SaveFilePath(), place, error);
  if (error) return "";
  fs::rename(EarlierSaveFilePath(), SaveFilePath(), error);  // there may be none
  return place.string();
}

// --- The cloud

bool AndroidAdapter::CloudSavingPossible() const {
  return GameServices::IsAvailable() && GameServices::IsSignedIn();
}

void AndroidAdapter::InitializeCloudSaving() {
  if (!cloudInitialized) CloudStore::Initialize();
}

void AndroidAdapter::StopCloudSaving() { owner->gameDataStatus = Status::Default; }

void AndroidAdapter::SyncToCloud() {
  if (syncingToCloud || owner->ShowingUnsyncAlert) return;
  syncingToCloud = true;
  CloudStore::Synchronize();
}

void AndroidAdapter::DeleteGameDataFromCloud() {
  if (!cloudInitialized) return;
  CloudStore::Remove(saveFileName);
  SyncToCloud();
}

void AndroidAdapter::LoggedInToGameServices() {
  if (cloudInitialized) {
    SyncToCloud();
  } else if (CloudSavingPossible()) {
    InitializeCloudSaving();
  }
}

void AndroidAdapter::LoggedOutOfGameServices() {
  if (cloudInitialized) StopCloudSaving();
}

void AndroidAdapter::OnApplicationFocus(bool focus) {
  if (!IsInitialized) return;
  if (focus && !cloudInitialized && CloudSavingPossible()) {
    Log::Info("Start cloud saving");
    InitializeCloudSaving();
  } else if (focus && cloudInitialized && !CloudSavingPossible()) {
    Log::Info("Stop cloud saving");
    StopCloudSaving();
  }
  if (cloudInitialized) SyncToCloud();
}

void AndroidAdapter::CheckForCloudConflict() {
  if (!GameServices::IsSignedIn() || owner->gameDataStatus != Status::Default) return;
  // A save reaches the file a moment before the cloud; it is compared after the next synchronisation.
  if (SaveManager::IsSaving()) return;
  if (GetGameDataString(Storage::Cloud) == GetGameDataString(Storage::Local)) return;
  owner->gameDataStatus = Status::CloudUnsynced;
  if (SceneLoadingManager::IsInMainMenu()) owner->ShowCloudUnsyncedAlert();
}

void AndroidAdapter::OnCloudInitialized(bool success) {
  cloudInitialized = success;
  if (success) CheckForCloudConflict();
}

void AndroidAdapter::OnCloudSynchronized(bool success) {
  if (success) {
    Log::Info("Cloud: Successfully synchronised in-memory keys and values.");
    CheckForCloudConflict();
  } else {
    Log::Info("Cloud: Failed to synchronise in-memory keys and values.");
  }
  syncingToCloud = false;
}

void AndroidAdapter::OnCloudChanged(CloudStore::Reason reason) {
  Log::Info("Cloud: key-value store has been changed.");
  Log::Info("Reason: " + ValueTypeOf<CloudStore::Reason>().NameOf(int(reason)) + ".");
  if (reason != CloudStore::Reason::ChangedOnServer) return;
  owner->gameDataStatus = Status::CloudUnsynced;
  if (SceneLoadingManager::IsInMainMenu()) owner->ShowCloudUnsyncedAlert();
}

}  // namespace VesperinYsra
