// Whether a story has come to the same as that of another play.

#include "engine/platform/Platform.h"
#include "game/core/saves/AndroidAdapter.h"
#include "game/core/saves/SaveCipher.h"
#include "game/core/saves/SaveManager.h"
#include "tools/play/Command.h"

namespace play {

namespace {

using namespace VesperinYsra;
using Outcome = std::map<std::string, int>;

/// Keys, pages and keepsakes, but nothing that takes its own time.
Outcome OutcomeOf(const MasterSaveData& data) {
  const SaveSlot* slot = data.ActiveSaveSlot();
  if (!slot) throw std::runtime_error("no profile is active");
  Outcome outcome;
  // A key of the same name in several of these stores gets one entry with the sum of its values,
  // as += starts from 0.
  for (const KeyValueData* store :
       {&data.persistentKeyValues, &slot->metaKeyValues, &slot->provisionalData.keyValueData}) {
    for (const auto& [key, value] : store->keyValueDictionary) outcome["the key " + key] += value;
  }
  // Locked pages are entered too, with 0, which compares like a page that is absent.
  for (const auto& page : slot->diaryData.storyPageDataList)
    outcome["the page " + page.name] = page.isUnlocked;
  for (const auto& page : slot->diaryData.collectablePageDataList) {
    for (const std::string& keepsake : page.unlockedCollectables) outcome["the keepsake " + keepsake] = 1;
  }
  return outcome;
}

void CompareSave(Play& play, const Line& line) {
  play.NeedGame();
  // A kept save is a folder that mirrors the data folder, so the path of the save file below the
  // one is also its path below the other.
  const std::filesystem::path file = play.options.keptSaves / line["NAME"] /
                                     AndroidAdapter::SaveFilePath().lexically_relative(Folders::Data());
  MasterSaveData kept;
  kept.ReadJson(SaveCipher::DecryptString(ReadWholeFile(file)));
  // The play's side is what the SaveManager holds in memory at this moment, not what was last
  // written to disk.
  Outcome expected = OutcomeOf(kept), found = OutcomeOf(SaveManager::Instance->masterSaveData);
  // Only the names in this union matter. insert skips names that are already there, so their
  // values may be out of date.
  Outcome all = expected;
  all.insert(found.begin(), found.end());
  std::string differences;
  for (const auto& [name, value] : all) {
    // Indexing adds a missing name with 0, so a key that was never set equals one that is 0. If
    // only the kept save has a key at 2, the message says it "is 0, not 2".
    if (expected[name] == found[name]) continue;
    differences +=
        name + " is " + std::to_string(found[name]) + ", not " + std::to_string(expected[name]) + "; ";
  }
  if (!differences.empty()) throw std::runtime_error(differences);
}

const Command compareSave("compare save NAME", CompareSave);

}  // namespace

}  // namespace play
