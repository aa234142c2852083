#pragma once

#include <vector>

#include "game/core/saves/SerializableBehaviour.h"

namespace VesperinYsra {

class CircuitElement_Power;

/// Whether sources are full.
class SavedObject_Power : public SerializableBehaviour {
 public:
  std::vector<Ref<CircuitElement_Power>> powerElements;

  void Serialize(SerializedDataContainer& container) override;
  bool ShouldSerializeData() const override { return true; }
};

}  // namespace VesperinYsra
