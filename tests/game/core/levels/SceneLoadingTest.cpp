/*
 * Drives level loading through a catalogue of two levels, TestYard and TestHouse, which both
 * depend on TestSky, and checks what is loaded, kept and restored afterwards. The fixture puts the
 * test content and catalogue entries in place, and its blocking load steps frames until loading
 * and fading have ended. A lamp and the progression events carry the state whose survival is
 * observed. Log messages that a load may cause are declared before that load starts.
 */
#include "engine/audio/Sound.h"
#include "engine/scene/Content.h"
#include "game/core/saves/SerializableBehaviour.h"
#include "game/scripting/progression/ProgressionEvent.h"
#include "game/scripting/progression/ProgressionEventManager.h"
#include "tests/support/GameWorld.h"

using namespace VesperinYsra;

/// Something in a level that a player changes.
class TestLamp : public SerializableBehaviour {
 public:
  bool isLit = false;
  // Static, so it can still be read after the lamp that wrote it has gone. It holds what the
  // latest lamp to take its first step saw.
  static inline bool wasLitInFirstStep = false;
  bool hasStepped = false;
  void OnPhysicsStep() override {
    if (!hasStepped) wasLitInFirstStep = isLit;
    hasStepped = true;
  }
  // hasStepped stays out of the saved data, so a reloaded lamp starts with false and records its
  // first step again.
  void Serialize(SerializedDataContainer& container) override { container.Serialize(isLit); }
  bool ShouldSerializeData() const override { return true; }
};
COMPONENT(TestLamp, SerializableBehaviour) { FIELD(isLit); }

class SceneLoadingTest : public GameWorld {
 public:
  void SetUp() override {
    Content::LayOver("tests/game/core/levels");
    GameWorld::SetUp();
    for (const char* name : {"TestYard", "TestHouse"}) {
      auto& level = levels->levelInfoList.emplace_back();
      level.sceneAsset.sceneAssets = {{SceneConfiguration::Default, name}};
      // The shared dependency lets tests check that TestSky stays while one of its two levels
      // remains, and goes with the last.
      level.dependencySceneAssets.emplace_back().sceneAssets = {{SceneConfiguration::Default, "TestSky"}};
    }
  }
  void TearDown() override {
    // Reverse order of SetUp: the world comes down before the content beneath it is refreshed.
    GameWorld::TearDown();
    Content::Refresh();
  }

  // False both for a scene that cannot be found and for one that is found but has not finished
  // loading.
  bool IsLoaded(const char* name) {
    const Ref<Scene> scene = Scenes::Find(name);
    return scene && scene->isLoaded;
  }
  /// Until the picture is back.
  void FinishLoading() {
    // The limit of 1200 rounds turns a load that never ends into a failed check instead of a hang.
    // If the flag is down on entry, no frame runs at all.
    for (int frame = 0; SceneLoadingManager::IsLoadingOrFading && frame < 60 * 20; ++frame) Frames();
    EXPECT_FALSE(SceneLoadingManager::IsLoadingOrFading);
    EXPECT_TRUE(Loader().scenesLoadingInProgress.empty());
  }
  void Load(const char* name) {
    Loader().LoadScene(name);
    FinishLoading();
    // Loads that are meant to fail call the loader and FinishLoading directly, because this check
    // would not hold for them.
    EXPECT_EQ(Scenes::Active().name, name);
  }
};

