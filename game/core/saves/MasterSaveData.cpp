/*
 * Holds the whole save in memory, converts it to and from JSON, and creates, deletes and rewinds
 * profiles. A profile is identified by its stored index, not by its place in the list, so deleting
 * one does not renumber the others. SaveManager remembers which profile was branded first, and
 * creation and deletion here keep that id in step with the list.
 */
#include "game/core/saves/MasterSaveData.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "engine/base/Log.h"
#include "engine/object/Json.h"
#include "game/common/Logger.h"
#include "game/core/saves/SaveManager.h"
#include "game/scripting/keys/KeyVariable.h"

namespace VesperinYsra {

RECORD(SceneData::ProgressionEventData) {
  FIELD(index);
  FIELD(name);
  FIELD(completed);
  FIELD(active);
}

RECORD(SceneData) {
  FIELD(sceneName);
  FIELD(eventOrder);
  LISTED(progressionEventDataList, progressionEventDataDictionary);
  FIELD(savedSceneData);
}

RECORD(ProvisionalData::CheckpointData) {
  FIELD(name);
  FIELD(zuviAmount);
  FIELD(currentScene);
  FIELD(currentLevelArea);
}

RECORD(ProvisionalData) {
  FIELD(progressionScene);
  FIELD(checkpointData);
  FIELD(keyValueData);
  LISTED(sceneDataList, sceneDataDictionary);
}

RECORD(SaveSlot) {
  FIELD(index);
  FIELD(isCompleted);
  FIELD(timePlayed);
  FIELD(date);
  FIELD(unlockedBrandings);
  FIELD(diaryData);
  FIELD(metaKeyValues);
  FIELD(provisionalData);
  FIELD(originalGameplayKeyValues);
  FIELD(hollowkinsMet);
}

RECORD(MasterSaveData) {
  FIELD(versionNumber);
  FIELD(activeSaveSlotIndex);
  FIELD(persistentKeyValues);
  FIELD(saveSlots);
  FIELD(gameSettings);
}

void SaveSlot::AfterRead() {
  constexpr int64_t longestPlayTime = int64_t(1) << 40;  // seconds; leaves room to count on
  timePlayed = std::clamp<int64_t>(timePlayed, 0, longestPlayTime);
}

// 0 also stands for a judgement not yet reached, and for a missing save manager or branding key.
int SaveSlot::GetFirstJudgementResult() const {
  const SaveManager* saves = SaveManager::Instance.Get();
  return saves && saves->Keys.branding ? metaKeyValues.GetValue(saves->Keys.branding->variableName) : 0;
}

std::string MasterSaveData::ToJson() const { return Json::Write(const_cast<MasterSaveData&>(*this)); }

void MasterSaveData::ReadJson(const std::string& json) {
  // Reading starts from a copy, so fields the text leaves out keep their values, and an exception
  // leaves the original as it was.
  MasterSaveData read = *this;
  Json::Read(json, read);
  *this = std::move(read);
}

// The pointer leads into saveSlots, so adding or deleting a profile can invalidate it.
SaveSlot* MasterSaveData::ActiveSaveSlot() {
  const auto slot = std::ranges::find(saveSlots, activeSaveSlotIndex, &SaveSlot::index);
  return slot == saveSlots.end() ? nullptr : &*slot;
}

bool MasterSaveData::HasGame() const { return std::ranges::any_of(saveSlots, &SaveSlot::HasGame); }

void MasterSaveData::SetActiveSaveSlot(const SaveSlot& slot) {
  // The index is copied along with the rest. It must equal activeSaveSlotIndex, or the active
  // profile can no longer be found.
  if (SaveSlot* active = ActiveSaveSlot()) *active = slot;
}

SaveSlot& MasterSaveData::CreateNewSaveSlot() {
  int index = 0;
  if (saveSlots.empty()) {
    // Numbering starts again at 0 once the list is empty. A remembered id from a deleted profile
    // could otherwise match the new one.
    if (SaveManager* saves = SaveManager::Instance.Get()) saves->SetFirstBrandedProfileID(-1);
  } else {
    // One above the highest, so gaps are not reused: after 0 and 2 comes 3.
    index = std::ranges::max_element(saveSlots, {}, &SaveSlot::index)->index + 1;
  }
  activeSaveSlotIndex = index;
  return saveSlots.emplace_back(index);
}

void MasterSaveData::DeleteSaveSlot(int slotID) {
  const auto slot = std::ranges::find(saveSlots, slotID, &SaveSlot::index);
  if (slot == saveSlots.end()) {
    Logger::Log(
        "Failed to delete save slot with ID: " + std::to_string(slotID) + " because it doesn't exist!",
        LogCategory::Save);
    return;
  }
  // Read before the erase, which ends the slot's life; the search for an heir needs it.
  const int judgement = slot->GetFirstJudgementResult();
  saveSlots.erase(slot);
  // When the last profile goes, the old index stays, and ActiveSaveSlot finds nothing and returns
  // null.
  if (slotID == activeSaveSlotIndex && !saveSlots.empty()) activeSaveSlotIndex = saveSlots.front().index;

  SaveManager* saves = SaveManager::Instance.Get();
  if (!saves || saves->GetFirstBrandedProfileID() != slotID) return;
  // The id passes to the first completed profile in the list with the same judgement, or becomes
  // -1 when there is none.
  const auto heir = std::ranges::find_if(saveSlots, [&](const SaveSlot& other) {
    return other.isCompleted && other.GetFirstJudgementResult() == judgement;
  });
  saves->SetFirstBrandedProfileID(heir == saveSlots.end() ? -1 : heir->index);
}

/// Chapter and sub-chapter of a scene's name: "Level_2_1b_Market" is 2 and 1.
static std::optional<std::pair<int, int>> ChapterOf(const std::string& sceneName) {
  const size_t first = sceneName.find('_'), second = sceneName.find('_', first + 1);
  if (first == std::string::npos || second == std::string::npos) return {};
  const std::string chapter = sceneName.substr(first + 1, second - first - 1);
  // Without a third underscore the length is far too large, and substr cuts it at the end of the
  // name: "Level_2_1b" still gives "1b".
  std::string subChapter = sceneName.substr(second + 1, sceneName.find('_', second + 1) - second - 1);
  std::erase_if(subChapter, [](char letter) { return letter == 'a' || letter == 'b'; });
  std::pair<int, int> numbers;
  const auto read = [](const std::string& text, int& number) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size();
  };
  // Both parts must be numbers throughout, so "Level_2_Works" gives none.
  if (!read(chapter, numbers.first) || !read(subChapter, numbers.second)) return {};
  return numbers;
}

