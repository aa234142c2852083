#pragma once

#include <vector>

#include "game/core/saves/SerializableBehaviour.h"

namespace VesperinYsra {

class ButtonActuator;
class Switch;

/// Whether switches are on, in the order of the list.
class SavedObject_Switch : public SerializableBehaviour {
 public:
  std::vector<Ref<Switch>> switches;

  void Serialize(SerializedDataContainer& container) override;
  bool ShouldSerializeData() const override { return true; }
};

/// The same for buttons.
class SavedObject_Button : public SerializableBehaviour {
 public:
  std::vector<Ref<ButtonActuator>> buttons;

  void Serialize(SerializedDataContainer& container) override;
  bool ShouldSerializeData() const override { return true; }
};

}  // namespace VesperinYsra
