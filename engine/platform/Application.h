#pragma once

#include "engine/object/Event.h"

namespace engine {

/// The running program as the system sees it. Components hear of it through OnFocusChanged and OnQuit.
struct Application {
  static bool HasFocus();
  /// The window does this; so do tests and plays.
  static void SetFocus(bool hasFocus);

  /// At the end of this frame every component is told, early enough to write a file; then the program ends.
  static void Quit();
  /// The frame loop stops here.
  static bool HasQuit();

  /// Keeps the pointer inside the window.
  static void ConfineCursor(bool on);
};

}  // namespace engine
