#include "game/circuits/elements/SavedObject_Power.h"

#include "engine/object/TypeTable.h"
#include "game/circuits/elements/CircuitElement_Power.h"
#include "game/core/saves/SavedList.h"

namespace VesperinYsra {

COMPONENT(SavedObject_Power, SerializableBehaviour) { FIELD(powerElements); }

void SavedObject_Power::Serialize(SerializedDataContainer& container) {
  const auto apply = [](CircuitElement_Power& source, bool powered) {
    powered ? source.PowerOn() : source.PowerOff();
    source.UpdateCircuit();
  };
  SerializeEach(
      container, powerElements,
      [](const CircuitElement_Power& source) { return source.port->PoweredToSave(); }, apply);
}

}  // namespace VesperinYsra