TEST_F(SceneLoadingTest, ALevelIsAsItWasLeft) {
  AllowError("We should never end up here");
  Load("TestYard");
  EXPECT_TRUE(IsLoaded("TestSky"));
  SceneObject::FindFirst<TestLamp>()->isLit = true;
  const Ref<ProgressionEvent> first = ProgressionEventManager::Of("TestYard")->progressionEvents.front();
  ASSERT_TRUE(first->active);
  first->CompleteEvent(false);

  Load("TestHouse");
  EXPECT_FALSE(IsLoaded("TestYard"));
  // TestHouse has a lamp of its own, which must not pick up the state of the one lit in TestYard.
  EXPECT_FALSE(SceneObject::FindFirst<TestLamp>()->isLit);

  Load("TestYard");
  EXPECT_TRUE(SceneObject::FindFirst<TestLamp>()->isLit);
  // A lamp restored after its first physics step would pass the check above but leave false here.
  EXPECT_TRUE(TestLamp::wasLitInFirstStep);
  const auto& events = ProgressionEventManager::Of("TestYard")->progressionEvents;
  EXPECT_TRUE(events[0]->completed);
  // Completing the first event makes the second active, and that progress has to come back as
  // well.
  EXPECT_TRUE(events[1]->active && !events[1]->completed);

  // The same after the program was ended.
  Saves().SaveGameData();
  Frames(3);
  // A copy, so that the entries added in SetUp can be put back after the restart.
  const std::vector<LevelInfoResources::LevelInfo> list = levels->levelInfoList;
  Restart();
  levels->levelInfoList = list;
  Load("TestYard");
  EXPECT_TRUE(SceneObject::FindFirst<TestLamp>()->isLit);
}

TEST_F(SceneLoadingTest, ALevelCanReplaceItself) {
  Load("TestYard");
  // Going to false and back shows that the newest state wins; a lamp stuck at the first saved
  // value would fail in the second round.
  for (const bool lit : {true, false, true}) {
    SceneObject::FindFirst<TestLamp>()->isLit = lit;
    Load("TestYard");
    // Old and new scene share a name, so a second lamp would mean that the old one was still
    // there.
    EXPECT_EQ(SceneObject::FindAll<TestLamp>().size(), 1u);
    EXPECT_EQ(SceneObject::FindFirst<TestLamp>()->isLit, lit);
    EXPECT_TRUE(ProgressionEventManager::Of("TestYard"));
    EXPECT_TRUE(IsLoaded("TestSky"));
  }
}

TEST_F(SceneLoadingTest, AnUnknownSceneLeavesTheWorldAsItWas) {
  ExpectError("TestNowhere");
  ExpectError("the name is empty");
  AllowError("We should never end up here");
  Load("TestYard");
  for (const char* name : {"", "TestNowhere"}) {
    Loader().LoadScene(name, 0.5f, Color::Black(), true, true);
    FinishLoading();
    EXPECT_TRUE(IsLoaded("TestYard")) << name;
    EXPECT_EQ(Game().DiaryBlockedReasons, GameManager::DiaryBlockedState::None);
  }
  // After two failed requests the loader must still accept a good one.
  Load("TestHouse");
}

TEST_F(SceneLoadingTest, ALevelWhoseFileIsMissingLeavesNothingLoaded) {
  ExpectError("TestNowhere");
  AllowError("We should never end up here");
  // The catalogue knows this level, but its scene cannot be loaded, so the failure comes with a
  // dependency and a sound bank already listed for it.
  auto& missing = levels->levelInfoList.emplace_back();
  missing.sceneAsset.sceneAssets = {{SceneConfiguration::Default, "TestNowhere"}};
  missing.dependencySceneAssets.emplace_back().sceneAssets = {{SceneConfiguration::Default, "TestSky"}};
  missing.soundBanks.emplace_back("Music");
  Load("TestYard");
  // Comparing the whole map catches a changed number for a bank as well as an extra name.
  const std::map<std::string, int> banks = Sound::LoadedBanks();
  Loader().LoadScene("TestNowhere");
  FinishLoading();
  EXPECT_EQ(Sound::LoadedBanks(), banks);
  for (const bool held : {false, true}) {
    Loader().LoadSceneAdditive("TestNowhere", "", held);
    Frames(10);
    Loader().ProcessQueuedOperations();
    Frames(10);
    EXPECT_EQ(Sound::LoadedBanks(), banks);
  }
  Loader().UnloadScene("TestYard", false);
  Frames(20);
  // The failed level also listed TestSky. If it had kept its claim, TestSky would outlast
  // TestYard.
  EXPECT_FALSE(IsLoaded("TestSky"));
}

