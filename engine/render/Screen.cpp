/*
 * Puts each frame together and keeps the resolution that was chosen for it. The draw stage decides
 * visibility, clears the shared picture, lets the cameras draw into it, then the overlays, and
 * copies it into the window. Whatever asks for a size goes through AreaInWindow, which fits the
 * chosen shape into the window. Captures only queue up in a list, which the end of the frame
 * empties into files. ShowAtOnce goes round all this and puts a picture straight into the window.
 */
#include "engine/render/Screen.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <vector>

#include "engine/app/Window.h"
#include "engine/base/Log.h"
#include "engine/object/Event.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawCost.h"
#include "engine/render/PropertyBlock.h"
#include "engine/render/Sprite.h"
#include "engine/render/internal/AllRenderers.h"
#include "engine/render/internal/DrawList.h"
#include "engine/render/internal/GraphicsDevice.h"
#include "engine/time/FrameLoop.h"
#include "engine/time/Time.h"

namespace engine {
namespace {

// Never negative, as SetResolution clamps them. A zero in either makes AreaInWindow give the whole
// window.
int chosenWidth = 0, chosenHeight = 0;

struct Overlay {
  int order;
  void (*draw)(RenderTexture& picture);
};
// Kept inside a function so that the list exists at the first AddOverlay, even when that runs
// while other static objects are still being set up. AddOverlay keeps it sorted by order.
std::vector<Overlay>& Overlays() {
  static std::vector<Overlay> overlays;
  return overlays;
}

struct WantedCapture {
  std::string path;
  int factor;
};
std::vector<WantedCapture> wantedCaptures;

std::atomic<bool> isWatched = true;  ///< also asked for in the background

// The order matters: global values first, then visibility, then cameras, then overlays, which must
// lie on top, and the copy to the window last.
void DrawFrame() {
  const gpu::SkipDrawing skip(!isWatched);
  DrawList::ForgetCalls();
  DrawCost::BeginFrame();
  // Wrapped at an hour because a float loses its fine steps as it grows: 7325 seconds arrive as
  // 125. The remainder is taken before the value is narrowed.
  GlobalShading::SetVector(
      "_Time", {float(std::fmod(Time::Now(), 3600)), float(std::fmod(Time::UnscaledNow(), 3600))});
  GlobalShading::SetVector("_ScreenSize", {float(Screen::Width()), float(Screen::Height())});
  // Comes before DecideVisibility, so that what these callbacks change still counts for this
  // frame.
  for (const Ref<Camera>& camera : Camera::AllEnabled())
    if (camera)
      NotifyComponents(*camera->object, Callback::BeforeVisibility, "OnBeforeVisibility", true,
                       [](Component& component) { component.OnBeforeVisibility(); });
  AllRenderers::DecideVisibility();
  Screen::Current().Clear(Color::Black());
  for (const Ref<Camera>& camera : Camera::AllEnabled())
    if (camera && camera->IsActiveAndEnabled()) camera->Draw();
  for (const Overlay& overlay : Overlays()) {
    // An overlay that throws is reported and left behind; the ones after it and the copy to the
    // window still get their turn.
    try {
      overlay.draw(Screen::Current());
    } catch (...) {
      detail::ReportCallbackError(nullptr, "overlay");
    }
  }
  if (gpu::Context() && isWatched) {
    Screen::Current().CopyToWindow(Screen::AreaInWindow());
    DrawCost::AddPixels(double(Screen::Width()) * Screen::Height());
    Window::Present();
  }
}
AtStage draw(Stage::Draw, DrawFrame);

// The list is emptied before the first file is written, so a capture asked for meanwhile waits for
// the next round and cannot disturb this loop. Factor 1 saves the picture itself, larger ones an
// enlarged copy.
void Capture() {
  for (const WantedCapture& wanted : std::exchange(wantedCaptures, {})) {
    RenderTexture& picture = Screen::Current();
    RenderTexture larger(picture.Width() * wanted.factor, picture.Height() * wanted.factor);
    if (wanted.factor > 1) larger.CopyFrom(picture);
    if (!(wanted.factor > 1 ? larger : picture).Save(wanted.path)) Log::Error("cannot write " + wanted.path);
  }
}
AtStage capture(Stage::EndOfFrame, Capture);

// The colour already carries its alpha, so only what lies behind is scaled. Own 100 with alpha 128
// over 200 gives 100 + 200 * 127 / 255 = 199. The limit of 255 keeps a colour brighter than its
// alpha from wrapping round in eight bits.
Color32 Over(Color32 premultiplied, Color32 behind) {
  const auto mix = [&](int own, int other) {
    return uint8_t(std::min(255, own + other * (255 - premultiplied.a) / 255));
  };
  return {mix(premultiplied.r, behind.r), mix(premultiplied.g, behind.g), mix(premultiplied.b, behind.b)};
}

// The overlays stay; only the resolution, the watching and the waiting captures go back to their
// start.
AtStage forget(Stage::Reset, [] {
  chosenWidth = chosenHeight = 0;
  isWatched = true;
  wantedCaptures.clear();
});

}  // namespace

// Never more than the area that shows it: a chosen 320 stays 320 in a window of 1920 by 1080 if
// the height is 180, but becomes 160 in one of 160 by 90.
int Screen::Width() {
  return chosenWidth > 0 ? std::min(chosenWidth, int(AreaInWindow().Width())) : Window::Width();
}
int Screen::Height() {
  return chosenHeight > 0 ? std::min(chosenHeight, int(AreaInWindow().Height())) : Window::Height();
}

Rect Screen::AreaInWindow() {
  const Vector2 window{float(Window::Width()), float(Window::Height())};
  if (chosenWidth == 0 || chosenHeight == 0) return {{}, window};
  // The tighter side decides. 320 by 180 in a window of 1280 by 800 has the scales 4 and 4.44, so
  // it covers 1280 by 720 from the corner (0, 40). Sizes and corner are whole pixels, and no side
  // falls below 1.
  const float scale = std::min(window.x / float(chosenWidth), window.y / float(chosenHeight));
  const Vector2 size{std::max(1.f, std::round(float(chosenWidth) * scale)),
                     std::max(1.f, std::round(float(chosenHeight) * scale))};
  const Vector2 corner{std::floor((window.x - size.x) / 2), std::floor((window.y - size.y) / 2)};
  return {corner, corner + size};
}

void Screen::SetResolution(int width, int height) {
  chosenWidth = std::max(0, width);
  chosenHeight = std::max(0, height);
}

// One object for the whole program, fitted to the present size at each call, so a changed window
// or resolution takes hold with the next call.
RenderTexture& Screen::Current() {
  static RenderTexture picture(Width(), Height());
  picture.Resize(Width(), Height());
  return picture;
}

// Put together by the processor and copied: making the first programs would take longer than all the rest.
void Screen::ShowAtOnce(const Sprite& drawing, Color background) {
  if (!gpu::Context()) return;
  const Rect area = AreaInWindow();
  const Rect& part = drawing.textureRect;
  const float scale = std::min(area.Width() / part.Width(), area.Height() / part.Height());
  const int partWidth = int(part.Width()), partHeight = int(part.Height());
  // The canvas is measured in the drawing's own texels; the copy to the window enlarges it. A part
  // of 200 by 100 in an area of 800 by 600 has scale 4 and a canvas of 200 by 150, with 25 rows
  // free below and above. Rounding down could make the canvas smaller than the part, and the rows
  // would then be written past its end; the maximum prevents that.
  const int width = std::max(partWidth, int(area.Width() / scale));
  const int height = std::max(partHeight, int(area.Height() / scale));
  const Color32 behind = background;
  std::vector<Color32> picture(size_t(width) * size_t(height), behind);
  const std::span<const Color32> page = drawing.texture->Texels();
  const int pageWidth = drawing.texture->Width();
  // Must come before the loop, which reads the page by plain index.
  if (part.max.x > float(pageWidth) || part.max.y > float(drawing.texture->Height()))
    return;  // it is damaged
  for (int y = 0; y < partHeight; ++y) {
    const Color32* from = &page[size_t((int(part.min.y) + y) * pageWidth + int(part.min.x))];
    Color32* to = &picture[size_t(((height - partHeight) / 2 + y) * width + (width - partWidth) / 2)];
    std::transform(from, from + partWidth, to, [&](Color32 texel) { return Over(texel, behind); });
  }
  const gpu::Handle texture = gpu::MakeTexture();
  gpu::FillTexture(texture, width, height, gpu::Format::Color, picture.data(), true, false, false);
  gpu::Handle target = gpu::MakeTarget(texture), noDepth = 0;
  gpu::CopyToWindow(target, width, height, int(area.min.x), int(area.min.y), int(area.Width()),
                    int(area.Height()));
  Window::Present();
  gpu::DeleteTarget(target, noDepth, gpu::Context());
  gpu::DeleteTexture(texture, gpu::Context());
}

bool Screen::IsWatched() { return isWatched; }
void Screen::SetWatched(bool watched) { isWatched = watched; }

void Screen::Capture(const std::string& path, int factor) {
  wantedCaptures.push_back({path, std::max(1, factor)});
}

void Screen::AddOverlay(int order, void (*draw)(RenderTexture&)) {
  auto& overlays = Overlays();
  // Searching for the upper bound puts an overlay behind those of equal order, so equals draw in
  // the order in which they were added.
  auto after = std::ranges::upper_bound(overlays, order, {}, &Overlay::order);
  overlays.insert(after, {order, draw});
}

}  // namespace engine
