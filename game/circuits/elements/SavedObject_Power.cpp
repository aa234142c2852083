#include "game/circuits/elements/SavedObject_Power.h"

#include "engine/object/TypeTable.h"
#include "game/circuits/elements/CircuitElement_Power.h"

namespace VesperinYsra {

COMPONENT(SavedObject_Power, SerializableBehaviour) { FIELD(powerElements); }

void SavedObject_Power::Serialize(SerializedDataContainer& container) {
  for (const Ref<CircuitElement_Power>& source : std::vector(powerElements)) {
    if (!source) continue;
    bool powered = source->port->PoweredToSave();
    container.Serialize(powered);
    if (!container.Reading()) continue;
    if (powered) {
      source->PowerOn();
    } else {
      source->PowerOff();
    }
    source->UpdateCircuit();
  }
}

}  // namespace VesperinYsra
