#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace VesperinYsra {

/// The buttons and axes that scripts operate. While there is any, gameplay reads only these, and no real
/// device.
class InputEmulation {
 public:
  struct Action {
    enum class InputType { Axis = 0, Press = 1, PressAndHold = 2, Release = 3 };

    InputType type = InputType::Axis;
    float duration = 1;  ///< in real seconds
    std::string axisName;
    float axisValue = 0;
    std::string buttonName;

    Action() = default;
    /// A press made by code lasts for one frame, whatever its duration.
    Action(InputType type, const std::string& name, float value, float duration);
  };
  /// The same one can be registered again, or asked for.
  using ActionRef = std::shared_ptr<const Action>;

  std::vector<ActionRef> emulatedInputs;  ///< in the order in which they were registered

  bool CheckForButtonDown(std::string_view name) const { return Find(Action::InputType::Press, name); }
  bool CheckForButtonHold(std::string_view name) const { return Find(Action::InputType::PressAndHold, name); }
  bool CheckForButtonRelease(std::string_view name) const { return Find(Action::InputType::Release, name); }
  /// False, and 0, when nobody pushes this axis. The first one counts.
  bool CheckForAxis(std::string_view name, float& value) const;

 private:
  const Action* Find(Action::InputType type, std::string_view name) const;
};

}  // namespace VesperinYsra
