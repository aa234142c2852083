/*
 * Runs the program from opening its window to quitting. Run measures each frame, hands its time to
 * FrameLoop, and sleeps until the next is due; a play calls RunFrame with times of its own
 * instead. Within a frame, the input stage empties SDL's queue, which may change the focus,
 * request the end or pass input to the devices. The flags here carry those changes back to Run,
 * and components hear of them through callbacks.
 */
#include "engine/app/Application.h"

#include <SDL2/SDL.h>
#include <malloc.h>

#include <chrono>
#include <thread>

#include "engine/app/Window.h"
#include "engine/base/Background.h"
#include "engine/base/Global.h"
#include "engine/input/internal/SdlDevices.h"
#include "engine/object/Event.h"
#include "engine/object/SceneObject.h"
#include "engine/object/TypeTable.h"
#include "engine/render/Screen.h"
#include "engine/scene/internal/AreScenesLoading.h"
#include "engine/time/FrameLimit.h"
#include "engine/time/FrameLoop.h"

namespace engine {

using std::chrono::duration;
using std::chrono::steady_clock;

/// Waiting ends this much early, so that a screen of the same pace is never missed.
static constexpr duration<double> waitingSlack(0.001);

static bool isPlay = false;
static Global<bool> isQuitting;
static bool hasFocus = true;

/// Tells every component that overrides a callback and is on an active object.
template <class Call>
static void TellAll(Callback callback, const char* name, Call call) {
  for (const Ref<Component>& component : SceneObject::FindAll<Component>()) {
    // An earlier callback may have destroyed this component, so the reference is tested when its
    // turn comes.
    if (!component || !Has(*component->type, callback)) continue;
    try {
      call(*component);
    } catch (...) {
      // A callback that throws is reported, and the remaining components are still told.
      detail::ReportCallbackError(component.Get(), name);
    }
  }
}

/// The part of the window that is not bars, from 0 to 1.
static Rect ShownShare() {
  const Rect area = Screen::AreaInWindow();
  const float width = float(Window::Width()), height = float(Window::Height());
  // In a window 1200 high, a picture from 60 to 1140 gives 0.05 to 0.95. Window's sizes are at
  // least 1, so nothing is divided by zero.
  return {{area.min.x / width, area.min.y / height}, {area.max.x / width, area.max.y / height}};
}

static void ReadWindowEvents() {
  if (!SDL_WasInit(SDL_INIT_EVENTS)) return;
  SDL_Event event;
  while (SDL_PollEvent(&event)) {
    switch (event.type) {
      case SDL_QUIT:
      case SDL_APP_TERMINATING:
        Application::Quit();
        break;
      case SDL_APP_WILLENTERBACKGROUND:
        Application::ChangeFocus(false);
        break;
      case SDL_APP_DIDENTERFOREGROUND:
        Application::ChangeFocus(true);
        break;
      case SDL_RENDER_DEVICE_RESET:
        Window::Reconnect();
        break;
      case SDL_WINDOWEVENT:
        if (isPlay) break;  // a play's window is only watched
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) Application::ChangeFocus(false);
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) Application::ChangeFocus(true);
        break;
      default:
        if (!isPlay)
          SdlDevices::Handle(event, {float(Screen::Width()), float(Screen::Height())}, ShownShare());
    }
  }
}
static AtStage readWindowEvents(Stage::Input, ReadWindowEvents, -100);

static void Reset() {
  isQuitting = false;
  hasFocus = true;
}
static AtStage reset(Stage::Reset, Reset);

/// Left to itself, this allocator soon keeps pictures in its heap, which does not shrink when they are freed.
static void ReturnLargeBlocksToSystem() {
#ifdef __GLIBC__
  // That is 131072 and 4194304 bytes. Setting the first also stops glibc from raising that
  // threshold by itself.
  constexpr int largeBlock = 128 << 10, mostUnusedAtEnd = 4 << 20;  // bytes
  mallopt(M_MMAP_THRESHOLD, largeBlock);
  mallopt(M_TRIM_THRESHOLD, mostUnusedAtEnd);
#endif
}

void Application::Start(const Options& options) {
  ReturnLargeBlocksToSystem();
  isPlay = options.isPlay;
  Background::SetExact(isPlay);
  if (!isPlay) SdlDevices::Prepare();
  Window::Open(options.title, options.width, options.height,
               options.showsWindow ? Window::Mode::Visible : Window::Mode::Hidden);
  if (!isPlay) SdlDevices::Start();
}

void Application::Close() {
  FrameLoop::Reset();
  Window::Close();
}

bool Application::IsPlay() { return isPlay; }

void Application::Run() {
  auto began = steady_clock::now();
  auto due = began;
  FrameLimit limit(Window::RefreshRate());
  while (!isQuitting) {
    const auto now = steady_clock::now();
    // Counts from start to start, the sleep included. The first frame takes nearly no time.
    const duration<double> took = now - began;
    began = now;
    RunFrame(took.count());
    const bool isPlaying = hasFocus && !AreScenesLoading();
    const duration<double> length(limit.Next(took.count(), isPlaying));
    // Adding to the last due time keeps small delays from piling up. After a slow frame the lost
    // time is dropped: due at 100 ms plus 16 would be 116, but if it is 130 already, 130 counts.
    due = std::max(due + std::chrono::duration_cast<steady_clock::duration>(length), steady_clock::now());
    std::this_thread::sleep_until(due - waitingSlack);
  }
}

void Application::RunFrame(double seconds) { FrameLoop::Run(seconds); }

void Application::Quit() {
  if (isQuitting) return;
  // Set before the callbacks, so that an OnQuit which calls Quit again returns at once.
  isQuitting = true;
  TellAll(Callback::Quit, "OnQuit", [](Component& component) { component.OnQuit(); });
}

bool Application::IsQuitting() { return isQuitting; }
bool Application::HasFocus() { return hasFocus; }

void Application::ChangeFocus(bool has) {
  // The system and the window may both report the same change; components hear of it once.
  if (hasFocus == has) return;
  hasFocus = has;
  TellAll(Callback::FocusChanged, "OnFocusChanged",
          [has](Component& component) { component.OnFocusChanged(has); });
}

}  // namespace engine
