/*
 * Stores whether listed switches and buttons are on, and on loading passes the change to linked
 * ones that no saver lists. Linked switches are flipped from their own state, while linked buttons
 * take the loaded value.
 */
#include "game/world/switches/SavedObject_Switch.h"

#include "engine/object/TypeTable.h"
#include "game/core/saves/SavedList.h"
#include "game/world/switches/ButtonActuator.h"
#include "game/world/switches/SavedActuators.h"
#include "game/world/switches/Switch.h"

namespace VesperinYsra {

COMPONENT(SavedObject_Switch, SerializableBehaviour) { FIELD(switches); }
COMPONENT(SavedObject_Button, SerializableBehaviour) { FIELD(buttons); }

void SavedObject_Switch::Serialize(SerializedDataContainer& container) {
  const auto apply = [](Switch& each, bool on) {
    // Without this, loading an unchanged value would still flip the links. Loading on into a
    // switch that is off turns it on, and a link that was on goes off.
    if (on == each.IsOn()) return;
    each.Put(on);
    UpdateCircuitOf(each);
    for (const Ref<Switch>& other : std::vector(each.connectedSwitches)) {
      if (other && !IsListed(&SavedObject_Switch::switches, other)) other->Put(!other->IsOn());
    }
  };
  SerializeEach(
      container, switches, [](const Switch& each) { return each.IsOn(); }, apply);
}

void SavedObject_Button::Serialize(SerializedDataContainer& container) {
  const auto apply = [](ButtonActuator& each, bool on) {
    // No comparison comes first, as links receive the value itself.
    each.SetInternalState(on);
    UpdateCircuitOf(each);
    for (const Ref<ButtonActuator>& other : std::vector(each.connectedButtons)) {
      if (other && !IsListed(&SavedObject_Button::buttons, other)) other->SetInternalState(on);
    }
  };
  SerializeEach(
      container, buttons, [](const ButtonActuator& each) { return each.isOn; }, apply);
}

}  // namespace VesperinYsra
