#pragma once

#include "engine/math/Color.h"
#include "game/scripting/keys/KeyValues.h"

namespace engine {
class Texture;
}

/// Turns what the story remembers into one of several ways.
namespace VesperinYsra::GameFlow {

/// Goes the way of the key with the largest or the smallest value; of equal ones, the first.
class EventAction_SelectKeyValue : public EventAction {
 public:
  enum class SelectionCriteria { Maximum = 0, Minimum = 1 };
  struct KeyValue {
    VariableScope variableScope = VariableScope::Global;
    Ref<KeyVariable> globalKey;
    std::string localKey;
  };
  struct KeyValueResolution {
    KeyValue keyValue;
    GameConditionResolution resolution;
  };

  SelectionCriteria selectionCriteria = SelectionCriteria::Maximum;
  std::vector<KeyValueResolution> keyValues;

  // Null where none can be chosen.
  KeyValueResolution* GetMaximumKeyValue();
  KeyValueResolution* GetMinimumKeyValue();

 protected:
  void ActivationTime() override;

 private:
  template <class IsBetter>
  KeyValueResolution* Choose(int bound, IsBetter isBetter);
};

/// Looks the verdict up in a picture: the total of her "Force/" choices across, that of "Ego/" upwards, both 0
/// in the middle. It is stored under the save's key for the judgement.
class EventAction_SetJudgement : public EventAction {
 public:
  Ref<Texture> judgementGrid;
  Color master, caretaker, rebel, enforcer;

  /// A GameManager::JudgementResult; 0 for a colour that is none of the four.
  int GetJudgementResult(Color color) const;

 protected:
  void ActivationTime() override;
};

/// Weighs a group of keys that are true or false.
class GlobalVariableCategory : public Asset {
 public:
  struct VariableWeight {
    Ref<KeyVariable> variable;
    bool boolValue = false;
    int weight = 0;
  };
  std::vector<VariableWeight> variables;

  int CalculateTotalValue() const;
};

}  // namespace VesperinYsra::GameFlow
