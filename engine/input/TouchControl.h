#pragma once

#include <algorithm>
#include <vector>

#include "engine/input/Input.h"

namespace engine {

/// A joystick or a button on the screen. It turns fingers into elements of the touch controller, before
/// actions are read, so that it is as fast as a key. It announces itself with Input::Add while it is shown.
class TouchControl {
 public:
  virtual void ReadTouches(const std::vector<Touch>& touches, Controller& touchController) = 0;

  virtual bool IsFedBy(int finger, std::string_view element) const = 0;

  /// For tests, which play by touch as a person does: where to put a finger to push this element to this
  /// value. Answers false when the control does not feed it.
  virtual bool FindPlace(int element, float value, Vector2& down, Vector2& then) const = 0;

 protected:
  ~TouchControl() = default;

  /// A control hears nothing of its finger while another controller is in use. The next finger can have the same number.
  static bool IsStillDown(int finger, const std::vector<Touch>& touches) {
    return std::ranges::any_of(touches, [finger](const Touch& touch) {
      return touch.finger == finger && touch.phase != Touch::Phase::Began &&
             touch.phase != Touch::Phase::Ended;
    });
  }
};

}  // namespace engine
