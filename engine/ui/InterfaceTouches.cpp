/*
 * Turns the pointers of a frame into calls on the touch targets of the interface, found by
 * climbing from the rectangle under a pointer. What a finger went down on stays in `holds` until
 * it ends, so later phases go there wherever the finger is by then. A drag on a target that wants
 * none is handed to the scroll view around it. The mouse is followed after the touches, with what
 * lies beneath it kept in `underMouse`; the reset stage empties both.
 */
#include <map>

#include "engine/time/FrameLoop.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"

// Leads fingers and the mouse to the parts of the interface that they are on.

namespace engine {

namespace {

/// From here on a finger that moves on a button scrolls the view around it. In units of the canvas.
constexpr float scrollAfter = 20;

struct Hold {
  Ref<TouchTarget> target;
  Ref<ScrollView> view;
};
std::map<int, Hold> holds;  // by finger
Ref<TouchTarget> underMouse;

// Begins with the part itself, so the nearest one wins. One that cannot be touched is passed over,
// and the climb goes on above it.
template <class T>
Ref<T> FindAbove(const Ref<RectTransform>& part) {
  for (Transform* at = part ? part->transform : nullptr; at; at = at->Parent()) {
    for (const Ref<T>& found : at->object->GetComponents<T>()) {
      const TouchTarget& target = *found;
      if (target.CanBeTouched()) return found;
    }
  }
  return nullptr;
}

/// Calls a target that may be gone, and may throw.
template <class... Args, class... Given>
void Tell(const Ref<TouchTarget>& target, void (TouchTarget::*what)(Args...), Given&&... given) {
  if (!target) return;
  try {
    (target.Get()->*what)(given...);
  } catch (...) {
    detail::ReportCallbackError(dynamic_cast<Component*>(target.Get()), "touch");
  }
}

void Follow(const Touch& touch) {
  if (touch.phase == Touch::Phase::Began) {
    const Ref<RectTransform> part = Canvas::PartUnder(touch.position);
    const Hold hold{FindAbove<TouchTarget>(part), FindAbove<ScrollView>(part)};
    if (!hold.target) return;
    holds[touch.finger] = hold;
    Tell(hold.target, &TouchTarget::OnTouchDown, touch);
    return;
  }
  const auto held = holds.find(touch.finger);
  if (held == holds.end()) return;
  if (touch.phase == Touch::Phase::Ended) {
    // Copied because the erase destroys the entry, and erased before the call so that the finger
    // is free even if the target throws.
    const Hold hold = held->second;
    holds.erase(held);
    const bool isInside =
        hold.target && FindAbove<TouchTarget>(Canvas::PartUnder(touch.position)) == hold.target;
    Tell(hold.target, &TouchTarget::OnTouchUp, touch, isInside);
    return;
  }
  Hold& hold = held->second;
  if (hold.view && hold.target && !hold.target->WantsDrags()) {
    const Ref<Canvas> canvas = hold.view->GetComponentInParent<Canvas>();
    // Measured from where the finger went down, not from its last step. At a canvas scale of 2 it
    // has to be more than 40 away.
    if (Distance(touch.position, touch.start) > scrollAfter * (canvas ? canvas->Scale() : 1)) {
      const Ref<TouchTarget> before = hold.target;
      hold.target = hold.view;
      // The old target hears of a release outside of it before the view is touched, so the
      // scrolling does not count as a press.
      Tell(before, &TouchTarget::OnTouchUp, touch, false);
      Tell(hold.target, &TouchTarget::OnTouchDown, touch);
    }
  }
  if (touch.phase == Touch::Phase::Moved) Tell(hold.target, &TouchTarget::OnTouchMoved, touch);
}

void FollowMouse() {
  const Controller* used = Input::LastActive();
  const bool isThere = used && used->kind == ControllerKind::Mouse;
  const Ref<RectTransform> part = isThere ? Canvas::PartUnder(Input::MousePosition()) : nullptr;
  const Ref<TouchTarget> target = FindAbove<TouchTarget>(part);
  // Without an active mouse the target is null, so the last one is told that the mouse has left.
  if (!(target == underMouse)) {
    Tell(underMouse, &TouchTarget::OnMouseAbove, false);
    underMouse = target;
    Tell(underMouse, &TouchTarget::OnMouseAbove, true);
  }
  if (Input::WheelTurned() == 0) return;
  if (const Ref<ScrollView> view = FindAbove<ScrollView>(part)) view->Turn(Input::WheelTurned());
}

void FollowTouches() {
  const std::vector<Touch> touches = Input::Pointers();
  for (const Touch& touch : touches) Follow(touch);
  FollowMouse();
}

void Forget() {
  holds.clear();
  underMouse = nullptr;
}

const AtStage follow(Stage::Input, FollowTouches, 100);
const AtStage forget(Stage::Reset, Forget);

}  // namespace
}  // namespace engine
