#include "game/world/switches/SavedObject_Switch.h"

#include "engine/object/TypeTable.h"
#include "game/world/switches/ButtonActuator.h"
#include "game/world/switches/SavedActuators.h"
#include "game/world/switches/Switch.h"

namespace VesperinYsra {

COMPONENT(SavedObject_Switch, SerializableBehaviour) { FIELD(switches); }
COMPONENT(SavedObject_Button, SerializableBehaviour) { FIELD(buttons); }

void SavedObject_Switch::Serialize(SerializedDataContainer& container) {
  for (const Ref<Switch>& each : std::vector(switches)) {
    if (!each) continue;
    bool on = each->IsOn();
    container.Serialize(on);
    if (!container.Reading() || on == each->IsOn()) continue;
    each->Put(on);
    UpdateCircuitOf(*each);
    for (const Ref<Switch>& other : std::vector(each->connectedSwitches)) {
      if (other && !IsListed(&SavedObject_Switch::switches, other)) other->Put(!other->IsOn());
    }
  }
}

void SavedObject_Button::Serialize(SerializedDataContainer& container) {
  for (const Ref<ButtonActuator>& each : std::vector(buttons)) {
    if (!each) continue;
    bool on = each->isOn;
    container.Serialize(on);
    if (!container.Reading()) continue;
    each->SetInternalState(on);
    UpdateCircuitOf(*each);
    for (const Ref<ButtonActuator>& other : std::vector(each->connectedButtons)) {
      if (other && !IsListed(&SavedObject_Button::buttons, other)) other->SetInternalState(on);
    }
  }
}

}  // namespace VesperinYsra
