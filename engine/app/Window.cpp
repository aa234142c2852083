/*
 * Owns the one SDL window and its OpenGL ES connection. Open creates both, Reconnect replaces the
 * connection alone, and Close takes everything down and may be called again. Size, full screen,
 * swap interval and cursor are also remembered in variables, so that callers can set and read them
 * without a window.
 */
#include "engine/app/Window.h"

#include <SDL2/SDL.h>

#include <cstdlib>
#include <stdexcept>

#include "engine/base/Log.h"
#include "engine/render/Redrawing.h"
#include "engine/render/internal/GraphicsDevice.h"
#include "engine/render/internal/ImageFile.h"

namespace engine {
namespace {

SDL_Window* window = nullptr;
SDL_GLContext connection = nullptr;
bool isOpen = false, isFullScreen = false, showsCursor = true;
int swapInterval = 1;
// What runs without a window reads these.
constexpr int usualWidth = 1920, usualHeight = 1080;
int width = usualWidth, height = usualHeight;

void Connect() {
  connection = SDL_GL_CreateContext(window);
  if (!connection)
    throw std::runtime_error(std::string("The graphics card has no OpenGL ES 3: ") + SDL_GetError());
  // The interval belongs to the connection, so each new one must be given it again. A connection
  // has to exist before gpu::Connect.
  SDL_GL_SetSwapInterval(swapInterval);
  gpu::Connect();
}

}  // namespace

void Window::Open(const std::string& title, int newWidth, int newHeight, Mode mode) {
  // Close puts back the usual size, so it must run before the new one is stored.
  Close();
  width = newWidth;
  height = newHeight;
  isOpen = true;
  // Counts as open, with the size asked for, but touches no display.
  if (mode == Mode::Nothing) return;
#ifndef __ANDROID__
  // Left to itself, SDL goes on without a window when it reaches no display.
  if (mode == Mode::Visible)
    SDL_SetHint("SDL_VIDEODRIVER", std::getenv("WAYLAND_DISPLAY") ? "x11,wayland" : "x11");
#endif
  // SDL chooses its driver when video starts, so the hint must be set before that.
  if (mode == Mode::Hidden) SDL_SetHint("SDL_VIDEODRIVER", "offscreen");
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
    throw std::runtime_error(std::string("The game needs a display, and reaches none: ") + SDL_GetError());
  // These attributes shape the window too and must be set before it is created.
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
  Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
  window =
      SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, flags);
  if (!window) throw std::runtime_error(std::string("No window: ") + SDL_GetError());
  Connect();
  // Full screen may have been chosen while there was no window.
  if (isFullScreen) SetFullScreen(true);
}

void Window::Close() {
  if (window) {
    // Taken down in the reverse order of Open: what lives on the connection, the connection, the
    // window, then SDL's video.
    gpu::Disconnect();
    SDL_GL_DeleteContext(connection);
    SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    window = nullptr;
  }
  isOpen = false;
  width = usualWidth;
  height = usualHeight;
}

bool Window::IsOpen() { return isOpen; }

void Window::SetIcon(const std::string& path) {
  const ImageFile image = ImageFile::Read(path);
  if (!window || image.texels.empty()) return;
  std::vector<Color32> topRowFirst;
  // Copies whole rows from the last to the first, because SDL wants the top row first: three rows
  // come out as 2, 1, 0.
  for (auto end = image.texels.end(); end != image.texels.begin(); end -= image.width)
    topRowFirst.insert(topRowFirst.end(), end - image.width, end);
  // The surface uses the memory of topRowFirst without copying it, so the vector must outlive it.
  SDL_Surface* icon = SDL_CreateRGBSurfaceWithFormatFrom(topRowFirst.data(), image.width, image.height, 32,
                                                         image.width * 4, SDL_PIXELFORMAT_RGBA32);
  SDL_SetWindowIcon(window, icon);
  SDL_FreeSurface(icon);
}

int Window::Width() {
  int w = width, h = height;
  // Asks for pixels, which can be more than the window's own units on a dense screen.
  if (window) SDL_GL_GetDrawableSize(window, &w, &h);
  // At least 1, also for an empty window, so that callers can divide by it.
  return w > 0 ? w : 1;
}

int Window::Height() {
  int w = width, h = height;
  if (window) SDL_GL_GetDrawableSize(window, &w, &h);
  return h > 0 ? h : 1;
}

std::vector<Window::ScreenMode> Window::ScreenModes() {
  std::vector<ScreenMode> modes;
  const int display = window ? SDL_GetWindowDisplayIndex(window) : -1;
  // Without a window or a known display the list stays empty.
  for (int i = 0; display >= 0 && i < SDL_GetNumDisplayModes(display); ++i) {
    SDL_DisplayMode mode;
    if (SDL_GetDisplayMode(display, i, &mode) == 0) modes.push_back({mode.w, mode.h, mode.refresh_rate});
  }
  return modes;
}

int Window::RefreshRate() {
  SDL_DisplayMode mode;
  const int display = window ? SDL_GetWindowDisplayIndex(window) : -1;
  // 0 means that the rate is unknown.
  return display >= 0 && SDL_GetCurrentDisplayMode(display, &mode) == 0 ? mode.refresh_rate : 0;
}

void Window::SetSize(int newWidth, int newHeight) {
  width = newWidth;
  height = newHeight;
  if (window) SDL_SetWindowSize(window, width, height);
}

void Window::SetFullScreen(bool on) {
  isFullScreen = on;
  // The desktop kind of full screen keeps the screen's own mode and stretches the window over it.
  // A failure is logged, and the game goes on.
  if (window && SDL_SetWindowFullscreen(window, on ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0) != 0)
    Log::Warning(std::string("Full screen cannot be switched: ") + SDL_GetError());
}

bool Window::IsFullScreen() { return isFullScreen; }

void Window::SetSwapInterval(int refreshes) {
  swapInterval = refreshes;
  if (window) SDL_GL_SetSwapInterval(swapInterval);
}

int Window::SwapInterval() { return swapInterval; }

void Window::ShowCursor(bool on) {
  showsCursor = on;
  if (window) SDL_ShowCursor(on ? SDL_ENABLE : SDL_DISABLE);
}

bool Window::ShowsCursor() { return showsCursor; }

void Window::Reconnect() {
  if (!window) return;
  ++Redrawing::devicesLost;
  // The window itself stays; Connect then builds a fresh connection for it.
  gpu::Disconnect();
  SDL_GL_DeleteContext(connection);
  Connect();
}

void Window::Present() {
  if (window) SDL_GL_SwapWindow(window);
}

SDL_Window* Window::Sdl() { return window; }

}  // namespace engine
