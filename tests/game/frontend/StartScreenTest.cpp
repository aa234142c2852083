/*
 * Runs the real start screen and checks when its menu comes, what its entries start, and that
 * phone keys, a lost focus or random input still leave a page to go on from. SetUp points the save
 * data at a temporary folder and lays the test content over the game's before it loads the scene.
 * A typical test waits with SecondsUntilMenu, works on the active page or on an entry of its own,
 * lets frames pass and looks at the loaded scenes and flags. These live in singletons, so tests
 * with several platforms reset the frame loop and load the scene again.
 */
#include "game/frontend/start/StartScreenManager.h"

#include "engine/app/Application.h"
#include "engine/base/Background.h"
#include "engine/input/Controller.h"
#include "engine/input/TestDevices.h"
#include "engine/input/internal/TouchPlaces.h"
#include "engine/math/Random.h"
#include "engine/platform/Platform.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/scene/Content.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Text.h"
#include "game/core/GameManager.h"
#include "game/core/UserEngagement.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SaveManager.h"
#include "game/frontend/framework/MenuWidgets.h"
#include "game/frontend/profiles/MainMenuSelectProfile.h"
#include "game/frontend/start/MainMenuCommands.h"
#include "game/scripting/actions/screen/ScreenActions.h"
#include "game/services/overlay/GraphicsManager.h"
#include "tests/support/World.h"

using namespace VesperinYsra;

/// The real start screen, with a save of its own.
class StartScreenTest : public World {
 protected:
  std::filesystem::path folder;
  TestDevices input;

  void SetUp() override {
    World::SetUp();
    folder = temporary.path;
    Folders::SetData(folder);
    Background::SetExact(true);
    Content::LayOver("tests/content");
    Scenes::LoadNow("StartScreen");
  }
  StartScreenManager& Screen() { return *StartScreenManager::Instance; }

  // Can be asked at any moment, also between two scenes: without a manager or an active page it is
  // simply false. A page has to be both interactable and visible to count.
  static bool MenuWaits() {
    const StartScreenManager* screen = StartScreenManager::Instance.Get();
    return screen && screen->activeMainMenuView && screen->activeMainMenuView->IsInteractable() &&
           screen->activeMainMenuView->IsVisible();
  }
  /// Seconds until a page waits for the player; at most 20.
  static float SecondsUntilMenu() {
    // 1200 frames at 60 a second are the 20 seconds. If no page comes, this returns 20 and fails
    // nothing, so a caller that cares has to check the result or what follows.
    int frames = 0;
    while (!MenuWaits() && frames < 1200) Frames(), ++frames;
    return float(frames) / 60;
  }
  /// A game begins.
  static bool IsLeaving() {
    // The intro flag is set while the start screen is still loaded, so either sign is enough.
    return GameManager::Instance->InIntroFlow || !SceneLoadingManager::IsInMainMenu();
  }
  // Serves failure messages and also comparisons by prefix. The comma after the path matters
  // there: "Screen/Menu/Menu," fits the first page and not the pages below it.
  static std::string PageThatShows() {
    const StartScreenManager* screen = StartScreenManager::Instance.Get();
    if (!screen || !screen->activeMainMenuView) return "no page";
    const MainMenuView& page = *screen->activeMainMenuView;
    return page.object->Path() + (page.IsActive() ? ", active, " : ", asleep, ") +
           std::to_string(page.canvasGroup->alpha) +
           (SceneLoadingManager::IsLoadingOrFading ? ", loading" : "");
  }
};

TEST_F(StartScreenTest, TheMenuComesAfterTheSplash) {
  EXPECT_NEAR(SecondsUntilMenu(), Screen().splashScreenImageDuration, 0.2f);
}

