/*
 * Writes a small set of languages to a temporary folder and checks how LocalizationManager reads,
 * chooses and changes them. The fixture lays the folder over the content, sets the locale of the
 * device and starts the manager; tests then look texts up by id, or load a language by its number
 * and watch the settings, the reload event and the texts on screen.
 */
#include <fstream>

#include "engine/platform/Platform.h"
#include "engine/scene/Content.h"
#include "engine/ui/Text.h"
#include "game/services/localization/LocalizationManager.h"
#include "game/services/localization/LocalizedText.h"
#include "tests/support/GameWorld.h"

using namespace VesperinYsra;

namespace {

/// A game with languages of its own, written into a folder that lies over the content.
class LocalizationTest : public GameWorld {
 protected:
  void SetUp() override {
    content = temporary.path / "content";
    // The order matters: Chinese_T stands before Chinese, so it wins for any locale that merely
    // begins with zh. English is the default that an unmatched locale falls back to.
    Write("languagelist/LanguageList.txt", R"({"languages": [
        {"ID": 4, "name": "Klingon", "useBold": false},
        {"ID": 7, "name": "English", "cultureInfo": "en-GB", "isDefault": true},
        {"ID": 9, "name": "Chinese_T"}, {"ID": 8, "name": "Chinese", "font": "Title"}]})");
    // Rows that test the reader: an id used twice, markup and an entity inside a text, a row
    // without an id, one without a text and one with an empty text.
    Write("languages/english/InGameTexts_English.xml",
          "<t><r><ID>a</ID><Text>first <b>bold</b> &amp; last</Text></r><r><ID>a</ID><Text>second</Text></r>"
          "<r><Text>nobody</Text></r><r><ID>bare</ID></r><r><ID>empty</ID><Text/></r></t>");
    // The last row belongs to group g but stands apart from the first two, and must not be added
    // to them.
    Write("languages/english/Dialogs_English.xml",
          "<t><r><GroupID>g</GroupID><LineID>1</LineID><Text>one</Text></r>"
          "<r><GroupID>g</GroupID><LineID>1</LineID><Text>two</Text></r>"
          "<r><GroupID>h</GroupID><Text>three</Text></r><r><GroupID>g</GroupID><Text>late</Text></r></t>");
    Write(
        "languages/english/Thoughts_English.xml",
        "<t><part><Thought><ID>x</ID><Text>p1\np2</Text></Thought></part><Thought><ID>y</ID></Thought></t>");
    Write("languages/klingon/InGameTexts_Klingon.xml", "<t><r><ID>a</ID><Text>wa'</Text></r></t>");
    // The Text element is not closed, so reading this file has to fail on its first line.
    Write("languages/chinese/InGameTexts_Chinese.xml", "<t><r><ID>a</ID><Text>broken</r></t>");
    // Must come before GameWorld::SetUp(), which starts the manager that reads these files.
    Content::LayOver(content);
    GameWorld::SetUp();
  }
  void TearDown() override {
    GameWorld::TearDown();
    Content::Refresh();
  }
  void AddManagers(SceneObject& managers) override {
    // Set before the manager is added, since that is when the device's language matters. A test
    // can change the member and call Restart() to begin on another device.
    Platform::SetLocale(locale);
    managers.AddComponent<LocalizationManager>().loadUIText = true;
  }
  void Write(const std::string& file, const std::string& text) {
    const auto path = content / "AssetBundles" / file;
    std::filesystem::create_directories(path.parent_path());
    std::ofstream(path) << text;
  }
  LocalizationManager& Texts() { return *LocalizationManager::Instance; }
  std::string Get(const std::string& id) { return LocalizationManager::GetInGameText("InGameText", id); }

  std::filesystem::path content;
  std::string locale = "en-US";
};

}  // namespace

