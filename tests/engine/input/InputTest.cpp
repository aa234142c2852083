/*
 * Feeds made-up devices and checks what the player's actions and axes report in the frames that
 * follow. Input takes effect only when a frame runs, so each test feeds first, runs frames and
 * then asks. TestDevices works by the names of actions, while tests about single keys or the mouse
 * feed a Controller directly. JumpCounter shows how often one press is seen by frames and by
 * physics steps, which do not run in equal numbers.
 */
#include "engine/input/Input.h"

#include "engine/input/TestDevices.h"
#include "engine/input/TouchControl.h"
#include "engine/time/Time.h"
#include "tests/support/World.h"

using namespace engine;
using Kind = TestDevices::Kind;

namespace {

struct JumpCounter : Component {
  int inSteps = 0, inFrames = 0;
  void OnPhysicsStep() override { inSteps += Input::Player().Pressed("Jump"); }
  void OnFrame() override { inFrames += Input::Player().Pressed("Jump"); }
};
COMPONENT(JumpCounter, Component) {}

class InputTest : public World {
 protected:
  void SetUp() override {
    World::SetUp();
    devices.Use(Kind::Keyboard);
    Frames();
  }
  static InputPlayer& Player() { return Input::Player(); }

  TestDevices devices;
};

TEST_F(InputTest, ATapBetweenTwoFramesIsPressedOnceAndReleasedOnce) {
  // Goes down and up again before the frame. The frame still shows it as pressed and held, and the
  // release is put off to the next one.
  devices.Press("Jump");
  Frames();
  EXPECT_TRUE(Player().Pressed("Jump"));
  EXPECT_TRUE(Player().Held("Jump"));
  Frames();
  EXPECT_FALSE(Player().Pressed("Jump"));
  EXPECT_TRUE(Player().Released("Jump"));
  Frames();
  EXPECT_FALSE(Player().Released("Jump"));
}

TEST_F(InputTest, APressReachesEveryFrameOnceAndOnePhysicsStep) {
  struct {
    const char* what;
    double first, second;
  } cases[] = {{"ordinary frames", 1.0 / 60, 1.0 / 60},
               {"a frame without a step", 0.005, 0.02},
               {"a long frame", 0.05, 0.05}};
  // With 0.005 the first frame has no step, so the press must be kept for the step in the second.
  // With 0.05 a frame may hold several steps, and only one of them may see it.
  for (const auto& row : cases) {
    auto& counter = Make<JumpCounter>();
    devices.Press("Jump");
    FrameLoop::Run(row.first);
    FrameLoop::Run(row.second);
    Frames(3);
    EXPECT_EQ(counter.inSteps, 1) << row.what;
    EXPECT_EQ(counter.inFrames, 1) << row.what;
    Destroy(Ref(counter.object));
  }
}

TEST_F(InputTest, APressWhileTimeStandsStillIsNotKept) {
  auto& counter = Make<JumpCounter>();
  // At scale 0 frames go on but steps do not. Unlike a press in a short frame, this one is dropped
  // and reaches no step once time runs again, though the key still counts as held.
  Time::SetScale(0);
  devices.Hold("Jump");
  Frames(2);
  Time::SetScale(1);
  Frames(3);
  EXPECT_EQ(counter.inFrames, 1);
  EXPECT_EQ(counter.inSteps, 0);
  EXPECT_TRUE(Player().Held("Jump"));
}

TEST_F(InputTest, UnpluggingLetsGoAndTheNextDeviceTakesOver) {
  devices.Use(Kind::Gamepad);
  devices.Push("Horizontal", 0.7f);
  Frames();
  EXPECT_NEAR(Player().Axis("Horizontal"), 0.7f, 0.001f);
  EXPECT_EQ(Input::LastActive()->kind, ControllerKind::Gamepad);

  // The stick is still pushed here, so the axis must fall back to 0 by the unplugging alone.
  devices.Unplug(Kind::Gamepad);
  Frames();
  EXPECT_EQ(Player().Axis("Horizontal"), 0);
  EXPECT_EQ(Input::LastActive()->kind, ControllerKind::Keyboard);

  devices.Use(Kind::Keyboard);
  devices.Push("Horizontal", -1);
  Frames();
  EXPECT_EQ(Player().Axis("Horizontal"), -1);
}

TEST_F(InputTest, AMouseThatOnlyMovesLeavesThePressToTheKeyboard) {
  Controller& keyboard = *Player().FirstController(ControllerKind::Keyboard);
  Controller& mouse = Input::Plug(ControllerKind::Mouse, "Mouse");
  // The mouse moves in every call. Key 0 and button -1 stand for none, and keys are not let go, so
  // each call needs a key of its own to be a new press.
  const auto lastActiveAfter = [&](int key, int button) {
    mouse.FeedMotion(int(MouseElement::MoveX), 20);
    if (key) keyboard.Feed(key, 1);
    if (button >= 0) mouse.Feed(button, 1);
    Frames();
    return Input::LastActive()->kind;
  };
  EXPECT_EQ(lastActiveAfter(0, -1), ControllerKind::Mouse);
  EXPECT_EQ(lastActiveAfter(int(Key::E), -1), ControllerKind::Keyboard);
  EXPECT_EQ(lastActiveAfter(int(Key::F), int(MouseElement::LeftButton)), ControllerKind::Mouse);
}

TEST_F(InputTest, AKeyboardLayoutIsAMapThatIsSwitched) {
  Controller& keyboard = *Player().FirstController(ControllerKind::Keyboard);
  auto horizontalOf = [&](Key key) {
    keyboard.Feed(int(key), 1);
    Frames();
    float value = Player().Axis("Horizontal");
    // Let go again, so that the next key is measured from rest.
    keyboard.Feed(int(key), 0);
    Frames();
    return value;
  };
  EXPECT_EQ(horizontalOf(Key::A), -1);
  EXPECT_EQ(horizontalOf(Key::Q), 0);
  for (ControllerMap& map : Player().maps) {
    const InputMapCategory& category = Input::Configuration().categories[map.categoryId];
    // Of the maps tagged as layouts only AZERTY stays on. Maps without the tag are left as they
    // are, which is why the left arrow still works afterwards.
    if (category.HasTag("Localization")) map.enabled = category.name == "AZERTY";
  }
  EXPECT_EQ(horizontalOf(Key::A), 0);
  EXPECT_EQ(horizontalOf(Key::Q), -1);
  EXPECT_EQ(horizontalOf(Key::Left), -1);
}

TEST_F(InputTest, NamesWhatIsBoundOnEachDevice) {
  Controller& keyboard = *Player().FirstController(ControllerKind::Keyboard);
  Controller& gamepad = Input::Plug(ControllerKind::Gamepad, "DualShock 4");
  EXPECT_EQ(Player().GlyphName("Jump", keyboard), "Space");
  EXPECT_EQ(Player().GlyphName("Jump", gamepad), "West");
  // An action that has nothing bound on the device gives an empty name.
  EXPECT_EQ(Player().GlyphName("DebugLiftUp", gamepad), "");
}

TEST_F(InputTest, AFingerThatTapsIsThereForOneFrame) {
  devices.Use(Kind::Touch);
  Frames(3);  // the finger that shows the game a touch screen is gone again
  devices.Tap({100, 50});
  Frames();
  // Stops the test here if there is no touch, since the next line reads the first one.
  ASSERT_EQ(Input::Touches().size(), 1u);
  EXPECT_EQ(Input::Touches()[0].phase, Touch::Phase::Began);
  EXPECT_EQ(Input::LastActive()->kind, ControllerKind::Touch);
  Frames();
  EXPECT_EQ(Input::Touches()[0].phase, Touch::Phase::Ended);
  Frames();
  EXPECT_TRUE(Input::Touches().empty());

  // The screen is a controller only as long as nothing else is used.
  devices.Use(Kind::Keyboard);
  devices.Press("Jump");
  Frames();
  EXPECT_EQ(Input::LastActive()->kind, ControllerKind::Keyboard);
  EXPECT_TRUE(Player().Controllers(ControllerKind::Touch).empty());
}

TEST_F(InputTest, EveryActionCanBeDoneWithTheKeyboard) {
  for (const InputAction& action : Input::Configuration().actions) {
    // Motions are left out, as they are not asked for with Held.
    if (action.isMotion) continue;
    EXPECT_TRUE(devices.Hold(action.name)) << action.name;
    Frames();
    EXPECT_TRUE(Player().Held(action.name)) << action.name;
    // Without this and the frame after it, keys of one action would still be down while the next
    // is checked.
    devices.LetGoOfAll();
    Frames();
  }
}

}  // namespace