TEST_F(StartScreenTest, AMissingSplashFilmKeepsNobodyWaiting) {
  ExpectError("Lost.mkv cannot be played");
  // Without the image the film is all that could hold up the menu, so the limit of one second
  // below measures the film alone.
  Screen().showSplashScreenImage = false;
  Screen().splashScreenMovie = "Lost";
  EXPECT_LT(SecondsUntilMenu(), 1);
}

TEST_F(StartScreenTest, ContinueBeginsTheStoryWhereNoneHasBegun) {
  ExpectError("Missing Current Scene");
  SecondsUntilMenu();
  // Emptied first, so that Select finds no actions to run and the flag is what is left to look at.
  Screen().newGameActions.clear();
  MainMenuContinue::Instance->Select();
  EXPECT_TRUE(GameManager::Instance->InIntroFlow);
}

TEST_F(StartScreenTest, AProfileOfTheSummerShowsTheTimeAtWhichItWasSaved) {
  // Central European time, with summer time from the last Sunday of March to the last of October.
  // The 15th of July lies within it, so a conversion that mixes up the two offsets would show 1:05
  // or 3:05 instead of 2:05.
  setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0", 1);
  const std::string shown = MainMenuSelectProfile::GetLocalizedDateTimeString("07/15/2026 14:05:00");
  // The leading space keeps "12:05:00" from passing as "2:05:00".
  EXPECT_NE(shown.find(" 2:05:00"), std::string::npos) << shown;
  EXPECT_EQ(MainMenuSelectProfile::GetLocalizedDateTimeString("yesterday"), "");
  // The zone belongs to the whole process and would reach later tests. The checks above are EXPECT
  // and not ASSERT, so this line is reached even when one of them fails.
  unsetenv("TZ");
}

TEST_F(StartScreenTest, AScriptDarkensWhatIsBehindTheMenu) {
  SecondsUntilMenu();
  auto& darken = Make<EventActionFadeStartScreenBlackTexture>();
  darken.targetAlpha = 0.7f;
  darken.Activate();
  // A second and a half, so that the fade has come to its end and the alpha can be compared with
  // its target.
  Frames(90);
  EXPECT_NEAR(Screen().blackTexture->alpha, 0.7f, 0.01f);
}

TEST_F(StartScreenTest, AnEntryPlaysAScene) {
  SecondsUntilMenu();
  auto& entry = Make<MainMenuPlayScene>();
  entry.sceneName = "First";
  entry.Select();
  Frames(120);
  EXPECT_TRUE(Scenes::Find("First") && !Scenes::Find("StartScreen"));
  // Playing a single scene is not the beginning of the story, so the flag has to stay unset.
  EXPECT_FALSE(GameManager::Instance->InIntroFlow);
}

TEST_F(StartScreenTest, AnEntryPlaysADemoOfTwoScenes) {
  SecondsUntilMenu();
  // Held by a Ref and not by a plain reference, because the last check asks whether the entry
  // itself is gone after the scenes have changed.
  const Ref<MainMenuPlayDemo> entry = Make<MainMenuPlayDemo>();
  entry->sceneToLoad = "SeamWest";
  entry->extraScene = "SeamEast";
  entry->blackBackground = Make<Image>("Black", entry->transform);
  entry->loadingIndicator = Make<CanvasGroup>("Loading", entry->transform);
  entry->Select();
  Frames(330);
  EXPECT_TRUE(Scenes::Find("SeamWest") && Scenes::Find("SeamEast") && !Scenes::Find("StartScreen"));
  EXPECT_FALSE(entry);
}

TEST_F(StartScreenTest, AnEntryPlaysItsFilmsOneAfterTheOther) {
  ExpectError("One.mkv cannot be played");
  ExpectError("Two.mkv cannot be played");
  SecondsUntilMenu();
  auto& entry = Make<MainMenuPlayMovie>("Films", Screen().activeMainMenuView->transform);
  entry.movieNames = {"One", "Two"};
  // Select runs as the callback of Hide, so the films start from a page that has gone. Neither can
  // be played, and the page has to come back by itself within the four seconds below.
  Screen().activeMainMenuView->Hide([&] { entry.Select(); });
  Frames(240);
  EXPECT_TRUE(MenuWaits());
}

