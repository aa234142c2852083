/*
 * Sizes, sorts, paints and touch-tests interface canvases. Each canvas takes its scale from the
 * topmost one, found by Root, so PlaceOnScreen must have run on that one before Paint reads the
 * scale. Enabled canvases stand in one shared list, which InOrder sorts back to front. PaintScreen
 * goes through that order forwards and PartUnder backwards, so a touch meets first what was
 * painted last. Canvases with a camera or in the world are painted through Draw instead, after
 * GetBounds has laid them out.
 */
#include "engine/ui/Canvas.h"

#include <algorithm>

#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/render/internal/AllRenderers.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Layout.h"
#include "engine/ui/internal/Painter.h"

namespace engine {

COMPONENT(Canvas, Renderer) {
  FIELD(camera);
  FIELD(distance);
  FIELD(isInWorld);
  FIELD(referenceSize);
  STATE(Scale);
}
COMPONENT(CanvasGroup, Component) {
  FIELD(alpha);
  FIELD(interactable);
  FIELD(blocksTouches);
}

// Raw pointers in the order of enabling. OnDisabled has to take a canvas out again, or InOrder
// would follow a dangling pointer.
static std::vector<Canvas*> enabledCanvases;

void Canvas::OnEnabled() {
  Renderer::OnEnabled();
  // The static's initializer runs once, when the first canvas is enabled, so PaintScreen is
  // registered a single time however many canvases follow.
  static const bool isAnnounced = (Screen::AddOverlay(0, PaintScreen), true);
  (void)isAnnounced;
  enabledCanvases.push_back(this);
}

void Canvas::OnDisabled() {
  Renderer::OnDisabled();
  std::erase(enabledCanvases, this);
}

Canvas& Canvas::Root() {
  const Ref<RectTransform> rect = GetComponent<RectTransform>();
  if (!rect) throw MissingReference("the canvas " + object->Path() + " has no RectTransform");
  // Where the topmost rectangle carries no canvas, this canvas lays itself out.
  Canvas* root = rect->Topmost().CachedParts().canvas.Get();
  return root ? *root : *this;
}

float Canvas::Scale() {
  Canvas& root = Root();
  // Placing first makes the answer fit the present screen or camera size, not that of the last
  // drawing.
  root.PlaceOnScreen();
  return root.scale;
}

void Canvas::PlaceOnScreen() {
  if (isInWorld) return;
  const Camera* seenBy = camera.Get();
  const Vector2 pixels = seenBy ? Vector2{float(seenBy->PixelWidth()), float(seenBy->PixelHeight())}
                                : Vector2{float(Screen::Width()), float(Screen::Height())};
  // Without a usable size the last scale and rectangle stay, and nothing below divides by zero.
  if (pixels.x <= 0 || pixels.y <= 0 || referenceSize.x <= 0 || referenceSize.y <= 0) return;
  // The smaller ratio wins. With a reference of 1920 x 1080, a screen of 1280 x 1024 gives
  // min(0.667, 0.948) = 0.667, and the rectangle becomes 1920 x 1536 units.
  scale = std::min(pixels.x / referenceSize.x, pixels.y / referenceSize.y);

  RectTransform& rect = *GetComponent<RectTransform>();
  rect.size = pixels / scale;
  const Vector2 pivot{rect.pivot.x * pixels.x, rect.pivot.y * pixels.y};
  float worldScale = scale;
  if (seenBy) {
    // Kept slightly inside the clipping planes, so that a distance beyond them does not make the
    // canvas vanish.
    const float away = Clamp(distance, seenBy->nearPlane * 1.01f, seenBy->farPlane * 0.99f);
    // World units per canvas unit: a view 10 high at this distance and a rectangle 1080 high give
    // about 0.0093.
    worldScale = seenBy->ViewSize(away).y / rect.size.y;
    const Vector3 place = seenBy->ViewportToWorld({rect.pivot.x, rect.pivot.y, away});
    // The transform is written only where a value differs, so a canvas at rest leaves it untouched
    // at each drawing.
    if (transform->Position() != place) transform->SetPosition(place);
    if (transform->Rotation() != seenBy->transform->Rotation())
      transform->SetRotation(seenBy->transform->Rotation());
  } else {
    // Without a camera one world unit is one pixel, which is what the projection in PaintScreen
    // expects.
    if (transform->Position() != Vector3(pivot)) transform->SetPosition(Vector3(pivot));
    if (transform->Rotation() != Quaternion()) transform->SetRotation({});
  }
  const Vector3 above = transform->Parent() ? transform->Parent()->WorldScale() : Vector3{1, 1, 1};
  // Cancels the scale of the parent: a wanted 1.5 below a parent of 2 becomes 0.75 locally. A
  // parent flattened to 0 gives 0 instead of infinity.
  const auto scaled = [worldScale](float aboveIt) { return aboveIt != 0 ? worldScale / aboveIt : 0; };
  const Vector3 local{scaled(above.x), scaled(above.y), scaled(above.z)};
  if (transform->LocalScale() != local) transform->SetLocalScale(local);
}

void Canvas::Settle() {
  Canvas& root = Root();
  root.PlaceOnScreen();
  Layout::Settle(*root.GetComponent<RectTransform>());
}

Bounds Canvas::GetBounds() const {
  Canvas& self = *const_cast<Canvas*>(this);
  // Draw paints nothing for a canvas on the screen, so a box without size is enough.
  if (self.IsOnScreen()) return {transform->Position(), transform->Position()};
  // The canvases below another one are laid out with it.
  Canvas& root = self.Root();
  // The first canvas asked in a look settles the shared root, and the others below that root find
  // the number already stored. Draw does not settle anything itself and relies on this.
  if (std::exchange(root.settledInLook, AllRenderers::lookNumber) != AllRenderers::lookNumber) root.Settle();
  return Around(GetComponent<RectTransform>()->Corners());
}

void Canvas::Draw(DrawList& list, const Camera& seenBy) {
  Canvas& root = Root();
  if (root.isInWorld || root.camera.Get() == &seenBy) Paint(list, &seenBy);
}

namespace {

/// How much of a canvas the groups and canvases above it leave.
float AlphaAbove(const Transform& canvas) {
  // Starts at the parent, because PaintWalk multiplies in the canvas's own group. Two groups of
  // 0.5 above leave 0.25, and a disabled canvas above hides everything.
  float alpha = 1;
  for (const Transform* above = canvas.Parent(); above; above = above->Parent()) {
    const Ref<CanvasGroup> group = above->object->GetComponent<CanvasGroup>();
    if (group && group->IsEnabled()) alpha *= Clamp01(group->alpha);
    const Ref<Canvas> outer = above->object->GetComponent<Canvas>();
    if (outer && !outer->IsEnabled()) return 0;
  }
  return alpha;
}

}  // namespace

// Paints a part before its children and siblings in order, so later ones cover earlier ones. The
// shade is passed by value, so what a part does to it reaches its children but not its siblings.
struct PaintWalk {
  Painter& painter;
  const Canvas* canvas;