bool MasterSaveData::OverwriteActiveSaveSlot(const SaveSlot& overwritingSaveSlot) {
  SaveSlot* slot = ActiveSaveSlot();
  const std::string scene = overwritingSaveSlot.progressionScene();
  const auto chapter = ChapterOf(scene);
  if (!chapter) Log::Error("Failed to parse progression scene upon copying profile completion data!");
  // Checked before anything is written, so a false result leaves the active profile unchanged.
  if (!slot || scene.empty()) return false;
  slot->provisionalData = overwritingSaveSlot.provisionalData;
  // Without chapter numbers the choices cannot be filtered, so those of the stored play-through
  // remain.
  if (!chapter) return true;
  KeyValueData& keys = slot->provisionalKeyValues();
  // The keys are rebuilt from the originals through SetKeyValue, which also builds up the totals
  // again. The original totals are not copied, since their names fail the test below. For
  // "Level_2_1b_Market", keys of 1_4 return and those of 2_1 do not.
  keys.keyValueDictionary.Clear();
  for (const KeyValueData::KeyValuePair& original : slot->originalGameplayKeyValues.keyValueDictionary) {
    if (KeyValueData::IsKeyValidForLevel(original.key, chapter->first, chapter->second)) {
      keys.SetKeyValue(original.key, original.value);
    }
  }
  return true;
}

}  // namespace VesperinYsra
