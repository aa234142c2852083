/*
 * Checks which controls a finger finds on the screen as the player's state, the input device and
 * waiting scripts change, and how a script takes the place of the player's input. The fixture
 * copies the real overlay under the managers and hands its controls to the InputManager. Tests
 * then change one condition at a time, let frames pass for the controls to come or go, and compare
 * the text from Shown. Receivers share one static current receiver, so there the order of Activate
 * and CancelEventAction matters.
 */
#include "game/frontend/touch/TouchControls.h"

#include "engine/input/TouchJoystick.h"
#include "engine/input/internal/TouchPlaces.h"
#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"
#include "game/scripting/actions/input/InputActions.h"
#include "game/services/localization/LocalizationManager.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/world/grid/GridPlatform.h"
#include "tests/support/PlayerWorld.h"

using namespace VesperinYsra;

namespace {

/// Ysra, the real overlay, and fingers on the screen.
class TouchControlsTest : public PlayerWorld {
 protected:
  using Receiver = EventAction_InputReceiver;
  TouchControls* controls = nullptr;

  void AddManagers(SceneObject& managers) override {
    PlayerWorld::AddManagers(managers);
    managers.AddComponent<LocalizationManager>();
    controls = Copy(Template::Named("overlay/Overlay"), &managers.GetTransform())
                   .GetComponentInChildren<TouchControls>(true)
                   .Get();
  }
  void SetUp() override {
    PlayerWorld::SetUp();
    // PlayerWorld::SetUp has to come first: it brings about the call of AddManagers, which fills
    // `controls`.
    InputManager::Instance->touchControls = controls;
    Block(-20, 0, 60, 1);
    Stand(0);
    input.Use(TestDevices::Kind::Touch);
    Frames(60);
  }
  void TearDown() override {
    // The flag is static and would outlive a test that failed before it could clear it.
    NPC::Platform::GridPlatform::IsActivated = false;
    PlayerWorld::TearDown();
  }
  /// What a finger finds on the screen.
  std::string Shown() const {
    std::string shown;
    const auto add = [&](const Ref<SceneObject>& part, const char* name) {
      const Vector2 middle = MiddleOnScreen(*part->GetComponent<RectTransform>());
      // A control can be active and yet moved out of view. Its middle decides, and only the far
      // edges are looked at.
      const bool isOnScreen = middle.x < float(Screen::Width()) && middle.y < float(Screen::Height());
      if (part->IsActiveInHierarchy() && isOnScreen) shown += std::string(name) + " ";
    };
    add(controls->joystick, "joystick");
    add(controls->jump, "jump");
    add(controls->interact, "interact");
    add(controls->diary, "diary");
    add(controls->settings, "settings");
    add(controls->interactFullScreen, "everywhere");
    return shown;
  }
  // Makes a receiver that already waits when it is returned.
  Receiver& Waiting(Receiver::Input input) {
    auto& receiver = Make<Receiver>("Wait");
    receiver.input = input;
    receiver.Activate();
    return receiver;
  }
};

}  // namespace

TEST_F(TouchControlsTest, ThereIsWhatSheCanDo) {
  EXPECT_EQ(Shown(), "joystick jump diary settings ");
  // Blocking takes away what moves her and leaves the diary and the settings; a locked movement,
  // tried next, takes the diary as well.
  controls->BlockControls = true;
  Frames(60);
  EXPECT_EQ(Shown(), "diary settings ");
  controls->BlockControls = false;
  ysra->LockMovement(false);
  Frames(60);
  EXPECT_EQ(Shown(), "settings ");
  ysra->UnlockMovement();
  NPC::Platform::GridPlatform::IsActivated = true;  // she steers something, with the whole screen
  Frames(60);
  EXPECT_EQ(Shown(), "jump interact diary settings ");
  NPC::Platform::GridPlatform::IsActivated = false;
  // Changing to another device and using it has to clear the whole screen, settings included.
  input.Use(TestDevices::Kind::Keyboard);
  input.Press("Return");
  Frames(60);
  EXPECT_EQ(Shown(), "");
}

