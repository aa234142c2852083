/*
 * Holds keys, pushes axes and registers emulated input, then asks InputManager for the same action
 * as gameplay, as a menu and as a reading that cannot be blocked. Much of it rests on the
 * difference between these three: a block or a running script takes input from one reading and
 * leaves it to another. The remaining tests follow the controller in use, the keyboard layout and
 * vibration.
 */
#include "game/services/input/InputManager.h"

#include "engine/input/TestDevices.h"
#include "game/core/saves/GameSettings.h"
#include "game/player/PlayerBehaviour.h"
#include "tests/support/GameWorld.h"

using namespace VesperinYsra;

namespace {

using InputType = InputManager::InputType;
using Blocked = InputManager::BlockedInput;
using Emulated = InputEmulation::Action;

class InputManagerTest : public GameWorld {
 protected:
  TestDevices devices;
  InputManager& input() { return *InputManager::Instance; }
  void AddManagers(SceneObject& group) override { group.AddComponent<InputManager>(); }
  void SetUp() override {
    GameWorld::SetUp();
    devices.Use(TestDevices::Kind::Keyboard);
    Frames();
  }
  // Lists the readings that hear the action, in a fixed order, so that one comparison shows both
  // who hears it and who does not. "menu all" means that gameplay alone is blocked.
  std::string Heard(std::string_view action) {
    std::string who;
    if (input().GetButton(action, InputType::Gameplay)) who += "gameplay ";
    if (input().GetButton(action, InputType::Menu)) who += "menu ";
    if (input().GetButton(action, InputType::Unblockable)) who += "all";
    return who;
  }
  // Shared, because the manager keeps the input while the test holds on to it to ask later whether
  // it is still running.
  static std::shared_ptr<Emulated> Emulate(Emulated::InputType type, const char* name, float value,
                                           float duration) {
    return std::make_shared<Emulated>(type, name, value, duration);
  }
};

}  // namespace

TEST_F(InputManagerTest, EachKindOfReadingHearsItsOwnBlocks) {
  // Jump stays held through the whole test, so a lifted block shows at once. Blocks on a single
  // input silence gameplay alone; InputBlocked and BlockAllInputForOneFrame() silence menus as
  // well. The two that last one frame need no clearing and are over after the next Frames().
  devices.Hold("Jump");
  Frames();
  EXPECT_EQ(Heard("Jump"), "gameplay menu all");

  input().blockedInputsFromEA = {Blocked::Jump};
  EXPECT_EQ(Heard("Jump"), "menu all");
  input().blockedInputsFromEA = {};

  input().InputBlocked = true;
  EXPECT_EQ(Heard("Jump"), "all");
  input().InputBlocked = false;

  input().BlockAllInputForOneFrame();
  EXPECT_EQ(Heard("Jump"), "all");
  Frames();
  EXPECT_EQ(Heard("Jump"), "gameplay menu all");

  input().BlockInputForOneFrame(Blocked::Jump);
  EXPECT_EQ(Heard("Jump"), "menu all");
  Frames();
  EXPECT_EQ(Heard("Jump"), "gameplay menu all");
}

TEST_F(InputManagerTest, BlockedDirectionsGoByWhereSheLooks) {
  SceneObject& asleep = SceneObject::Create("Ysra");
  // Of the player just facingRight is needed here, so her object sleeps.
  asleep.SetActive(false);
  PlayerBehaviour& player = asleep.AddComponent<PlayerBehaviour>();
  PlayerBehaviour::Instance = player;
  // Forward and Back turn with her: facing right, Forward blocks +1 and lets -1 through; facing
  // left it is the other way round. Up and Down keep to their half of the vertical axis, as the
  // last row shows, where Down leaves a horizontal push alone.
  struct {
    bool facesRight;
    Blocked blocked;
    const char* axis;
    float pushed, heard;
  } cases[] = {
      {true, Blocked::Forward, "Horizontal", 1, 0},  {true, Blocked::Forward, "Horizontal", -1, -1},
      {false, Blocked::Forward, "Horizontal", 1, 1}, {false, Blocked::Forward, "Horizontal", -1, 0},
      {true, Blocked::Back, "Horizontal", -1, 0},    {false, Blocked::Back, "Horizontal", 1, 0},
      {true, Blocked::Up, "Vertical", 1, 0},         {true, Blocked::Up, "Vertical", -1, -1},
      {true, Blocked::Down, "Vertical", -1, 0},      {true, Blocked::Down, "Horizontal", -1, -1},
  };
  for (const auto& row : cases) {
    player.facingRight = row.facesRight;
    input().blockedInputsFromState = {row.blocked};
    devices.Push(row.axis, row.pushed);
    Frames();
    EXPECT_EQ(input().GetAxis(row.axis, InputType::Gameplay), row.heard)
        << row.axis << row.pushed << int(row.blocked);
    // A menu that opens meanwhile is moved through as ever.
    EXPECT_EQ(input().GetAxis(row.axis, InputType::Menu), row.pushed)
        << row.axis << row.pushed << row.facesRight;
    // The next row has to start from an axis at rest.
    devices.LetGoOfAll();
    Frames();
  }

  PlayerBehaviour::Instance = nullptr;  // somebody else is steered
  // Both directions are blocked, yet without a player there is no way to face, and the push comes
  // through.
  input().blockedInputsFromState = {Blocked::Forward, Blocked::Back};
  devices.Push("Horizontal", 1);
  Frames();
  EXPECT_EQ(input().GetAxis("Horizontal", InputType::Gameplay), 1);
}