TEST_F(StartScreenTest, APageListsTheMakersSavesAndLoadsOne) {
  SecondsUntilMenu();
  // The page is given only the name "Mine"; its files lie under CustomSaveFiles in the data folder
  // that SetUp has chosen.
  std::filesystem::create_directories(folder / "CustomSaveFiles/Mine");
  for (const char* name : {"Chapter1.json", "Chapter4.json"})
    std::filesystem::copy(SaveManager::ChapterSaveDirectory() + "/" + name, folder / "CustomSaveFiles/Mine");
  auto& line = Make<MainMenuLoadCustomSave>();
  line.textComponent = Make<Text>("Label", line.transform);
  SceneObject& list = *Make<CanvasGroup>("List").object;
  list.AddComponent<RectTransform>();
  list.AddComponent<ScrollView>().content = Make<RectTransform>("Lines", &list.GetTransform());
  auto& page = list.AddComponent<MainMenuLoadCustomSaveChapter>();
  // This line is the pattern for the list: two files have to give two options, each with the name
  // of its file without the extension.
  page.loadCustomSaveMenuItem = line;
  page.folderName = "Mine";
  Frames();
  // The first page is put to sleep, so that the presses below go to the list.
  Screen().activeMainMenuView->SetIsActive(false);
  page.Show();
  Frames(90);
  // An ASSERT, because the next check reads options[1].
  ASSERT_EQ(page.options.size(), 2);
  EXPECT_EQ(page.options[1]->textComponent->text, "Chapter4");
  input.Use(TestDevices::Kind::Keyboard);
  // With the first line selected at the start, the moves go to Chapter4, back to Chapter1 and to
  // Chapter4 again, and Interact loads that one. The level expected at the end belongs to it.
  for (const char* action : {"MenuDown", "MenuUp", "MenuDown", "Interact"}) {
    input.Press(action);
    Frames(30);
  }
  for (int frame = 0; frame < 600 && Scenes::Find("StartScreen"); ++frame) Frames();
  EXPECT_TRUE(Scenes::Find("Level_4_1_Court"));
}

TEST_F(StartScreenTest, PlayersDoNotGetTheMakersEntries) {
  SecondsUntilMenu();
  // A reference to the page's own list, so that the last check sees it shrink; the size before has
  // to be a copy.
  const auto& options = Screen().startMenuRootView->options;
  const size_t before = options.size();
  options.back()->object->AddComponent<RemoveMenuItemInMasterBuild>();
  Frames(2);
  EXPECT_EQ(options.size(), before - 1);
}

TEST_F(StartScreenTest, OnADesktopEitherMenuEndsTheGame) {
  for (const char* name : {"MainMenuExitGame", "PauseMenuExitGame"}) {
    // The first round ends with the game quitting. The reset clears that, or the ASSERT before the
    // second Select would fail.
    FrameLoop::Reset();
    Platform::SetKind(PlatformKind::Linux);
    Scenes::LoadNow("StartScreen");
    SecondsUntilMenu();
    // The type is looked up by its name, so that one body tests both entries. The cast needs both
    // to derive from MainMenuItem.
    auto& entry = static_cast<MainMenuItem&>(SceneObject::Create("Quit").AddComponent(*Types::Find(name)));
    Frames();
    ASSERT_FALSE(Application::IsQuitting());
    entry.Select();
    EXPECT_TRUE(Application::IsQuitting()) << name;
  }
}

