#pragma once

#include <string>
#include <vector>

struct SDL_Window;

namespace engine {

/// The game's window and its connection to the graphics card.
class Window {
 public:
  enum class Mode {
    Visible,
    Hidden,   ///< draws without a display; its pictures can be read
    Nothing,  ///< draws nothing at all; everything else works
  };

  /// Throws when Visible reaches no display, or the card has no OpenGL ES 3.
  static void Open(const std::string& title, int width, int height, Mode mode = Mode::Visible);
  static void Close();
  static bool IsOpen();
  /// From a picture file of the content. A missing one changes nothing.
  static void SetIcon(const std::string& path);

  /// In pixels.
  static int Width();
  static int Height();
  static void SetSize(int width, int height);
  static void SetFullScreen(bool on);
  static bool IsFullScreen();
  static void SetVerticalSync(bool on) { SetSwapInterval(on ? 1 : 0); }
  /// How many refreshes of the display each picture waits for.
  static void SetSwapInterval(int refreshes);
  static int SwapInterval();
  static void ShowCursor(bool on);
  static bool ShowsCursor();

  struct ScreenMode {
    int width = 0, height = 0, refreshRate = 0;
  };
  /// What the display can show, the largest first; nothing without a display.
  static std::vector<ScreenMode> ScreenModes();
  /// Pictures a second of the display that shows the window; 0 when it is unknown.
  static int RefreshRate();

  /// Everything on the card was lost, as phones do it; it comes back by itself.
  static void Reconnect();
  /// Shows what was drawn.
  static void Present();
  /// Null in runs that draw nothing.
  static SDL_Window* Sdl();
};

}  // namespace engine
