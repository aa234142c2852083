/*
 * Works as an AND gate: the output port starts blocked, opens when the last input in use gets
 * power and closes again when one loses it. The ports' events drive this, and both changes go on
 * through UpdateCircuit. Inputs not in use are left out of ports.
 */
#include "game/circuits/elements/CircuitElement_Conditioner.h"

#include "engine/object/TypeTable.h"
#include "game/rendering/sprites/SpriteAnimaHint.h"

namespace VesperinYsra {

RECORD(CircuitElement_Conditioner::CircuitElementConditionerPort) {
  FIELD(port);
  FIELD(inUse);
}
COMPONENT(CircuitElement_Conditioner, AnimaCircuitElement) {
  FIELD(portIn1);
  FIELD(portIn2);
  FIELD(portIn3);
  FIELD(portOut);
}

void CircuitElement_Conditioner::OnCreated() {
  ports.clear();
  for (const CircuitElementConditionerPort& input : {portIn1, portIn2, portIn3}) {
    if (!input.inUse) continue;
    ports.push_back(input.port);
    input.port->PoweredOn.Add(this, &CircuitElement_Conditioner::InputPoweredOn);
    input.port->PoweredOff.Add(this, &CircuitElement_Conditioner::InputPoweredOff);
  }
  portInAmount = int(ports.size());
  ports.push_back(portOut);
  portOut->blocked = true;
}

bool CircuitElement_Conditioner::Powered() const {
  return std::all_of(ports.begin(), ports.end(), [](const Ref<Port>& port) {
    // The output is in the list too and must not count, or the gate would wait for its own power.
    return port->portType == Port::CircuitElementPortType::Output || port->powered;
  });
}

void CircuitElement_Conditioner::InputPoweredOn(Port&) {
  if (!Powered()) return;
  portOut->blocked = false;
  UpdateCircuit();
}

void CircuitElement_Conditioner::InputPoweredOff(Port&) {
  portOut->blocked = true;
  UpdateCircuit();
}

bool CircuitElement_Conditioner::PipesCanHighlight(const Ref<Port>& connectedPort) const {
  const auto isShown = [](const Port& port) {
    return std::none_of(port.pipes.begin(), port.pipes.end(), [](const Ref<SpriteAnimaFlickerPipe>& pipe) {
      return pipe && pipe->fillAmount == 0;
    });
  };
  return std::all_of(ports.begin(), ports.end(), [&](const Ref<Port>& port) {
    // An input with lit pipes passes. One without pipes, or with an empty one, needs an unblocked
    // port at the far end that is connectedPort or has no empty pipe.
    if (port == portOut || (!port->pipes.empty() && isShown(*port))) return true;
    const Ref<Port> other = port->connectedPort;
    return other && !other->blocked && (other == connectedPort || isShown(*other));
  });
}

}  // namespace VesperinYsra
