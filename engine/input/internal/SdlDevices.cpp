/*
 * Translates SDL events into calls of Input. Prepare sets the hints, Start plugs in the keyboard
 * and the mouse, and Handle then passes events on to them, to the fingers, or to the gamepad found
 * by its SDL instance number. Until Start has run `keyboard` is null, and Handle, ConfineMouse and
 * HidePointer do nothing. Gamepads enter and leave the map by events.
 */
#include "engine/input/internal/SdlDevices.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "engine/app/Window.h"
#include "engine/input/Input.h"

namespace engine {

// A stick that is let go rests somewhere within this part of its way.
constexpr float stickRest = 0.18f;
// A trigger pulled less than this reads 0. Beyond it the value passes unchanged, so it starts at
// 0.05, unlike a stick, which starts at 0.
constexpr float triggerRest = 0.05f;
// SDL stops the motors after this time unless it is told again, so that a crash does not leave them running.
constexpr Uint32 rumbleMilliseconds = 10000;

static Controller* keyboard;
static Controller* mouse;

struct Gamepad {
  SDL_GameController* device;
  Controller* controller;
  // The last raw value of each axis, as x and y of the left stick, then of the right. SDL reports
  // one axis at a time, but the rest circle needs both.
  float sticks[4] = {0, 0, 0, 0};
};
static std::map<SDL_JoystickID, Gamepad> gamepads;

/// What each key was when it last went down: the layout can change before it comes up.
static std::map<SDL_Scancode, Key> pressedKeys;

// The ranges work because SDL numbers these codes without gaps, and Key must list them in the same
// order: SDLK_c is 2 after SDLK_a and gives Key::A + 2. SDL puts the 0 of the number pad after its
// 9, so it stands in the table instead.
static Key KeyOf(SDL_Keycode code) {
  if (code >= SDLK_a && code <= SDLK_z) return Key(int(Key::A) + code - SDLK_a);
  if (code >= SDLK_0 && code <= SDLK_9) return Key(int(Key::Digit0) + code - SDLK_0);
  if (code >= SDLK_F1 && code <= SDLK_F12) return Key(int(Key::F1) + code - SDLK_F1);
  if (code >= SDLK_KP_1 && code <= SDLK_KP_9) return Key(int(Key::Pad1) + code - SDLK_KP_1);
  constexpr std::pair<int, Key> others[] = {
      {SDLK_UP, Key::Up},
      {SDLK_DOWN, Key::Down},
      {SDLK_LEFT, Key::Left},
      {SDLK_RIGHT, Key::Right},
      {SDLK_SPACE, Key::Space},
      {SDLK_RETURN, Key::Return},
      {SDLK_ESCAPE, Key::Escape},
      {SDLK_AC_BACK, Key::Backspace},
      {SDLK_BACKSPACE, Key::Backspace},
      {SDLK_TAB, Key::Tab},
      {SDLK_DELETE, Key::Delete},
      {SDLK_INSERT, Key::Insert},
      {SDLK_HOME, Key::Home},
      {SDLK_END, Key::End},
      {SDLK_PAGEUP, Key::PageUp},
      {SDLK_PAGEDOWN, Key::PageDown},
      {SDLK_LSHIFT, Key::LeftShift},
      {SDLK_RSHIFT, Key::RightShift},
      {SDLK_LCTRL, Key::LeftControl},
      {SDLK_RCTRL, Key::RightControl},
      {SDLK_LALT, Key::LeftAlt},
      {SDLK_RALT, Key::RightAlt},
      {SDLK_COMMA, Key::Comma},
      {SDLK_PERIOD, Key::Period},
      {SDLK_MINUS, Key::Minus},
      {SDLK_PLUS, Key::Plus},
      {SDLK_SLASH, Key::Slash},
      {SDLK_KP_0, Key::Pad0},
      {SDLK_KP_ENTER, Key::PadEnter},
      {SDLK_KP_PLUS, Key::PadPlus},
      {SDLK_KP_MINUS, Key::PadMinus},
  };
  for (const auto& [other, key] : others) {
    if (other == code) return key;
  }
  // Unlisted keys share this value, so two of them held together cannot be told apart.
  return Key::Other;
}

static int ElementOf(int button) {
  // In SDL's order.
  constexpr GamepadElement buttons[] = {
      GamepadElement::South,        GamepadElement::East,          GamepadElement::West,
      GamepadElement::North,        GamepadElement::Back,          GamepadElement::Guide,
      GamepadElement::Start,        GamepadElement::LeftStick,     GamepadElement::RightStick,
      GamepadElement::LeftShoulder, GamepadElement::RightShoulder, GamepadElement::DpadUp,
      GamepadElement::DpadDown,     GamepadElement::DpadLeft,      GamepadElement::DpadRight};
  // SDL has further buttons after these fifteen, such as paddles; they give -1.
  return button < int(std::size(buttons)) ? int(buttons[button]) : -1;
}

static void MoveStick(Gamepad& gamepad, int axis, float value) {
  gamepad.sticks[axis] = value;
  // Axes 0 and 1 give 0, axes 2 and 3 give 2: the index of the stick's x.
  int first = axis / 2 * 2;
  // SDL counts y downward, the controller upward.
  float x = gamepad.sticks[first], y = -gamepad.sticks[first + 1];
  // The rest is a circle, and the way beyond it begins at 0.
  float length = std::hypot(x, y);
  // A stick at 0.59 along x gives (0.59 - 0.18) / 0.82 = 0.5. A corner at (1, 1) has length 1.41,
  // is held to 1 and gives about 0.71 on each axis.
  float pushed = std::clamp((length - stickRest) / (1 - stickRest), 0.0f, 1.0f);
  float factor = length > 0 ? pushed / length : 0;
  // Relies on GamepadElement listing LeftX, LeftY, RightX and RightY in a row.
  int element = int(GamepadElement::LeftX) + first;
  gamepad.controller->Feed(element, std::clamp(x * factor, -1.0f, 1.0f));
  gamepad.controller->Feed(element + 1, std::clamp(y * factor, -1.0f, 1.0f));
}

// The index is SDL's place in its device list, which only the event of adding carries. Later
// events name the instance, so that is the key of the map.
static void PlugGamepad(int index) {
  SDL_GameController* device = SDL_GameControllerOpen(index);
  if (!device) return;
  SDL_JoystickID id = SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(device));
  // SDL counts how often a device is opened, so this close gives back the second opening and
  // leaves the first in use.
  if (gamepads.contains(id)) return SDL_GameControllerClose(device);
  const char* name = SDL_GameControllerName(device);
  Controller& controller = Input::Plug(ControllerKind::Gamepad, name ? name : "Gamepad");
  if (SDL_GameControllerHasRumble(device)) {
    controller.driveMotors = [device](float heavy, float light) {
      SDL_GameControllerRumble(device, Uint16(heavy * 0xffff), Uint16(light * 0xffff), rumbleMilliseconds);
    };
  }
  gamepads[id] = {device, &controller};
}

