/*
 * Feeds the events of SDL into the engine's controllers, which know nothing of SDL. Start plugs in
 * the keyboard and the mouse and then starts SDL's gamepad support; gamepads come and go later
 * through events. Handle takes one event at a time, translates its key, button or axis into an
 * element number and its position into screen coordinates, and passes both on. The keyboard, the
 * mouse and the table of gamepads are shared by the whole process, and Start must run before
 * Handle has any effect.
 */
#include "engine/input/SdlDevices.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <cmath>
#include <map>

#include "engine/input/Input.h"

namespace engine {

// A stick that is let go rests somewhere within this part of its way.
constexpr float stickRest = 0.18f;
constexpr float triggerRest = 0.05f;
// SDL stops the motors after this time unless it is told again, so that a crash does not leave them running.
constexpr Uint32 rumbleMilliseconds = 10000;

// Both are set by Start and belong to Input. A null keyboard tells Handle that Start has not run.
static Controller* keyboard;
static Controller* mouse;

// SDL reports one axis at a time, so the last raw values of both sticks are kept here to have the
// other half of a pair at hand.
struct Gamepad {
  SDL_GameController* device;
  Controller* controller;
  float sticks[4] = {0, 0, 0, 0};
};
// By instance id, which the events for buttons, axes and removal carry.
static std::map<SDL_JoystickID, Gamepad> gamepads;

// The ranges count on Key listing letters, digits, F keys and Pad1 to Pad9 in the same unbroken
// order as SDL: SDLK_c is 2 past SDLK_a and so becomes Key::C. Pad0 needs its own case because SDL
// puts it after the 9 of the pad. What has no name here becomes Key::Other, so all such keys share
// one element.
static Key KeyOf(SDL_Keycode code) {
  if (code >= SDLK_a && code <= SDLK_z) return Key(int(Key::A) + code - SDLK_a);
  if (code >= SDLK_0 && code <= SDLK_9) return Key(int(Key::Digit0) + code - SDLK_0);
  if (code >= SDLK_F1 && code <= SDLK_F12) return Key(int(Key::F1) + code - SDLK_F1);
  if (code >= SDLK_KP_1 && code <= SDLK_KP_9) return Key(int(Key::Pad1) + code - SDLK_KP_1);
  switch (code) {
    case SDLK_UP: return Key::Up;
    case SDLK_DOWN: return Key::Down;
    case SDLK_LEFT: return Key::Left;
    case SDLK_RIGHT: return Key::Right;
    case SDLK_SPACE: return Key::Space;
    case SDLK_RETURN: return Key::Return;
    // The back button of Android acts as Escape; Prepare asks SDL to deliver it as a key.
    case SDLK_AC_BACK:
    case SDLK_ESCAPE: return Key::Escape;
    case SDLK_BACKSPACE: return Key::Backspace;
    case SDLK_TAB: return Key::Tab;
    case SDLK_DELETE: return Key::Delete;
    case SDLK_INSERT: return Key::Insert;
    case SDLK_HOME: return Key::Home;
    case SDLK_END: return Key::End;
    case SDLK_PAGEUP: return Key::PageUp;
    case SDLK_PAGEDOWN: return Key::PageDown;
    case SDLK_LSHIFT: return Key::LeftShift;
    case SDLK_RSHIFT: return Key::RightShift;
    case SDLK_LCTRL: return Key::LeftControl;
    case SDLK_RCTRL: return Key::RightControl;
    case SDLK_LALT: return Key::LeftAlt;
    case SDLK_RALT: return Key::RightAlt;
    case SDLK_COMMA: return Key::Comma;
    case SDLK_PERIOD: return Key::Period;
    case SDLK_MINUS: return Key::Minus;
    case SDLK_PLUS: return Key::Plus;
    case SDLK_SLASH: return Key::Slash;
    case SDLK_KP_0: return Key::Pad0;
    case SDLK_KP_ENTER: return Key::PadEnter;
    case SDLK_KP_PLUS: return Key::PadPlus;
    case SDLK_KP_MINUS: return Key::PadMinus;
    default: return Key::Other;
  }
}

static int ElementOf(SDL_GameControllerButton button) {
  switch (button) {
    case SDL_CONTROLLER_BUTTON_A: return int(GamepadElement::South);
    case SDL_CONTROLLER_BUTTON_B: return int(GamepadElement::East);
    case SDL_CONTROLLER_BUTTON_X: return int(GamepadElement::West);
    case SDL_CONTROLLER_BUTTON_Y: return int(GamepadElement::North);
    case SDL_CONTROLLER_BUTTON_BACK: return int(GamepadElement::Back);
    case SDL_CONTROLLER_BUTTON_GUIDE: return int(GamepadElement::Guide);
    case SDL_CONTROLLER_BUTTON_START: return int(GamepadElement::Start);
    case SDL_CONTROLLER_BUTTON_LEFTSTICK: return int(GamepadElement::LeftStick);
    case SDL_CONTROLLER_BUTTON_RIGHTSTICK: return int(GamepadElement::RightStick);
    case SDL_CONTROLLER_BUTTON_LEFTSHOULDER: return int(GamepadElement::LeftShoulder);
    case SDL_CONTROLLER_BUTTON_RIGHTSHOULDER: return int(GamepadElement::RightShoulder);
    case SDL_CONTROLLER_BUTTON_DPAD_UP: return int(GamepadElement::DpadUp);
    case SDL_CONTROLLER_BUTTON_DPAD_DOWN: return int(GamepadElement::DpadDown);
    case SDL_CONTROLLER_BUTTON_DPAD_LEFT: return int(GamepadElement::DpadLeft);
    case SDL_CONTROLLER_BUTTON_DPAD_RIGHT: return int(GamepadElement::DpadRight);
    default: return -1;
  }
}

// Takes one axis but feeds both of its stick, because the rest depends on the length of the whole
// push. With x at 0.59 and y at 0, pushed is (0.59 - 0.18) / 0.82 = 0.5, so x is fed as 0.5. In a
// corner, where x and y are both 1, the length is 1.41 and each is fed as 0.71. SDL counts y
// downwards, hence the minus.
static void MoveStick(Gamepad& gamepad, int axis, float value) {
  gamepad.sticks[axis] = value;
  // Axes 0 and 1 give 0, axes 2 and 3 give 2: the x axis of the stick. Adding it to LeftX works
  // because GamepadElement lists LeftX, LeftY, RightX and RightY in SDL's order.
  int first = axis / 2 * 2;
  float x = gamepad.sticks[first], y = -gamepad.sticks[first + 1];
  // The rest is a circle, and the way beyond it begins at 0.
  float length = std::hypot(x, y);
  float pushed = std::clamp((length - stickRest) / (1 - stickRest), 0.0f, 1.0f);
  float factor = length > 0 ? pushed / length : 0;
  int element = int(GamepadElement::LeftX) + first;
  gamepad.controller->Feed(element, std::clamp(x * factor, -1.0f, 1.0f));
  gamepad.controller->Feed(element + 1, std::clamp(y * factor, -1.0f, 1.0f));
}

// The index is only a place in SDL's current list and shifts as devices come and go, so the
// instance id is looked up for everything after this.
static void PlugGamepad(int index) {
  SDL_GameController* device = SDL_GameControllerOpen(index);
  if (!device) return;
  SDL_JoystickID id = SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(device));
  // SDL counts how often a device is opened, so this close only takes back the open above and the
  // gamepad already in the table goes on working.
  if (gamepads.contains(id)) return SDL_GameControllerClose(device);
  const char* name = SDL_GameControllerName(device);
  Controller& controller = Input::Plug(ControllerKind::Gamepad, name ? name : "Gamepad");
  if (SDL_GameControllerHasRumble(device)) {
    controller.driveMotors = [device](float heavy, float light) {
      // Strengths go from 0 to 1, and 0.5 becomes 32767. A larger or negative value would not fit
      // into Uint16.
      SDL_GameControllerRumble(device, Uint16(heavy * 0xffff), Uint16(light * 0xffff), rumbleMilliseconds);
    };
  }
  gamepads[id] = {device, &controller};
}

