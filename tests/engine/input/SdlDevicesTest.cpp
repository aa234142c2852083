/*
 * Feeds SDL events to SdlDevices::Handle and checks what Input then reports. The key and touch
 * tests build an event by hand, while the gamepad test drives a virtual joystick and lets Pump
 * fetch what SDL queued for it. Frames() runs between an event and its check, because Input is
 * read once a frame has taken the event in.
 */
#include "engine/input/internal/SdlDevices.h"

#include <SDL2/SDL.h>

#include "engine/input/Input.h"
#include "tests/support/World.h"

using namespace engine;

namespace {

class SdlDevicesTest : public World {
 protected:
  void SetUp() override {
    World::SetUp();
    SdlDevices::Prepare();
    SdlDevices::Start();
    Frames();
  }
  void TearDown() override {
    World::TearDown();
    SDL_Quit();
  }
  static void Key(SDL_EventType type, SDL_Keycode code, SDL_Scancode place = SDL_SCANCODE_UNKNOWN) {
    SDL_Event event{};
    event.type = type;
    event.key.keysym.scancode = place;
    event.key.keysym.sym = code;
    SdlDevices::Handle(event, {1920, 1080});
  }
  // The events of real devices, through SDL's own queue.
  static void Pump() {
    SDL_JoystickUpdate();
    for (SDL_Event event; SDL_PollEvent(&event);) SdlDevices::Handle(event, {1920, 1080});
    Frames();
  }
};

TEST_F(SdlDevicesTest, KeysGoByTheirSign) {
  Key(SDL_KEYDOWN, SDLK_d);
  Frames();
  EXPECT_EQ(Input::Player().Axis("Horizontal"), 1);
  Key(SDL_KEYDOWN, SDLK_LEFT);
  Frames();
  // D is still down, so right and left cancel out: 1 - 1 = 0. Letting go of D then leaves the
  // arrow's -1.
  EXPECT_EQ(Input::Player().Axis("Horizontal"), 0);
  Key(SDL_KEYUP, SDLK_d);
  Frames();
  EXPECT_EQ(Input::Player().Axis("Horizontal"), -1);
  Key(SDL_KEYDOWN, SDLK_AC_BACK);
  Frames();
  EXPECT_TRUE(Input::BackPressed());
}

TEST_F(SdlDevicesTest, AKeyComesUpAlsoWhenTheLayoutChangedMeanwhile) {
  Key(SDL_KEYDOWN, SDLK_a, SDL_SCANCODE_A);
  Frames();
  EXPECT_EQ(Input::Player().Axis("Horizontal"), -1);
  // The same place now carries another sign. The release has to find its key by scancode, or A
  // would stay down and the axis at -1.
  Key(SDL_KEYUP, SDLK_q, SDL_SCANCODE_A);
  Frames();
  EXPECT_EQ(Input::Player().Axis("Horizontal"), 0);
}

TEST_F(SdlDevicesTest, TouchesAreInPixelsOfTheScreenFromItsLowerLeftCorner) {
  SDL_Event event{};
  event.type = SDL_FINGERDOWN;
  event.tfinger = {.type = SDL_FINGERDOWN, .fingerId = 3, .x = 0.25f, .y = 0.25f};
  SdlDevices::Handle(event, {1920, 1080});
  Frames();
  ASSERT_EQ(Input::Touches().size(), 1u);
  // 0.25 * 1920 = 480. SDL counts y from the top, so the height is (1 - 0.25) * 1080 = 810.
  EXPECT_EQ(Input::Touches()[0].position, Vector2(480, 810));
}

TEST_F(SdlDevicesTest, AGamepadComesWorksAndGoes) {
  int index = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                                        SDL_CONTROLLER_BUTTON_MAX, 0);
  ASSERT_GE(index, 0) << SDL_GetError();
  SDL_Joystick* joystick = SDL_JoystickOpen(index);
  Pump();
  Controller* gamepad = Input::Player().FirstController(ControllerKind::Gamepad);
  ASSERT_TRUE(gamepad);
  EXPECT_EQ(Input::LastActive()->kind, ControllerKind::Keyboard);

  // Raw values run from -32768 to 32767 and y grows downwards, so -32768 reads as 1 upwards. 4000
  // and -3000 fall into the dead zone. 19300 is 0.59 of the way but reads as 0.5, because what
  // lies beyond the dead zone is stretched to the full range.
  struct {
    int x, y;
    float horizontal, vertical;
  } pushes[] = {
      {32767, 0, 1, 0}, {-32768, 0, -1, 0}, {0, -32768, 0, 1}, {4000, -3000, 0, 0}, {19300, 0, 0.5f, 0}};
  for (const auto& push : pushes) {
    SDL_JoystickSetVirtualAxis(joystick, SDL_CONTROLLER_AXIS_LEFTX, Sint16(push.x));
    SDL_JoystickSetVirtualAxis(joystick, SDL_CONTROLLER_AXIS_LEFTY, Sint16(push.y));
    Pump();
    EXPECT_NEAR(Input::Player().Axis("Horizontal"), push.horizontal, 0.01f) << push.x;
    EXPECT_NEAR(Input::Player().Axis("Vertical"), push.vertical, 0.01f) << push.y;
  }
  EXPECT_EQ(Input::LastActive(), gamepad);
  SDL_JoystickSetVirtualButton(joystick, SDL_CONTROLLER_BUTTON_A, 1);
  Pump();
  EXPECT_TRUE(Input::Player().Pressed("Interact"));

  // Button A is down and the stick is still at 19300 here, so leaving has to let go of both. The
  // Controller itself outlives its device.
  SDL_JoystickClose(joystick);
  SDL_JoystickDetachVirtual(index);
  Pump();
  EXPECT_FALSE(gamepad->connected);
  EXPECT_FALSE(Input::Player().Held("Interact"));
  EXPECT_EQ(Input::Player().Axis("Horizontal"), 0);
}

}  // namespace