static void UnplugGamepad(SDL_JoystickID id) {
  auto found = gamepads.find(id);
  if (found == gamepads.end()) return;
  // The function holds the device, so it is taken away before the device is closed.
  found->second.controller->driveMotors = nullptr;
  Input::Unplug(*found->second.controller);
  SDL_GameControllerClose(found->second.device);
  gamepads.erase(found);
}

void SdlDevices::Prepare() {
  // Fingers are not a mouse, and a mouse is no finger.
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  // Android's back button then arrives as SDLK_AC_BACK, which KeyOf turns into Backspace, instead
  // of leaving the game.
  SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");
  // Buttons go by their place on every make.
  SDL_SetHint(SDL_HINT_GAMECONTROLLER_USE_BUTTON_LABELS, "0");
}

void SdlDevices::Start() {
  gamepads.clear();
  pressedKeys.clear();
  keyboard = &Input::Plug(ControllerKind::Keyboard, "Keyboard");
  mouse = &Input::Plug(ControllerKind::Mouse, "Mouse");
  // SDL announces gamepads that are already connected by the same event as new ones, so none are
  // searched for here.
  SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER);
}

static void HandleKey(const SDL_KeyboardEvent& event) {
  if (event.repeat) return;
  const bool isDown = event.type == SDL_KEYDOWN;
  const SDL_Scancode place = event.keysym.scancode;  // not known of keys on a screen
  Key key = KeyOf(event.keysym.sym);
  // If a place went down as Q and the layout now calls it A, the release must still go to Q, or Q
  // would stay down. Keys without a known place go by their code.
  if (!isDown && place != SDL_SCANCODE_UNKNOWN && pressedKeys.contains(place)) key = pressedKeys[place];
  if (isDown) pressedKeys[place] = key;
  keyboard->Feed(int(key), isDown ? 1 : 0);
}

void Input::ConfineMouse(bool on) {
  // It holds whenever the window has the focus.
  if (keyboard && Window::Sdl()) SDL_SetWindowMouseGrab(Window::Sdl(), on ? SDL_TRUE : SDL_FALSE);
}

