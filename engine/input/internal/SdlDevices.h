#pragma once

#include "engine/math/Rect.h"

union SDL_Event;

namespace engine {

/// Feeds Input from the events of the window:
/// keyboard, mouse, touch screen, and every gamepad that SDL knows.
class SdlDevices {
 public:
  /// Before the window opens: what SDL must know early.
  static void Prepare();
  /// Plugs in the keyboard and the mouse; gamepads announce themselves by events.
  static void Start();
  /// Positions are given to the game in pixels of a screen of this size, whatever the size of the window.
  /// `shown` is the part of the window that the screen fills, from 0 to 1.
  static void Handle(const SDL_Event& event, Vector2 screenSize, const Rect& shown = {{0, 0}, {1, 1}});
};

}  // namespace engine
