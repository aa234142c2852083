#include "game/circuits/elements/SavedObject_Diverter.h"

#include "engine/object/TypeTable.h"
#include "game/circuits/elements/CircuitElement_Diverter.h"
#include "game/core/saves/SavedList.h"

namespace VesperinYsra {

COMPONENT(SavedObject_Diverter, SerializableBehaviour) { FIELD(diverters); }

void SavedObject_Diverter::Serialize(SerializedDataContainer& container) {
  const auto rotation = [](CircuitElement_Diverter& diverter) {
    diverter.FindBlockedPorts();
    return diverter.RotationToSave();
  };
  SerializeEach(container, diverters, rotation,
                [](CircuitElement_Diverter& diverter, auto saved) { diverter.RotateDiverter(saved, true); });
}

}  // namespace VesperinYsra
