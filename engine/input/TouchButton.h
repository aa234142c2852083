#pragma once

#include "engine/input/TouchControl.h"
#include "engine/object/TypeTable.h"

namespace engine {

/// A part of the interface that presses a button of the touch controller as long as a finger rests on it that came down there.
class TouchButton : public Component, public TouchControl {
 public:
  std::string element;  ///< as in content/input/controls

  bool IsHeld() const { return !fingers.empty(); }

  void ReadTouches(const std::vector<Touch>& touches, Controller& touchController) override;
  bool FindPlace(int which, float value, Vector2& down, Vector2& then) const override;
  bool IsFedBy(int finger, std::string_view which) const override;

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  std::vector<int> fingers;
};

}  // namespace engine
