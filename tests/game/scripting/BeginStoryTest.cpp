/*
 * Plays the passage from the start screen into the house scene on a temporary data folder, and
 * checks what is left when it ends or is given up. SetUp loads the start screen and lets it run
 * for 150 frames; the tests then start the story through StartScreenManager or by running its
 * routine. They step frames until a scene, a fade or the player has reached the expected state.
 * Scenes replace each other on the way, so what belongs to the new one is read afresh through
 * Instance.
 */
#include "game/scripting/actions/story/EventAction_BeginStory.h"

#include <filesystem>

#include "engine/base/Background.h"
#include "engine/platform/Platform.h"
#include "game/camera/CameraInGame.h"
#include "game/core/GameManager.h"
#include "game/frontend/start/StartScreenManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/input/InputManager.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/overlay/GraphicsManager.h"
#include "tests/support/World.h"

using namespace VesperinYsra;

/// The start screen as the game has it, with "New game" chosen.
class BeginStoryTest : public World {
 protected:
  std::filesystem::path folder;

  void SetUp() override {
    World::SetUp();
    Background::SetExact(true);
    folder = temporary.path;
    Folders::SetData(folder);
    Scenes::LoadNow("StartScreen");
    Frames(150);
  }

  // The condition is asked before each frame, so one that already holds costs no frame. A second
  // counts as sixty frames: a limit of 4 allows 240 tries, and then the answer is false.
  template <class Condition>
  static bool Comes(Condition holds, float seconds) {
    for (int frame = 0; frame < seconds * 60; ++frame) {
      if (holds()) return true;
      Frames();
    }
    return false;
  }
  static bool IsLoaded(const char* scene) {
    const Ref<Scene> found = Scenes::Find(scene);
    return found && found->isLoaded;
  }
};

TEST_F(BeginStoryTest, FilmsThatCannotBePlayedKeepNobodyFromTheGame) {
  ExpectError("NoSuchFilm.mkv cannot be played");
  EventAction_BeginStory& story = *EventAction_BeginStory::Instance;
  story.part1NoSubtitles = story.part2 = "NoSuchFilm";
  StartScreenManager::Instance->StartNewGameFlow();
  ASSERT_TRUE(
      Comes([] { return IsLoaded(EventAction_BeginStory::ysrasHouseScene) && !IsLoaded("StartScreen"); }, 4));
  ASSERT_TRUE(Comes([] { return !GraphicsManager::Instance->IsFadingScreen; }, 1));
  Frames(2);
  EXPECT_FALSE(GameManager::Instance->InIntroFlow);
  EXPECT_TRUE(Comes([] { return !PlayerBehaviour::Instance->PlayerLocked(); }, 10)) << "she has got up";
  EXPECT_FALSE(EventAction_BeginStory::Instance) << "its work is done";
}

TEST_F(BeginStoryTest, GivenUpDuringAFilmItEndsInAFreshStartScreen) {
  StartScreenManager::Instance->StartNewGameFlow();
  ASSERT_TRUE(Comes([] { return GraphicsManager::Instance->moviePlayer->isPlayingFullScreen(); }, 3));
  // These two handles turn empty when their objects are destroyed. That is how the test tells that
  // the old story and the old start screen are gone, although Instance is filled again by new
  // ones.
  const Ref<EventAction_BeginStory> story = EventAction_BeginStory::Instance;
  const Ref<StartScreenManager> before = StartScreenManager::Instance;
  story->InterruptFlowAndReturnToMenu();
  ASSERT_TRUE(Comes([&] { return !story; }, 6));
  EXPECT_TRUE(IsLoaded("StartScreen"));
  EXPECT_FALSE(IsLoaded(EventAction_BeginStory::ysrasHouseScene));
  EXPECT_FALSE(before);
  EXPECT_TRUE(EventAction_BeginStory::Instance) << "the next new game can begin";
  EXPECT_FALSE(GraphicsManager::Instance->moviePlayer->isPlaying);
  EXPECT_FALSE(PlayerBehaviour::Instance || CameraInGame::Instance);
  EXPECT_FALSE(InputManager::Instance->InputBlocked);
  EXPECT_FALSE(GameManager::Instance->InIntroFlow);
}

TEST_F(BeginStoryTest, ANewStartScreenLeavesOnlyItsOwnAction) {
  Scenes::LoadNow("StartScreen");
  Frames(2);
  EXPECT_EQ(SceneObject::FindAll<EventAction_BeginStory>().size(), 1u);
}

TEST_F(BeginStoryTest, TheDesktopSequenceEndsInTheLevelToo) {
  ExpectError("NoSuchFilm.mkv cannot be played");
  EventAction_BeginStory& story = *EventAction_BeginStory::Instance;
  story.part1NoSubtitles = story.part2 = "NoSuchFilm";
  // Runs the sequence as a routine on the story itself, without StartNewGameFlow in front of it.
  story.StartRoutine(story.StartNewGame());
  ASSERT_TRUE(Comes([] { return !EventAction_BeginStory::Instance; }, 4));
  EXPECT_TRUE(IsLoaded(EventAction_BeginStory::ysrasHouseScene) && !IsLoaded("StartScreen"));
  EXPECT_FALSE(GraphicsManager::Instance->IsFadingScreen);
}
