#pragma once

namespace engine {

/// The keys, buttons and axes of each kind of controller. Content and code call them by these names, and the number
/// of one is its element on the controller.

/// Keys go by the sign printed on them, so another keyboard layout moves them.
#define ENGINE_KEYS(KEY)                                                                                         \
  KEY(None) KEY(A) KEY(B) KEY(C) KEY(D) KEY(E) KEY(F) KEY(G) KEY(H) KEY(I) KEY(J) KEY(K) KEY(L) KEY(M) KEY(N)     \
  KEY(O) KEY(P) KEY(Q) KEY(R) KEY(S) KEY(T) KEY(U) KEY(V) KEY(W) KEY(X) KEY(Y) KEY(Z) KEY(Digit0) KEY(Digit1)     \
  KEY(Digit2) KEY(Digit3) KEY(Digit4) KEY(Digit5) KEY(Digit6) KEY(Digit7) KEY(Digit8) KEY(Digit9) KEY(Up)         \
  KEY(Down) KEY(Left) KEY(Right) KEY(Space) KEY(Return) KEY(Escape) KEY(Backspace) KEY(Tab) KEY(Delete)           \
  KEY(Insert) KEY(Home) KEY(End) KEY(PageUp) KEY(PageDown) KEY(LeftShift) KEY(RightShift) KEY(LeftControl)        \
  KEY(RightControl) KEY(LeftAlt) KEY(RightAlt) KEY(Comma) KEY(Period) KEY(Minus) KEY(Plus) KEY(Slash) KEY(F1)     \
  KEY(F2) KEY(F3) KEY(F4) KEY(F5) KEY(F6) KEY(F7) KEY(F8) KEY(F9) KEY(F10) KEY(F11) KEY(F12) KEY(Pad0) KEY(Pad1)  \
  KEY(Pad2) KEY(Pad3) KEY(Pad4) KEY(Pad5) KEY(Pad6) KEY(Pad7) KEY(Pad8) KEY(Pad9) KEY(PadEnter) KEY(PadPlus)      \
  KEY(PadMinus) KEY(Other)

/// MoveX and MoveY count pixels of the last frame.
#define ENGINE_MOUSE_ELEMENTS(ELEMENT)                                                                           \
  ELEMENT(LeftButton) ELEMENT(RightButton) ELEMENT(MiddleButton) ELEMENT(BackButton) ELEMENT(ForwardButton)       \
  ELEMENT(WheelUp) ELEMENT(WheelDown) ELEMENT(MoveX) ELEMENT(MoveY)

/// The four buttons under the right thumb go by their place: South is the lowest one, whatever is printed on it.
#define ENGINE_GAMEPAD_ELEMENTS(ELEMENT)                                                                         \
  ELEMENT(South) ELEMENT(East) ELEMENT(West) ELEMENT(North) ELEMENT(Back) ELEMENT(Guide) ELEMENT(Start)           \
  ELEMENT(LeftStick) ELEMENT(RightStick) ELEMENT(LeftShoulder) ELEMENT(RightShoulder) ELEMENT(DpadUp)             \
  ELEMENT(DpadDown) ELEMENT(DpadLeft) ELEMENT(DpadRight) ELEMENT(LeftX) ELEMENT(LeftY) ELEMENT(RightX)            \
  ELEMENT(RightY) ELEMENT(LeftTrigger) ELEMENT(RightTrigger)

#define ENGINE_ENUMERATOR(name) name,
enum class Key { ENGINE_KEYS(ENGINE_ENUMERATOR) };
enum class MouseElement { ENGINE_MOUSE_ELEMENTS(ENGINE_ENUMERATOR) };
enum class GamepadElement { ENGINE_GAMEPAD_ELEMENTS(ENGINE_ENUMERATOR) };
#undef ENGINE_ENUMERATOR

}  // namespace engine
