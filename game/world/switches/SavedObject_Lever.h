#pragma once

#include <vector>

#include "game/core/saves/SerializableBehaviour.h"

// Machines do not save themselves. A designer puts one of these beside them and lists those
// whose state shall survive. Values are stored in the order of the list: add new machines at its end.

namespace VesperinYsra {

class Lever;

/// The sides of levers. Hold levers spring back and are left out.
class SavedObject_Lever : public SerializableBehaviour {
 public:
  std::vector<Ref<Lever>> levers;

  void Serialize(SerializedDataContainer& container) override;
  bool ShouldSerializeData() const override { return true; }
};

}  // namespace VesperinYsra
