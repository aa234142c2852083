/*
 * Puts fingers on a small screen and checks what the player's axes and buttons make of them. SetUp
 * builds the canvas with its controls and puts touch into use; the tests then move fingers by
 * number, run a frame and read Input::Player(), just as they would for a keyboard. A control holds
 * on to the finger that started on it, and much of what is tested here is when that bond begins,
 * ends or goes to another finger.
 */
#include "engine/input/TestDevices.h"
#include "engine/input/TouchButton.h"
#include "engine/input/TouchJoystick.h"
#include "engine/render/Screen.h"
#include "tests/engine/ui/Parts.h"
#include "tests/support/World.h"

using namespace engine;

namespace {

// A screen of 400 by 300 with a joystick in the lower left corner and a button in the lower right one.
class TouchControlTest : public World {
 protected:
  void SetUp() override {
    World::SetUp();
    Screen::SetResolution(400, 300);
    canvas = &MakeCanvas();
    // Equal to the resolution, so a canvas unit is a pixel and finger positions can be compared
    // directly with the places and sizes below.
    canvas->referenceSize = {400, 300};
    // Stretched by its anchors from x = 0 to 200 over the whole height. It draws nothing and
    // serves as the region of the joystick.
    RectTransform& left = Part(*canvas, "Left half", {0, 0}, {0.5f, 1});
    // Centred on (80, 80) and 100 wide, so it covers 30 to 130 both ways.
    RectTransform& ring = Part(*canvas, "Joystick", {0, 0}, {0, 0}, {80, 80}, {100, 100});
    ring.object->AddComponent<Image>();
    ring.object->AddComponent<CanvasGroup>();
    joystick = &ring.object->AddComponent<TouchJoystick>();
    joystick->region = &left;
    // Pixels of travel for a full push: 25 give 0.5, and 50 or more give 1.
    joystick->range = 50;
    // Hangs on the lower right corner: its centre is at (400 - 60, 60) = (340, 60), and it covers
    // x from 300 to 380.
    RectTransform& jump = Part(*canvas, "Jump", {1, 0}, {1, 0}, {-60, 60}, {80, 80});
    jump.object->AddComponent<Image>();
    button = &jump.object->AddComponent<TouchButton>();
    button->element = "Jump";
    devices.Use(TestDevices::Kind::Touch);
    Frames(2);
  }
  static InputPlayer& Player() { return Input::Player(); }