void Input::HidePointer(bool on) {
  // Relative mode hides the pointer yet goes on reporting motion. It is switched only when it
  // changes.
  if (keyboard && Window::Sdl() && on != bool(SDL_GetRelativeMouseMode()))
    SDL_SetRelativeMouseMode(on ? SDL_TRUE : SDL_FALSE);
}

void SdlDevices::Handle(const SDL_Event& event, Vector2 screenSize, const Rect& shown) {
  if (!keyboard) return;
  // From shares of the window, counted from its upper left corner.
  const auto toScreen = [&](float x, float y) {
    // `shown` counts y from the lower edge, so y is turned over first. With `shown` from 0.125 to
    // 0.875 in height and a screen 1080 high, y = 0.125 gives 1080 and y = 0.5 gives 540.
    return Vector2{(x - shown.min.x) / shown.Width() * screenSize.x,
                   (1 - y - shown.min.y) / shown.Height() * screenSize.y};
  };
  // SDL gives the mouse in units of the window but fingers in shares of it, so the mouse is
  // divided by the window's size first. If the window is not found, the screen's size stands in.
  const auto moveMouse = [&](int x, int y, Uint32 windowId) {
    int width = int(screenSize.x), height = int(screenSize.y);
    if (SDL_Window* window = SDL_GetWindowFromID(windowId)) SDL_GetWindowSize(window, &width, &height);
    Input::MoveMouse(toScreen(float(x) / float(std::max(width, 1)), float(y) / float(std::max(height, 1))));
  };
  switch (event.type) {
    case SDL_KEYDOWN:
    case SDL_KEYUP:
      HandleKey(event.key);
      break;

    case SDL_MOUSEMOTION:
      moveMouse(event.motion.x, event.motion.y, event.motion.windowID);
      mouse->FeedMotion(int(MouseElement::MoveX), float(event.motion.xrel));
      mouse->FeedMotion(int(MouseElement::MoveY), float(-event.motion.yrel));
      break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: {
      constexpr MouseElement elements[] = {MouseElement::LeftButton, MouseElement::MiddleButton,
                                           MouseElement::RightButton, MouseElement::BackButton,
                                           MouseElement::ForwardButton};
      // SDL counts buttons from 1; those beyond the fifth are ignored.
      int button = event.button.button - 1;
      if (button < 0 || button >= int(std::size(elements))) break;
      // The pointer moves first, so that the press counts at its own place.
      moveMouse(event.button.x, event.button.y, event.button.windowID);
      mouse->Feed(int(elements[button]), event.type == SDL_MOUSEBUTTONDOWN ? 1 : 0);
      break;
    }
    case SDL_MOUSEWHEEL:
      if (event.wheel.y > 0) mouse->FeedMotion(int(MouseElement::WheelUp), float(event.wheel.y));
      if (event.wheel.y < 0) mouse->FeedMotion(int(MouseElement::WheelDown), float(-event.wheel.y));
      break;

    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
      Input::PutFinger(int(event.tfinger.fingerId), toScreen(event.tfinger.x, event.tfinger.y));
      break;
    case SDL_FINGERUP:
      Input::LiftFinger(int(event.tfinger.fingerId));
      break;

    case SDL_CONTROLLERDEVICEADDED:
      PlugGamepad(event.cdevice.which);
      break;
    case SDL_CONTROLLERDEVICEREMOVED:
      UnplugGamepad(event.cdevice.which);
      break;
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP: {
      auto found = gamepads.find(event.cbutton.which);
      if (found == gamepads.end()) break;
      int element = ElementOf(event.cbutton.button);
      found->second.controller->Feed(element, event.type == SDL_CONTROLLERBUTTONDOWN ? 1 : 0);
      break;
    }
    case SDL_CONTROLLERAXISMOTION: {
      auto found = gamepads.find(event.caxis.which);
      if (found == gamepads.end()) break;
      // The axis runs from -32768 to 32767, so the lowest value would fall just below -1.
      float value = std::clamp(float(event.caxis.value) / 32767, -1.0f, 1.0f);
      if (event.caxis.axis <= SDL_CONTROLLER_AXIS_RIGHTY) {
        MoveStick(found->second, event.caxis.axis, value);
      } else if (event.caxis.axis <= SDL_CONTROLLER_AXIS_TRIGGERRIGHT) {
        int element = int(GamepadElement::LeftTrigger) + event.caxis.axis - SDL_CONTROLLER_AXIS_TRIGGERLEFT;
        found->second.controller->Feed(element, value < triggerRest ? 0 : value);
      }
      break;
    }
  }
}

}  // namespace engine
