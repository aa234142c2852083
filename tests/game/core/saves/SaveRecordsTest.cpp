/*
 * Checks the forms in which saved progress is stored. Records are written to JSON and read back,
 * key values are set and their totals compared, a JSON text is encrypted and decrypted, and typed
 * values pass through a byte container as Base64. Several tests compare with literal text or bytes
 * instead of a second run of the same code, so a changed format shows even where writing and
 * reading still agree.
 */
#include <gtest/gtest.h>

#include <climits>

#include "game/core/saves/MasterSaveData.h"
#include "game/core/saves/SaveCipher.h"
#include "game/core/saves/SerializedDataContainer.h"

using namespace VesperinYsra;

TEST(SaveRecords, AFreshSaveHasItsFieldsInOrder) {
  std::string json = MasterSaveData().ToJson();
  // Without white space the comparison holds the order and values of the fields, but leaves the
  // layout of the text free.
  std::erase_if(json, isspace);
  EXPECT_EQ(
      json,
      R"({"versionNumber":1,"activeSaveSlotIndex":-1,"persistentKeyValues":{"keyValuePairs":[]},"saveSlots":[],)"
      R"("gameSettings":{"m_masterVolume":0.75,"m_dialogueVolume":0.75,"m_musicVolume":0.75,"m_gamma":0.2,)"
      R"("m_displaySubtitles":true,"m_Language":0,"m_keyboardMapId":1,"m_vibration":true,)"
      R"("m_HasOverwrittenDefaultLanguage":false,"m_qualityLevel":2,"m_vSync":true,"m_skipDialog":false,)"
      R"("m_disableBloom":false,"m_lowQuality":false,"m_joystickMode":0}})");
}

TEST(SaveRecords, WhatIsWrittenIsReadInTheSameOrder) {
  MasterSaveData data;
  SaveSlot& slot = data.CreateNewSaveSlot();
  for (const char* scene : {"Yard", "House", "Attic"}) slot.GetOrCreateSceneData(scene);
  slot.GetOrCreateSceneData("House").GetOrCreateProgressionEventData("Wake up").completed = true;
  slot.GetOrCreateSceneData("House").savedSceneData.objectDataDictionary.GetOrAdd("lamp").content = "AQ==";
  slot.provisionalKeyValues().SetKeyValue("1_1_Lamp", 3);
  // More than 4,294,967,295, so 32 bits cannot hold it.
  slot.timePlayed = 5'000'000'000;

  MasterSaveData read;
  read.ReadJson(data.ToJson());
  EXPECT_EQ(read.ToJson(), data.ToJson());
  SaveSlot* back = read.ActiveSaveSlot();
  ASSERT_TRUE(back);
  EXPECT_EQ(back->provisionalData.sceneDataDictionary.list[2].sceneName, "Attic");
  EXPECT_TRUE(back->GetOrCreateSceneData("House").GetOrCreateProgressionEventData("Wake up").completed);
  EXPECT_EQ(back->provisionalKeyValues().GetValue("1_1_Lamp"), 3);
}

// The three texts give the index 3 before they go wrong. A reader that stored fields as it met
// them would leave 3 behind, where a fresh save has -1.
TEST(SaveRecords, ABrokenTextChangesNothing) {
  MasterSaveData data;
  data.persistentKeyValues.SetKeyValue("bell", 1);
  const std::string before = data.ToJson();
  for (const char* text : {
           R"({"activeSaveSlotIndex": 3, "persistentKeyValues": {"keyValuePairs":
              [{"key": "a", "value": 1}, {"key": "a", "value": 2}]}})",  // a key that is listed twice
           R"({"activeSaveSlotIndex": 3, "saveSl)",
           R"({"activeSaveSlotIndex": 3, "saveSlots": 7})",
       }) {
    EXPECT_ANY_THROW(data.ReadJson(text)) << text;
    EXPECT_EQ(data.ToJson(), before) << text;
  }
  // An empty text is no error: it neither throws nor resets anything.
  data.ReadJson("");
  EXPECT_EQ(data.ToJson(), before);
  // A field that the text lacks keeps its present value, and an unknown one is passed over.
  data.ReadJson(R"({"activeSaveSlotIndex": 3, "fromTheFuture": [1]})");
  EXPECT_EQ(data.activeSaveSlotIndex, 3);
  EXPECT_EQ(data.persistentKeyValues.GetValue("bell"), 1);
}

