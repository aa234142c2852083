#pragma once

#include "game/scripting/EventAction.h"

namespace VesperinYsra {

/// A gauge: a value between two limits that starts actions when it moves into another range. It is not saved.
class ValueComparer : public Component {
 public:
  struct ValueRange {
    float from = 0, to = 0;  ///< both included
    std::vector<Ref<GameAction>> actionsOnEnterRange;
  };

  float currentValue = 0;
  float minValue = 0, maxValue = 100;
  std::vector<ValueRange> valueRanges;  ///< the first that holds the value counts

  void AddToValue(float inputValue) { SetValue(currentValue + inputValue); }
  void SubtractFromValue(float inputValue) { SetValue(currentValue - inputValue); }
  void MultiplyValueBy(float inputValue) { SetValue(currentValue * inputValue); }
  void SetValue(float inputValue);
  void CheckRange();

 private:
  const ValueRange* currentValueRange = nullptr;
};

/// Stands for whichever gauge is in charge, so that actions need not know the phase.
class ValueComparerManager : public Component {
 public:
  Ref<ValueComparer> currentValueComparer;

  void AddToValue(float inputValue) { currentValueComparer->AddToValue(inputValue); }
  void SubtractFromValue(float inputValue) { currentValueComparer->SubtractFromValue(inputValue); }
  void MultiplyValueBy(float inputValue) { currentValueComparer->MultiplyValueBy(inputValue); }
  void SetValue(float inputValue) { currentValueComparer->SetValue(inputValue); }
  void SwitchCurrentValueComparer(Ref<ValueComparer> newValueComparer) {
    currentValueComparer = newValueComparer;
  }
};

class EventAction_ManipulateValueComparer : public EventAction {
 public:
  enum class ValueAction { Add = 0, Subtract = 1, Multiply = 2, Set = 3 };
  ValueAction valueAction = ValueAction::Add;
  float value = 0;
  Ref<ValueComparerManager> valueComparerManager;

 protected:
  void ActivationTime() override;
};

/// Puts another gauge in charge. Its ranges are looked at when its value next changes.
class EventAction_ValueComparerPhaseShift : public EventAction {
 public:
  Ref<ValueComparerManager> valueComparerManager;
  Ref<ValueComparer> newValueComparer;
  bool retainOldValue = false;

 protected:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
