/*
 * Plays the game frame by frame and compares what it holds in memory with what has reached the
 * disk. A request to save takes down the state of that moment, later frames write it, and a
 * restart loads it again, so many tests change a value after the request to see which of the two
 * was written. The file is read back without the running manager. Further tests replace the files
 * with broken ones, block the writing, and follow profiles, chapters and the cloud.
 */
#include <fstream>

#include "engine/platform/services/CloudStore.h"
#include "engine/platform/services/GameServices.h"
#include "game/core/saves/AndroidAdapter.h"
#include "game/core/saves/SaveCipher.h"
#include "tests/support/GameWorld.h"

using namespace VesperinYsra;
using KeyType = KeyValueData::KeyType;

class SaveManagerTest : public GameWorld {
 public:
  // The request writes nothing yet: one frame begins the save and the next can finish it. The
  // third is to spare.
  void Save() {
    Saves().SaveGameData();
    Frames(3);
  }
  std::string File() { return ReadWholeFile(AndroidAdapter::SaveFilePath()); }
  void WriteFile(const std::string& text) { WriteFileSafely(AndroidAdapter::SaveFilePath(), text); }
  void WriteJson(const std::string& json) { WriteFile(SaveCipher::EncryptString(json)); }
  // Reads the file into data of its own, so that the running game cannot hide a save that was not
  // written. -1 means that the file has no active profile, 0 that the profile lacks the key.
  int Stored(const char* key) {
    MasterSaveData read;
    read.ReadJson(SaveCipher::DecryptString(File()));
    return read.ActiveSaveSlot() ? read.ActiveSaveSlot()->provisionalKeyValues().GetValue(key) : -1;
  }
};

TEST_F(SaveManagerTest, AFirstStartMakesAProfileAndSavesIt) {
  ASSERT_TRUE(Saves().ActiveSaveSlot());
  EXPECT_EQ(Saves().ActiveSaveSlot()->index, 0);
  EXPECT_EQ(Saves().GetFirstBrandedProfileID(), -1);
  // No save is requested here: the first start has to ask for one itself.
  Frames(3);
  EXPECT_TRUE(std::filesystem::exists(AndroidAdapter::SaveFilePath()));
  EXPECT_FALSE(SaveManager::IsSaving());
  EXPECT_TRUE(log.empty()) << log.front();
}

TEST_F(SaveManagerTest, WhatWasSavedIsThereAfterARestart) {
  Saves().SetKeyValue("bell", 7, KeyType::Provisional);
  Save();
  // Not saved, so the restart must bring back 7. The save after it shows that what was loaded can
  // be written again.
  Saves().SetKeyValue("bell", 8, KeyType::Provisional);
  Restart();
  EXPECT_EQ(Saves().GetValue("bell", KeyType::Provisional), 7);
  Save();
  EXPECT_EQ(Stored("bell"), 7);
}

TEST_F(SaveManagerTest, AnUnreadableSaveIsSetAsideForTheOneBeforeIt) {
  ExpectError("was set aside as");
  ExpectError("The save cannot be read");
  ExpectError("goes on with the earlier save");
  ExpectError("no copy of it can be used");
  using Damage = std::string (*)(std::string);
  // The last damage can be deciphered and is valid JSON, so it is noticed only when the value is
  // found to be of the wrong kind.
  const std::pair<const char*, Damage> damages[] = {
      {"cut off", [](std::string file) { return file.substr(0, file.size() / 2); }},
      {"one byte changed",
       [](std::string file) {
         char& letter = file[file.size() / 2];
         // An "A" becomes a "B" and other letters become "A", so the byte changes whatever it was.
         letter = letter == 'A' ? 'B' : 'A';
         return file;
       }},
      {"empty", [](std::string) { return std::string(); }},
      {"not enciphered", [](std::string) { return std::string("{}"); }},
      {"another kind of value",
       [](std::string) { return SaveCipher::EncryptString(R"({"saveSlots": "none"})"); }}};
  // The numbers run on through the whole test: 1 to 5 for the damages, 6 and 7 for the two files
  // at the end. Each call moves on by one, so it is made once for each file set aside.
  int number = 0;
  const auto setAside = [&] {
    return folder / ("VesperinYsra-Unreadable" + std::to_string(++number) + ".json");
  };
  for (const auto& [what, damage] : damages) {
    SCOPED_TRACE(what);
    log.clear();
    // Two saves leave 8 in the file and 7 in the earlier one. The file is damaged next, so a
    // restart that gives 7 has used the earlier copy.
    for (const int count : {7, 8}) {
      Saves().SetKeyValue("bell", count, KeyType::Provisional);
      Save();
    }
    const std::string damaged = damage(File());
    WriteFile(damaged);
    Restart();
    EXPECT_TRUE(Logged("Save: The save cannot be read: "));
    EXPECT_EQ(Saves().GetValue("bell", KeyType::Provisional), 7);
    EXPECT_EQ(ReadWholeFile(setAside()), damaged);
  }

  // Both are lost: the game begins anew, and keeps them.
  Save();
  WriteFile("broken");
  WriteFileSafely(AndroidAdapter::EarlierSaveFilePath(), "broken, too");
  Restart();
  ASSERT_TRUE(Saves().ActiveSaveSlot());
  // Lets the new profile be written. It has no bell, which is why 0 is expected in the file.
  Frames(3);
  EXPECT_EQ(Stored("bell"), 0);
  // The current save is set aside first and the earlier one after it, so the numbers tell them
  // apart.
  EXPECT_EQ(ReadWholeFile(setAside()), "broken");
  EXPECT_EQ(ReadWholeFile(setAside()), "broken, too");
}

