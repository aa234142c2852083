#include "engine/input/Input.h"

#include <gtest/gtest.h>

#include "engine/input/TestDevices.h"
#include "engine/input/TouchControl.h"

using namespace engine;
using Kind = TestDevices::Kind;

namespace {

class InputTest : public testing::Test {
 protected:
  InputTest() {
    Input::Reset();
    Input::Start("content/input/mapping.json");
    devices.Use(Kind::Keyboard);
    Frame();
  }
  ~InputTest() { Input::Reset(); }

  void Frame(bool timeStandsStill = false) { Input::ReadDevices(timeStandsStill); }

  // How often the steps after a frame see the press.
  int PressesSeenBySteps(std::string_view action, int steps) {
    int seen = 0;
    for (int step = 0; step < steps; ++step) {
      Input::BeginPhysicsStep();
      seen += player.Pressed(action);
      Input::EndPhysicsStep();
    }
    return seen;
  }

  TestDevices devices;
  InputPlayer& player = Input::Player();
};

TEST_F(InputTest, ATapBetweenTwoFramesIsPressedOnceAndReleasedOnce) {
  devices.Press("Jump");
  Frame();
  EXPECT_TRUE(player.Pressed("Jump"));
  EXPECT_TRUE(player.Held("Jump"));
  Frame();
  EXPECT_FALSE(player.Pressed("Jump"));
  EXPECT_TRUE(player.Released("Jump"));
  Frame();
  EXPECT_FALSE(player.Released("Jump"));
}

TEST_F(InputTest, APressReachesExactlyOnePhysicsStep) {
  struct {
    const char* what;
    int stepsInFrame, stepsInNextFrame;
  } cases[] = {{"an ordinary frame", 1, 1}, {"a frame without a step", 0, 1}, {"a long frame", 3, 2}};
  for (const auto& row : cases) {
    devices.Press("Jump");
    Frame();
    int seen = PressesSeenBySteps("Jump", row.stepsInFrame);
    Frame();
    seen += PressesSeenBySteps("Jump", row.stepsInNextFrame);
    EXPECT_EQ(seen, 1) << row.what;
    for (int frame = 0; frame < 3; ++frame) Frame(), PressesSeenBySteps("Jump", 1);
  }
}

TEST_F(InputTest, APressWhileTimeStandsStillIsNotKept) {
  devices.Press("Jump");
  Frame(true);
  EXPECT_TRUE(player.Pressed("Jump"));
  Frame(true);
  Frame();
  EXPECT_EQ(PressesSeenBySteps("Jump", 2), 0);
}

TEST_F(InputTest, UnpluggingLetsGoAndTheNextDeviceTakesOver) {
  devices.Use(Kind::Gamepad);
  devices.Push("Horizontal", 0.7f);
  Frame();
  EXPECT_NEAR(player.Axis("Horizontal"), 0.7f, 0.001f);
  EXPECT_EQ(Input::LastActive()->kind, ControllerKind::Gamepad);

  devices.Unplug(Kind::Gamepad);
  Frame();
  EXPECT_EQ(player.Axis("Horizontal"), 0);
  EXPECT_EQ(Input::LastActive()->kind, ControllerKind::Keyboard);

  devices.Use(Kind::Keyboard);
  devices.Push("Horizontal", -1);
  Frame();
  EXPECT_EQ(player.Axis("Horizontal"), -1);
}

TEST_F(InputTest, AKeyboardLayoutIsAMapThatIsSwitched) {
  Controller& keyboard = *player.FirstController(ControllerKind::Keyboard);
  auto horizontalOf = [&](Key key) {
    keyboard.Feed(int(key), 1);
    Frame();
    float value = player.Axis("Horizontal");
    keyboard.Feed(int(key), 0);
    Frame();
    return value;
  };
  EXPECT_EQ(horizontalOf(Key::A), -1);
  EXPECT_EQ(horizontalOf(Key::Q), 0);
  for (ControllerMap& map : player.maps) {
    const InputMapCategory& category = Input::Configuration().categories[map.categoryId];
    if (category.HasTag("Localization")) map.enabled = category.name == "AZERTY";
  }
  EXPECT_EQ(horizontalOf(Key::A), 0);
  EXPECT_EQ(horizontalOf(Key::Q), -1);
  EXPECT_EQ(horizontalOf(Key::Left), -1);
}

TEST_F(InputTest, NamesWhatIsBoundOnEachDevice) {
  Controller& keyboard = *player.FirstController(ControllerKind::Keyboard);
  Controller& gamepad = Input::Plug(ControllerKind::Gamepad, "DualShock 4");
  EXPECT_EQ(player.GlyphName("Jump", keyboard), "Space");
  EXPECT_EQ(player.GlyphName("Jump", gamepad), "West");
  EXPECT_EQ(player.GlyphName("DebugMenu", gamepad), "");
}

TEST_F(InputTest, AFingerThatTapsIsThereForOneFrame) {
  devices.Use(Kind::Touch);
  devices.Tap({100, 50});
  Frame();
  ASSERT_EQ(Input::Touches().size(), 1u);
  EXPECT_EQ(Input::Touches()[0].phase, Touch::Phase::Began);
  EXPECT_EQ(Input::LastActive()->kind, ControllerKind::Touch);
  Frame();
  EXPECT_EQ(Input::Touches()[0].phase, Touch::Phase::Ended);
  Frame();
  EXPECT_TRUE(Input::Touches().empty());

  // The screen is a controller only as long as nothing else is used.
  devices.Use(Kind::Keyboard);
  devices.Press("Jump");
  Frame();
  EXPECT_EQ(Input::LastActive()->kind, ControllerKind::Keyboard);
  EXPECT_TRUE(player.Controllers(ControllerKind::Touch).empty());
}

TEST_F(InputTest, EveryActionCanBeDoneWithTheKeyboard) {
  for (const InputAction& action : Input::Configuration().actions) {
    if (action.isMotion) continue;
    EXPECT_TRUE(devices.Hold(action.name)) << action.name;
    Frame();
    EXPECT_TRUE(player.Held(action.name)) << action.name;
    devices.LetGoOfAll();
    Frame();
  }
}

}  // namespace