TEST_F(SceneLoadingTest, HeldLevelsComeInOneGoWhileTimeStandsStill) {
  Load("TestYard");
  std::vector<std::string> announced;
  Loader().SceneLoadedAndFaded.Add(&Game(), [&](const std::string& name) { announced.push_back(name); });
  Loader().LoadSceneAdditive("TestHouse", "", true);
  Loader().LoadSceneAdditive("TestHouse", "", true);  // only once
  Frames(20);
  EXPECT_FALSE(IsLoaded("TestHouse"));
  Loader().UnloadScene("TestYard", true);
  Loader().ProcessQueuedOperations();
  EXPECT_EQ(Time::Scale(), 0);
  Loader().ProcessQueuedOperations();  // joins the first
  Frames(20);
  EXPECT_EQ(Time::Scale(), 1);
  EXPECT_TRUE(IsLoaded("TestHouse"));
  EXPECT_FALSE(IsLoaded("TestYard"));
  EXPECT_TRUE(IsLoaded("TestSky"));  // both need it
  // One entry, although TestHouse was asked for twice and the queue was processed twice.
  EXPECT_EQ(announced, std::vector<std::string>{"TestHouse"});

  Loader().UnloadScene("TestHouse", false);
  Frames(20);
  EXPECT_FALSE(IsLoaded("TestSky"));
}

TEST_F(SceneLoadingTest, ADoorLeadsIntoALevelThatIsHeldAsANeighbour) {
  AllowError("We should never end up here");
  Load("TestYard");
  for (const bool held : {true, false}) {
    Loader().LoadSceneAdditive("TestHouse", "", held);
    Load("TestHouse");
    EXPECT_FALSE(IsLoaded("TestYard"));
    // Two managers would mean that TestYard stayed or that TestHouse came in a second time.
    EXPECT_EQ(SceneObject::FindAll<ProgressionEventManager>().size(), 1u);
    Load("TestYard");
  }
}

TEST_F(SceneLoadingTest, ALevelThatIsAskedForAgainIsNotUnloaded) {
  Load("TestYard");
  Loader().LoadSceneAdditive("TestHouse", "", false);
  Frames(20);
  Loader().UnloadScene("TestYard", true);
  // The unload is still queued at this point, so the later request has to override it.
  Loader().LoadSceneAdditive("TestYard", "", true);  // she turned round
  Loader().ProcessQueuedOperations();
  Frames(20);
  EXPECT_TRUE(IsLoaded("TestYard"));
}

TEST_F(SceneLoadingTest, ALevelThatArrivesDuringAPauseDoesNotCountItAsPlay) {
  Load("TestYard");
  EXPECT_TRUE(GameManager::GameplayStopwatch.IsRunning());
  Loader().LoadSceneAdditive("TestHouse", "", false);
  // No frame has run since the request, so the level arrives while the game is paused.
  Game().Pause();
  Frames(20);
  EXPECT_TRUE(IsLoaded("TestHouse"));
  EXPECT_FALSE(GameManager::GameplayStopwatch.IsRunning());
  Game().UnPause();
  EXPECT_TRUE(GameManager::GameplayStopwatch.IsRunning());
}

TEST_F(SceneLoadingTest, NothingOfTheOldWorldComesIntoTheNewOne) {
  Load("TestYard");
  Loader().LoadSceneAdditive("TestHouse", "", true);  // held, and nobody ever lets it go
  Game().Pause();
  Game().ReturnToStartScreen();
  FinishLoading();
  EXPECT_TRUE(SceneLoadingManager::IsInMainMenu());
  EXPECT_FALSE(IsLoaded("TestHouse"));
  EXPECT_FALSE(Game().InPauseMenu);
  EXPECT_EQ(Time::Scale(), 1);

  // Out again, several times: what a level needs is counted anew each time.
  for (int round = 0; round < 2; ++round) {
    Loader().LoadSceneFromMainMenu("TestYard");
    FinishLoading();
    EXPECT_FALSE(IsLoaded("StartScreen"));
    EXPECT_TRUE(IsLoaded("TestSky"));
    Loader().LoadMainMenu();
    FinishLoading();
  }
  // Third visit. If claims were never cleared, TestSky would have 3 by now and still 2 after the
  // unload below, and so would stay loaded.
  Loader().LoadSceneFromMainMenu("TestYard");
  FinishLoading();
  Loader().UnloadScene("TestYard", false);
  Frames(20);
  EXPECT_FALSE(IsLoaded("TestSky"));
}

