/*
 * Stores the side of each listed lever and, on loading, turns over those that stand differently.
 * Links are followed here, one step deep, because Put leaves the levers' own synchronizing off.
 */
#include "game/world/switches/SavedObject_Lever.h"

#include "engine/object/TypeTable.h"
#include "game/core/saves/SavedList.h"
#include "game/world/switches/Lever.h"
#include "game/world/switches/SavedActuators.h"

namespace VesperinYsra {

COMPONENT(SavedObject_Lever, SerializableBehaviour) { FIELD(levers); }

namespace {

bool HasRecord(const Ref<Lever>& lever) {
  return !lever->isHoldLever && IsListed(&SavedObject_Lever::levers, lever);
}

/// At once and in silence.
void Put(Lever& lever, bool on) {
  if (on) {
    lever.ActivateLever(true, false);
  } else {
    lever.DeactivateLever(true, false);
  }
  UpdateCircuitOf(lever);
}

}  // namespace

void SavedObject_Lever::Serialize(SerializedDataContainer& container) {
  // Null entries stay, since removing one would shift the values of those behind it.
  std::erase_if(levers, [](const Ref<Lever>& lever) { return lever && lever->isHoldLever; });
  const auto apply = [](Lever& lever, bool on) {
    // Linked levers are flipped, not set, so a lever that already stands right must leave them
    // alone.
    if (on == lever.IsOnPoweredSide()) return;
    Put(lever, on);
    // Linked levers with a record of their own know better where they stood.
    for (const Ref<Lever>& linked : std::vector(lever.connectedLevers)) {
      if (linked && !HasRecord(linked)) Put(*linked, !linked->IsOn());
    }
  };
  SerializeEach(
      container, levers, [](const Lever& lever) { return lever.WillBeOnPoweredSide(); }, apply);
}

}  // namespace VesperinYsra
