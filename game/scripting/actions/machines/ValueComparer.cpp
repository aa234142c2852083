#include "game/scripting/actions/machines/ValueComparer.h"

#include <algorithm>

#include "engine/object/TypeTable.h"

namespace VesperinYsra {

RECORD(ValueComparer::ValueRange) {
  FIELD(from);
  FIELD(to);
  FIELD(actionsOnEnterRange);
}

COMPONENT(ValueComparer, Component) {
  FIELD(currentValue);
  FIELD(minValue);
  FIELD(maxValue);
  FIELD(valueRanges);
  OPERATION(AddToValue);
  OPERATION(SetValue);
}

COMPONENT(ValueComparerManager, Component) { FIELD(currentValueComparer); }

COMPONENT(EventAction_ManipulateValueComparer, EventAction) {
  FIELD(valueAction);
  FIELD(value);
  FIELD(valueComparerManager);
}

COMPONENT(EventAction_ValueComparerPhaseShift, EventAction) {
  FIELD(valueComparerManager);
  FIELD(newValueComparer);
  FIELD(retainOldValue);
}

void ValueComparer::SetValue(float inputValue) {
  currentValue = inputValue;
  CheckRange();
}

void ValueComparer::CheckRange() {
  currentValue = Clamp(currentValue, minValue, maxValue);
  const auto found = std::ranges::find_if(valueRanges, [this](const ValueRange& range) {
    return range.from <= currentValue && currentValue <= range.to;
  });
  const ValueRange* range = found == valueRanges.end() ? nullptr : &*found;
  if (std::exchange(currentValueRange, range) == range || !range) return;
  for (const Ref<GameAction>& action : range->actionsOnEnterRange) GameAction::ActivateAllGameActions(action);
}

void EventAction_ManipulateValueComparer::ActivationTime() {
  switch (valueAction) {
    case ValueAction::Add:
      valueComparerManager->AddToValue(value);
      break;
    case ValueAction::Subtract:
      valueComparerManager->SubtractFromValue(value);
      break;
    case ValueAction::Multiply:
      valueComparerManager->MultiplyValueBy(value);
      break;
    case ValueAction::Set:
      valueComparerManager->SetValue(value);
      break;
  }
  ActionCompleted();
}

void EventAction_ValueComparerPhaseShift::ActivationTime() {
  if (retainOldValue)
    newValueComparer->currentValue = valueComparerManager->currentValueComparer->currentValue;
  valueComparerManager->SwitchCurrentValueComparer(newValueComparer);
  ActionCompleted();
}

}  // namespace VesperinYsra
