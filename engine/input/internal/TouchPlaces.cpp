#include "engine/input/internal/TouchPlaces.h"

#include "engine/input/TouchControl.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"

namespace engine {

static const Transform* TopmostUnder(Vector2 screen) {
  Ref<RectTransform> part = Canvas::PartUnder(screen);
  return part ? part->transform : nullptr;
}

bool IsUnderFinger(const TouchControl& control, const RectTransform& part, Vector2 screen) {
  if (!part.Contains(screen)) return false;
  // Pictures may lie above it; another control there takes the finger.
  for (const Transform* at = TopmostUnder(screen); at && at != part.transform; at = at->Parent()) {
    Ref<TouchControl> other = at->object->GetComponent<TouchControl>();
    if (at->object->GetComponent<TouchTarget>() || (other && other.Get() != &control)) return false;
  }
  return true;
}

Vector2 PlaceOnScreen(const RectTransform& part, Vector2 point) {
  // The way from the screen to the part's plane is known; three steps of it give the way back.
  constexpr float step = 100;
  Vector2 origin = part.PointUnder({0, 0});
  Vector2 right = (Vector2(part.PointUnder({step, 0})) - origin) / step;
  Vector2 up = (Vector2(part.PointUnder({0, step})) - origin) / step;
  Vector2 way = Vector2(part.transform->ToWorld({point.x, point.y})) - origin;
  float area = Cross(right, up);
  if (area == 0) return {};
  return {Cross(way, up) / area, Cross(right, way) / area};
}

Vector2 MiddleOnScreen(const RectTransform& part) { return PlaceOnScreen(part, part.Area().Center()); }

}  // namespace engine