static void UnplugGamepad(SDL_JoystickID id) {
  auto found = gamepads.find(id);
  if (found == gamepads.end()) return;
  // The function holds the device pointer, so it has to go before the device is closed below.
  found->second.controller->driveMotors = nullptr;
  Input::Unplug(*found->second.controller);
  SDL_GameControllerClose(found->second.device);
  gamepads.erase(found);
}

void SdlDevices::Prepare() {
  // Fingers are not a mouse, and a mouse is no finger.
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");
  // Buttons go by their place on every make.
  SDL_SetHint(SDL_HINT_GAMECONTROLLER_USE_BUTTON_LABELS, "0");
}

void SdlDevices::Start() {
  gamepads.clear();
  keyboard = &Input::Plug(ControllerKind::Keyboard, "Keyboard");
  mouse = &Input::Plug(ControllerKind::Mouse, "Mouse");
  // SDL then reports gamepads that are already connected as added, so they reach PlugGamepad
  // through Handle like later ones.
  SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER);
}

static bool isMouseConfined;

// Acts on the window that has the keyboard focus; without one, no window is changed.
void Input::ConfineMouse(bool on) {
  isMouseConfined = on;
  if (SDL_Window* window = SDL_GetKeyboardFocus()) SDL_SetWindowMouseGrab(window, on ? SDL_TRUE : SDL_FALSE);
}

