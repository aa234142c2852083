#include "game/core/saves/SavedObjects.h"

#include "engine/object/TypeTable.h"
#include "game/circuits/CircuitElement_Actuator.h"
#include "game/circuits/CircuitElement_Power.h"
#include "game/world/Lever.h"

namespace VesperinYsra {

COMPONENT(SavedObject_Lever, SerializableBehaviour) { FIELD(levers); }
COMPONENT(SavedObject_Power, SerializableBehaviour) { FIELD(powerElements); }

namespace {

bool HasRecord(const Ref<Lever>& lever) {
  if (lever->isHoldLever) return false;
  for (const Ref<SavedObject_Lever>& saved : SceneObject::FindAll<SavedObject_Lever>(true)) {
    if (std::find(saved->levers.begin(), saved->levers.end(), lever) != saved->levers.end()) return true;
  }
  return false;
}

/// At once and in silence.
void Put(Lever& lever, bool on) {
  if (on) {
    lever.ActivateLever(true, false);
  } else {
    lever.DeactivateLever(true, false);
  }
  if (const auto gate = lever.GetComponentInParent<CircuitElement_Actuator>()) gate->UpdateCircuit();
}

}  // namespace

void SavedObject_Lever::Serialize(SerializedDataContainer& container) {
  for (const Ref<Lever>& lever : std::vector(levers)) {
    if (!lever || lever->isHoldLever) continue;
    bool on = lever->IsOnPoweredSide();
    container.Serialize(on);
    if (!container.Reading() || on == lever->IsOnPoweredSide()) continue;
    Put(*lever, on);
    // Linked levers with a record of their own know better where they stood.
    for (const Ref<Lever>& linked : std::vector(lever->connectedLevers)) {
      if (linked && !HasRecord(linked)) Put(*linked, !linked->IsOn());
    }
  }
}

void SavedObject_Power::Serialize(SerializedDataContainer& container) {
  for (const Ref<CircuitElement_Power>& source : std::vector(powerElements)) {
    if (!source) continue;
    bool powered = source->port->powered;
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
