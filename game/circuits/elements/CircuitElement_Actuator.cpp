#include "game/circuits/elements/CircuitElement_Actuator.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/world/switches/Interactable_Actuator.h"

namespace VesperinYsra {

COMPONENT(CircuitElement_Actuator, AnimaCircuitElement) {
  FIELD(connectedActuator);
  FIELD(portIn);
  FIELD(portOut);
  STATE(activated);
}

void CircuitElement_Actuator::OnCreated() {
  ports = {portIn, portOut};
  portIn->PoweredOn.Add(this, &CircuitElement_Actuator::InputPoweredOn);
  portIn->PoweredOff.Add(this, &CircuitElement_Actuator::InputPoweredOff);
  portOut->blocked = true;
  if (!connectedActuator) {
    Log::Error("No actuator is connected to: " + object->name, this);
    return;
  }
  connectedActuator->ActuatorIsPowered = [self = Ref<CircuitElement_Actuator>(this)] {
    return self && self->activated;
  };
}

void CircuitElement_Actuator::InputPoweredOn(Port&) {
  if (!connectedActuator) return;
  activated = true;
  connectedActuator->ReceivedPower();
  connectedActuator->Activated.Add(this, &CircuitElement_Actuator::ActuatorActivated);
  connectedActuator->Deactivated.Add(this, &CircuitElement_Actuator::ActuatorDeactivated);
  if (connectedActuator->activated) SetOpen(true);
}

void CircuitElement_Actuator::InputPoweredOff(Port&) {
  if (!connectedActuator) return;
  activated = false;
  connectedActuator->LostPower();
  connectedActuator->Activated.Remove(this, &CircuitElement_Actuator::ActuatorActivated);
  connectedActuator->Deactivated.Remove(this, &CircuitElement_Actuator::ActuatorDeactivated);
  if (connectedActuator->activated) SetOpen(false);
}

void CircuitElement_Actuator::ActuatorActivated(Interactable_Actuator&) { SetOpen(true); }

void CircuitElement_Actuator::ActuatorDeactivated(Interactable_Actuator&) { SetOpen(false); }

void CircuitElement_Actuator::SetOpen(bool open) {
  portOut->blocked = !open;
  UpdateCircuit();
}

}  // namespace VesperinYsra
