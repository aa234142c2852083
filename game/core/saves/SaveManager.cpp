/*
 * Runs the life of the save from the start of the storage to the last write at quitting. Requests
 * are only collected in a set; at the end of a frame one of them becomes a job, which a worker
 * turns into JSON and stores, and a later frame completes it on the main thread. While a job
 * exists no second one starts, and code that reloads, deletes or shuts down the storage waits for
 * it first. A failed write turns into a new request for the backup copy.
 */
#include "game/core/saves/SaveManager.h"

#include <chrono>
#include <ctime>

#include "engine/base/Background.h"
#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/platform/Platform.h"
#include "game/common/Logger.h"
#include "game/core/GameManager.h"
#include "game/core/saves/AndroidAdapter.h"
#include "game/scripting/keys/KeyVariable.h"
#include "game/services/localization/LocalizationManager.h"

// How the save is read at the start and written during play. The other source files: SaveManagerFiles (plain
// files), SaveManagerCloud (two saved games), SaveManagerProfiles (key values, profiles, diary) and
// SaveManagerProgress (progression, checkpoints, saved objects).

namespace VesperinYsra {

RECORD(SaveManager::KeyNames) {
  FIELD(judgementResult);
  FIELD(branding);
  FIELD(firstBrandingProfileIndex);
}

COMPONENT(SaveManager, Component) {
  FIELD(Keys);
  OPERATION(SaveGameData);
  OPERATION(SaveBackupData);
  OPERATION(LoadCheckpointScene);
  STATE(IsSaving);
  STATE(IsInitialized);
  STATE(GetProgressionScene);
}

// The backup copy exists from the beginning, because it is used without a check for null.
SaveManager::SaveManager() : backupSaveData(std::make_shared<MasterSaveData>()) {}

SaveManager::~SaveManager() {
  // The worker's function holds a plain `this`, so the object must not go before it has ended.
  if (worker) worker->Wait();
}

void SaveManager::OnCreated() {
  Instance = this;
  StartRoutine(EndOfFrameLoop());
}

void SaveManager::OnDestroyed() {
  WaitForWorker();
  Terminate();
}

// No further end of frame is to be counted on, so the last request is started by hand. The first
// wait frees the job, without which nothing could start. If that write fails, it requests another
// and sets a pause, so the pause is cancelled after the wait and not before.
void SaveManager::OnQuit() {
  FlushGameSettings();
  WaitForWorker();
  retryAt = 0;
  StartRequestedOperation();
  WaitForWorker();
}

// --- Start

void SaveManager::CreatePlatformSpecificAdapter() {
  platformAdapter = std::make_unique<AndroidAdapter>(*this);
}

void SaveManager::Initialize(bool loadSaveDataIntoMemory) {
  // A second call replaces the adapter, and the old one is shut down in order first.
  Terminate();
  CreatePlatformSpecificAdapter();
  platformAdapter->Initialize(
      loadSaveDataIntoMemory ? [this] { DoneInitializing(); } : std::function<void()>(),
      [] { FailedInitializationCallback(); });
}

bool SaveManager::IsInitialized() const { return platformAdapter && platformAdapter->IsInitialized; }

void SaveManager::Terminate() {
  if (!platformAdapter) return;
  // The worker writes through the adapter, and completing its job uses the adapter again, so both
  // must be over before it is destroyed.
  WaitForWorker();
  platformAdapter->Terminate();
  platformAdapter.reset();
}

void SaveManager::DoneInitializing() {
  // False stands for no save as well as for one that failed to load; both begin a new game.
  if (!ReadStoredData()) MakeFirstSave();
  IsFullyInitializedCallback();
}

bool SaveManager::ReadStoredData() {
  try {
    if (!platformAdapter->SavedGameDataExists()) return false;
    platformAdapter->LoadGameData([this](const std::string& json) { DeserializeLoadedData(json); });
    return true;
  } catch (const std::exception& error) {
    Logger::LogError(std::string("The stored save is not loaded: ") + error.what(), LogCategory::Save);
    return false;
  }
}

// Must throw when the text cannot be read, since the adapter then tries an earlier one. Problems
// with the active index are repaired instead: with profiles 1 and 2 and an active index of 5,
// profile 1 becomes active.
void SaveManager::DeserializeLoadedData(const std::string& json) {
  masterSaveData.ReadJson(json);
  ApplyGameSettings();
  if (masterSaveData.activeSaveSlotIndex < 0) {
    Logger::LogError("Loaded Master Save Data, but activeSaveSlotIndex is less than 0!", LogCategory::Save);
  } else if (!masterSaveData.ActiveSaveSlot()) {
    Logger::LogError("Loaded Master Save Data, but no profile has the active index!", LogCategory::Save);
  }
  if (!masterSaveData.ActiveSaveSlot() && !masterSaveData.saveSlots.empty()) {
    masterSaveData.activeSaveSlotIndex = masterSaveData.saveSlots.front().index;
  }
  // Copied after the index was repaired, so the backup copy has the valid one. The profile made
  // below for an empty save reaches it only with the next full save.
  BackupSaveData() = masterSaveData;
  if (masterSaveData.saveSlots.empty()) masterSaveData.CreateNewSaveSlot();
}

void SaveManager::ApplyGameSettings() {
  try {
    masterSaveData.gameSettings.Apply();
  } catch (const std::exception& error) {
    Logger::LogError(std::string("Not every setting is applied: ") + error.what(), LogCategory::Save);
  }
}

void SaveManager::MakeFirstSave() {
  try {
    if (LocalizationManager* texts = LocalizationManager::Instance.Get()) {
      texts->LoadSystemLanguage(false);  // a level that is started by itself saves before the first frame
      masterSaveData.gameSettings.SetLanguage(texts->currentLanguage.ID);
    }
  } catch (const std::exception& error) {
    Logger::LogError(std::string("No language is chosen: ") + error.what(), LogCategory::Save);
  }
  masterSaveData.CreateNewSaveSlot();
  ApplyGameSettings();
  // Only a request; the file is written after the end of a frame.
  SaveGameData();
}

void SaveManager::ReloadGameData() {
  if (!platformAdapter) return;
  // Otherwise the load could meet a file that is just being replaced.
  WaitForWorker();
  try {
    platformAdapter->LoadGameData([this](const std::string& json) { DeserializeLoadedData(json); });
  } catch (const std::exception& error) {
    Logger::LogError(std::string("The stored save cannot be read, the current one stays: ") + error.what(),
                     LogCategory::Save);
    TellOnce(dynamic_cast<const engine::FileError*>(&error) ? Problem::CannotWrite : Problem::SaveUnreadable);
    // The failed load may already have changed part of the working copy.
    RevertToBackupSaveData();
    gameDataStatus = GameDataStatus::CloudPutOff;
  }
  SaveBackupData();  // file and cloud agree again
  IsFullyInitializedCallback();
}

// --- Requests

void SaveManager::SaveGameData() { requestedThreadOperations.insert(ThreadOperation::SaveGameData); }

void SaveManager::SaveBackupData() { requestedThreadOperations.insert(ThreadOperation::SaveBackupData); }

bool SaveManager::IsSaving() { return Instance && Instance->job; }

bool SaveManager::HasUnwrittenSave() const { return job || !requestedThreadOperations.empty(); }

Routine SaveManager::EndOfFrameLoop() {
  for (;;) {
    co_await EndOfFrame();
    StartRequestedOperation();
  }
}

void SaveManager::StartRequestedOperation() {
  if (requestedThreadOperations.empty() || !platformAdapter) return;
  const bool isFullSave = requestedThreadOperations.contains(ThreadOperation::SaveGameData);
  // Before any copy is taken, so that the saved state includes the time played up to now.
  if (isFullSave) CountPlayTime();
  if (job || Time::RealNow() < retryAt) {
    // Play goes on meanwhile. What is written later is what the game was when it was asked for.
    TakeRequestedSaveIntoBackup();
    // The state is in the backup copy now, so the request shrinks to a backup save. Otherwise each
    // following frame would copy the game again, and later changes would slip into this save.
    if (isFullSave) requestedThreadOperations = {ThreadOperation::SaveBackupData};
    return;
  }
  // A full save refreshes the backup copy, too.
  if (isFullSave) {
    StartWorker(ThreadOperation::SaveGameData);
  } else if (backupSaveData->activeSaveSlotIndex < 0) {
    Logger::LogError("Trying to save backup data, but there is no data to be saved!", LogCategory::Save);
  } else {
    StartWorker(ThreadOperation::SaveBackupData);
  }
  // A backup request beside a full one is dropped too, as the full save has covered it.
  requestedThreadOperations.clear();
}

void SaveManager::CountPlayTime() {
  SaveSlot* slot = ActiveSaveSlot();
  if (!slot || !GameManager::GameplayStopwatch.IsRunning()) return;
  // Whole seconds are added, and the restart below keeps them from being counted again by the next
  // save.
  slot->timePlayed += int64_t(GameManager::GameplayStopwatch.Seconds());
  const std::time_t now = std::time(nullptr);
  char date[32] = "";
  std::tm local{};
  std::strftime(date, sizeof(date), "%m/%d/%Y %H:%M:%S", localtime_r(&now, &local));
  slot->date = date;
  GameManager::GameplayStopwatch.Restart();
}

// --- The worker. It gets a copy that nobody changes: play goes on with the working copy, and a write to the
// backup copy leaves it the old one.

MasterSaveData& SaveManager::BackupSaveData() {
  // While a job holds the copy, the count is above 1 and the change goes into a fresh one. Once
  // the job has let go, the copy is changed in place.
  if (backupSaveData.use_count() > 1) backupSaveData = std::make_shared<MasterSaveData>(*backupSaveData);
  return *backupSaveData;
}

// Expects that no job is running, as it would be replaced here.
void SaveManager::StartWorker(ThreadOperation operation) {
  job = std::make_shared<Job>();
  job->operation = operation;
  if (operation == ThreadOperation::SaveGameData) {
    // The new snapshot is the backup copy from this moment, before it is on the disk, so a retry
    // after a failure finds it there. The old one goes along in the job, because clearing away a
    // large copy would cost time on the main thread.
    job->outdated = std::exchange(backupSaveData, std::make_shared<MasterSaveData>(masterSaveData));
  }
  job->data = backupSaveData;
  worker = Background::Run([this, job = job] { WriteSave(*job); });
}

// Runs on the worker and reports through the job alone: an exception becomes a text in `error`,
// which the main thread reads once the worker is done.
void SaveManager::WriteSave(Job& job) {
  job.outdated.reset();
  try {
    const auto begin = std::chrono::steady_clock::now();
    const std::string json = job.data->ToJson();
    const auto milliseconds = (std::chrono::steady_clock::now() - begin) / std::chrono::milliseconds(1);
    Log::Info((job.operation == ThreadOperation::SaveGameData ? "SaveGameData: Master to JSON: "
                                                              : "SaveBackupData: Backup to JSON: ") +
              std::to_string(milliseconds) + " ms");
    job.storedText = platformAdapter->WriteGameData(json);
  } catch (const std::exception& error) {
    job.error = error.what();
  }
}

void SaveManager::OnFrame() {
  if (job && worker->IsDone()) FinishWrittenSave();
  if (platformAdapter) platformAdapter->Update();
}

void SaveManager::FinishWrittenSave() {
  // Taken out first, so that IsSaving is already false while the adapter is told.
  const std::shared_ptr<Job> written = std::exchange(job, nullptr);
  // The worker's function holds the job as well. If the data stayed in it, the backup copy would
  // count as shared and be copied needlessly at the next change.
  written->data.reset();
  if (written->error.empty()) {
    platformAdapter->GameDataWritten(written->storedText);
    return;
  }
  ReportFailedSave(written->error);
}

void SaveManager::ReportFailedSave(const std::string& reason) {
  constexpr double secondsUntilRetry = 5;
  Logger::LogError("The game could not be saved, the last save stays: " + reason, LogCategory::Save);
  TellOnce(Problem::CannotWrite);
  // What was to be saved is the backup copy now. Play has gone on since.
  SaveBackupData();
  // A failure at second 100 allows the next try from second 105. Saves requested in between only
  // renew the backup copy.
  retryAt = Time::RealNow() + secondsUntilRetry;
}

void SaveManager::WaitForWorker() {
  if (!job) return;
  worker->Wait();
  // Completed here rather than in the next frame, so the caller finds no job left. After a failure
  // a new request is waiting, though.
  FinishWrittenSave();
}

// --- The two copies

void SaveManager::TakeRequestedSaveIntoBackup() {
  if (requestedThreadOperations.contains(ThreadOperation::SaveGameData))
    backupSaveData = std::make_shared<MasterSaveData>(masterSaveData);
}

void SaveManager::RevertToBackupSaveData() {
  // A full save that was asked for but not yet started would otherwise be lost with the working
  // copy.
  TakeRequestedSaveIntoBackup();
  masterSaveData = *backupSaveData;
}

void SaveManager::SaveBackUpDataNonThreaded() {
  if (!IsInitialized() || !backupSaveData->ActiveSaveSlot()) return;
  WaitForWorker();  // so that an older state does not follow
  TakeRequestedSaveIntoBackup();
  try {
    platformAdapter->SaveGameData(backupSaveData->ToJson());
  } catch (const std::exception& error) {
    ReportFailedSave(error.what());
  }
}

void SaveManager::OnApplicationFocusEvent(bool focus) {
  if (platformAdapter) platformAdapter->OnApplicationFocus(focus);
}

void SaveManager::FlushGameSettings() {
  if (!GameSettings::IsDirty) return;
  GameSettings::IsDirty = false;
  // Only the settings move over. Progress since the last save stays out of the file until a full
  // save is requested.
  BackupSaveData().gameSettings = masterSaveData.gameSettings;
  SaveBackupData();
}

void SaveManager::DeleteGameData() {
  if (!platformAdapter) return;
  // A worker still busy could otherwise write the old game back after the deletion.
  WaitForWorker();
  platformAdapter->DeleteGameData();
  masterSaveData = {};
  masterSaveData.CreateNewSaveSlot();
  ApplyGameSettings();
  // The backup copy still holds the deleted game. The full request replaces it, and also overrides
  // a backup request that is still waiting.
  SaveGameData();
}

}  // namespace VesperinYsra
