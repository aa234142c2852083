/*
 * Turns fingers on a ring into pushes of two touch controller elements. OnEnabled registers the
 * control with Input; ReadTouches then keeps the fingers that came down on it, chooses the one
 * that steers and feeds its push, while OnFrame shows the result by moving the stick and fading
 * the group. They share `value` and `finger`, which is -1 while nobody steers.
 */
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
  FIELD(restRange);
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
  const Ref<RectTransform> ring = GetComponent<RectTransform>();
  if (!ring) return;
  const RectTransform* resting = std::exchange(hasJustAppeared, false) ? restingRegion.Get() : nullptr;
  // This must come before the loop that adds fingers: IsStillDown is false for a finger that has
  // just begun, so a reused number loses its old entry first.
  std::erase_if(fingers, [&](int known) { return !IsStillDown(known, touches); });
  for (const Touch& touch : touches) {
    const bool rests = resting && touch.phase != Touch::Phase::Ended && resting->Contains(touch.start);
    if ((touch.phase == Touch::Phase::Began || rests) && Accepts(touch.start))
      fingers.push_back(touch.finger);
  }

  const Touch* steering = nullptr;
  int bestClaim = -1;
  for (const Touch& touch : touches) {
    if (std::ranges::count(fingers, touch.finger) == 0) continue;
    // Pushing counts 2 and steering already counts 1: a thumb that pushes (2) takes over from a
    // resting palm that steers (1), but not from a finger that steers and pushes (3).
    const int claim = (PushOf(touch) != Vector2() ? 2 : 0) + (touch.finger == finger ? 1 : 0);
    if (claim <= bestClaim) continue;
    bestClaim = claim;
    steering = &touch;
  }
  // An idle joystick feeds nothing. After a release `finger` is still set, so one more call passes
  // and feeds zeros.
  if (!steering && finger < 0) return;
  // The move comes before the final PushOf, which measures from the transform when snapsToTouch is
  // set.
  if (steering && steering->finger != finger && movesToTouch)
    transform->SetPosition(ring->PointUnder(steering->start));
  finger = steering ? steering->finger : -1;
  value = steering ? PushOf(*steering) : Vector2();
  touchController.Feed(touchController.FindElement(elementX), value.x);
  touchController.Feed(touchController.FindElement(elementY), value.y);
}

// With range 100 and restRange 10, a way of 8 gives nothing, 50 gives 0.5 and 250 is cut to length
// 1.
Vector2 TouchJoystick::PushOf(const Touch& touch) const {
  const RectTransform& ring = *GetComponent<RectTransform>();
  const Vector3 from = snapsToTouch ? transform->Position() : ring.PointUnder(touch.start);
  const Vector2 way = transform->ToLocal(ring.PointUnder(touch.position)) - transform->ToLocal(from);
  if (way.Length() <= restRange) return {};
  const Vector2 push = way / std::max(range, 1.0f);
  return push.Length() > 1 ? push.Normalized() : push;
}

bool TouchJoystick::IsFedBy(int which, std::string_view element) const {
  return finger == which && (element == elementX || element == elementY);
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
  // The difference of two projected points turns a way in the ring's units into one on the screen.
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

void TouchJoystick::OnDisabled() {
  Input::Remove(*this);
  fingers.clear();
  value = {};
  // Zeros are fed only if this joystick was steering.
  if (std::exchange(finger, -1) < 0) return;
  if (Controller* controller = Input::Player().FirstController(ControllerKind::Touch)) {
    controller->Feed(controller->FindElement(elementX), 0);
    controller->Feed(controller->FindElement(elementY), 0);
  }
}

}  // namespace engine