  void Visit(RectTransform& rect, Color shade) {
    SceneObject& object = *rect.object;
    if (!object.IsActiveSelf() || object.IsDestroyed()) return;
    const auto& parts = rect.CachedParts();
    // Canvases further down draw themselves.
    if (parts.canvas && parts.canvas.Get() != canvas) return;
    if (parts.group && parts.group->IsEnabled()) shade.a *= Clamp01(parts.group->alpha);
    if (shade.a <= 0) return;

    Graphic* graphic = parts.graphic.Get();
    // Applied before the check for enabled, so a disabled graphic paints nothing but still tints
    // its children.
    if (graphic) shade = shade * graphic->tint;
    if (graphic && graphic->IsActiveAndEnabled()) {
      painter.Begin(rect.transform->World(), graphic->material.Get(), shade);
      // An exception is reported and End still runs, so Begin stays paired and the remaining parts
      // are painted.
      try {
        graphic->Paint(painter);
      } catch (...) {
        detail::ReportCallbackError(graphic, "Paint");
      }
      painter.End();
    }
    const bool clips = parts.scrollView && parts.scrollView->IsEnabled();
    // Pushed after the view's own graphic is painted, so only the children are cut.
    if (clips) painter.PushClip(rect.transform->World(), rect.Area());
    for (Transform* child : rect.transform->Children()) {
      if (RectTransform* below = child->object->GetComponent<RectTransform>().Get()) Visit(*below, shade);
    }
    if (clips) painter.PopClip();
  }
};

void Canvas::Paint(DrawList& list, const Camera* seenBy) {
  const float alpha = AlphaAbove(*transform);
  if (alpha <= 0) return;
  Canvas& root = Root();
  const RectTransform& whole = *root.GetComponent<RectTransform>();
  float pixelsPerUnit = root.scale;
  if (root.isInWorld && seenBy) {
    const float away = seenBy->WorldToViewport(transform->Position()).z;
    const float exact =
        float(seenBy->PixelHeight()) / seenBy->ViewSize(away).y * std::abs(transform->WorldScale().y);
    // Written this way round to stop NaN as well as zero and negative values before the logarithm.
    if (!(exact > 0)) return;
    // In steps, so that a moving camera does not ask for letters of every size.
    pixelsPerUnit = std::exp2(std::round(std::log2(exact) * 2) / 2);
  }
  // Moves the root's lower corner to pixel 0: a minimum of (-960, -540) at 2 pixels per unit is
  // shifted by (1920, 1080).
  const Vector2 corner = whole.Area().min * -pixelsPerUnit;
  const Matrix toPixels = Matrix::Placed(corner, {}, {pixelsPerUnit, pixelsPerUnit, pixelsPerUnit}) *
                          root.transform->World().Inverse();
  Painter painter(list, toPixels, pixelsPerUnit);
  // A canvas inside a scroll view is cut like everything there.
  std::vector<ScrollView*> views;
  for (Transform* above = transform->Parent(); above; above = above->Parent()) {
    if (ScrollView* view = above->object->GetComponent<ScrollView>().Get()) views.push_back(view);
  }
  for (ScrollView* view : views) {
    // These clips need no PopClip, as the painter ends with this call.
    painter.PushClip(view->transform->World(), view->GetComponent<RectTransform>()->Area());
  }
  PaintWalk{painter, this}.Visit(*GetComponent<RectTransform>(), Color(1, 1, 1, alpha));
}

namespace {

/// Whether one lies before the other in the scene.
bool IsBefore(const Transform& a, const Transform& b) {
  // Compares the sibling indices from the top down. A parent's way is the beginning of its
  // child's, so it comes first: {0, 2} before {0, 2, 1} before {0, 3}.
  const auto wayTo = [](const Transform* transform) {
    std::vector<size_t> way;
    for (; transform; transform = transform->Parent()) way.push_back(transform->SiblingIndex());
    std::reverse(way.begin(), way.end());
    return way;
  };
  return wayTo(&a) < wayTo(&b);
}

}  // namespace

std::vector<Canvas*> Canvas::InOrder() {
  struct Place {
    bool isOnScreen;
    float cameraDepth;
    int layer, order;
    Canvas* canvas;
  };
  std::vector<Place> places;
  for (Canvas* canvas : enabledCanvases) {
    if (!canvas->GetComponent<RectTransform>()) continue;  // it must not take the others with it
    const Canvas& root = canvas->Root();
    const Camera* seenBy = root.isInWorld ? Camera::Main().Get() : root.camera.Get();
    // Screen and camera depth come from the root, but layer and order from the canvas itself, so a
    // nested canvas can be sorted apart from its root.
    places.push_back({canvas->IsOnScreen(), seenBy ? seenBy->depth : 0,
                      SortingLayers::Number(canvas->sortingLayer), canvas->sortingOrder, canvas});
  }
  std::sort(places.begin(), places.end(), [](const Place& a, const Place& b) {
    const auto keyOf = [](const Place& place) {
      // False sorts before true, so canvases on the screen come last and lie on top. Equal keys
      // fall back to the order in the scene.
      return std::tuple(place.isOnScreen, place.cameraDepth, place.layer, place.order);
    };
    return keyOf(a) != keyOf(b) ? keyOf(a) < keyOf(b) : IsBefore(*a.canvas->transform, *b.canvas->transform);
  });
  std::vector<Canvas*> canvases;
  for (const Place& place : places) canvases.push_back(place.canvas);
  return canvases;
}

void Canvas::PaintScreen(RenderTexture& picture) {
  DrawList list;
  for (Canvas* canvas : InOrder()) {
    if (!canvas->IsOnScreen()) continue;
    // Settle works on the root in any case, so calling it for nested canvases too would only
    // repeat the layout.
    if (&canvas->Root() == canvas) canvas->Settle();
    canvas->Paint(list, nullptr);
  }
  const Vector2 size = picture.Size();
  constexpr float reach = 10000;  // parts may lie before and behind one another
  list.Draw({.projection = Matrix::Orthographic(0, size.x, 0, size.y, -reach, reach)}, picture,
            {{0, 0}, size});
}

namespace {

// PaintWalk in reverse: children from last to first, then the part's own graphic. It stops at the
// same nested canvases, which PartUnder visits separately.
struct TouchWalk {
  const Canvas* canvas;
  Vector2 screen;

