/*
 * Turns touches, the mouse wheel and code into button clicks, slider values and scrolled content.
 * Touch callbacks change the pressed or held state at once; OnLateFrame then tints controls,
 * reports slider values that code has set, and lets a scroll view glide on. Slider changes by
 * finger and by code both end in Report, and scrolling of all kinds goes through Place, which
 * keeps the content within its view. Wired calls may destroy the component, so a Ref to itself is
 * tested before its members are used again.
 */
#include "engine/ui/Controls.h"

#include "engine/time/Time.h"
#include "engine/ui/Canvas.h"

namespace engine {

COMPONENT(Control, Component) {
  FIELD(interactable);
  FIELD(graphic);
  FIELD(normalColor);
  FIELD(hoverColor);
  FIELD(pressedColor);
  FIELD(disabledColor);
  FIELD(fadeDuration);
  STATE(IsInteractable);
  STATE(IsPressed);
}
COMPONENT(Button, Control) {
  FIELD(onClick);
  FIELD(onPress);
  FIELD(onRelease);
  OPERATION(Click);
}
COMPONENT(Slider, Control) {
  FIELD(minimum);
  FIELD(maximum);
  FIELD(value);
  FIELD(wholeNumbers);
  FIELD(filledPart);
  FIELD(handle);
  FIELD(onChange);
}
COMPONENT(ScrollView, Component) {
  FIELD(content);
  FIELD(horizontal);
  FIELD(vertical);
  FIELD(wheelStep);
  FIELD(glide);
  STATE(ScrollPosition);
}

// Starts at its own object and goes up to the root, so a CanvasGroup beside the control counts as
// well. A disabled group is passed over.
bool Control::IsInteractable() const {
  if (!interactable) return false;
  for (const Transform* at = transform; at; at = at->Parent()) {
    const Ref<CanvasGroup> group = at->object->GetComponent<CanvasGroup>();
    if (group && group->IsEnabled() && !group->interactable) return false;
  }
  return true;
}

// INFINITY is never below fadeDuration, so the tint is there at once instead of fading in.
void Control::OnEnabled() { TintGraphic(INFINITY); }

void Control::OnDisabled() {
  isPressed = isMouseAbove = false;
  TintGraphic(INFINITY);
}

// CanBeTouched does not ask for interactable: a control that is switched off still gets the touch,
// but is not pressed by it.
void Control::OnTouchDown(const Touch&) { isPressed = IsInteractable(); }

void Control::OnTouchUp(const Touch&, bool) { isPressed = false; }

void Control::OnLateFrame() { TintGraphic(Time::UnscaledDelta()); }

void Control::TintGraphic(float seconds) {
  const Ref<Graphic> shown = graphic ? graphic : GetComponent<Graphic>();
  if (!shown) return;
  const Color wanted = !IsInteractable() ? disabledColor
                       : isPressed       ? pressedColor
                       : isMouseAbove    ? hoverColor
                                         : normalColor;
  shown->tint = fadeDuration > 0 && seconds < fadeDuration
                    ? Lerp(shown->tint, wanted, seconds / fadeDuration * 3)
                    : wanted;
}

void Button::Click() {
  if (!IsInteractable()) return;
  // A call in onClick may destroy this button, and Clicked is a member that must not be touched
  // then.
  const Ref<Button> self = this;
  CallAll(onClick);
  if (self) Clicked();
}

void Button::OnTouchDown(const Touch& touch) {
  Control::OnTouchDown(touch);
  if (isPressed) CallAll(onPress);
}

void Button::OnTouchUp(const Touch& touch, bool isInside) {
  if (!isPressed) return;
  // Clears isPressed before the calls, so that an onRelease that disables the button does not make
  // OnDisabled call it a second time.
  Control::OnTouchUp(touch, isInside);
  const Ref<Button> self = this;
  CallAll(onRelease);
  if (self && isInside && IsActiveAndEnabled()) Click();
}

void Button::OnDisabled() {
  const bool wasPressed = isPressed;
  Control::OnDisabled();
  // Whoever counts on the finger to go must not wait for ever.
  if (wasPressed) CallAll(onRelease);
}

void Slider::OnEnabled() {
  Control::OnEnabled();
  // The value it starts with is no change: nothing is told unless Report has to round or clamp it.
  reported = value;
}

void Slider::Report() {
  // Rounds first, so that the limits have the last word: 10.6 in a range up to 10 becomes 11, then
  // 10.
  value = Clamp(wholeNumbers ? std::round(value) : value, minimum, maximum);
  const float part = maximum > minimum ? (value - minimum) / (maximum - minimum) : 0;
  if (filledPart) filledPart->anchorMax.x = part;
  if (handle) handle->anchorMin.x = handle->anchorMax.x = part;
  if (value == reported) return;
  // Noted before the calls, so that a listener that leads back here does not tell of the same
  // value again.
  reported = value;
  const Ref<Slider> self = this;
  CallAll(onChange);
  if (self) Changed(value);
}

void Slider::OnLateFrame() {
  Control::OnLateFrame();
  Report();
}

void Slider::Follow(const Touch& touch) {
  // The handle moves along its parent, which is shorter than the slider where
  // the handle should not stand out.
  const Transform* parent = handle ? handle->transform->Parent() : nullptr;
  const Ref<RectTransform> track =
      parent ? parent->object->GetComponent<RectTransform>() : GetComponent<RectTransform>();
  const Rect area = track->Area();
  // Measured in the track's own space: 50 on a track that begins at -100 and is 200 wide is 150 of
  // 200.
  const float at = Vector2(track->transform->ToLocal(track->PointUnder(touch.position))).x;
  value = Lerp(minimum, maximum, Progress(at - area.min.x, area.Width()));
  Report();
}

void Slider::OnTouchDown(const Touch& touch) {
  Control::OnTouchDown(touch);
  if (isPressed) Follow(touch);
}

void Slider::OnTouchMoved(const Touch& touch) {
  if (isPressed) Follow(touch);
}

Vector2 ScrollView::HiddenSize() const {
  if (!content) return {};
  const Vector2 hidden = content->Area().Size() - GetComponent<RectTransform>()->Area().Size();
  return {horizontal ? std::max(0.0f, hidden.x) : 0, vertical ? std::max(0.0f, hidden.y) : 0};
}

Vector2 ScrollView::ScrollPosition() const {
  const Vector2 hidden = HiddenSize();
  if (!content) return {0, 1};
  const Rect view = GetComponent<RectTransform>()->Area(), shown = content->Area();
  // The content's lower left corner, in the view's space. With view.min.x 0, 200 units hidden and
  // the corner at -50, the position is 0.25.
  const Vector2 corner = Vector2(content->transform->LocalPosition()) + shown.min;
  return {hidden.x > 0 ? Clamp01((view.min.x - corner.x) / hidden.x) : 0,
          hidden.y > 0 ? Clamp01((view.min.y - corner.y) / hidden.y) : 1};
}

void ScrollView::SetScrollPosition(Vector2 position) {
  if (!content) return;
  content->Settle();  // something may just have been added
  Place(position);
}

void ScrollView::Place(Vector2 position) {
  const Vector2 hidden = HiddenSize();
  const Rect view = GetComponent<RectTransform>()->Area(), shown = content->Area();
  Vector3 place = content->transform->LocalPosition();
  // What fits stays at the left and the top.
  if (horizontal) place.x = view.min.x - shown.min.x - hidden.x * Clamp01(position.x);
  if (vertical) {
    place.y =
        hidden.y > 0 ? view.min.y - shown.min.y - hidden.y * Clamp01(position.y) : view.max.y - shown.max.y;
  }
  // OnLateFrame places resting content anew in each frame; without this margin, rounding could
  // move it each time.
  if (Distance(place, content->transform->LocalPosition()) > 0.01f)
    content->transform->SetLocalPosition(place);
}

void ScrollView::Move(Vector2 way) {
  if (!content) return;
  const Vector2 hidden = HiddenSize();
  const Vector2 position = ScrollPosition();
  // Content that goes right uncovers what lies to the left, hence the minus: 50 units with 200
  // hidden take 0.25 off.
  Place({hidden.x > 0 ? position.x - way.x / hidden.x : 0, hidden.y > 0 ? position.y - way.y / hidden.y : 1});
}

void ScrollView::OnTouchDown(const Touch&) {
  isHeld = true;
  speed = {};
}

void ScrollView::OnTouchMoved(const Touch& touch) {
  const Ref<RectTransform> rect = GetComponent<RectTransform>();
  const Vector2 to = rect->transform->ToLocal(rect->PointUnder(touch.position));
  const Vector2 from = rect->transform->ToLocal(rect->PointUnder(touch.position - touch.moved));
  Move(to - from);
  if (Time::UnscaledDelta() > 0) speed = (to - from) / Time::UnscaledDelta();
}

void ScrollView::OnTouchUp(const Touch&, bool) { isHeld = false; }

void ScrollView::OnLateFrame() {
  if (!content) return;
  if (isHeld || speed == Vector2()) return Place(ScrollPosition());  // the content may have become smaller
  const float seconds = Time::UnscaledDelta();
  // A power of the time makes the slowdown independent of the frame rate: with glide 0.25, half a
  // second leaves half the speed.
  speed *= std::pow(glide, seconds);
  if (speed.LengthSquared() < 1) speed = {};
  Move(speed * seconds);
}

}  // namespace engine
