/*
 * Tells where a rectangle lies and which of its points is under a point of the screen. Area is the
 * base for the measuring: if there was no layout yet it starts one through Settle, which begins at
 * Topmost so that parents are settled along with their children. Contains joins this with
 * PointUnder, which follows the line of sight of the canvas's camera to the rectangle's plane.
 */
#include "engine/ui/RectTransform.h"

#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Layout.h"

namespace engine {

COMPONENT(RectTransform, Component) {
  FIELD(anchorMin);
  FIELD(anchorMax);
  FIELD(pivot);
  FIELD(anchoredPosition);
  FIELD(size);
  STATE(Width);
  STATE(Height);
}

const RectTransform::Parts& RectTransform::CachedParts() {
  const auto& components = object->Components();
  // The count alone would miss one component removed and another added, so the last one's number
  // is compared too. The list is never empty, as this component is in it.
  if (partsKnown != components.size() || lastPartKnown != components.back()->Number()) {
    partsKnown = components.size();
    lastPartKnown = components.back()->Number();
    parts = {GetComponent<Canvas>(),      GetComponent<CanvasGroup>(), GetComponent<Graphic>(),
             GetComponent<ScrollView>(),  GetComponent<LayoutGroup>(), GetComponent<LayoutElement>(),
             GetComponent<FitToContent>()};
  }
  return parts;
}

RectTransform& RectTransform::Topmost() {
  // Overwritten on the way up, so the uppermost canvas wins over nested ones. The climb ends at
  // the first object without a rectangle.
  RectTransform *topmost = this, *withCanvas = CachedParts().canvas ? this : nullptr;
  for (Transform* above = transform->Parent(); above; above = above->Parent()) {
    RectTransform* rect = above->object->GetComponent<RectTransform>().Get();
    if (!rect) break;
    topmost = rect;
    if (rect->CachedParts().canvas) withCanvas = rect;
  }
  return withCanvas ? *withCanvas : *topmost;
}

void RectTransform::Settle() const {
  RectTransform& topmost = const_cast<RectTransform*>(this)->Topmost();
  if (Canvas* canvas = topmost.CachedParts().canvas.Get()) {
    canvas->Settle();
  } else {
    Layout::Settle(topmost);
  }
}

Rect RectTransform::Area() const {
  if (!isSettled) Settle();
  // What lies under something inactive is not laid out with the rest.
  if (!isSettled)
    return {{-pivot.x * size.x, -pivot.y * size.y}, {(1 - pivot.x) * size.x, (1 - pivot.y) * size.y}};
  return area;
}

std::array<Vector3, 4> RectTransform::Corners() const {
  const Rect rect = Area();
  const Matrix& world = transform->World();
  return {world.Point(rect.min), world.Point({rect.min.x, rect.max.y}), world.Point(rect.max),
          world.Point({rect.max.x, rect.min.y})};
}

Ref<Canvas> RectTransform::GetCanvas() const { return GetComponentInParent<Canvas>(); }

Vector3 RectTransform::PointUnder(Vector2 screen) const {
  RectTransform& topmost = const_cast<RectTransform*>(this)->Topmost();
  const Canvas* canvas = topmost.CachedParts().canvas.Get();
  return PointUnder(screen, !canvas             ? nullptr
                            : canvas->isInWorld ? Camera::Main().Get()
                                                : canvas->camera.Get());
}

Vector3 RectTransform::PointUnder(Vector2 screen, const Camera* camera) const {
  const Vector3 place = transform->Position();
  // Without a camera, points of the screen and of the world are the same in x and y.
  if (!camera) return {screen.x, screen.y, place.z};
  const Vector3 near = camera->ScreenToWorld({screen.x, screen.y, camera->nearPlane});
  const Vector3 way = camera->ScreenToWorld({screen.x, screen.y, camera->farPlane}) - near;
  const Vector3 across = transform->Forward();
  const float slope = Dot(way, across);
  // The line from the near to the far plane is cut with the plane through the pivot. Where it runs
  // almost along that plane the division would blow up, and the pivot's place is returned.
  return std::abs(slope) < 1e-6f ? place : near + way * (Dot(place - near, across) / slope);
}

bool RectTransform::Contains(Vector2 screen) const {
  return Area().Contains(transform->ToLocal(PointUnder(screen)));
}

}  // namespace engine
