/*
 * Starts the real game over a prepared data folder and waits until the start menu can be used. The
 * tests damage files, name scenes that do not load, put a save into the cloud or delete a profile,
 * all by writing to the folder before StartGame or by calling the screens. Clear must come before
 * each such preparation, since it empties the folder. HasMenu defines what counts as a menu, and
 * MenuComes waits for it.
 */
#include <fstream>
#include <functional>

#include "engine/platform/NativeDialog.h"
#include "engine/scene/Content.h"
#include "engine/ui/Canvas.h"
#include "game/core/UserEngagement.h"
#include "game/core/saves/AndroidAdapter.h"
#include "game/core/saves/GameSettings.h"
#include "game/core/saves/SaveCipher.h"
#include "game/frontend/profiles/MainMenuLoadProfileView.h"
#include "game/frontend/start/MainMenuCommands.h"
#include "game/frontend/start/StartScreenManager.h"
#include "tests/support/GameWorld.h"

// Whatever fails at the start or behind "Continue", the real start screen has a menu.

using namespace VesperinYsra;
namespace fs = std::filesystem;

class StartFaultsTest : public GameWorld {
 public:
  static constexpr int longestWait = 5 * 60;  ///< frames

  void TearDown() override {
    GameWorld::TearDown();
    Content::Refresh();
  }
  // Lets one test start the game several times. The services folder is made anew, because the
  // tests write their account files straight into it.
  void Clear() {
    FrameLoop::Reset();
    Content::Refresh();
    fs::remove_all(folder);
    fs::create_directories(folder / "services");
  }
  /// One profile for each checkpoint scene; "" has no checkpoint. The first is active.
  static std::string SaveAt(const std::vector<std::string>& scenes) {
    MasterSaveData data;
    data.activeSaveSlotIndex = 0;
    for (const std::string& scene : scenes) {
      // The size is taken before the slot is added, so the slots are numbered 0, 1 and so on.
      // SaveAt({"", "Yard"}) gives an active slot 0 without a checkpoint and a slot 1 with one.
      SaveSlot& slot = data.saveSlots.emplace_back(int(data.saveSlots.size()));
      if (!scene.empty()) slot.checkpointData() = {.name = "Bed", .currentScene = scene};
    }
    return SaveCipher::EncryptString(data.ToJson());
  }
  static bool HasMenu() {
    // Comes first in the test below, so that nothing is read from a screen that does not exist
    // yet.
    const Ref<StartScreenManager> screen = StartScreenManager::Instance;
    return screen && !SceneLoadingManager::IsLoadingOrFading && screen->startMenuRootView->IsInteractable() &&
           screen->rootCanvasGroup->alpha == 1 && screen->startMenuCanvasGroup->alpha == 1;
  }
  static bool MenuComes() {
    for (int frame = 0; frame < longestWait && !HasMenu(); ++frame) Frames();
    // One more frame and a second look, so that a menu seen for a single frame does not count.
    Frames();
    return HasMenu();
  }
  static bool Offers(Ref<MainMenuItem> item) {
    return std::ranges::count(StartScreenManager::Instance->startMenuRootView->options, item);
  }
};

TEST_F(StartFaultsTest, TheMenuComesWhateverTheSavesMeet) {
  for (const char* error : {"Save: ", "Nothing can be saved", "cannot be read", "anguage"}) AllowError(error);
  // A link to itself cannot be resolved, so opening the path fails whatever rights the user has.
  const auto linkToItself = [](const fs::path& path) {
    fs::remove_all(path);
    fs::create_symlink(path, path);
  };
  const std::pair<const char*, std::function<void()>> faults[] = {
      {"the folder cannot be entered", [&] { linkToItself(folder); }},
      {"the save cannot be read", [&] { linkToItself(AndroidAdapter::SaveFilePath()); }},
      {"the preferences cannot be read", [&] { linkToItself(folder / "preferences.json"); }},
      {"the account is damaged",
       [&] { std::ofstream(folder / "services/games.json") << R"({"signedIn":"yes"})"; }},
      {"there are no languages", [&] {
         fs::create_directories(folder / "over/AssetBundles/languagelist");
         std::ofstream(folder / "over/AssetBundles/languagelist/LanguageList.txt") << "";
         Content::LayOver(folder / "over");
       }}};
  for (const auto& [what, damage] : faults) {
    Clear();
    // The damage follows Clear, which would remove it, and precedes the start, which has to meet
    // it.
    damage();
    Manager::StartGame("StartScreen");
    EXPECT_TRUE(MenuComes()) << what;
    // A menu alone is not enough: there must also be a slot to play in.
    EXPECT_TRUE(Saves().ActiveSaveSlot()) << what;
  }
}

