#pragma once

#include "game/circuits/elements/AnimaCircuitElement.h"

namespace VesperinYsra {

/// Lets power through while every input in use has some.
class CircuitElement_Conditioner : public AnimaCircuitElement {
 public:
  struct CircuitElementConditionerPort {
    Ref<Port> port;
    bool inUse = false;
  };
  CircuitElementConditionerPort portIn1, portIn2, portIn3;
  Ref<Port> portOut;
  int portInAmount = 0;

  bool Powered() const override;
  /// Whether a preview can show its output full, when power comes through this port.
  bool PipesCanHighlight(const Ref<Port>& connectedPort) const;

  void OnCreated() override;

 private:
  void InputPoweredOn(Port& input);
  void InputPoweredOff(Port& input);
};

}  // namespace VesperinYsra
