#include "engine/input/TouchJoystick.h"

#include <utility>

#include "engine/input/internal/TouchPlaces.h"
#include "engine/time/Time.h"
#include "engine/ui/Canvas.h"

namespace engine {

COMPONENT(TouchJoystick, Component) {
  FIELD(elementX);
  FIELD(elementY);
  FIELD(stick);
  FIELD(region);
  FIELD(restingRegion);
  FIELD(range);
  FIELD(fadeDuration);
  FIELD(hideWhenIdle);
  FIELD(visible);
  FIELD(regionAcceptsTouches);
  FIELD(onlyRegionStarts);
  FIELD(movesToTouch);
  FIELD(snapsToTouch);
}

bool TouchJoystick::Accepts(Vector2 place) const {
  if (regionAcceptsTouches && region && IsUnderFinger(*this, *region, place)) return true;
  Ref<RectTransform> ring = GetComponent<RectTransform>();
  return !onlyRegionStarts && ring && IsUnderFinger(*this, *ring, place);
}

void TouchJoystick::ReadTouches(const std::vector<Touch>& touches, Controller& touchController) {
  Ref<RectTransform> ring = GetComponent<RectTransform>();
  if (!ring) return;
  if (finger >= 0 && !IsStillDown(finger, touches)) LetGo();
  const RectTransform* resting = std::exchange(hasJustAppeared, false) ? restingRegion.Get() : nullptr;
  for (const Touch& touch : touches) {
    const bool mayStart = touch.phase == Touch::Phase::Began || (resting && resting->Contains(touch.start));
    if (mayStart && finger < 0 && Accepts(touch.start)) {
      finger = touch.finger;
      if (movesToTouch) transform->SetPosition(ring->PointUnder(touch.start));
      TouchedDown();
    }
    if (touch.finger != finger) continue;
    if (touch.phase == Touch::Phase::Ended) {
      LetGo();
    } else {
      Vector2 from = snapsToTouch ? Vector2(transform->Position()) : Vector2(ring->PointUnder(touch.start));
      Vector2 way = Vector2(transform->ToLocal(ring->PointUnder(touch.position))) -
                    Vector2(transform->ToLocal(Vector3(from, transform->Position().z)));
      value = way / std::max(range, 1.0f);
      if (value.Length() > 1) value = value.Normalized();
    }
    touchController.Feed(touchController.FindElement(elementX), value.x);
    touchController.Feed(touchController.FindElement(elementY), value.y);
  }
}

bool TouchJoystick::FindPlace(int element, float pushed, Vector2& down, Vector2& then) const {
  Ref<RectTransform> ring = GetComponent<RectTransform>();
  const Controller* controller = Input::Player().FirstController(ControllerKind::Touch);
  if (!ring || !controller) return false;
  bool isX = controller->FindElement(elementX) == element;
  if (!isX && controller->FindElement(elementY) != element) return false;
  Vector2 middle = MiddleOnScreen(*ring);
  down = Accepts(middle) || !region ? middle : MiddleOnScreen(*region);
  Vector2 way = isX ? Vector2(pushed * range, 0) : Vector2(0, pushed * range);
  then = down + PlaceOnScreen(*ring, way) - PlaceOnScreen(*ring, {0, 0});
  return true;
}

void TouchJoystick::OnEnabled() {
  hasJustAppeared = true;
  Input::Add(*this);
}

void TouchJoystick::OnFrame() {
  if (stick) stick->anchoredPosition = value * range;
  Ref<CanvasGroup> group = GetComponent<CanvasGroup>();
  if (!group) return;
  float wanted = (hideWhenIdle ? finger >= 0 : visible) ? 1.0f : 0.0f;
  float step = fadeDuration > 0 ? Time::RealClock().Delta() / fadeDuration : 1;
  group->alpha = MoveTowards(group->alpha, wanted, step);
}

void TouchJoystick::LetGo() {
  finger = -1;
  value = {};
  TouchedUp();
}

void TouchJoystick::OnDisabled() {
  Input::Remove(*this);
  if (finger < 0) return;
  LetGo();
  if (Controller* controller = Input::Player().FirstController(ControllerKind::Touch)) {
    controller->Feed(controller->FindElement(elementX), 0);
    controller->Feed(controller->FindElement(elementY), 0);
  }
}

}  // namespace engine
