/*
 * Keeps the save as encrypted text in local files and mirrors it to the cloud store. Saving takes
 * two steps: WriteGameData encrypts and writes, then GameDataWritten remembers the stored text and
 * mirrors it. The cloud joins in once OnCloudInitialized reports success; CheckForCloudConflict
 * then compares both texts and either mirrors the local one or reports a conflict. The owner's
 * gameDataStatus steers this: a save is mirrored only under Default, and CloudPendingSync makes
 * the next load prefer the cloud's text.
 */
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

AndroidAdapter::AndroidAdapter(SaveManager& owner)
    : owner(&owner), files(SaveFilePath(), EarlierSaveFilePath()) {}

// Local files need no preparation, so DoneInitializing runs before the cloud is started, and the
// failure callback is never called.
void AndroidAdapter::Initialize(std::function<void()> DoneInitializing, std::function<void()>) {
  IsInitialized = true;
  if (DoneInitializing) DoneInitializing();
  SaveManager* manager = owner.Get();
  if (GameManager* game = GameManager::Instance.Get()) {
    loggedIn = game->LoggedIn.Add(manager, [this] { LoggedInToGameServices(); });
    loggedOut = game->LoggedOut.Add(manager, [this] { LoggedOutOfGameServices(); });
  }
  // Has to be subscribed before InitializeCloudSaving below, whose outcome arrives through this
  // event.
  initialized = CloudStore::Initialized.Add(manager, [this](bool success) { OnCloudInitialized(success); });
  synchronized =
      CloudStore::Synchronized.Add(manager, [this](bool success) { OnCloudSynchronized(success); });
  changed = CloudStore::ChangedOutside.Add(
      manager,
      [this](CloudStore::Reason reason, const std::vector<std::string>&) { OnCloudChanged(reason); });
  if (CloudSavingPossible()) InitializeCloudSaving();
}

// The handlers capture this adapter, so their subscriptions must end before it does.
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
  return files.Exist();
}

std::optional<std::string> AndroidAdapter::GetGameDataString(Storage fromStorage) {
  if (fromStorage == Storage::Cloud) {
    // No entry gives nullopt, which differs from an entry whose text is empty.
    if (!cloudInitialized || !CloudStore::Has(saveFileName)) return {};
    return CloudStore::Get(saveFileName);
  }
  return localText;
}

void AndroidAdapter::LoadGameData(std::function<void(const std::string& json)> GameDataLoaded) {
  const auto use = [&](const std::string& storedText) {
    GameDataLoaded(SaveCipher::DecryptString(storedText));
  };
  const bool hasFile = files.Exist();
  // The cloud's text is taken when there is no local file or when the status asks for it. If it is
  // empty, loading goes on with the local files, with the status already back at Default.
  if (cloudInitialized && (!hasFile || owner->gameDataStatus == Status::CloudPendingSync)) {
    owner->gameDataStatus = Status::Default;
    const std::string cloudText = CloudStore::Get(saveFileName);
    if (!cloudText.empty()) {
      if (localText) WriteFileSafely(files.FreePath("Device"), *localText);
      use(cloudText);
      // Set only after the text has been used: if that throws, the earlier text stays.
      localText = cloudText;
      files.history.ContinueFrom(cloudText, false);
      return;
    }
  }
  if (!hasFile) {
    Logger::LogError("No data has been loaded!", LogCategory::Save, {LoggingHeader()});
    return GameDataLoaded("");
  }
  const SaveFiles::ReadResult result = files.Read(use);
  localText = result.text;
  if (result.hasSetAside) owner->TellOnce(SaveManager::Problem::SaveUnreadable);
  if (!files.MayWrite()) owner->TellOnce(SaveManager::Problem::CannotWrite);
  // Comes last because it ends the load; by now the owner has been told of the problems and
  // localText is empty.
  if (!result.text) throw std::runtime_error("no copy of it can be used");
}

// Leaves localText and the cloud alone. The returned text, encrypted and not the plain json, is
// what GameDataWritten expects.
std::string AndroidAdapter::WriteGameData(const std::string& gameData) {
  std::string storedText = SaveCipher::EncryptString(gameData);
  files.Write(storedText);
  return storedText;
}

static Routine ShowIndicator() {
  if (GraphicsManager* overlay = GraphicsManager::Instance.Get()) overlay->ShowSavingIndicator();
  co_await Seconds(2, Time::RealClock());
  // Looked up again, as the overlay may have gone during the two seconds.
  if (GraphicsManager* overlay = GraphicsManager::Instance.Get()) overlay->HideSavingIndicator();
}

