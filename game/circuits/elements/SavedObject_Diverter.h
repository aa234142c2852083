#pragma once

#include <vector>

#include "game/core/saves/SerializableBehaviour.h"

namespace VesperinYsra {

class CircuitElement_Diverter;

/// Which way diverters are turned.
class SavedObject_Diverter : public SerializableBehaviour {
 public:
  std::vector<Ref<CircuitElement_Diverter>> diverters;

  void Serialize(SerializedDataContainer& container) override;
  bool ShouldSerializeData() const override { return true; }
};

}  // namespace VesperinYsra