TEST_F(InputManagerTest, WhileAScriptPlaysGameplayHearsNothingElse) {
  devices.Hold("Interact");
  devices.Push("Vertical", 1);
  Frames();
  // Both inputs run from the moment they are registered. After 15 frames (0.25 seconds) the 0.2 of
  // right are over and left takes effect; after 30 (0.5 seconds) the 0.4 of left are over too. If
  // left waited for right, it would last until 0.6 and still be running.
  const auto right = Emulate(Emulated::InputType::Axis, "Horizontal", 1, 0.2f);
  const auto left = Emulate(Emulated::InputType::Axis, "Horizontal", -1, 0.4f);
  input().RegisterEmulatedInput(right);
  input().RegisterEmulatedInput(left);
  EXPECT_EQ(Heard("Interact"), "menu all");
  EXPECT_EQ(input().GetAxis("Vertical", InputType::Gameplay), 0);
  EXPECT_EQ(input().GetAxis("Horizontal", InputType::Gameplay), 1);  // the first one counts
  GameManager::SetTimeScale(0);                                      // its time is real time
  Frames(15);
  EXPECT_FALSE(input().ContainsEmulatedInput(right));
  EXPECT_EQ(input().GetAxis("Horizontal", InputType::Gameplay), -1);
  Frames(15);
  EXPECT_FALSE(input().isEmulatingInput());
  EXPECT_EQ(Heard("Interact"), "gameplay menu all");
}

TEST_F(InputManagerTest, APressMadeByCodeIsSeenByOneFrame) {
  // The duration of 1 does not stretch a press: it counts as going down, not as being held, and is
  // gone after one frame.
  input().RegisterEmulatedInput(Emulate(Emulated::InputType::Press, "Jump", 0, 1));
  EXPECT_TRUE(input().GetButtonDown("Jump", InputType::Gameplay));
  EXPECT_FALSE(input().GetButton("Jump", InputType::Gameplay));
  Frames();
  EXPECT_FALSE(input().isEmulatingInput());
}

TEST_F(InputManagerTest, TheControlsOnTheScreenFollowTheHands) {
  std::vector<std::string> told;
  // Records each change in order. The keyboard was already in use from SetUp(), so the first entry
  // is the finger.
  input().ActiveControllerChanged.Add(&input(), [&](Controller& controller) {
    if (controller.kind == ControllerKind::Keyboard) told.push_back("keyboard");
    if (controller.kind == ControllerKind::Mouse) told.push_back("mouse");
    if (controller.kind == ControllerKind::Gamepad) told.push_back("gamepad");
    if (controller.kind == ControllerKind::Touch) told.push_back("touch");
  });
  int changes = 0;
  input().OnTouchInputChanged.Add(&input(), [&] { ++changes; });
  EXPECT_FALSE(input().IsUsingTouchInput());

  Input::PutFinger(1, {50, 50});
  Frames();
  EXPECT_TRUE(input().IsUsingTouchInput());
  EXPECT_EQ(changes, 1);
  Input::LiftFinger(1);
  devices.Press("Jump");
  Frames();
  EXPECT_FALSE(input().IsUsingTouchInput());
  EXPECT_EQ(changes, 2);

  Controller& mouse = Input::Plug(ControllerKind::Mouse, "Mouse");
  // No "mouse" may turn up in the list below, as the keyboard is already active.
  mouse.Feed(int(MouseElement::LeftButton), 1);  // the same controller as the keyboard
  Frames(2);
  devices.Use(TestDevices::Kind::Gamepad);
  devices.Press("Jump");
  Frames(2);
  EXPECT_TRUE(input().IsActiveControllerValid());
  EXPECT_EQ(told, (std::vector<std::string>{"touch", "keyboard", "gamepad"}));

  // With the active controller gone, the manager falls back to the keyboard and not to touch.
  devices.Unplug(TestDevices::Kind::Gamepad);
  Frames();
  EXPECT_FALSE(input().IsUsingTouchInput());
  EXPECT_EQ(input().GetLastActiveController()->kind, ControllerKind::Keyboard);
}

TEST_F(InputManagerTest, OneKeyboardLayoutAtATime) {
  // Asks for the name anew at each call, so it shows the layout that is on at that moment.
  const auto zuviKey = [&] {
    const Controller& keyboard = *input().playerInput().FirstController(ControllerKind::Keyboard);
    return input().playerInput().GlyphName("Zuvi", keyboard);
  };
  EXPECT_EQ(zuviKey(), "Q");
  input().SwitchKeyboardMap(2, KeyboardMapTags::Localization);
  EXPECT_EQ(zuviKey(), "A");
  input().SwitchKeyboardMap(1, KeyboardMapTags::Localization);
  EXPECT_EQ(zuviKey(), "Q");
}

TEST_F(InputManagerTest, VibrationFollowsTheSettingAndAlwaysEnds) {
  Controller& gamepad = Input::Plug(ControllerKind::Gamepad, "Xbox Pad");
  gamepad.driveMotors = [](float, float) {};
  // The strength is limited to 1, so asking for 3 reads back as 1.
  input().Vibrate(3);
  EXPECT_EQ(input().GetVibrationValue(), 1);
  GameManager::GameSettings().SetVibration(false);
  // Stopping must work with the setting already off, or a vibration begun before would go on. A
  // new one is then ignored.
  input().StopVibration();
  EXPECT_EQ(input().GetVibrationValue(), 0);
  input().Vibrate(1);
  EXPECT_EQ(input().GetVibrationValue(), 0);
}
