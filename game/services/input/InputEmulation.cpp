/*
 * Searches the list of running emulated inputs by type and name. It keeps no time itself: whoever
 * owns the list adds and removes the entries.
 */
#include "game/services/input/InputEmulation.h"

#include "engine/object/TypeTable.h"

namespace VesperinYsra {

RECORD(InputEmulation::Action) {
  FIELD(type);
  FIELD(duration);
  FIELD(axisName);
  FIELD(axisValue);
  FIELD(buttonName);
}

// The type decides which of the two names is filled, by the same test with which Find reads it.
InputEmulation::Action::Action(InputType type, const std::string& name, float value, float duration)
    : type(type), duration(type == InputType::Press ? 0 : duration), axisValue(value) {
  (type == InputType::Axis ? axisName : buttonName) = name;
}

const InputEmulation::Action* InputEmulation::Find(Action::InputType type, std::string_view name) const {
  for (const ActionRef& action : emulatedInputs) {
    const std::string& own = type == Action::InputType::Axis ? action->axisName : action->buttonName;
    if (action->type == type && own == name) return action.get();
  }
  return nullptr;
}

bool InputEmulation::CheckForAxis(std::string_view name, float& value) const {
  const Action* action = Find(Action::InputType::Axis, name);
  // An axis emulated at 0 gives true and 0, one that is not emulated false and 0.
  value = action ? action->axisValue : 0;
  return action;
}

}  // namespace VesperinYsra
