#include <algorithm>
#include <stdexcept>

#include "engine/base/Log.h"
#include "game/common/EnumUtil.h"
#include "game/core/GameManager.h"
#include "game/core/saves/SaveManager.h"
#include "game/narrative/diary/Diary.h"
#include "game/narrative/diary/DiaryView.h"
#include "game/scripting/keys/KeyVariable.h"
#include "game/services/overlay/GraphicsManager.h"

// Key values, profiles, the diary and the creatures met. Nothing here writes to the disk: it asks for saves.

namespace VesperinYsra {

using KeyType = KeyValueData::KeyType;

KeyValueData* SaveManager::StoreOf(MasterSaveData& data, KeyType keyType) {
  SaveSlot* slot = data.ActiveSaveSlot();
  switch (keyType) {
    case KeyType::Provisional:
      return slot ? &slot->provisionalKeyValues() : nullptr;
    case KeyType::Meta:
      return slot ? &slot->metaKeyValues : nullptr;
    case KeyType::Persistent:
      return &data.persistentKeyValues;
  }
  throw std::invalid_argument("there is no key type " + std::to_string(int(keyType)));
}

const KeyValueData& SaveManager::Store(KeyType keyType) const {
  static const KeyValueData nothing;
  const KeyValueData* store = StoreOf(const_cast<SaveManager*>(this)->masterSaveData, keyType);
  return store ? *store : nothing;
}

int SaveManager::GetValue(std::string_view key, KeyType keyType) const {
  return Store(keyType).GetValue(key);
}

bool SaveManager::HasValue(std::string_view key, KeyType keyType) const {
  return Store(keyType).HasValue(key);
}

bool SaveManager::GetBoolValue(std::string_view key, KeyType keyType) const {
  return Store(keyType).GetBoolValue(key);
}

const KeyValueData::Dictionary& SaveManager::GetKeyValueDictionary(KeyType keyType) const {
  return Store(keyType).keyValueDictionary;
}

void SaveManager::SetKeyValue(std::string_view key, int value, KeyType keyType) {
  if (KeyValueData* store = StoreOf(masterSaveData, keyType)) store->SetKeyValue(key, value);
  // What outlives a play-through is kept also when the play-through is given up.
  if (keyType == KeyType::Provisional) return;
  if (KeyValueData* store = StoreOf(BackupSaveData(), keyType)) store->SetKeyValue(key, value);
}

void SaveManager::IncrementKeyValue(std::string_view key, KeyType keyType) {
  if (KeyValueData* store = StoreOf(masterSaveData, keyType)) store->IncrementValue(key);
  if (keyType == KeyType::Provisional) return;
  if (KeyValueData* store = StoreOf(BackupSaveData(), keyType)) store->IncrementValue(key);
}

// --- Profiles

void SaveManager::ClearProvisionalData() {
  if (SaveSlot* slot = ActiveSaveSlot()) slot->provisionalData = {};
  SaveGameData();
}

void SaveManager::SaveProfileCompletionData() {
  SaveSlot* slot = ActiveSaveSlot();
  const int result = slot ? GetValue(Keys.judgementResult->variableName, KeyType::Provisional) : 0;
  if (result == 0) {
    Log::Error("Trying to save Profile Completion, but no branding has been set!", this);
    return;
  }
  if (!HasValue(Keys.branding->variableName, KeyType::Meta)) {
    SetKeyValue(Keys.branding->variableName, result, KeyType::Meta);
  }
  if (!HasFirstBrandedProfileID()) SetFirstBrandedProfileID(slot->index);
  if (!std::ranges::count(slot->unlockedBrandings, result)) slot->unlockedBrandings.push_back(result);
  if (!slot->isCompleted) {
    slot->isCompleted = true;
    for (const KeyValueData::KeyValuePair& pair : slot->provisionalKeyValues().keyValueDictionary) {
      if (!KeyValueData::IsGameplayKey(pair.key)) continue;
      slot->originalGameplayKeyValues.keyValueDictionary.GetOrAdd(pair.key).value = pair.value;
    }
  }
  SaveGameData();
}

bool SaveManager::FinishedPlaythroughOnSaveSlot(const SaveSlot& slot) const {
  if (!slot.isCompleted) return false;
  return (Keys.judgementResult &&
          slot.provisionalKeyValues().GetValue(Keys.judgementResult->variableName) != 0) ||
         !slot.HasCheckpoint();
}

int SaveManager::GetFirstBrandedProfileID() const {
  return Keys.firstBrandingProfileIndex
             ? GetValue(Keys.firstBrandingProfileIndex->variableName, KeyType::Persistent)
             : -1;
}

void SaveManager::SetFirstBrandedProfileID(int profileID) {
  if (!Keys.firstBrandingProfileIndex) return;
  SetKeyValue(Keys.firstBrandingProfileIndex->variableName, profileID, KeyType::Persistent);
}

bool SaveManager::HasFirstBrandedProfileID() const {
  if (!Keys.firstBrandingProfileIndex ||
      !HasValue(Keys.firstBrandingProfileIndex->variableName, KeyType::Persistent)) {
    Log::Error(
        "FirstBrandedProfileID key does not exist, this should by default be set to -1 when the first save "
        "slot is created!",
        this);
    return false;
  }
  return GetFirstBrandedProfileID() >= 0;
}

// --- Diary and creatures met

template <class Page>
static std::string NameOf(const Ref<Page>& page) {
  return page ? page->object->name : "";
}

void SaveManager::SaveDiary() {
  const Ref<Diary> diary = FindDiary();
  const Ref<StoryTab> tab = diary ? diary->StoryTab() : nullptr;
  if (SaveSlot* slot = ActiveSaveSlot(); slot && tab) slot->diaryData.SaveStoryPages(tab->GetUnlockedPages());
}

void SaveManager::SaveCollectables() {
  const Ref<Diary> diary = FindDiary();
  const Ref<CollectablesTab> tab = diary ? diary->CollectiblesTab() : nullptr;
  if (!tab) return;
  const auto pages = tab->GetUnlockedPages();
  if (SaveSlot* slot = ActiveSaveSlot()) slot->diaryData.SaveCollectablesPages(pages);
  if (SaveSlot* slot = BackupSaveData().ActiveSaveSlot()) {
    slot->diaryData.SaveCollectablesPages(pages);
    slot->diaryData.currentCollectablePage = NameOf(tab->CurrentPage);
  }
  SaveBackupData();
}

void SaveManager::SaveDiaryTabAndPage() {
  const Ref<Diary> diary = FindDiary();
  SaveSlot* slot = ActiveSaveSlot();
  if (!diary || !slot) return;
  const Ref<StoryTab> story = diary->StoryTab();
  const Ref<CollectablesTab> collectables = diary->CollectiblesTab();
  slot->diaryData.activeTab = story && diary->CurrentTab == Ref<DiaryTab>(story) ? "Story" : "Collectables";
  slot->diaryData.currentStoryPage = story ? NameOf(story->CurrentPage) : "";
  slot->diaryData.currentCollectablePage = collectables ? NameOf(collectables->CurrentPage) : "";
}

void SaveManager::LoadDiaryAndCollectibles() {
  const SaveSlot* slot = ActiveSaveSlot();
  if (!slot) return;
  const Ref<Diary> diary = FindDiary();
  if (!diary) return;
  diary->ChangeEntries(diary->CurrentTab, [this, data = slot->diaryData] {
    data.LoadStoryPages();
    data.LoadCollectablesPages();
    LoadDiaryTabAndPage();
  });
}

void SaveManager::LoadDiaryTabAndPage() {
  const Ref<Diary> diary = FindDiary();
  const SaveSlot* slot = ActiveSaveSlot();
  if (!diary || !slot || slot->diaryData.activeTab.empty()) return;
  const DiaryData data = slot->diaryData;
  diary->CurrentTab = diary->GetTab(EnumUtil::ParseEnum<DiaryTabs>(data.activeTab));
  const Ref<StoryTab> story = diary->StoryTab();
  const Ref<CollectablesTab> collectables = diary->CollectiblesTab();
  if (story && !data.currentStoryPage.empty()) story->LoadCurrentPage(data.currentStoryPage);
  if (collectables && !data.currentCollectablePage.empty())
    collectables->LoadCurrentPage(data.currentCollectablePage);
}

bool SaveManager::HasMetHollowkin(const std::string& speakerName) const {
  const SaveSlot* slot = ActiveSaveSlot();
  return slot && std::ranges::count(slot->hollowkinsMet, speakerName);
}

void SaveManager::RegisterMetHollowkin(const std::string& speakerName) {
  if (SaveSlot* slot = ActiveSaveSlot()) slot->hollowkinsMet.push_back(speakerName);
  if (SaveSlot* slot = BackupSaveData().ActiveSaveSlot()) slot->hollowkinsMet.push_back(speakerName);
  SaveBackupData();
}

}  // namespace VesperinYsra