TEST_F(StartScreenTest, OnAPhoneTheBackKeyLeavesAPageAndTheNextTapCounts) {
  Platform::SetKind(PlatformKind::Android);
  input.Use(TestDevices::Kind::Touch);
  SecondsUntilMenu();
  // Finds the line anew on each call, taps its middle and says whether the settings page is the
  // one that shows a second later.
  const auto openSettings = [&] {
    const Ref<SceneObject> line = SceneObject::FindByPath("Screen/Menu/Menu/First/Lines/Settings/Touch");
    input.Tap(MiddleOnScreen(*line->GetComponent<RectTransform>()));
    Frames(60);
    return PageThatShows().starts_with("Screen/Menu/Menu/Settings/Settings,");
  };
  ASSERT_TRUE(openSettings()) << PageThatShows();
  // The back key of a phone comes in as Backspace on a keyboard, which is plugged in while touch
  // is in use.
  Controller& phone = Input::Plug(ControllerKind::Keyboard, "Keyboard");
  phone.Feed(int(Key::Backspace), 1);
  phone.Feed(int(Key::Backspace), 0);
  Frames(60);
  ASSERT_TRUE(PageThatShows().starts_with("Screen/Menu/Menu,")) << PageThatShows();
  // If the back key made the keyboard the active device, the next tap might only switch back to
  // touch and open nothing.
  EXPECT_EQ(Input::LastActive()->kind, ControllerKind::Touch);
  EXPECT_TRUE(openSettings()) << PageThatShows();
}

TEST_F(StartScreenTest, TheWayBackFromTheFirstPageAsksBeforeItLeaves) {
  // Which key counts as the way back depends on the platform: Backspace on Android, where Escape
  // does nothing, and Escape on a desktop.
  struct {
    PlatformKind platform;
    Key key;
    bool asks;
  } cases[] = {{PlatformKind::Android, Key::Backspace, true},
               {PlatformKind::Android, Key::Escape, false},
               {PlatformKind::Linux, Key::Escape, true}};
  // Holds the key for one frame, then gives the page three more to answer. The keyboard is looked
  // up each time, since every case starts with a new frame loop.
  const auto press = [](Key key) {
    Controller& keyboard = *Input::Player().FirstController(ControllerKind::Keyboard);
    keyboard.Feed(int(key), 1);
    Frames();
    keyboard.Feed(int(key), 0);
    Frames(3);
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(int(c.platform));
    FrameLoop::Reset();
    Platform::SetKind(c.platform);
    Scenes::LoadNow("StartScreen");
    input.Use(TestDevices::Kind::Keyboard);
    Frames(200);
    UserEngagement::EngageUser();  // a desktop waits for a key
    SecondsUntilMenu();
    const auto isAsking = [] { return GraphicsManager::Instance->quitPrompt->IsActiveInHierarchy(); };
    // The camera with the greater depth draws over the other, so the question is in front only
    // while the overlay's camera has the greater one.
    const auto isInFront = [&] {
      return GraphicsManager::Instance->uICamera->depth > Screen().guiCamera->depth;
    };
    press(c.key);
    ASSERT_EQ(isAsking(), c.asks);
    if (!c.asks) continue;
    EXPECT_TRUE(isInFront());
    press(Key::Return);
    EXPECT_TRUE(isAsking() && !IsLeaving()) << "Enter is for no menu behind the question";
    // The key that asked also takes the question back. The overlay then has to fall behind the
    // menu again, and the page has to take input.
    press(c.key);
    EXPECT_FALSE(isAsking() || isInFront());
    EXPECT_TRUE(MenuWaits());
    EXPECT_FALSE(GameManager::GameplayStopwatch.IsRunning()) << "nobody plays here";
    // Asks once more. Asking alone must not quit; only the Interact that follows does.
    press(c.key);
    ASSERT_FALSE(Application::IsQuitting());
    input.Press("Interact");
    Frames();
    EXPECT_TRUE(Application::IsQuitting());
  }
}

