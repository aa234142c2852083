#pragma once

#include "game/core/SerializableBehaviour.h"

namespace VesperinYsra {

/// Whatever can be completed and tells so.
class ProgressionEventObject : public SerializableBehaviour {
 public:
  Event<ProgressionEventObject&> ObjectIsCompleted;

  void Serialize(SerializedDataContainer&) override {}
  bool ShouldSerializeData() const override { return false; }
  virtual void ActionCompleted() { ObjectIsCompleted(*this); }
};

}  // namespace VesperinYsra