void AndroidAdapter::GameDataWritten(const std::string& storedText) {
  GameManager* game = GameManager::Instance.Get();
  if (game && game->object->IsActiveInHierarchy()) game->StartRoutine(ShowIndicator());
  localText = storedText;
  // While a conflict is open the status is not Default, so the cloud keeps its text and only
  // localText moves on.
  if (isCloudCompared && owner->gameDataStatus == Status::Default) MirrorToCloud(storedText);
}

void AndroidAdapter::DeleteGameData() {
  files.Delete();
  // A missing text counts as empty in CheckForCloudConflict, so once the cloud entry is gone too,
  // the two are equal and raise no conflict.
  localText.reset();
  DeleteGameDataFromCloud();
}

// --- The cloud

bool AndroidAdapter::CloudSavingPossible() const {
  return GameServices::IsAvailable() && GameServices::IsSignedIn();
}

void AndroidAdapter::InitializeCloudSaving() {
  if (!cloudInitialized) CloudStore::Initialize();
}

// cloudInitialized stays true. After the next sign-in, LoggedInToGameServices therefore only
// synchronises, and the comparison that follows allows mirroring again.
void AndroidAdapter::StopCloudSaving() {
  owner->gameDataStatus = Status::Default;
  isCloudCompared = false;
}

void AndroidAdapter::MirrorToCloud(const std::string& storedText) {
  const std::string replaced = CloudStore::Get(saveFileName);
  // A text found in the history is replaced directly; an unknown one, say from another device,
  // first goes to a file. If that fails, the return keeps Set from destroying it.
  if (!replaced.empty() && !files.history.Contains(replaced)) {
    try {
      WriteFileSafely(files.FreePath("Cloud"), replaced);
    } catch (const std::exception& error) {
      Logger::LogError(std::string("The save in the cloud stays, it cannot be set aside: ") + error.what(),
                       LogCategory::Save);
      return;
    }
  }
  CloudStore::Set(saveFileName, storedText);
  SyncToCloud();
}

void AndroidAdapter::SyncToCloud() {
  // One synchronisation runs at a time, and a call made meanwhile is dropped, not queued.
  if (syncingToCloud || owner->ShowingUnsyncAlert) return;
  // Set before the call, so that an answer arriving within it can clear the flag for good.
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
  // The save that follows the user's answer is still on its way.
  if (isCloudCompared && owner->HasUnwrittenSave()) return;
  isCloudCompared = true;
  const std::string cloudText = CloudStore::Get(saveFileName);
  if (cloudText == localText.value_or("")) return;
  // An older copy of this device's own game is no question, unless the game itself is gone.
  const bool isOlderCopy =
      localText && owner->GetBackupSaveData().HasGame() && files.history.Contains(cloudText);
  if (cloudText.empty() || isOlderCopy) {
    // localText has a value here: without one, an empty cloud text would have counted as equal
    // above, and isOlderCopy requires one.
    MirrorToCloud(*localText);
  } else {
    ReportConflict();
  }
}

void AndroidAdapter::ReportConflict() {
  // Set even when no alert is shown, which stops mirroring until the status is Default again.
  owner->gameDataStatus = Status::CloudUnsynced;
  const bool isLeavingMenu =
      SceneLoadingManager::IsLoadingOrFading && !SceneLoadingManager::IsReturningToTheMainMenu;
  if (SceneLoadingManager::IsInMainMenu() && !isLeavingMenu) owner->ShowCloudUnsyncedAlert();
}

void AndroidAdapter::OnCloudInitialized(bool success) {
  // After a failure this stays false, so a later sign-in or return of focus tries again.
  cloudInitialized = success;
  if (success) CheckForCloudConflict();
}

void AndroidAdapter::OnCloudSynchronized(bool success) {
  // Cleared on failure too, or no synchronisation could start again. It must precede the check,
  // which may mirror and synchronise once more; that next round finds equal texts and ends.
  syncingToCloud = false;
  if (success) {
    Log::Info("Cloud: Successfully synchronised in-memory keys and values.");
    CheckForCloudConflict();
  } else {
    Log::Info("Cloud: Failed to synchronise in-memory keys and values.");
  }
}

void AndroidAdapter::OnCloudChanged(CloudStore::Reason reason) {
  Log::Info("Cloud: key-value store has been changed.");
  Log::Info("Reason: " + ValueTypeOf<CloudStore::Reason>().NameOf(int(reason)) + ".");
  // Only changes from the server count, and a conflict already put off is not raised anew.
  if (reason != CloudStore::Reason::ChangedOnServer || owner->gameDataStatus == Status::CloudPutOff) return;
  isCloudCompared = true;
  ReportConflict();
}

}  // namespace VesperinYsra