TEST_F(TouchControlsTest, NothingStaysWhenSheGoes) {
  controls->diaryNotification->SetActive(true);  // the game ends while it tells of a new page
  Destroy(Ref<SceneObject>(ysra->object));
  Frames(2);
  EXPECT_EQ(Shown(), "");
  EXPECT_FALSE(controls->diaryNotification->IsActiveSelf());
}

TEST_F(TouchControlsTest, AStaticStickStandsInItsPlace) {
  const auto place = [&] {
    return controls->joystickComponent->GetComponent<RectTransform>()->anchoredPosition;
  };
  const Vector2 start = place();
  Input::PutFinger(1, {300, 500});
  Frames(2);
  EXPECT_NE(place(), start);  // it comes to the finger
  Input::LiftFinger(1);
  // The mode changes while the stick still stands where the finger was, so it has to go back to
  // its place and be fully opaque.
  GameManager::GameSettings().SetJoystickMode(TouchJoystickMode::Static);
  Frames(20);
  EXPECT_EQ(place(), start);
  EXPECT_EQ(controls->joystickComponent->GetComponent<CanvasGroup>()->alpha, 1);
}

TEST_F(TouchControlsTest, TheWholeScreenUsesThingsWhileAScriptWaits) {
  Receiver& lesson = Waiting(Receiver::Input::Interact);
  Receiver& other = Waiting(Receiver::Input::Jump);
  lesson.Activate();  // waits already
  Frames(2);
  other.CancelEventAction();
  EXPECT_FALSE(other.activated);
  Frames(2);
  EXPECT_NE(Shown().find("everywhere"), std::string::npos) << "the first one still waits";
  Receiver& last = Waiting(Receiver::Input::Interact);
  // `other` takes the single place of the current receiver from `last`. Its cancelling empties
  // that place and does not hand it back, hence the null pointer.
  other.Activate();
  other.CancelEventAction();  // takes away only itself
  EXPECT_EQ(Receiver::currentInputReceiver, nullptr);
  // Started again, `last` is the current receiver. Cancelling the older `lesson` then must not
  // take the full screen control away from it.
  last.CancelEventAction();
  last.Activate();
  lesson.CancelEventAction();
  Frames(2);
  EXPECT_NE(Shown().find("everywhere"), std::string::npos);

  int done = 0;
  last.ActionIsDone.Add(&last, [&](GameAction&) { ++done; });
  input.Press("Interact");
  Frames(2);
  EXPECT_EQ(done, 1);
  EXPECT_EQ(Shown().find("everywhere"), std::string::npos);
}

TEST_F(TouchControlsTest, AScriptWalksHerAsThePlayerWould) {
  auto& script = Make<EventAction_EmulateInput>("Script");
  using Type = InputEmulation::Action::InputType;
  // The last number is the duration in seconds. Both entries run side by side and not in turn:
  // Jump is down right after Activate, while the axis goes on for the whole second.
  script.inputActions = {{Type::Axis, "Horizontal", 1, 1}, {Type::PressAndHold, "Jump", 0, 0.1f}};
  int done = 0;
  script.ActionIsDone.Add(&script, [&](GameAction&) { ++done; });
  input.Push("Horizontal", -1);  // real input is not heard
  const float start = X();
  script.Activate();
  EXPECT_TRUE(InputManager::Instance->GetButtonDown("Jump", InputManager::InputType::Gameplay));
  // 50 frames are 0.83 seconds, too early for the end; with the 15 below it is 1.08 seconds, and
  // the action has reported its end once.
  Frames(50);
  EXPECT_GT(X(), start + 1);
  EXPECT_EQ(done, 0);
  Frames(15);
  EXPECT_EQ(done, 1);
  // The push to the left is still held, so she walks back past her start as soon as the script
  // lets go of the input.
  Until([&] { return X() < start; });
}
