/*
 * Lets fingers on a part of the interface press one element of the touch controller. ReadTouches
 * keeps the list of fingers that came down on the part and feeds 1 or 0 only when the button
 * changes. The control is known to Input from OnEnabled to OnDisabled.
 */
#include "engine/input/TouchButton.h"

#include <utility>

#include "engine/input/internal/TouchPlaces.h"
#include "engine/ui/RectTransform.h"

namespace engine {

COMPONENT(TouchButton, Component) {
  FIELD(element);
  STATE(IsHeld);
}

void TouchButton::ReadTouches(const std::vector<Touch>& touches, Controller& touchController) {
  const Ref<RectTransform> part = GetComponent<RectTransform>();
  const int fed = touchController.FindElement(element);
  const bool wasHeld = IsHeld();
  std::erase_if(fingers, [&](int finger) { return !IsStillDown(finger, touches); });
  if (wasHeld && !IsHeld()) touchController.Feed(fed, 0);
  // A finger that has rested here since before another controller was in use holds nothing any more.
  bool isPressed = IsHeld() && touchController.IsHeld(fed);
  for (const Touch& touch : touches) {
    if (touch.phase != Touch::Phase::Began || !part || !IsUnderFinger(*this, *part, touch.position)) continue;
    // A second finger feeds nothing but is remembered, so the button stays down until the last one
    // leaves.
    if (!std::exchange(isPressed, true)) touchController.Feed(fed, 1);
    fingers.push_back(touch.finger);
  }
}

// Refuses while a finger already holds the button, as another one would not press it anew.
bool TouchButton::FindPlace(int which, float value, Vector2& down, Vector2& then) const {
  Ref<RectTransform> part = GetComponent<RectTransform>();
  const Controller* controller = Input::Player().FirstController(ControllerKind::Touch);
  if (!part || !controller || value <= 0 || IsHeld() || controller->FindElement(element) != which)
    return false;
  down = then = MiddleOnScreen(*part);
  return IsUnderFinger(*this, *part, down);  // not while it slides in behind another one
}

bool TouchButton::IsFedBy(int finger, std::string_view which) const {
  return element == which && std::ranges::count(fingers, finger) > 0;
}

void TouchButton::OnEnabled() { Input::Add(*this); }

// Once removed, the button can't count on ReadTouches to feed the release, so a held one feeds it
// here.
void TouchButton::OnDisabled() {
  Input::Remove(*this);
  if (!IsHeld()) return;
  fingers.clear();
  if (Controller* controller = Input::Player().FirstController(ControllerKind::Touch)) {
    controller->Feed(controller->FindElement(element), 0);
  }
}

}  // namespace engine
