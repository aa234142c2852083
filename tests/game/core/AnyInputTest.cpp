// Whatever is pressed, pulled out or left alone in a level: the game goes on, and afterwards can be played.
#include <filesystem>

#include "engine/app/Application.h"
#include "engine/base/Background.h"
#include "engine/input/TestDevices.h"
#include "engine/math/Random.h"
#include "engine/platform/Platform.h"
#include "engine/render/Screen.h"
#include "game/core/GameManager.h"
#include "game/core/Manager.h"
#include "game/core/UserEngagement.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/player/PlayerBehaviour.h"
#include "tests/support/World.h"

using namespace VesperinYsra;

// Keeps its saved data in the temporary folder and drives the game through simulated devices, so a
// round can plug, press and resize without real hardware.
class AnyInputTest : public World {
 public:
  using Kind = TestDevices::Kind;
  std::filesystem::path folder = temporary.path;
  TestDevices input;

  void SetUp() override {
    World::SetUp();
    // The folder is emptied before it becomes the data folder, so the game starts without earlier
    // saves.
    std::filesystem::remove_all(folder);
    Folders::SetData(folder);
    Background::SetExact(true);
  }

  // Random::Range leaves out its upper bound for whole numbers, so the index stays below the size.
  // The list must not be empty.
  template <class List>
  static auto& OneOf(List& list) {
    return list[size_t(Random::Range(0, int(std::size(list))))];
  }

  void DoAnything() {
    static constexpr Kind kinds[] = {Kind::Keyboard, Kind::Gamepad, Kind::Touch};
    const std::string& action = OneOf(Input::Configuration().actions).name;
    // The case labels are weights out of 32: unplugging has one chance, pressing an action three,
    // and the default the remaining 17, so pushing sideways prevails and she gets about.
    switch (Random::Range(0, 32)) {
      case 0:
        return input.Use(OneOf(kinds));
      case 1:
        return input.Unplug(OneOf(kinds));
      case 2:
        return input.Plug(OneOf(kinds));
      case 3:
        return Application::ChangeFocus(!Application::HasFocus());
      case 4:
        return Screen::SetResolution(Random::Range(1, 3000), Random::Range(1, 2000));
      case 5:
        return input.LetGoOfAll();
      case 6:
      case 7: {
        Controller& any = *OneOf(Input::Controllers());
        // The value is -1, 0 or 1, and it goes to any element, whether that is a button or an
        // axis.
        return any.Feed(Random::Range(0, any.ElementCount()), float(Random::Range(-1, 2)));
      }
      case 8:
      case 9:
        return input.Tap(
            {Random::Value() * float(Screen::Width()), Random::Value() * float(Screen::Height())});
      case 10:
      case 11:
      case 12:
        return void(input.Press(action));
      case 13:
      case 14:
        return void(input.Hold(action));
      default:
        return void(input.Push("Horizontal", float(Random::Range(-1, 2))));
    }
  }

  // Waits at least 60 frames, since a load that was just asked for may not have raised its flag
  // yet, and at most 1200, so a load that hangs fails the test instead of blocking it.
  static void FinishLoading() {
    for (int frame = 0; frame < 1200 && (frame < 60 || SceneLoadingManager::IsLoadingOrFading); ++frame)
      Frames();
    // A failed assertion leaves only this function; the caller goes on with the failure recorded.
    ASSERT_FALSE(SceneLoadingManager::IsLoadingOrFading);
  }
  static void EnterLevel() {
    Manager::StartGame("Level_1_1_YsrasHouse");
    FinishLoading();
  }

  /// As somebody who comes back to the game would.
  void ComeBack() {
    Application::ChangeFocus(true);
    // Values fed straight into a controller are let go here, before the simulated devices release
    // what they hold; a stuck key would disturb the presses below.
    for (const auto& controller : Input::Controllers()) controller->LetGo();
    input.LetGoOfAll();
    input.Use(Kind::Keyboard);
    Frames(10);
    FinishLoading();
    if (!UserEngagement::UserIsEngaged) input.Press("ResumeGame");
    Frames(10);
    GameManager::Instance->UnPause();
    // They had left for the start screen, and may have begun the story anew.
    constexpr int twoMinutes = 2 * 60 * 60;
    for (int frame = 0; frame < twoMinutes && GameManager::Instance->InIntroFlow; ++frame) Frames();
    FinishLoading();
    // Without a player no level is running, so one is entered from scratch.
    if (!PlayerBehaviour::Instance) EnterLevel();
    Frames(200);
    // The diary or a letter lies open.
    if (Time::Scale() == 0) input.Press("Return");
    Frames(200);
  }
};

TEST_F(AnyInputTest, LeaveTheGamePlayable) {
  EnterLevel();
  input.Use(Kind::Keyboard);
  // They start the wrong way round, so the first position replaces both.
  float least = 1e9f, most = -1e9f;
  for (int round = 0; round < 25; ++round) {
    SCOPED_TRACE(round);
    for (int i = 0; i < 100; ++i) {
      DoAnything();
      Frames(Random::Range(1, 12));
    }
    ComeBack();
    ASSERT_TRUE(log.empty()) << log.front();
    ASSERT_TRUE(GameManager::Instance && PlayerBehaviour::Instance);
    ASSERT_TRUE(UserEngagement::UserIsEngaged);
    ASSERT_EQ(Time::Scale(), 1);
    const float x = PlayerBehaviour::Instance->transform->Position().x;
    least = std::min(least, x), most = std::max(most, x);
  }
  // A player who is stuck would pass every check above; the spread of her positions shows that the
  // input really moved her.
  EXPECT_GT(most - least, 3) << "she came around";
}
