/*
 * Draws a frame in the draw stage: it sets shared shader values, lets components act before
 * visibility is decided, draws the cameras and then the overlays into one picture, and copies that
 * to the window. Captures are only noted when asked for and are written in the end-of-frame stage.
 * The picture has the window's size unless another was chosen.
 */
#include "engine/render/Picture.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/object/Event.h"
#include "engine/platform/Log.h"
#include "engine/render/AllRenderers.h"
#include "engine/render/Camera.h"
#include "engine/render/Card.h"
#include "engine/render/DrawList.h"
#include "engine/render/PropertyBlock.h"
#include "engine/render/Window.h"
#include "engine/time/FrameLoop.h"
#include "engine/time/Time.h"

namespace engine {
namespace {

int chosenWidth = 0, chosenHeight = 0;

struct Overlay {
  int order;
  void (*draw)(RenderTexture& picture);
};
// A static inside a function exists from the first call on, so overlays can be added while other
// globals are still being built.
std::vector<Overlay>& Overlays() {
  static std::vector<Overlay> overlays;
  return overlays;
}

struct WantedCapture {
  std::string path;
  int factor;
};
std::vector<WantedCapture> wantedCaptures;

bool isWatched = true;

void DrawFrame() {
  const card::Sparing sparing(!isWatched);
  DrawList::ForgetCalls();
  // Wrapped each hour because a float grows coarse: just below 3600 its steps are still about
  // 0.00024 seconds. Shaders see the time jump back to 0 then.
  GlobalShading::SetVector(
      "_Time", {float(std::fmod(Time::Now(), 3600)), float(std::fmod(Time::UnscaledNow(), 3600))});
  GlobalShading::SetVector("_ScreenSize", {float(Picture::Width()), float(Picture::Height())});
  // A callback may destroy or switch off a camera, so the Ref is tested here and the drawing loop
  // below asks again.
  for (const Ref<Camera>& camera : Camera::AllEnabled())
    if (camera)
      TellBeside(*camera->object, Callback::BeforeVisibility, "OnBeforeVisibility", true,
                 [](Component& component) { component.OnBeforeVisibility(); });
  // Comes after the callbacks, so that what they move counts, and before the first camera draws.
  AllRenderers::DecideVisibility();
  Picture::Current().Clear(Color::Black());
  for (const Ref<Camera>& camera : Camera::AllEnabled())
    if (camera && camera->IsActiveAndEnabled()) camera->Draw();
  for (const Overlay& overlay : Overlays()) {
    // An overlay that throws is reported, and those after it still draw.
    try {
      overlay.draw(Picture::Current());
    } catch (...) {
      detail::ReportCallbackError(nullptr, "overlay");
    }
  }
  if (card::Context() && isWatched) {
    Picture::Current().CopyToWindow(Window::Width(), Window::Height());
    Window::Present();
  }
}
AtStage draw(Stage::Draw, DrawFrame);

void Capture() {
  // The list is emptied before the loop, so it can take new wishes while these are written.
  for (const WantedCapture& wanted : std::exchange(wantedCaptures, {})) {
    RenderTexture& picture = Picture::Current();
    RenderTexture larger(picture.Width() * wanted.factor, picture.Height() * wanted.factor);
    // The finished picture is enlarged, not drawn again: factor 2 makes 1280 by 720 out of 640 by
    // 360.
    if (wanted.factor > 1) larger.CopyFrom(picture);
    if (!(wanted.factor > 1 ? larger : picture).Save(wanted.path)) Log::Error("cannot write " + wanted.path);
  }
}
AtStage capture(Stage::EndOfFrame, Capture);

AtStage forget(Stage::Reset, [] {
  chosenWidth = chosenHeight = 0;
  isWatched = true;
  wantedCaptures.clear();
});

}  // namespace

int Picture::Width() { return chosenWidth > 0 ? chosenWidth : Window::Width(); }
int Picture::Height() { return chosenHeight > 0 ? chosenHeight : Window::Height(); }

// Zero or less lets that side follow the window, each side for itself.
void Picture::SetResolution(int width, int height) {
  chosenWidth = std::max(0, width);
  chosenHeight = std::max(0, height);
}

RenderTexture& Picture::Current() {
  static RenderTexture picture(Width(), Height());
  // Each call brings the one picture to the present size, so a new resolution or window size takes
  // effect at the next use.
  picture.Resize(Width(), Height());
  return picture;
}

void Picture::SetWatched(bool watched) { isWatched = watched; }

void Picture::Capture(const std::string& path, int factor) {
  wantedCaptures.push_back({path, std::max(1, factor)});
}

void Picture::AddOverlay(int order, void (*draw)(RenderTexture&)) {
  auto& overlays = Overlays();
  // Goes behind those of the same order, so equals draw in the order they were added.
  auto after = std::ranges::upper_bound(overlays, order, {}, &Overlay::order);
  overlays.insert(after, {order, draw});
}

}  // namespace engine
