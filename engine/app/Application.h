#pragma once

#include <string>

namespace engine {

/// The running program: its window, its devices, and one frame after the other until somebody quits.
struct Application {
  struct Options {
    std::string title;
    int width = 1280, height = 720;
    bool showsWindow = true;
    /// Every clock goes exactly as far as each frame says, frames wait for work in the background, and
    /// nothing depends on the machine: the same input makes the same game.
    bool isPlay = false;
  };

  static void Start(const Options& options);
  static void Close();
  static bool IsPlay();

  /// Frames of a sixtieth of a second at the pace of the screen, until somebody quits.
  static void Run();
  /// One frame that takes exactly this long, for plays.
  static void RunFrame(double seconds);

  /// Tells all components (OnQuit) and ends the program after this frame.
  static void Quit();
  static bool IsQuitting();

  static bool HasFocus();
  /// Tells all components (OnFocusChanged). The window does it; tests can.
  static void ChangeFocus(bool hasFocus);
};

}  // namespace engine
