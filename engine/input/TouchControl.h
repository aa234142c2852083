#pragma once

#include <vector>

#include "engine/input/Input.h"

namespace engine {

/// A joystick or a button on the screen. It turns fingers into elements of the touch controller, before
/// actions are read, so that it is as fast as a key. It announces itself with Input::Add while it is shown.
class TouchControl {
 public:
  virtual void ReadTouches(const std::vector<Touch>& touches, Controller& touchController) = 0;

  /// For tests, which play by touch as a person does: where to put a finger to push this element to this
  /// value. Answers false when the control does not feed it.
  virtual bool FindPlace(int element, float value, Vector2& down, Vector2& then) const = 0;

 protected:
  ~TouchControl() = default;
};

}  // namespace engine