TEST(KeyValues, ChoicesKeepTheirTotals) {
  KeyValueData keys;
  keys.SetKeyValue("Ego/1_1_Door", 2);
  EXPECT_EQ(keys.GetValue("Ego_Total"), 2);
  keys.SetKeyValue("Ego/1_2_Cat", 5);
  keys.SetKeyValue("Ego/1_1_Door", -1);
  // 5 + -1: a new value for the door replaces its old 2 in the total and is not added to it.
  EXPECT_EQ(keys.GetValue("Ego_Total"), 4);
  // From INT_MIN to INT_MAX the difference does not fit an int. Only the key's own value is
  // checked here, not the total.
  for (const int value : {INT_MIN, INT_MAX}) {  // as a damaged file may say
    keys.SetKeyValue("Ego/1_1_Door", value);
    EXPECT_EQ(keys.GetValue("Ego/1_1_Door"), value);
  }
  keys.IncrementValue("Force/1_1_Vadod_Distill");
  keys.IncrementValue("Force/1_1_Vadod_Distill");
  EXPECT_EQ(keys.GetValue("Force_Total"), 2);
  EXPECT_FALSE(keys.HasValue("never set"));
  EXPECT_EQ(keys.GetValue("never set"), 0);
  // A negative value counts as false, so being other than 0 is not enough.
  keys.SetKeyValue("debt", -3);
  EXPECT_FALSE(keys.GetBoolValue("debt"));
}

TEST(KeyValues, KnowWhereInTheStoryTheyBelong) {
  // A gameplay key starts with Force/ or Ego/, or with two whole numbers and a further part.
  // Levels compare by chapter first, so 1_9 comes before 2_2 although 9 is above 2, and 2_2 itself
  // is no longer before it. A key without numbers, such as Ego/Door, is not valid for the level.
  const struct {
    const char* key;
    bool isGameplayKey;
    bool isBefore2_2;
  } cases[] = {
      {"Force/2_1_Rozerer_Distill", true, true},
      {"Force/2_2_Rebel_Distill", true, false},
      {"Ego/1_9_Door", true, true},
      {"Ego/Door", true, false},
      {"1_4_Bell", true, true},
      {" 1_+4_Bell", true, true},
      {"1_4b_Bell", false, false},
      {"1_4", false, false},
      {"3_0_Bell", true, false},
      {"Bell", false, false},
  };
  for (const auto& row : cases) {
    EXPECT_EQ(KeyValueData::IsGameplayKey(row.key), row.isGameplayKey) << row.key;
    EXPECT_EQ(KeyValueData::IsKeyValidForLevel(row.key, 2, 2), row.isBefore2_2) << row.key;
  }
}

TEST(SaveCipher, ReadsWhatItAlwaysWrote) {
  // Made with other tools from the build's own password and vector: players' files must stay readable.
  const std::string stored = "vT4CtnaOaEUIYCAGH1RMYXESvwvdgDnOh7LB2P87nk0=";
  EXPECT_EQ(SaveCipher::EncryptString(R"({"versionNumber": 1})"), stored);
  EXPECT_EQ(SaveCipher::DecryptString(stored), R"({"versionNumber": 1})");
  // Nothing at all, letters outside Base64, 15 bytes in place of 32, a missing last padding sign,
  // and padding in the middle.
  for (std::string broken : {std::string(""), std::string("no Base64!"), stored.substr(0, 20),
                             stored.substr(0, 43), "vT4C=naO" + stored.substr(8)}) {
    EXPECT_ANY_THROW(SaveCipher::DecryptString(broken)) << broken;
  }
}

TEST(SavedState, HasItsBytes) {
  SerializedDataContainer container;
  container.WriteMode();
  bool lit = true;
  int count = 300;
  std::string name = "ab", longName(200, 'x');
  engine::Vector2 place{1, -2};
  container.Serialize(lit);
  container.Serialize(count);
  container.Serialize(name);
  // One byte for true, 300 as 0x012C with its low byte first, then the length 2 and the letters.
  // The size 8 is given because the text contains zeros, and the literal is split so that "ab" is
  // not read as part of the hex number.
  EXPECT_EQ(SaveCipher::FromBase64(container.ReadDataStream()), std::string("\x01\x2C\x01\0\0\x02"
                                                                            "ab",
                                                                            8));
  container.Serialize(longName);
  // Lengths take seven bits a byte, low bits first, and the top bit says that more follow: 200 =
  // 72 + 1 * 128 gives 0x48 | 0x80 = 0xC8, then 1.
  EXPECT_EQ(SaveCipher::FromBase64(container.ReadDataStream()).substr(8, 2), "\xC8\x01");
  container.Serialize(place);

  SerializedDataContainer read;
  read.WriteDataStream(container.ReadDataStream());
  read.ReadMode();
  // When reading, the argument only chooses the type; the value comes back as the result. The
  // calls must follow the order of writing.
  EXPECT_EQ(read.Serialize(false), true);
  EXPECT_EQ(read.Serialize(0), 300);
  EXPECT_EQ(read.Serialize(std::string()), "ab");
  EXPECT_EQ(read.Serialize(std::string()), longName);
  EXPECT_EQ(read.Serialize(engine::Vector2()), place);
  EXPECT_ANY_THROW(read.Serialize(0));

  read.WriteDataStream(SaveCipher::ToBase64("\xFF\xFF\xFF\xFF\x07"));  // a text of 2 GB
  EXPECT_ANY_THROW(read.Serialize(std::string()));
}