TEST_F(SceneLoadingTest, ANeighbourOnItsWayDoesNotTakeTheCheckpointOfTheNextWorld) {
  AllowError("We should never end up here");
  for (const bool isHeld : {false, true}) {
    SCOPED_TRACE(isHeld);
    Load("TestYard");
    Loader().LoadSceneAdditive("TestHouse", "", isHeld);
    Loader().postSceneLoadActions.push_back(PostSceneLoadAction::LoadPlayerPositionAndZuvi);
    Loader().LoadScene("TestYard");
    // Looked up before a frame runs, while the name still leads to the old scene. The reference
    // turns null once that scene is gone, which ends the loop; until then the checkpoint request
    // must stand, even if TestHouse arrives first.
    const Ref<Scene> before = Scenes::Find("TestYard");
    for (int frame = 0; frame < 600 && before; ++frame) {
      EXPECT_TRUE(Loader().IsCheckpointRequested());
      Frames();
    }
    FinishLoading();
    EXPECT_FALSE(Loader().IsCheckpointRequested());
  }
}

TEST_F(SceneLoadingTest, AnUnknownLevelKeepsTheStartScreen) {
  ExpectError("TestNowhere");
  Loader().LoadMainMenu();
  FinishLoading();
  Loader().LoadSceneFromMainMenu("TestNowhere");
  FinishLoading();
  EXPECT_TRUE(SceneLoadingManager::IsInMainMenu());
}

TEST_F(SceneLoadingTest, TheCatalogueKnowsTheOrderOfLevels) {
  ExpectError("Could not find scene");
  const LevelInfoResources& catalogue = *LevelInfoResources::GetLevelInfoResources();
  const Scene yard("TestYard"), house("TestHouse"), sky("TestSky");
  EXPECT_EQ(catalogue.GetNextLevelName(yard), "TestHouse");
  EXPECT_EQ(catalogue.GetPreviousLevelName(yard), "");
  EXPECT_EQ(catalogue.GetNextLevelName(house), "");
  // The end of the list and a scene that is no level both give an empty name; the logged error
  // tells them apart.
  EXPECT_TRUE(log.empty());
  EXPECT_EQ(catalogue.GetNextLevelName(sky), "");
  EXPECT_TRUE(Logged("Could not find scene"));
  levels->sceneConfiguration = SceneConfiguration::StandaloneChinese;
  // The entry lists a Default asset and none for this configuration, so the path falls back to
  // Default.
  EXPECT_EQ(levels->levelInfoList[0].sceneAsset.AssetPath(), "TestYard");
}

TEST_F(SceneLoadingTest, NothingOverwritesWhatIsNotRestoredYet) {
  ExpectError("Saving progression while loading a scene");
  ExpectError("is not restored yet");
  AllowError("We should never end up here");
  Load("TestYard");
  ProgressionEventManager::Of("TestYard")->progressionEvents.front()->CompleteEvent(false);
  Load("TestHouse");
  // A component of the new scene saves as soon as it is born.
  Scenes::Loaded.Add(&Game(), [&](Scene& scene) {
    // Saves from inside the loaded callback, before the completed event has been restored. Writing
    // then would replace the stored completion with the fresh scene's state, which the last check
    // would reveal.
    if (scene.name == "TestYard") Saves().SaveProgression("TestYard", true);
  });
  Load("TestYard");
  EXPECT_TRUE(Logged("is not restored yet"));
  EXPECT_TRUE(ProgressionEventManager::Of("TestYard")->progressionEvents.front()->completed);
}
