#include <algorithm>
#include <array>
#include <optional>

#include "engine/base/Log.h"
#include "engine/platform/NativeDialog.h"
#include "game/core/GameManager.h"
#include "game/core/levels/LevelInfoResources.h"
#include "game/core/saves/PlatformAdapter.h"
#include "game/core/saves/SaveCipher.h"
#include "game/core/saves/SaveManager.h"
#include "game/frontend/profiles/MainMenuSelectProfile.h"
#include "game/services/localization/LocalizationManager.h"

// What happens when the cloud holds another saved game than this device.

namespace VesperinYsra {

static std::string Words(const std::string& id) {
  return LocalizationManager::GetInGameText("InGameText", id);
}

/// None when this version of the game cannot read it.
static std::optional<MasterSaveData> ReadStored(const std::string& storedText) {
  try {
    MasterSaveData data;
    data.ReadJson(SaveCipher::DecryptString(storedText));
    return data;
  } catch (const std::exception& error) {
    Log::Info(std::string("The save in the cloud cannot be read: ") + error.what());
    return {};
  }
}

/// "The Works, 7/15/2026, 2:05:00 PM, played 01:23:45", of the profile that "Continue" goes on with.
static std::string Describe(const MasterSaveData& data) {
  const SaveSlot* slot = data.ActiveSaveSlot();
  if (!slot || !slot->HasGame()) slot = &*std::ranges::find_if(data.saveSlots, &SaveSlot::HasGame);
  const Ref<LevelInfoResources> levels = LevelInfoResources::GetLevelInfoResources();
  const LevelInfoResources::LevelInfo* level =
      levels ? levels->FindLevel(slot->checkpointData().currentScene) : nullptr;
  const bool isFinished = SaveManager::Instance->FinishedPlaythroughOnSaveSlot(*slot);
  std::string text;
  for (const std::string& part : {isFinished ? Words("save_finished")
                                  : level    ? level->GetFancyName()
                                             : "",
                                  MainMenuSelectProfile::GetLocalizedDateTimeString(slot->date)}) {
    if (!part.empty()) text += part + ", ";
  }
  return text + Words("save_played") + " " + MainMenuSelectProfile::PlayTimeText(*slot);
}

void SaveManager::AddPersistentKeysOf(const MasterSaveData& replaced) {
  for (const KeyValueData::KeyValuePair& pair : replaced.persistentKeyValues.keyValueDictionary) {
    if (!HasValue(pair.key, KeyValueData::KeyType::Persistent))
      SetKeyValue(pair.key, pair.value, KeyValueData::KeyType::Persistent);
  }
}

void SaveManager::ShowCloudUnsyncedAlert() {
  if (ShowingUnsyncAlert || !platformAdapter) return;
  const std::string cloudText =
      platformAdapter->GetGameDataString(PlatformAdapter::Storage::Cloud).value_or("");
  if (cloudText.empty()) return KeepThisDevice();
  const std::optional<MasterSaveData> cloud = ReadStored(cloudText);
  if (cloud && !cloud->HasGame()) {
    AddPersistentKeysOf(*cloud);
    return KeepThisDevice();
  }
  if (!masterSaveData.HasGame()) {
    // What cannot be read may be the game of a newer version, and stays there.
    if (!cloud) return;
    const MasterSaveData replaced = masterSaveData;
    TakeCloud();
    return AddPersistentKeysOf(replaced);
  }

  if (!LocalizationManager::Instance) return;
  m_buttonsArray[0] = Words("menu_0165");
  m_buttonsArray[1] = Words("menu_0141b");
  const std::string text = Words("menu_0164") + "\n\n" + m_buttonsArray[0] + ": " +
                           (cloud ? Describe(*cloud) : Words("menu_0116")) + "\n" + m_buttonsArray[1] + ": " +
                           Describe(masterSaveData);
  std::vector<std::string> buttons = {m_buttonsArray[0], m_buttonsArray[1], Words("menu_0157")};
  if (!cloud) buttons.erase(buttons.begin());
  ShowingUnsyncAlert = true;
  NativeDialog::Ask(Words("menu_0163"), text, buttons,
                    Reply<const std::string&>(
                        this, [this](const std::string& button) { CloseCloudUnsyncedAlert(button); }));
}

void SaveManager::CloseCloudUnsyncedAlert(const std::string& buttonPressed) {
  ShowingUnsyncAlert = false;
  if (buttonPressed == m_buttonsArray[0]) {
    TakeCloud();
  } else if (buttonPressed == m_buttonsArray[1]) {
    KeepThisDevice();
  } else {
    gameDataStatus = GameDataStatus::CloudPutOff;
  }
}

void SaveManager::TakeCloud() {
  gameDataStatus = GameDataStatus::CloudPendingSync;
  if (GameManager* game = GameManager::Instance.Get()) game->ReturnToStartScreen();
}

void SaveManager::KeepThisDevice() {
  gameDataStatus = GameDataStatus::Default;
  SaveBackupData();
}

}  // namespace VesperinYsra