TEST_F(SaveManagerTest, AnActiveProfileIsAlwaysFound) {
  ExpectError("activeSaveSlotIndex is less than 0");
  ExpectError("no profile has the active index");
  // One index is below the range, the other belongs to no profile. Both times the first profile,
  // with index 2, is chosen, and one error is logged.
  for (const char* index : {"-1", "5"}) {
    log.clear();
    WriteJson(std::string(R"({"activeSaveSlotIndex": )") + index +
              R"(, "saveSlots": [{"index": 2}, {"index": 4}]})");
    Restart();
    EXPECT_EQ(log.size(), 1u);
    ASSERT_TRUE(Saves().ActiveSaveSlot());
    EXPECT_EQ(Saves().ActiveSaveSlot()->index, 2);
  }
  // One more than the highest index, 4. The number of profiles, 2, would be an index that is
  // taken.
  EXPECT_EQ(Saves().masterSaveData.CreateNewSaveSlot().index, 5);
}

TEST_F(SaveManagerTest, AFailedSaveKeepsTheOldOneAndIsTriedAgain) {
  ExpectError("The game could not be saved");
  Saves().SetKeyValue("bell", 7, KeyType::Provisional);
  Save();
  const std::string fresh = AndroidAdapter::SaveFilePath().string() + ".new";
  std::filesystem::create_directory(fresh);  // nothing can be written there
  Saves().SetKeyValue("bell", 8, KeyType::Provisional);
  Save();
  EXPECT_TRUE(Logged("Save: The game could not be saved, the last save stays: "));
  EXPECT_FALSE(SaveManager::IsSaving());
  EXPECT_EQ(Stored("bell"), 7);
  Saves().SetKeyValue("bell", 9, KeyType::Provisional);  // since then, and not to be saved yet
  Frames();
  std::filesystem::remove(fresh);
  // Long enough for the save to be tried again. It has to write the 8 of the request and not the 9
  // that was set since.
  Frames(60 * 6);
  EXPECT_EQ(Stored("bell"), 8);

  // The next checkpoint does not wait for the disk either.
  std::filesystem::create_directory(fresh);
  // Two requests fail here, the first with 9 and the second with 10, and 11 is set without one.
  // The file must end up with 10: a 9 would mean that the older request won, an 11 that unsaved
  // play got in.
  Save();
  Saves().SetKeyValue("bell", 10, KeyType::Provisional);
  Save();
  Saves().SetKeyValue("bell", 11, KeyType::Provisional);
  std::filesystem::remove(fresh);
  Frames(60 * 6);
  EXPECT_EQ(Stored("bell"), 10);
}

TEST_F(SaveManagerTest, OnAFullDiskTheEarlierSaveMakesRoom) {
  // The second save turns the first into the earlier copy, which can then be given up.
  Save();
  Save();
  EXPECT_TRUE(std::filesystem::exists(AndroidAdapter::EarlierSaveFilePath()));
  // Linux answers writes to /dev/full as if the disk had no space left, so the new file fails in
  // just that way.
  std::filesystem::create_symlink("/dev/full", AndroidAdapter::SaveFilePath().string() + ".new");
  Saves().SetKeyValue("bell", 8, KeyType::Provisional);
  Save();
  EXPECT_EQ(Stored("bell"), 8);
  // Giving up this copy is what let the 8 be written. As the save succeeded, nothing is logged.
  EXPECT_FALSE(std::filesystem::exists(AndroidAdapter::EarlierSaveFilePath()));
  EXPECT_TRUE(log.empty()) << log.front();
}