  /// What was drawn last is touched first.
  RectTransform* Visit(RectTransform& rect) {
    SceneObject& object = *rect.object;
    if (!object.IsActiveSelf() || object.IsDestroyed()) return nullptr;
    const Ref<Canvas> own = rect.GetComponent<Canvas>();
    if (own && own.Get() != canvas) return nullptr;
    const Ref<CanvasGroup> group = rect.GetComponent<CanvasGroup>();
    // Drops the whole subtree, so the touch goes on to what lies behind.
    if (group && group->IsEnabled() && (group->alpha <= 0 || !group->blocksTouches)) return nullptr;

    const Ref<ScrollView> view = rect.GetComponent<ScrollView>();
    // Outside an enabled scroll view its children are cut away and cannot be touched, though the
    // view's own graphic is still tested below.
    if (!view || !view->IsEnabled() || rect.Contains(screen)) {
      const auto& children = rect.transform->Children();
      for (size_t i = children.size(); i-- > 0;) {
        RectTransform* below = children[i]->object->GetComponent<RectTransform>().Get();
        if (RectTransform* found = below ? Visit(*below) : nullptr) return found;
      }
    }
    const Ref<Graphic> graphic = rect.GetComponent<Graphic>();
    const bool isCaught =
        graphic && graphic->IsActiveAndEnabled() && graphic->catchesTouches && rect.Contains(screen);
    return isCaught ? &rect : nullptr;
  }
};

}  // namespace

Ref<RectTransform> Canvas::PartUnder(Vector2 screen) {
  const std::vector<Canvas*> canvases = InOrder();
  for (size_t i = canvases.size(); i-- > 0;) {
    Canvas& canvas = *canvases[i];
    // The walk starts at the canvas and cannot see a transparent group or disabled canvas above
    // it, so that is checked here.
    if (AlphaAbove(*canvas.transform) <= 0) continue;
    if (RectTransform* found = TouchWalk{&canvas, screen}.Visit(*canvas.GetComponent<RectTransform>()))
      return found;
  }
  return nullptr;
}

}  // namespace engine
