#pragma once

namespace engine {

// The keys, buttons and axes of each kind of controller. Content and code call them by these names, and the
// number of one is its element on the controller.

/// Keys go by the sign printed on them, so another keyboard layout moves them.
enum class Key {
  None,
  // clang-format off
  A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
  Digit0, Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9,
  Up, Down, Left, Right, Space, Return, Escape, Backspace, Tab, Delete, Insert, Home, End, PageUp, PageDown,
  LeftShift, RightShift, LeftControl, RightControl, LeftAlt, RightAlt, Comma, Period, Minus, Plus, Slash,
  F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
  Pad0, Pad1, Pad2, Pad3, Pad4, Pad5, Pad6, Pad7, Pad8, Pad9, PadEnter, PadPlus, PadMinus,
  // clang-format on
  Other
};

/// MoveX and MoveY count the pixels of the last frame.
enum class MouseElement {
  LeftButton,
  RightButton,
  MiddleButton,
  BackButton,
  ForwardButton,
  WheelUp,
  WheelDown,
  MoveX,
  MoveY
};

/// The four buttons under the right thumb go by their place,
/// whatever is printed on them: South is the lowest.
enum class GamepadElement {
  South,
  East,
  West,
  North,
  Back,
  Guide,
  Start,
  LeftStick,
  RightStick,
  LeftShoulder,
  RightShoulder,
  DpadUp,
  DpadDown,
  DpadLeft,
  DpadRight,
  LeftX,
  LeftY,
  RightX,
  RightY,
  LeftTrigger,
  RightTrigger
};

}  // namespace engine