// A call on the way back from a game: whenever it comes, the menu is there in the end.
TEST_F(StartScreenTest, WhoLeavesOnTheWayBackFindsTheMenu) {
  SecondsUntilMenu();
  // The delays lie close together around one second and further apart elsewhere. SecondsUntilMenu
  // returns 20 when it gives up, so a return that got stuck fails the limit of 10.
  for (const int after : {1, 30, 60, 64, 68, 90, 150, 200}) {
    Scenes::LoadNow("First");
    Frames();
    GameManager::Instance->ReturnToStartScreen();
    Frames(after);
    Application::ChangeFocus(false);
    Application::ChangeFocus(true);
    EXPECT_LT(SecondsUntilMenu(), 10) << after << " frames after the start: " << PageThatShows();
  }
}

// Five minutes of keys, sticks and fingers that know nothing: a page always waits for the next one.
TEST_F(StartScreenTest, FiveMinutesOfRandomInputNeverGetStuck) {
  SecondsUntilMenu();
  // A profile that has finished its story and begun anew: all lines are there.
  SaveSlot& slot = *SaveManager::Instance->ActiveSaveSlot();
  slot.progressionScene() = "First";
  slot.checkpointData() = {.name = "Crate", .currentScene = "First"};
  slot.isCompleted = true;
  slot.unlockedBrandings = {1};
  SaveManager::Instance->SaveGameData();
  // The page was built for the empty profile, so it has to be set up again after the slot has
  // changed.
  StartScreenManager::Instance->SetupMainMenu();
  // A fixed seed, so that a failure comes back at the same frame.
  Random::Seed(11);
  const char* presses[] = {"Interact", "ExitMenu", "MenuUp",   "MenuDown", "MenuLeft", "MenuRight",
                           "Menu",     "Zuvi",     "Settings", "Return",   "Pause"};
  const TestDevices::Kind kinds[] = {TestDevices::Kind::Keyboard, TestDevices::Kind::Gamepad,
                                     TestDevices::Kind::Touch};
  constexpr int fiveMinutes = 5 * 60 * 60;
  for (int frame = 0; frame < fiveMinutes;) {
    if (Random::Range(0, 60) == 0) {
      // Let go before the device changes, or a key could stay down on the one that is left behind.
      input.LetGoOfAll();
      input.Use(kinds[Random::Range(0, 3)]);
    }
    if (Random::Range(0, 3) == 0) {
      input.Tap({float(Random::Range(0, Screen::Width())), float(Random::Range(0, Screen::Height()))});
    } else {
      input.Press(presses[Random::Range(0, int(std::size(presses)))]);
    }
    // From 1 to 11 frames, as Range leaves out its upper end. With 6 on average, five minutes hold
    // well over two thousand presses and taps.
    const int frames = Random::Range(1, 12);
    Frames(frames);
    frame += frames;
    // An unexpected line in the log also ends the run, at the input that caused it.
    ASSERT_TRUE(log.empty()) << log.front();
    // Two choices never act at once.
    const size_t waysOut = size_t(GameManager::Instance->InIntroFlow) +
                           SceneLoadingManager::Instance->scenesLoadingInProgress.size();
    ASSERT_LE(waysOut, 1u) << "after " << frame << " frames, on " << PageThatShows();
    // The story itself has tests of its own.
    if (StartScreenManager::Instance) StartScreenManager::Instance->newGameActions.clear();
    if (IsLeaving()) {
      Frames(60);
      // Cleared by hand, since IsLeaving stays true for as long as it is set.
      GameManager::Instance->InIntroFlow = false;
      GameManager::Instance->ReturnToStartScreen();
      SceneLoadingManager::Instance->postSceneLoadActions.clear();  // only a real level uses them up
      SecondsUntilMenu();
    }
    if (Random::Range(0, 50) == 0) {
      // A page may be between two states right after an input, so the question is put only after a
      // second of quiet. A game that begins or a scene that loads is no dead end either.
      Frames(60);
      frame += 60;
      ASSERT_TRUE(MenuWaits() || IsLeaving() || SceneLoadingManager::IsLoadingOrFading)
          << "after " << frame << " frames, on " << PageThatShows();
    }
  }
}
