#pragma once

#include "game/circuits/elements/AnimaCircuitElement.h"

namespace VesperinYsra {

class Interactable_Actuator;

/// The gate that a lever, switch or button opens. That stands on its object or below it.
class CircuitElement_Actuator : public AnimaCircuitElement {
 public:
  bool activated = false;  ///< power comes in
  Ref<Interactable_Actuator> connectedActuator;
  Ref<Port> portIn, portOut;

  bool Powered() const override { return portIn->powered; }

  void OnCreated() override;

 private:
  void InputPoweredOn(Port& input);
  void InputPoweredOff(Port& input);
  void ActuatorActivated(Interactable_Actuator& actuator);
  void ActuatorDeactivated(Interactable_Actuator& actuator);
  void SetOpen(bool open);
};

}  // namespace VesperinYsra
