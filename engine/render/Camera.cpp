/*
 * Turns a camera's place, lens and area into a picture. Draw finds what is seen, tells the
 * components, sorts the renderers by a packed key, draws them into the target and lets the effects
 * work on the result. GetSight gives the eye, axes and half sizes from which both the conversions
 * between world, viewport and screen and the view matrices are made, so these agree. TellOfDrawing
 * has to fill `seen` before DrawInto reads it. Enabled cameras stand in one list that they all
 * share.
 */
#include "engine/render/Camera.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "engine/render/Screen.h"
#include "engine/render/effects/ImageEffect.h"
#include "engine/render/internal/AllRenderers.h"
#include "engine/render/internal/GraphicsDevice.h"
#include "engine/render/internal/OcclusionGrid.h"
#include "engine/render/internal/VisibleLights.h"

namespace engine {

COMPONENT(Camera, Component) {
  FIELD(depth);
  FIELD(clearing);
  FIELD(background);
  FIELD(layers);
  FIELD(isOrthographic);
  FIELD(orthographicSize);
  FIELD(fieldOfView);
  FIELD(nearPlane);
  FIELD(farPlane);
  FIELD(area);
  FIELD(secondVariant);
}

// Holds plain pointers: OnEnabled adds a camera and OnDisabled has to take it out again.
static std::vector<Camera*> enabledCameras;

/// For few values; equal ones keep their order.
template <class List, class Key>
static void SortFew(List& list, Key key) {
  // Insertion sort: what lies before `each` is in order already, and the rotation moves `each`
  // behind the last value that is not greater. With 0, 2, 1 the last step finds the 2 and turns
  // the list into 0, 1, 2.
  for (auto each = list.begin(); each != list.end(); ++each)
    std::rotate(std::upper_bound(list.begin(), each, *each,
                                 [key](const auto& a, const auto& b) {
                                   return std::invoke(key, a) < std::invoke(key, b);
                                 }),
                each, each + 1);
}

bool Sight::Sees(const Bounds& bounds) const {
  Vector3 way = bounds.Center() - eye, half = bounds.Extents();
  // How far the box extends from its centre along an axis, whichever way the axis points.
  auto reach = [&](Vector3 axis) {
    return std::abs(axis.x) * half.x + std::abs(axis.y) * half.y + std::abs(axis.z) * half.z;
  };
  float far = Dot(way, forward) + reach(forward);
  if (far < nearest || Dot(way, forward) - reach(forward) > farthest) return false;
  // With perspective the view is widest at the far end of the box, so that depth is used for the
  // sides. This may let in a box just outside, but drops none that shows. With `wide` 1, a centre
  // 10 ahead and half sizes of 1, `far` is 11 and the centre may lie up to 12 to the side.
  float scale = isOrthographic ? 1 : far;
  return std::abs(Dot(way, right)) - reach(right) <= wide * scale &&
         std::abs(Dot(way, up)) - reach(up) <= high * scale;
}

Ref<Camera> Camera::Main() {
  for (const Ref<Camera>& camera : AllEnabled())
    if (camera->object->HasTag("MainCamera")) return camera;
  return nullptr;
}

std::vector<Ref<Camera>> Camera::AllEnabled() {
  // Sorts the shared list itself. Cameras of equal depth keep their order, and the caller gets a
  // list of its own that stays as it is when cameras are switched on or off meanwhile.
  SortFew(enabledCameras, &Camera::depth);
  return {enabledCameras.begin(), enabledCameras.end()};
}

void Camera::OnEnabled() { enabledCameras.push_back(this); }
void Camera::OnDisabled() { std::erase(enabledCameras, this); }

RenderTexture& Camera::Target() const { return target ? *target : Screen::Current(); }

Rect Camera::PixelArea() const {
  Vector2 size = target ? target->Size() : Vector2(float(Screen::Width()), float(Screen::Height()));
  // Edges are rounded, not sizes, so that neighbouring areas meet without a gap or an overlap. On
  // a target 101 wide, halves split at 0.5 both use edge 51 and are 51 and 50 wide.
  return {{std::round(area.min.x * size.x), std::round(area.min.y * size.y)},
          {std::round(area.max.x * size.x), std::round(area.max.y * size.y)}};
}

int Camera::PixelWidth() const { return int(PixelArea().Width()); }
int Camera::PixelHeight() const { return int(PixelArea().Height()); }

float Camera::Aspect() const {
  if (ownAspect > 0) return ownAspect;
  Vector2 size = PixelArea().Size();
  // An area without pixels counts as square, which avoids a division by zero.
  return size.y > 0 && size.x > 0 ? size.x / size.y : 1;
}

Sight Camera::GetSight() const {
  Quaternion rotation = transform->Rotation();
  constexpr float least = 1e-6f;  // what shows nothing has a middle all the same
  // Half the height at distance 1: a field of view of 60 degrees gives tan(30°), about 0.577. The
  // lower limit keeps it above zero, because WorldToViewport divides by it.
  float high =
      std::max(isOrthographic ? orthographicSize : std::tan(fieldOfView * degreesToRadians / 2), least);
  return {transform->Position(),
          rotation * Vector3{1, 0, 0},
          rotation * Vector3{0, 1, 0},
          rotation * Vector3{0, 0, 1},
          high * Aspect(),
          high,
          nearPlane,
          farPlane,
          isOrthographic};
}

Vector3 Camera::WorldToViewport(Vector3 world) const {
  Sight sight = GetSight();
  Vector3 way = world - sight.eye;
  float distance = Dot(way, sight.forward);
  // A point level with the eye would divide by zero. Behind the camera the distance stays
  // negative, which mirrors x and y, so callers have to look at z to tell such points apart.
  float scale = isOrthographic ? 1 : std::abs(distance) < 1e-6f ? 1e-6f : distance;
  return {Dot(way, sight.right) / (sight.wide * scale) / 2 + 0.5f,
          Dot(way, sight.up) / (sight.high * scale) / 2 + 0.5f, distance};
}

Vector3 Camera::ViewportToWorld(Vector3 viewport) const {
  Sight sight = GetSight();
  // Undoes WorldToViewport. Without perspective, an orthographic size of 5 and aspect 2, x = 0.75
  // gives 0.5 * 10, which is 5 to the right; z then moves the point along the view without
  // changing x and y.
  float scale = isOrthographic ? 1 : viewport.z;
  return sight.eye + sight.forward * viewport.z + sight.right * ((viewport.x * 2 - 1) * sight.wide * scale) +
         sight.up * ((viewport.y * 2 - 1) * sight.high * scale);
}

Vector3 Camera::WorldToScreen(Vector3 world) const {
  Vector3 viewport = WorldToViewport(world);
  Rect pixels = PixelArea();
  return {pixels.min.x + viewport.x * pixels.Width(), pixels.min.y + viewport.y * pixels.Height(),
          viewport.z};
}

Vector3 Camera::ScreenToWorld(Vector3 screen) const {
  Rect pixels = PixelArea();
  return ViewportToWorld({(screen.x - pixels.min.x) / std::max(1.0f, pixels.Width()),
                          (screen.y - pixels.min.y) / std::max(1.0f, pixels.Height()), screen.z});
}

Vector2 Camera::ViewSize(float distance) const {
  Sight sight = GetSight();
  float scale = isOrthographic ? 1 : distance;
  return {sight.wide * 2 * scale, sight.high * 2 * scale};
}

namespace {

/// Far ones first.
uint32_t DepthKey(float distance) {
  // Makes the order of floats an order of whole numbers and then reverses it. 1.0 becomes
  // 0x407FFFFF and 2.0 becomes 0x3FFFFFFF, so the farther one sorts first; negative distances come
  // after all positive ones.
  uint32_t bits = std::bit_cast<uint32_t>(distance);
  return ~(bits & 0x80000000u ? ~bits : bits | 0x80000000u);
}

}  // namespace

/// By key; equal ones keep their order.
void Camera::Sort(std::vector<Item>& items, std::vector<Item>& other) {
  if (items.size() < 100) return SortFew(items, &Item::key);
  // Collects the bits in which keys differ from the first. Digits that are the same in all keys
  // need no pass.
  uint64_t different = 0;
  for (const Item& item : items) different |= item.key ^ items[0].key;
  other.resize(items.size());
  constexpr int bits = 11;
  // A radix sort from the lowest 11 bits upwards, in at most six passes. Each pass has to keep the
  // order of equal digits, or it would undo the passes before.
  for (int shift = 0; shift < 64; shift += bits) {
    constexpr uint64_t mask = (1 << bits) - 1;
    if (!(different >> shift & mask)) continue;
    uint32_t starts[mask + 2] = {};
    // Counts go one place up, so that the sums below give where each digit begins. Digits 0, 0, 2
    // make starts[2] = 2, and the third item goes to place 2.
    for (const Item& item : items) ++starts[(item.key >> shift & mask) + 1];
    for (size_t i = 1; i <= mask; ++i) starts[i] += starts[i - 1];
    for (const Item& item : items) other[starts[item.key >> shift & mask]++] = item;
    // After each pass the result is in `items` again, however many passes were skipped.
    items.swap(other);
  }
}

View Camera::GetView(float pixelHeight) const {
  const Sight sight = GetSight();
  const Matrix projection = isOrthographic ? Matrix::Orthographic(-sight.wide, sight.wide, -sight.high,
                                                                  sight.high, nearPlane, farPlane)
                                           : Matrix::Perspective(fieldOfView, Aspect(), nearPlane, farPlane);
  // The matrix turns but does not move; the eye is passed beside it. The negative focus distance
  // makes the third value measure depth from the focus: with focus at 10, depth 12 gives 2.
  return {projection * Matrix::Placed({}, transform->Rotation().Inverse(), {1, 1, 1}),
          sight.eye,
          {sight.forward.x, sight.forward.y, sight.forward.z, -focus.distance},
          {focus.sharpDepth, focus.softening, focus.softensNear ? 1.0f : 0.0f, focus.blur * pixelHeight}};
}

void Camera::TellOfDrawing() {
  // The list is made before the callbacks run. They may destroy or disable renderers in it, so it
  // is checked here and once more in DrawInto.
  AllRenderers::FindSeenBy(*this, seen);
  for (const Ref<Renderer>& renderer : seen)
    if (renderer && renderer->IsWatched())
      NotifyComponents(*renderer->object, Callback::WillDraw, "OnWillDraw", true,
                       [this](Component& component) { component.OnWillDraw(*this); });
  NotifyComponents(*object, Callback::BeforeDrawing, "OnBeforeDrawing", object->IsActiveInHierarchy(),
                   [](Component& component) { component.OnBeforeDrawing(); });
}

void Camera::DrawInto(RenderTexture& picture, const Rect& pixels) {
  if (clearing == Clearing::Color) picture.Clear(background, pixels);
  if (!gpu::Context()) return;

  Sight sight = GetSight();
  bool hasCuttable = false;
  items.clear();
  for (const Ref<Renderer>& renderer : seen) {
    Renderer* each = renderer.Get();
    if (!each || !each->IsActiveAndEnabled()) continue;
    uint64_t layer = uint64_t(AllRenderers::LayerNumber(*each)) & 255;
    // Shifted to run from 1 to 0xFFFFFF, so that negative orders sort before positive ones and the
    // value fits its 24 bits: -1 becomes 0x7FFFFF and 0 becomes 0x800000.
    uint64_t order = uint64_t(std::clamp(each->sortingOrder, -0x7FFFFF, 0x7FFFFF) + 0x800000);
    float distance = Dot(each->transform->World().Position() - sight.eye, sight.forward);
    // The layer in the top 8 bits outweighs the sorting order in the next 24, and that outweighs
    // the depth in the lower 32.
    items.push_back({layer << 56 | order << 32 | DepthKey(distance), each});
    hasCuttable = hasCuttable || each->CanBeCut();
  }
  Sort(items, sorted);

  const VisibleLights lights(sight);
  View view = GetView(pixels.Height());
  view.lights = &lights;
  isCut.assign(items.size(), false);
  if (hasCuttable && cutsSprites && !gpu::SkipDrawing::IsOn()) {
    if (!grid) grid = std::make_shared<OcclusionGrid>();
    grid->Begin(view, pixels.Size());
    // Backwards, from what is drawn last and lies on top, so that the grid knows what covers a
    // sprite before that sprite is cut.
    for (size_t i = items.size(); i-- > 0;)
      isCut[i] = items[i].renderer->CanBeCut() && items[i].renderer->Cut(*grid, secondVariant);
  }

  DrawList list(secondVariant);
  for (size_t i = 0; i < items.size(); ++i) {
    // In drawing order they lie all over the memory: what comes soon is fetched early.
    if (i + 12 < items.size()) {
      const char* soon = reinterpret_cast<const char*>(items[i + 12].renderer);
      for (int line = 0; line < 6; ++line) __builtin_prefetch(soon + line * 64);
    }
    if (i + 6 < items.size()) {
      const char* soon = reinterpret_cast<const char*>(&items[i + 6].renderer->transform->World());
      __builtin_prefetch(soon), __builtin_prefetch(soon + 64);
    }
    Renderer& renderer = *items[i].renderer;
    // An error in one renderer is reported, and the others are still drawn.
    try {
      if (lights.count > 0) list.UseLights(lights.Reaching(renderer.GetBounds()), isCut[i]);
      renderer.Draw(list, *this);
    } catch (...) {
      detail::ReportCallbackError(&renderer, "Draw");
    }
  }
  list.Draw(view, picture, pixels);
}

void Camera::ApplyEffects(RenderTexture& picture) {
  NotifyComponents(*object, Callback::Picture, "OnPicture", true, [&](Component& component) {
    const auto* effect = dynamic_cast<const ImageEffect*>(&component);
    if (effect && effect->IsIdle()) return;
    if (effect && effect->WorksInPlace()) return component.OnPicture(picture, picture);
    // An effect that cannot work in place reads `picture` and writes `result`. The swap puts its
    // outcome back into `picture`, where the next component finds it.
    TemporaryTexture result(picture.Width(), picture.Height(), picture.GetFormat());
    component.OnPicture(picture, result);
    picture.SwapContent(result);
  });
}

/// With its effects.
void Camera::DrawPicture() {
  // What is drawn into a texture may be shown much later.
  const gpu::SkipDrawing skip(gpu::SkipDrawing::IsOn() && !target);
  RenderTexture& whole = Target();
  Rect pixels = PixelArea();
  const bool hasEffects = std::ranges::any_of(
      object->Components(), [](const auto& each) { return Has(*each->type, Callback::Picture); });
  if (!hasEffects || pixels.Size() == whole.Size()) {
    DrawInto(whole, pixels);
    return ApplyEffects(whole);
  }
  // Effects work on whole textures.
  TemporaryTexture part(PixelWidth(), PixelHeight());
  static const Material copy("Copy");
  // Without clearing, the camera draws over what is there, so that is copied in first. The shift
  // by the area's corner brings target pixel 100 to 0 when the area begins at 100.
  if (clearing == Clearing::Nothing) part->Draw(whole, {-pixels.min, whole.Size() - pixels.min}, &copy);
  DrawInto(part, {{0, 0}, pixels.Size()});
  ApplyEffects(part);
  whole.Draw(*part, pixels, &copy);
}

void Camera::Draw() {
  // Callbacks may draw cameras by hand; this keeps a camera from starting again within its own
  // drawing.
  if (isDrawing || object->IsDestroyed()) return;
  isDrawing = true;
  if (!IsActiveAndEnabled())
    NotifyComponents(*object, Callback::BeforeVisibility, "OnBeforeVisibility", false,
                     [](Component& component) { component.OnBeforeVisibility(); });
  // Remembered before the callbacks, since Target() falls back to the screen as soon as the
  // texture is gone.
  const bool hadTarget = bool(target);
  TellOfDrawing();
  // When somebody has freed the texture on this occasion, the screen is not meant.
  if (target || !hadTarget) DrawPicture();
  NotifyComponents(*object, Callback::AfterDrawing, "OnAfterDrawing", object->IsActiveInHierarchy(),
                   [](Component& component) { component.OnAfterDrawing(); });
  isDrawing = false;
}

}  // namespace engine
