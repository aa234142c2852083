#include "game/circuits/elements/SavedObject_Diverter.h"

#include "engine/object/TypeTable.h"
#include "game/circuits/elements/CircuitElement_Diverter.h"

namespace VesperinYsra {

COMPONENT(SavedObject_Diverter, SerializableBehaviour) { FIELD(diverters); }

void SavedObject_Diverter::Serialize(SerializedDataContainer& container) {
  for (const Ref<CircuitElement_Diverter>& diverter : std::vector(diverters)) {
    if (!diverter) continue;
    diverter->FindBlockedPorts();
    int32_t rotation = int32_t(diverter->RotationToSave());
    container.Serialize(rotation);
    if (container.Reading())
      diverter->RotateDiverter(CircuitElement_Diverter::DiverterRotation(rotation), true);
  }
}

}  // namespace VesperinYsra
