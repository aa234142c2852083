#pragma once

#include "engine/input/Input.h"
#include "engine/object/Event.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/WiredCall.h"

namespace engine {

/// A component that touches and clicks go to when they come down on its object, or on a part below it that
/// has none of its own. It gets the same touch until that ends.
class TouchTarget {
 public:
  virtual void OnTouchDown(const Touch&) {}
  virtual void OnTouchMoved(const Touch&) {}
  /// `isInside`: the finger left the screen above the target.
  /// False also when a scroll view took the touch over.
  virtual void OnTouchUp(const Touch&, bool /*isInside*/) {}
  virtual void OnMouseAbove(bool /*isAbove*/) {}
  virtual bool CanBeTouched() const { return true; }
  /// Keeps a touch that moves from becoming a scroll.
  virtual bool WantsDrags() const { return false; }

 protected:
  ~TouchTarget() = default;
};

/// What buttons and sliders share: they can be switched off, and tint a graphic by their state.
class Control : public Component, public TouchTarget {
 public:
  bool interactable = true;
  Ref<Graphic> graphic;  ///< what is tinted; that beside it where there is none
  Color normalColor;
  Color hoverColor;  ///< the mouse is above it
  Color pressedColor{0.8f, 0.8f, 0.8f};
  Color disabledColor{0.8f, 0.8f, 0.8f, 0.5f};
  float fadeDuration = 0.1f;

  /// Also false while a group above says so.
  bool IsInteractable() const;
  bool IsPressed() const { return isPressed; }

  void OnTouchDown(const Touch& touch) override;
  void OnTouchUp(const Touch& touch, bool isInside) override;
  void OnMouseAbove(bool isAbove) override { isMouseAbove = isAbove; }
  bool CanBeTouched() const override { return IsActiveAndEnabled(); }
  void OnEnabled() override;
  void OnDisabled() override;
  void OnLateFrame() override;

 protected:
  bool isPressed = false;

 private:
  /// Moves toward the tint of its state, in unscaled time.
  void TintGraphic(float seconds);

  bool isMouseAbove = false;
};

/// Does something when it is clicked or tapped:
/// first what the scene wires up, then who subscribed, each in order.
class Button : public Control {
 public:
  std::vector<WiredCall> onClick;
  std::vector<WiredCall> onPress;    ///< when the finger comes down,
  std::vector<WiredCall> onRelease;  ///< and when it goes, wherever it is then
  Event<> Clicked;

  /// As if it had been clicked.
  void Click();

  void OnTouchDown(const Touch& touch) override;
  void OnTouchUp(const Touch& touch, bool isInside) override;
  void OnDisabled() override;
};

/// A value that is chosen by moving a handle from left to right.
class Slider : public Control {
 public:
  float minimum = 0, maximum = 1;
  float value = 0;  ///< a new one counts from the end of the frame
  bool wholeNumbers = false;
  Ref<RectTransform> filledPart;  ///< its right edge follows the value
  Ref<RectTransform> handle;
  std::vector<WiredCall> onChange;
  Event<float> Changed;  ///< only when the value really is another, whoever changed it

  void OnTouchDown(const Touch& touch) override;
  void OnTouchMoved(const Touch& touch) override;
  bool WantsDrags() const override { return true; }
  void OnEnabled() override;
  void OnLateFrame() override;

 private:
  void Follow(const Touch& touch);
  /// Puts the value in its range, shows it, and tells of a change.
  void Report();

  float reported = 0;
};

/// Shows a part of something larger, which is moved by finger, mouse wheel or code. Nothing below it is drawn
/// or touched outside its rectangle.
class ScrollView : public Component, public TouchTarget {
 public:
  Ref<RectTransform> content;
  bool horizontal = false, vertical = true;
  float wheelStep = 120;  ///< units for a notch
  float glide = 0.135f;   ///< the part of its speed that is left a second after the finger let go

  /// From (0, 0) for the lower left end of the content to (1, 1). Where everything fits, it reads (0, 1).
  Vector2 ScrollPosition() const;
  void SetScrollPosition(Vector2 position);
  /// By the mouse wheel; up is positive.
  void Turn(float notches) { Move({0, -notches * wheelStep}); }

  void OnTouchDown(const Touch& touch) override;
  void OnTouchMoved(const Touch& touch) override;
  void OnTouchUp(const Touch& touch, bool isInside) override;
  bool CanBeTouched() const override { return IsActiveAndEnabled(); }
  bool WantsDrags() const override { return true; }
  void OnLateFrame() override;

 private:
  Vector2 HiddenSize() const;
  void Place(Vector2 position);
  void Move(Vector2 way);

  Vector2 speed;
  bool isHeld = false;
};

}  // namespace engine
