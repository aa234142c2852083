#pragma once

#include "engine/input/TouchControl.h"
#include "engine/object/Event.h"
#include "engine/object/TypeTable.h"

namespace engine {

class RectTransform;

/// A joystick on the screen: a ring with a stick that follows the finger, pushed as far as the finger is away
/// from where it came down. Of several fingers, such as a palm and a thumb, the one that pushes steers. A
/// CanvasGroup beside it fades it in and out.
class TouchJoystick : public Component, public TouchControl {
 public:
  std::string elementX = "JoystickX", elementY = "JoystickY";  ///< as in content/input/controls
  Ref<RectTransform> stick;                                    ///< moved with the finger
  Ref<RectTransform> region;  ///< where a finger may come down, beside the joystick itself
  float range = 100;          ///< units of the interface to the full push
  float restRange = 0;        ///< a finger that rolls no further pushes nothing
  float fadeDuration = 0.1f;  ///< seconds to show or hide it

  Ref<RectTransform> restingRegion;  ///< when it appears, a finger that already rests here steers it

  bool hideWhenIdle = false;  ///< shows only while it is held; otherwise `visible` decides
  bool visible = true;
  bool regionAcceptsTouches = false;
  bool onlyRegionStarts = false;
  bool movesToTouch = false;  ///< stands where the finger came down
  bool snapsToTouch = false;  ///< pushed as far as the finger is away from the ring's middle

  Vector2 Value() const { return value; }

  void ReadTouches(const std::vector<Touch>& touches, Controller& touchController) override;
  bool FindPlace(int element, float pushed, Vector2& down, Vector2& then) const override;
  bool IsFedBy(int which, std::string_view element) const override;

  void OnEnabled() override;
  void OnFrame() override;
  void OnDisabled() override;

 private:
  bool Accepts(Vector2 place) const;
  Vector2 PushOf(const Touch& touch) const;

  std::vector<int> fingers;  ///< those that came down on it
  int finger = -1;           ///< the one of them that steers
  bool hasJustAppeared = false;
  Vector2 value;
};

}  // namespace engine
