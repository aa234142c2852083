#include "engine/render/Screen.h"

#include <algorithm>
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

int chosenWidth = 0, chosenHeight = 0;

struct Overlay {
  int order;
  void (*draw)(RenderTexture& picture);
};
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
  const gpu::SkipDrawing skip(!isWatched);
  DrawList::ForgetCalls();
  DrawCost::BeginFrame();
  GlobalShading::SetVector(
      "_Time", {float(std::fmod(Time::Now(), 3600)), float(std::fmod(Time::UnscaledNow(), 3600))});
  GlobalShading::SetVector("_ScreenSize", {float(Screen::Width()), float(Screen::Height())});
  for (const Ref<Camera>& camera : Camera::AllEnabled())
    if (camera)
      NotifyComponents(*camera->object, Callback::BeforeVisibility, "OnBeforeVisibility", true,
                       [](Component& component) { component.OnBeforeVisibility(); });
  AllRenderers::DecideVisibility();
  Screen::Current().Clear(Color::Black());
  for (const Ref<Camera>& camera : Camera::AllEnabled())
    if (camera && camera->IsActiveAndEnabled()) camera->Draw();
  for (const Overlay& overlay : Overlays()) {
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

void Capture() {
  for (const WantedCapture& wanted : std::exchange(wantedCaptures, {})) {
    RenderTexture& picture = Screen::Current();
    RenderTexture larger(picture.Width() * wanted.factor, picture.Height() * wanted.factor);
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

int Screen::Width() {
  return chosenWidth > 0 ? std::min(chosenWidth, int(AreaInWindow().Width())) : Window::Width();
}
int Screen::Height() {
  return chosenHeight > 0 ? std::min(chosenHeight, int(AreaInWindow().Height())) : Window::Height();
}

Rect Screen::AreaInWindow() {
  const Vector2 window{float(Window::Width()), float(Window::Height())};
  if (chosenWidth == 0 || chosenHeight == 0) return {{}, window};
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

RenderTexture& Screen::Current() {
  static RenderTexture picture(Width(), Height());
  picture.Resize(Width(), Height());
  return picture;
}

void Screen::ShowAtOnce(const Sprite& drawing, Color background) {
  RenderTexture& picture = Current();
  const Rect& texels = drawing.textureRect;
  const float scale = std::min(picture.Size().x / texels.Width(), picture.Size().y / texels.Height());
  const Vector2 corner = picture.Size() / 2 - texels.Center() * scale;
  drawing.texture->Texels();  // read now, also where it would otherwise come a few frames late
  picture.Clear(background);
  picture.Draw(*drawing.texture, {corner, corner + drawing.texture->Size() * scale});
  picture.CopyToWindow(AreaInWindow());
  Window::Present();
}

bool Screen::IsWatched() { return isWatched; }
void Screen::SetWatched(bool watched) { isWatched = watched; }

void Screen::Capture(const std::string& path, int factor) {
  wantedCaptures.push_back({path, std::max(1, factor)});
}

void Screen::AddOverlay(int order, void (*draw)(RenderTexture&)) {
  auto& overlays = Overlays();
  auto after = std::ranges::upper_bound(overlays, order, {}, &Overlay::order);
  overlays.insert(after, {order, draw});
}

}  // namespace engine