  Ref<Canvas> canvas;
  Ref<TouchJoystick> joystick;
  Ref<TouchButton> button;
  TestDevices devices;
};

TEST_F(TouchControlTest, AFingerDoesWhatAKeyDoesInTheSameFrame) {
  Input::PutFinger(1, {340, 60});
  Frames();
  EXPECT_TRUE(Player().Pressed("Jump"));
  Input::PutFinger(1, {10, 250});  // a thumb slips, and still holds
  Frames();
  EXPECT_TRUE(Player().Held("Jump"));
  Input::LiftFinger(1);
  Frames();
  EXPECT_TRUE(Player().Released("Jump"));
}

TEST_F(TouchControlTest, TheStickIsPushedAsFarAsTheFingerGoes) {
  // Without snapping, the push counts from where the finger went down: (95 - 70) / 50 = 0.5, and
  // 220 / 50 is held to 1. With snapping it counts from the middle of the ring, so a finger that
  // has not moved gives (55 - 80) / 50 = -0.5.
  struct {
    bool snaps;
    Vector2 down, then, pushed;
  } cases[] = {{false, {70, 80}, {95, 80}, {0.5f, 0}},
               {false, {80, 80}, {80, 300}, {0, 1}},
               {true, {55, 80}, {55, 80}, {-0.5f, 0}}};
  for (const auto& row : cases) {
    joystick->snapsToTouch = row.snaps;
    Input::PutFinger(1, row.down);
    // Down and moved before a frame has run: the push must still count from the first position.
    Input::PutFinger(1, row.then);
    Frames();
    EXPECT_NEAR(Player().Axis("Horizontal"), row.pushed.x, 0.01f);
    EXPECT_NEAR(Player().Axis("Vertical"), row.pushed.y, 0.01f);
    Input::LiftFinger(1);
    Frames(2);
    EXPECT_EQ(Player().Axis("Horizontal"), 0);
  }
}

TEST_F(TouchControlTest, TheRegionStartsItAndOtherControlsKeepTheirFingers) {
  Input::PutFinger(1, {100, 250});
  Frames();
  // The finger is inside the region but above the ring, which ends at y = 130. With
  // regionAcceptsTouches still off, that starts nothing.
  EXPECT_FALSE(joystick->Value().Length() > 0);
  Input::LiftFinger(1);
  Frames(2);

  joystick->regionAcceptsTouches = joystick->onlyRegionStarts = joystick->movesToTouch =
      joystick->hideWhenIdle = true;
  // Enough frames for the ring to fade out fully; the same number below lets it come back to 1.
  Frames(20);
  EXPECT_EQ(joystick->GetComponent<CanvasGroup>()->alpha, 0);
  Input::PutFinger(1, {100, 200});
  Input::PutFinger(1, {150, 200});
  Frames(20);
  EXPECT_NEAR(Player().Axis("Horizontal"), 1, 0.01f);
  EXPECT_EQ(joystick->GetComponent<CanvasGroup>()->alpha, 1);
  Input::LiftFinger(1);
  Frames(2);

  // Centred on (50, 250), inside the joystick's region. A finger that goes down here belongs to
  // the Button; if the stick took it, the 40 pixels to the right would read as 0.8.
  RectTransform& over = Part(*canvas, "Over", {0, 1}, {0, 1}, {50, -50}, {60, 60});
  over.object->AddComponent<Image>();
  over.object->AddComponent<Button>();
  Frames();
  Input::PutFinger(1, {50, 250});
  Input::PutFinger(1, {90, 250});
  Frames();
  EXPECT_EQ(Player().Axis("Horizontal"), 0);
}

TEST_F(TouchControlTest, WhenItAppearsAThumbThatRestsInItsPlaceSteersAtOnce) {
  joystick->restingRegion = joystick->region;
  joystick->regionAcceptsTouches = true;
  // The first finger rests in the left half and steers, the second is beyond x = 200 and does not.
  for (const auto& [down, pushed] : {std::pair{Vector2{100, 200}, 1}, {Vector2{250, 200}, 0}}) {
    joystick->object->SetActive(false);
    Frames();
    Input::PutFinger(1, down);
    Input::PutFinger(1, down + Vector2{50, 0});
    Frames(2);
    EXPECT_EQ(Player().Axis("Horizontal"), 0);
    joystick->object->SetActive(true);
    Frames();
    // The 50 pixels were travelled while the joystick was hidden, and still count from where the
    // finger went down: 50 / 50 = 1.
    EXPECT_NEAR(Player().Axis("Horizontal"), pushed, 0.01f);
    Input::LiftFinger(1);
    Frames(2);
  }
}

TEST_F(TouchControlTest, OfAPalmAndAThumbTheOneThatPushesSteers) {
  // A finger has to travel further than this before it steers. Finger 2 goes from 90 to 97, which
  // is 7 and rests; at 115 it has gone 25, and the push is the whole 25 / 50 = 0.5.
  joystick->restRange = 8;
  Input::PutFinger(1, {60, 80});  // the palm
  Frames();
  Input::PutFinger(2, {90, 80});
  Frames();
  Input::PutFinger(2, {97, 80});  // rolls
  Frames();
  EXPECT_EQ(Player().Axis("Horizontal"), 0);
  Input::PutFinger(2, {115, 80});
  Frames();
  EXPECT_NEAR(Player().Axis("Horizontal"), 0.5f, 0.01f);
  // The palm now moves 50 as well, but the thumb already steers and keeps the stick.
  Input::PutFinger(1, {10, 80});
  Frames();
  EXPECT_NEAR(Player().Axis("Horizontal"), 0.5f, 0.01f);
  Input::LiftFinger(2);
  Input::LiftFinger(1);
  Frames();
  EXPECT_EQ(Player().Axis("Horizontal"), 0);
}

TEST_F(TouchControlTest, AButtonIsHeldUntilItsLastFingerLifts) {
  Input::PutFinger(1, {340, 60});
  Input::PutFinger(2, {350, 60});
  Frames();
  Input::LiftFinger(1);
  Frames();
  EXPECT_TRUE(Player().Held("Jump"));
  Input::LiftFinger(2);
  Frames();
  EXPECT_FALSE(Player().Held("Jump"));
}

TEST_F(TouchControlTest, WhatIsHiddenLetsGo) {
  Input::PutFinger(1, {340, 60});
  Frames();
  button->object->SetActive(false);
  Frames();
  // Finger 1 is still down, so hiding the button must end the hold without waiting for a lift.
  EXPECT_FALSE(Player().Held("Jump"));
  EXPECT_FALSE(devices.Hold("Jump"));
}

TEST_F(TouchControlTest, AFingerThatLeavesWhileAKeyIsInUseDoesNotBlockTheNextOne) {
  Input::PutFinger(1, {340, 60});
  Input::PutFinger(2, {100, 100});
  Frames();
  TestDevices keyboard;
  keyboard.Plug(TestDevices::Kind::Keyboard);
  keyboard.Press("Interact");
  Frames(2);
  // The key press puts the keyboard into use, and the button lets go although its finger still
  // rests there. The fingers then lift while touch is not in use; the button and the stick have to
  // forget them even so, or fingers 3 and 4 would find both taken.
  EXPECT_FALSE(Player().Held("Jump"));
  Input::LiftFinger(1);
  Input::LiftFinger(2);
  Frames(2);

  Input::PutFinger(3, {340, 60});
  Input::PutFinger(4, {100, 100});
  Input::PutFinger(4, {150, 100});
  Frames();
  EXPECT_TRUE(Player().Pressed("Jump"));
  EXPECT_NEAR(Player().Axis("Horizontal"), 1, 0.01f);
}

TEST_F(TouchControlTest, AFingerThatRestsSinceBeforeAKeyWasInUseBlocksNoPress) {
  Input::PutFinger(1, {340, 60});
  Frames();
  TestDevices keyboard;
  keyboard.Plug(TestDevices::Kind::Keyboard);
  keyboard.Press("Interact");
  Frames(2);
  // Finger 1 was never lifted. It must not count as still holding the button, or this second
  // finger would only join it and there would be no new press.
  Input::PutFinger(2, {350, 60});
  Frames();
  EXPECT_TRUE(Player().Pressed("Jump"));
}

// Push and Hold answer whether a control on the screen could do it, and the effect is read from
// the player a frame later.
TEST_F(TouchControlTest, PlaysTouchTheRealControls) {
  EXPECT_TRUE(devices.Push("Horizontal", -0.5f));
  EXPECT_TRUE(devices.Hold("Jump"));
  EXPECT_FALSE(devices.Hold("Zuvi"));  // no control on this screen does it
  Frames();
  EXPECT_NEAR(Player().Axis("Horizontal"), -0.5f, 0.01f);
  EXPECT_TRUE(Player().Pressed("Jump"));
  devices.LetGoOfAll();
  Frames();
  EXPECT_EQ(Player().Axis("Horizontal"), 0);
  EXPECT_FALSE(Player().Held("Jump"));
}

}  // namespace
