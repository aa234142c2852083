/*
 * Checks how pausing, time scale and focus work together in the game manager. Time is shared by
 * all of them, so each test begins and ends the reasons itself and then reads the scale, the
 * paused reasons or the waits that ran meanwhile. Waits are measured by routines that raise a flag
 * when they are over, with 60 frames to the second.
 */
#include <algorithm>

#include "game/core/Clocks.h"
#include "game/core/UserEngagement.h"
#include "game/frontend/pause/PauseScreenEngagement.h"
#include "game/zuvi/device/Zuvi.h"
#include "tests/support/GameWorld.h"

using namespace VesperinYsra;
using State = GameManager::GameplayPausedState;

/// Asleep: only its state is read.
class TestZuvi : public Zuvi {};
COMPONENT(TestZuvi, Component) {}

class GameManagerTest : public GameWorld {
 public:
  // The wait is taken by value and lives in the routine; the flag is only pointed to, so it must
  // outlast the routine.
  Routine Wait(SimpleWait wait, bool* done) {
    co_await wait;
    *done = true;
  }
};

// Whatever stops the game, in whatever order it comes and goes: in the end time runs.
TEST_F(GameManagerTest, EveryOrderOfStoppingAndGoingOnEndsWithTimeRunning) {
  struct Reason {
    const char* name;
    std::function<void()> begin, end;
  };
  const Reason reasons[] = {
      {"pause menu", [&] { Game().Pause(); }, [&] { Game().UnPause(); }},
      {"reading", [&] { Game().IsReading = true, Game().UpdateTimeScale(); },
       [&] { Game().IsReading = false, Game().UpdateTimeScale(); }},
      {"scene queue",
       [&] {
         // The flag and the paused reason belong together, and both are taken back when the queue
         // ends.
         SceneLoadingManager::IsProcessingQueuedSceneOperations = true;
         Game().PauseGameplay(State::ProcessingSceneOperations);
       },
       [&] {
         SceneLoadingManager::IsProcessingQueuedSceneOperations = false;
         Game().ResumeGameplay(State::ProcessingSceneOperations);
       }},
      {"fast dialogue", [&] { GameManager::SetTimeScale(3); }, [&] { Game().UpdateTimeScale(); }},
  };
  // Permutations start from the sorted order, which is what lets the loop meet all 24 before it
  // stops. With 24 orders of ending for each, 576 runs follow one another on the same game, so a
  // leftover from one would show in the next.
  std::vector<int> begin{0, 1, 2, 3};
  do {
    std::vector<int> end{0, 1, 2, 3};
    do {
      std::string order;
      for (int i : begin) reasons[i].begin(), order += std::string("+") + reasons[i].name + " ";
      for (int i : end) reasons[i].end(), order += std::string("-") + reasons[i].name + " ";
      EXPECT_EQ(Time::Scale(), 1) << order;
      EXPECT_EQ(Game().GameplayPausedReasons, State::None) << order;
      EXPECT_TRUE(GameManager::GameplayStopwatch.IsRunning()) << order;
    } while (std::ranges::next_permutation(end).found);
  } while (std::ranges::next_permutation(begin).found);
}

TEST_F(GameManagerTest, FrozenTimeStopsTheWaitsOfOverlaysButNotOfTheMachine) {
  bool overlay = false, world = false, real = false;
  Game().Pause();
  Game().StartRoutine(Wait(WaitForSecondsFrozenUnscaled(0.5f), &overlay));
  Game().StartRoutine(Wait(WaitForSecondsRealWorld(0.5f), &world));
  Game().StartRoutine(Wait(Seconds(0.5f, Time::RealClock()), &real));
  Frames(60);
  // One second has passed for a wait of half a second: only the one on the real clock may be over.
  EXPECT_TRUE(!overlay && !world && real);
  Game().UnPause();
  GameManager::SetTimeScale(0);  // slow motion, but no pause
  Frames(40);
  EXPECT_TRUE(overlay && !world);
  // A device that appears meanwhile does not change how long the wait is.
  SceneObject& device = SceneObject::Create("Zuvi");
  // Switched off before the component is added, so that the device does not wake.
  device.SetActive(false);
  Zuvi::Instance = device.AddComponent<TestZuvi>();
  GameManager::SetTimeScale(1);
  // 20 frames are a third of a second, too short for the wait; with the 15 below it is 35 frames,
  // or 0.58 seconds.
  Frames(20);
  EXPECT_FALSE(world);
  Frames(15);
  EXPECT_TRUE(world);
}

TEST_F(GameManagerTest, ThePictureFitsTheScreen) {
  using Size = GameManager::Resolution;
  // The width given spans a box of 16 to 9, here 1920 by 1080. A 20 to 9 screen fills its width
  // and gets 864 lines; the 4 to 3 screen below is bound by the height and gets 1440 columns.
  EXPECT_EQ(GameManager::FitInto({2400, 1080}, 1920), (Size{1920, 864}));
  EXPECT_EQ(GameManager::FitInto({2048, 1536}, 1920), (Size{1440, 1080}));
  EXPECT_EQ(GameManager::FitInto({1280, 720}, 1920), (Size{1920, 1080}));
  EXPECT_EQ(GameManager::FitInto({1920, 1080}, 1280), (Size{1280, 720}));
}

TEST_F(GameManagerTest, LosingFocusShowsTheEngagementScreenOnce) {
  int shown = 0;
  UserEngagement::UserDisengaged.Add(&Game(), [&] { ++shown; });
  // Only an engaged user can be lost: the second loss of focus finds nobody engaged and tells no
  // one, and regaining focus does not engage the user again.
  UserEngagement::EngageUser();
  Game().OnFocusChanged(false);
  Game().OnFocusChanged(false);
  Game().OnFocusChanged(true);
  EXPECT_EQ(shown, 1);
  EXPECT_FALSE(UserEngagement::UserIsEngaged);
  EXPECT_EQ(UserEngagement::ActiveState(), UserEngagement::EngagementType::GamePausedScreen);

  UserEngagement::EngageUser();
  Game().Pause();
  Game().OnFocusChanged(false);  // the pause menu is enough
  EXPECT_TRUE(UserEngagement::UserIsEngaged);
}