TEST_F(StartFaultsTest, TheMenuComesBackWhenALevelDoesNotLoad) {
  for (const char* error : {"Nowhere", "The start screen stays"}) ExpectError(error);
  // The saved checkpoint names a scene that does not exist, and then the start screen itself.
  for (const char* scene : {"Nowhere", "StartScreen"}) {
    Clear();
    WriteFileSafely(AndroidAdapter::SaveFilePath(), SaveAt({scene}));
    Manager::StartGame("StartScreen");
    ASSERT_TRUE(MenuComes());
    // Hidden first, or MenuComes would be content with the menu that was there before the choice.
    StartScreenManager::Instance->startMenuRootView->Hide();
    MainMenuContinue::Instance->Select();
    EXPECT_TRUE(MenuComes()) << scene;
  }
  // As the chapters and the bridge load.
  StartScreenManager::Instance->startMenuRootView->Hide();
  // Here the whole canvas is faded out too, so the failed load has to bring back both the menu and
  // the canvas.
  StartScreenManager::Instance->FadeRootCanvas(0);
  Loader().LoadScene("Nowhere");
  EXPECT_TRUE(MenuComes());
}

TEST_F(StartFaultsTest, ANewDeviceTakesTheSaveInTheCloud) {
  Clear();
  std::ofstream(folder / "services/games.json") << R"({"signedIn":true})";
  // The encrypted save goes between the quotes as it is, so it must not contain characters that
  // JSON would need escaped.
  std::ofstream(folder / "services/cloud.json")
      << R"({"VesperinYsra-Save.json":")" << SaveAt({"Yard"}) << "\"}";
  int questions = 0;
  NativeDialog::SetAnswerer([&](const std::string&, const std::vector<std::string>& buttons) {
    ++questions;
    return buttons.front();
  });
  Manager::StartGame("StartScreen");
  // The full wait runs even if the menu is there sooner, so that a late question would still be
  // counted.
  Frames(longestWait);
  ASSERT_TRUE(MenuComes());
  EXPECT_EQ(questions, 0);
  EXPECT_TRUE(Offers(MainMenuContinue::Instance));
}

TEST_F(StartFaultsTest, DeletingTheActiveProfileRenewsTheFirstPage) {
  Clear();
  // The active profile has no checkpoint, so the first page offers a new game. Once it is deleted,
  // only the one with a checkpoint is left, and the page must offer to continue.
  WriteFileSafely(AndroidAdapter::SaveFilePath(), SaveAt({"", "Level_1_1_YsrasHouse"}));
  Manager::StartGame("StartScreen");
  ASSERT_TRUE(MenuComes());
  EXPECT_TRUE(Offers(MainMenuNewGame::Instance));
  const Ref<MainMenuLoadProfileView> picker = MainMenuLoadProfileView::Instance;
  StartScreenManager::Instance->startMenuRootView->Hide();
  picker->Show();
  Frames(60);
  picker->DeleteSelectedProfile();
  Frames(60);
  picker->TouchReturn();
  ASSERT_TRUE(MenuComes());
  EXPECT_FALSE(Offers(MainMenuNewGame::Instance));
  EXPECT_TRUE(Offers(MainMenuContinue::Instance));
}

TEST_F(StartFaultsTest, TheFrameRateQuestionIsAskedInPlayAndItsAnswerOutlivesTheWayToTheMenu) {
  Clear();
  Manager::StartGame("Level_1_1_YsrasHouse");
  NativeDialog::SetAnswerer(
      [](const std::string&, const std::vector<std::string>& buttons) { return buttons.front(); });
  // Frames of a quarter second stand for a slow device: 100 of them are 25 s of play. The loop
  // ends early once the low quality has been accepted.
  const auto playSlowly = [](int frames) {
    constexpr double slowFrame = 0.25;  // seconds
    for (int frame = 0; frame < frames && !GameManager::GameSettings().LowQuality(); ++frame)
      FrameLoop::Run(slowFrame);
  };
  playSlowly(40);  // it loads
  Game().OnFocusChanged(false);
  playSlowly(100);  // a window that is hidden is drawn less often
  EXPECT_FALSE(GameManager::GameSettings().LowQuality());
  // With the player back, the same 100 frames are enough for the question, and the first button
  // accepts it.
  UserEngagement::EngageUser();
  playSlowly(100);
  Game().ReturnToStartScreen();
  // Read only after the way back has been asked for, so that it cannot undo the answer unnoticed.
  EXPECT_TRUE(GameManager::GameSettings().LowQuality());
}
