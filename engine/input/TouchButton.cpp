#include "engine/input/TouchButton.h"

#include "engine/input/internal/TouchPlaces.h"
#include "engine/ui/RectTransform.h"

namespace engine {

COMPONENT(TouchButton, Component) {
  FIELD(element);
  STATE(IsHeld);
}

void TouchButton::ReadTouches(const std::vector<Touch>& touches, Controller& touchController) {
  Ref<RectTransform> part = GetComponent<RectTransform>();
  if (finger >= 0 && !IsStillDown(finger, touches)) finger = -1;
  for (const Touch& touch : touches) {
    if (touch.phase == Touch::Phase::Began && finger < 0 && part &&
        IsUnderFinger(*this, *part, touch.position)) {
      finger = touch.finger;
      touchController.Feed(touchController.FindElement(element), 1);
    } else if (touch.phase == Touch::Phase::Ended && touch.finger == finger) {
      finger = -1;
      touchController.Feed(touchController.FindElement(element), 0);
    }
  }
}

bool TouchButton::FindPlace(int which, float value, Vector2& down, Vector2& then) const {
  Ref<RectTransform> part = GetComponent<RectTransform>();
  const Controller* controller = Input::Player().FirstController(ControllerKind::Touch);
  if (!part || !controller || value <= 0 || finger >= 0 || controller->FindElement(element) != which)
    return false;
  down = then = MiddleOnScreen(*part);
  return true;
}

void TouchButton::OnEnabled() { Input::Add(*this); }

void TouchButton::OnDisabled() {
  Input::Remove(*this);
  if (finger < 0) return;
  finger = -1;
  if (Controller* controller = Input::Player().FirstController(ControllerKind::Touch)) {
    controller->Feed(controller->FindElement(element), 0);
  }
}

}  // namespace engine