TEST_F(SaveManagerTest, RequestsOfOneFrameAreOneSave) {
  // Finishes the save of the first start, so that the requests below are the only ones.
  Frames(3);
  Saves().SetKeyValue("bell", 1, KeyType::Provisional);
  Saves().SaveGameData();
  Saves().SaveBackupData();
  Saves().SaveGameData();
  Frames(1);
  EXPECT_TRUE(SaveManager::IsSaving());
  Saves().SetKeyValue("bell", 2, KeyType::Provisional);
  Saves().SaveGameData();  // waits until the first is written
  Background::WaitForAll();
  // The 2 was set while the first save was under way and must not get into it.
  EXPECT_EQ(Stored("bell"), 1);
  // This frame finishes the first save and begins the one that waited, the next finishes that. If
  // the three requests had been three saves, one would still be running at the end.
  Frames(1);
  EXPECT_TRUE(SaveManager::IsSaving());
  Frames(1);
  EXPECT_EQ(Stored("bell"), 2);
  EXPECT_FALSE(SaveManager::IsSaving());
}

TEST_F(SaveManagerTest, GivingUpAPlayThroughKeepsWhatOutlivesIt) {
  Save();
  Saves().SetKeyValue("bell", 1, KeyType::Provisional);
  Saves().SetKeyValue("bell", 2, KeyType::Meta);
  Saves().SetKeyValue("bell", 3, KeyType::Persistent);
  Saves().IncrementKeyValue("bell", KeyType::Persistent);
  // Goes back to the save made at the top, which had no bell. The other two kinds keep what was
  // set since, and the persistent one its increment: 3 + 1 = 4.
  Saves().RevertToBackupSaveData();
  EXPECT_EQ(Saves().GetValue("bell", KeyType::Provisional), 0);
  EXPECT_EQ(Saves().GetValue("bell", KeyType::Meta), 2);
  EXPECT_EQ(Saves().GetValue("bell", KeyType::Persistent), 4);
}

TEST_F(SaveManagerTest, LosingFocusWritesAtOnce) {
  Game().OnFocusChanged(false);  // nothing is saved yet, and there is nothing to lose
  EXPECT_FALSE(std::filesystem::exists(AndroidAdapter::SaveFilePath()));
  Save();
  Saves().RegisterMetHollowkin("Pax");
  Saves().SetKeyValue("bell", 4, KeyType::Provisional);
  Saves().SaveGameData();  // a checkpoint, whose save has not begun
  // No frame runs between the request and the restart, so the file has to be written within this
  // call.
  Game().OnFocusChanged(false);
  Restart();
  EXPECT_TRUE(Saves().HasMetHollowkin("Pax"));
  EXPECT_EQ(Saves().GetValue("bell", KeyType::Provisional), 4);
}

TEST_F(SaveManagerTest, QuittingFinishesWhatWasAskedFor) {
  Saves().SetKeyValue("bell", 9, KeyType::Provisional);
  Saves().SaveGameData();
  // No frames follow, so the save must be on the disk when this returns.
  Saves().OnQuit();
  EXPECT_EQ(Stored("bell"), 9);
}

TEST_F(SaveManagerTest, ProfilesHandOnTheirFirstJudgement) {
  MasterSaveData& data = Saves().masterSaveData;
  // Makes the profile the active one and has it judged with a single choice.
  const auto judge = [&](int profile) {
    data.activeSaveSlotIndex = profile;
    Saves().SetKeyValue("judgement", 2, KeyType::Provisional);
    Saves().SetKeyValue("Ego/1_1_Door", 1, KeyType::Provisional);
    Saves().SaveProfileCompletionData();
  };
  data.CreateNewSaveSlot();
  data.CreateNewSaveSlot();
  judge(1);
  judge(2);
  // Judging the same profile twice must not add anything twice: one branding and one key remain.
  judge(2);
  EXPECT_EQ(Saves().GetFirstBrandedProfileID(), 1);
  EXPECT_EQ(Saves().ActiveSaveSlot()->unlockedBrandings, std::vector<int>{2});
  EXPECT_EQ(Saves().ActiveSaveSlot()->originalGameplayKeyValues.keyValueDictionary.size(), 1u);
  // The first judgement passes on to profile 2. When that is deleted too, nobody has it, and the
  // active index, which was 2, goes back to 0.
  data.DeleteSaveSlot(1);
  EXPECT_EQ(Saves().GetFirstBrandedProfileID(), 2);
  data.DeleteSaveSlot(2);
  EXPECT_EQ(Saves().GetFirstBrandedProfileID(), -1);
  EXPECT_EQ(data.activeSaveSlotIndex, 0);
}