// SDL measures from the top left in window units, the engine from the bottom left in units of
// screenSize. In a window of 800 by 600 with a screen of 1600 by 1200, the point (200, 150)
// becomes (400, 900). If the window is gone or has no size, the point is only turned over, not
// scaled.
static Vector2 ToScreen(float x, float y, Uint32 windowId, Vector2 screenSize) {
  int width = 0, height = 0;
  if (SDL_Window* window = SDL_GetWindowFromID(windowId)) SDL_GetWindowSize(window, &width, &height);
  if (width <= 0 || height <= 0) return {x, screenSize.y - y};
  return {x / float(width) * screenSize.x, (1 - y / float(height)) * screenSize.y};
}

void SdlDevices::Handle(const SDL_Event& event, Vector2 screenSize) {
  if (!keyboard) return;
  switch (event.type) {
    case SDL_KEYDOWN:
    case SDL_KEYUP:
      // Repeats that the system sends while a key stays down are left out, so one push feeds one
      // press.
      if (!event.key.repeat) keyboard->Feed(int(KeyOf(event.key.keysym.sym)), event.type == SDL_KEYDOWN ? 1 : 0);
      break;

    case SDL_MOUSEMOTION:
      Input::MoveMouse(ToScreen(float(event.motion.x), float(event.motion.y), event.motion.windowID, screenSize));
      mouse->FeedMotion(int(MouseElement::MoveX), float(event.motion.xrel));
      mouse->FeedMotion(int(MouseElement::MoveY), float(-event.motion.yrel));
      break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: {
      // In the order of SDL's button numbers, which start at 1 and have the middle button before
      // the right one, unlike MouseElement.
      constexpr MouseElement elements[] = {MouseElement::LeftButton, MouseElement::MiddleButton,
                                           MouseElement::RightButton, MouseElement::BackButton,
                                           MouseElement::ForwardButton};
      int button = event.button.button - 1;
      if (button < 0 || button >= int(std::size(elements))) break;
      // The pointer moves first, so that the press is fed with the pointer already at the place of
      // the click.
      Input::MoveMouse(ToScreen(float(event.button.x), float(event.button.y), event.button.windowID, screenSize));
      mouse->Feed(int(elements[button]), event.type == SDL_MOUSEBUTTONDOWN ? 1 : 0);
      break;
    }
    case SDL_MOUSEWHEEL:
      // Each direction is an element of its own with a positive amount: a wheel.y of -2 feeds
      // WheelDown with 2.
      if (event.wheel.y > 0) mouse->FeedMotion(int(MouseElement::WheelUp), float(event.wheel.y));
      if (event.wheel.y < 0) mouse->FeedMotion(int(MouseElement::WheelDown), float(-event.wheel.y));
      break;

    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
      // SDL gives fingers as 0 to 1 across the window, with y downwards, so only scaling and
      // turning over are needed.
      Input::PutFinger(int(event.tfinger.fingerId),
                       {event.tfinger.x * screenSize.x, (1 - event.tfinger.y) * screenSize.y});
      break;
    case SDL_FINGERUP: Input::LiftFinger(int(event.tfinger.fingerId)); break;

    // Here which is a device index, while for the removal below it is an instance id.
    case SDL_CONTROLLERDEVICEADDED: PlugGamepad(event.cdevice.which); break;
    case SDL_CONTROLLERDEVICEREMOVED: UnplugGamepad(event.cdevice.which); break;
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP: {
      auto found = gamepads.find(event.cbutton.which);
      if (found == gamepads.end()) break;
      int element = ElementOf(SDL_GameControllerButton(event.cbutton.button));
      found->second.controller->Feed(element, event.type == SDL_CONTROLLERBUTTONDOWN ? 1 : 0);
      break;
    }
    case SDL_CONTROLLERAXISMOTION: {
      auto found = gamepads.find(event.caxis.which);
      if (found == gamepads.end()) break;
      // The axis reaches down to -32768, which would come out just below -1 without the clamp.
      float value = std::clamp(float(event.caxis.value) / 32767, -1.0f, 1.0f);
      if (event.caxis.axis <= SDL_CONTROLLER_AXIS_RIGHTY) {
        MoveStick(found->second, event.caxis.axis, value);
      } else if (event.caxis.axis <= SDL_CONTROLLER_AXIS_TRIGGERRIGHT) {
        int element = int(GamepadElement::LeftTrigger) + event.caxis.axis - SDL_CONTROLLER_AXIS_TRIGGERLEFT;
        // Unlike a stick, a trigger is not rescaled beyond its rest: 0.04 feeds 0, while 0.06
        // stays 0.06.
        found->second.controller->Feed(element, value < triggerRest ? 0 : value);
      }
      break;
    }
  }
}

}  // namespace engine