TEST_F(LocalizationTest, RowsAreFoundByTheirIds) {
  Frames();
  EXPECT_EQ(Get("a"), "first bold & last");
  // An id with no text, one with an empty text and an unknown one all give an empty string.
  EXPECT_EQ(Get("bare") + Get("empty") + Get("missing"), "");
  const auto& group = LocalizationManager::dialogueMap.at("g");
  ASSERT_EQ(group.size(), 2u) << "only the first rows that stand together";
  EXPECT_EQ(group[1].Text, "two");
  ASSERT_EQ(LocalizationManager::xmlThoughtNodeList.size(), 2u);
  EXPECT_EQ(LocalizationManager::xmlThoughtNodeList[0].Text, "p1\np2");
}

TEST_F(LocalizationTest, TheDeviceChoosesUnlessTheUserDid) {
  const auto begin = [&](const char* locale) {
    Platform::SetLocale(locale);
    Texts().LoadSystemLanguage(true);
    // Takes the chosen language out again, so a result cannot be left over from the call before.
    return std::exchange(Texts().currentLanguage, {}).name;
  };
  EXPECT_EQ(begin("en-US"), "English");
  EXPECT_EQ(begin("zh-CN"), "Chinese_T") << "the first that begins like it";
  EXPECT_EQ(begin("fi-FI"), "English") << "the usual one, where the device's is not there";
}

TEST_F(LocalizationTest, AFirstSaveRemembersTheDevicesLanguage) {
  // Without the old save there is no choice by the user, so the language of the device is taken
  // and stored as 9.
  std::filesystem::remove_all(folder);
  locale = "zh-CN";
  Restart();
  Frames(2);
  EXPECT_EQ(GameManager::GameSettings().Language(), 9);
  EXPECT_EQ(Texts().currentLanguage.name, "Chinese_T");
}

TEST_F(LocalizationTest, AnUnknownChoiceBecomesEnglish) {
  Frames();
  Texts().LoadLanguage(4, false);
  int reloads = 0;
  Texts().ReloadText.Add(&Texts(), [&] { ++reloads; });
  // Loading the language that is already on must not tell anybody to reload.
  Texts().LoadLanguage(4, false);
  EXPECT_EQ(reloads, 0);
  Texts().LoadLanguage(99, false);
  EXPECT_EQ(Texts().currentLanguage.name, "English");
  EXPECT_EQ(GameManager::GameSettings().Language(), 7);
  EXPECT_EQ(reloads, 1);
}

TEST_F(LocalizationTest, TextsOnTheScreenFollow) {
  ExpectError("InGameTexts_Chinese.xml:1");
  Frames();
  const auto make = [](const char* id) {
    SceneObject& object = SceneObject::Create(id);
    // The object sleeps while it is put together, so LocalizedText wakes with its id set and finds
    // a Text to fill.
    object.SetActive(false);
    Text& text = object.AddComponent<Text>();
    text.text = "old";
    text.fontStyle = FontStyle::BoldAndItalic;
    object.AddComponent<LocalizedText>().id = id;
    object.SetActive(true);
    return Ref<Text>(text);
  };
  const Ref<Text> known = make("a"), unknown = make("missing");
  EXPECT_EQ(known->text, "first bold & last");
  EXPECT_EQ(unknown->text, "old");
  known->object->SetActive(false);

  Texts().LoadLanguage(4, false);
  EXPECT_EQ(known->text, "wa'") << "also while it sleeps";
  // Even a text whose id is unknown takes on the style. Klingon has useBold false, which takes the
  // bold away; the next language brings it back, so the first style must be remembered.
  EXPECT_EQ(unknown->fontStyle, FontStyle::Italic) << "its font has no bold";
  Texts().LoadLanguage(8, false);
  EXPECT_TRUE(Logged("InGameTexts_Chinese.xml:1"));
  EXPECT_EQ(known->text, "wa'") << "a broken file leaves the words that were there";
  EXPECT_EQ(known->font->Name(), "Title");
  EXPECT_EQ(known->fontStyle, FontStyle::BoldAndItalic);
}