TEST_F(SaveManagerTest, AChapterBringsTheChoicesMadeBeforeIt) {
  ExpectError("Failed to parse progression scene");
  ExpectError("Missing Current Scene");
  ExpectError("the name is empty");
  ExpectError("it has no active profile");
  SaveSlot& slot = *Saves().ActiveSaveSlot();
  for (const char* key : {"Ego/1_3_Door", "Ego/2_1_Cat", "Ego/2_2_Bell"})
    slot.originalGameplayKeyValues.SetKeyValue(key, 1);
  const std::filesystem::path file = folder / "chapter.json";
  // The chapter's file is plain JSON, not enciphered. It brings a choice of its own, 3_3, to show
  // whether the file's choices are kept or replaced.
  const auto load = [&](const std::string& scene) {
    MasterSaveData chapter;
    chapter.CreateNewSaveSlot().progressionScene() = scene;
    chapter.ActiveSaveSlot()->provisionalKeyValues().SetKeyValue("Ego/3_3_Old", 1);
    WriteFileSafely(file, chapter.ToJson());
    Saves().LoadChapter(file);
  };
  slot.provisionalKeyValues().SetKeyValue("mine", 1);
  // A chapter without a scene and a file without a profile are refused, and the running game keeps
  // its own value.
  load("");
  EXPECT_EQ(Saves().GetValue("mine", KeyType::Provisional), 1);
  WriteFileSafely(file, "{}");
  Saves().LoadChapter(file);
  EXPECT_EQ(Saves().GetValue("mine", KeyType::Provisional), 1);

  // A scene without numbers begins, too, with the choices that its file has.
  for (const char* scene : {"Level_two_1_Market", "Market"}) {
    load(scene);
    EXPECT_EQ(Saves().GetProgressionScene(), scene);
    EXPECT_FALSE(Saves().HasValue("mine", KeyType::Provisional));
    EXPECT_EQ(Saves().GetValue("Ego/3_3_Old", KeyType::Provisional), 1);
  }

  // Read as chapter 2, scene 2, despite the "b". The choices of 1_3 and 2_1 lie before it and are
  // brought along. 2_2 is the scene itself and is left out, and so is the file's own 3_3, which
  // lies after it. That makes a total of 2.
  load("Level_2_2b_Market");
  EXPECT_EQ(Saves().GetValue("Ego/1_3_Door", KeyType::Provisional), 1);
  EXPECT_EQ(Saves().GetValue("Ego/2_1_Cat", KeyType::Provisional), 1);
  EXPECT_FALSE(Saves().HasValue("Ego/2_2_Bell", KeyType::Provisional));
  EXPECT_FALSE(Saves().HasValue("Ego/3_3_Old", KeyType::Provisional));
  EXPECT_EQ(Saves().GetValue("Ego_Total", KeyType::Provisional), 2);
}

TEST_F(SaveManagerTest, AFileThatIsNoSaveChangesNothing) {
  ExpectError("mine.json cannot be used");
  Saves().SetKeyValue("bell", 1, KeyType::Provisional);
  const std::filesystem::path file = folder / "mine.json";
  // The first text is cut off and the second has a wrong kind of value. The last two can be read
  // but have no profile to fall back on.
  for (const char* text :
       {"{", R"({"saveSlots": 3})", R"({"activeSaveSlotIndex": 9})", R"({"saveSlots": []})"}) {
    log.clear();
    WriteFileSafely(file, text);
    Saves().LoadSaveFile(file, true);
    EXPECT_TRUE(Logged("cannot be used")) << text;
    EXPECT_EQ(Saves().GetValue("bell", KeyType::Provisional), 1) << text;
  }
}

TEST_F(SaveManagerTest, DeveloperSavesAreNumbered) {
  Save();
  // The same name three times must not overwrite a file: a number is put before the extension. The
  // folder comes from the first number of the scene, the 2 of "Level_2_1_Market".
  for (int i = 0; i < 3; ++i) Saves().SaveCurrentSaveAs("before the lift.json", "Level_2_1_Market");
  const std::filesystem::path chapter = folder / "CustomSaveFiles/Chapter2";
  EXPECT_TRUE(std::filesystem::exists(chapter / "before the lift.json"));
  EXPECT_TRUE(std::filesystem::exists(chapter / "before the lift(2).json"));
}

TEST_F(SaveManagerTest, TheCloudGetsEverySaveAndDisagreementsAreNoticed) {
  Save();
  GameServices::SignIn({});
  Frames(10);
  Game().UserLoggedIn();
  Frames(10);
  EXPECT_EQ(CloudStore::Get(AndroidAdapter::saveFileName), File());
  Saves().SetKeyValue("count", 1, KeyType::Provisional);
  Save();
  // The upload follows the writing of the file, so it gets some frames of its own.
  Frames(10);
  EXPECT_EQ(CloudStore::Get(AndroidAdapter::saveFileName), File());
  EXPECT_EQ(Saves().gameDataStatus, SaveManager::GameDataStatus::Default);

  CloudStore::Set(AndroidAdapter::saveFileName, "from another phone");
  CloudStore::Synchronize();
  Frames(10);
  EXPECT_EQ(Saves().gameDataStatus, SaveManager::GameDataStatus::CloudUnsynced);
  // The save still goes to the disk, but while the disagreement is open the cloud's copy must
  // stay.
  Save();
  EXPECT_EQ(CloudStore::Get(AndroidAdapter::saveFileName), "from another phone");
}
