#include "game/circuits/elements/AnimaCircuitElement.h"

#include <limits>

#include "engine/object/TypeTable.h"
#include "game/circuits/CircuitManager.h"
#include "game/circuits/elements/CircuitElement_Conditioner.h"
#include "game/player/PlayerBehaviour.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

using PortType = AnimaCircuitElementPort::CircuitElementPortType;

COMPONENT(AnimaCircuitElement, GameAction) {
  FIELD(highlightDepth);
  FIELD(searchDepth);
  STATE(Powered);
}

void AnimaCircuitElement::OnFirstFrame() {
  if (circuitManager) circuitManager->ElementStarts();
}

void AnimaCircuitElement::OnEnabled() {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (player && player->zuvi) player->zuvi->AnimaVisionStopped.Add(this, &AnimaCircuitElement::StopFlicker);
}

void AnimaCircuitElement::OnDisabled() {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (player && player->zuvi)
    player->zuvi->AnimaVisionStopped.Remove(this, &AnimaCircuitElement::StopFlicker);
}

void AnimaCircuitElement::StopFlicker(Zuvi&) {
  for (const Ref<Port>& port : ports) {
    if (port) port->StopFlicker();
  }
}

void AnimaCircuitElement::UpdateCircuit() {
  if (circuitManager) circuitManager->UpdateCircuit(false);
}

void AnimaCircuitElement::UpdatePorts(bool forceUpdateActions) {
  for (const Ref<Port>& port : std::vector(ports)) {
    // Asked anew for each port: what one of them sets off can block the next.
    const bool powered = port->portType == PortType::Input
                             ? port->connectedElement && !port->connectedPort->blocked &&
                                   port->connectedElement->IsConnectedToPowerSource()
                             : !port->blocked && IsConnectedToPowerSource();
    if (powered) {
      port->PowerOn(forceUpdateActions);
      if (port->connectedPort && port->connectedPort->blocked) port->connectedPort->TurnAnimaPipesOn();
    } else if (!port->isPowerSource) {
      port->PowerOff(forceUpdateActions);
    }
  }
}

// --- Against the flow

std::vector<const AnimaCircuitElement*> AnimaCircuitElement::GetPowerConnectedElements() const {
  std::vector<const AnimaCircuitElement*> elements;
  for (const Ref<Port>& port : ports) {
    const bool letsIn = port->portType == PortType::Input || port->portType == PortType::Connector;
    if (port->blocked || !letsIn || !port->connectedElement) continue;
    const Port& other = *port->connectedPort;
    if (other.portType != PortType::Input && !other.blocked) elements.push_back(port->connectedElement.Get());
  }
  return elements;
}

std::vector<const AnimaCircuitElement*> AnimaCircuitElement::GetPowerChainElements(bool useDepth) const {
  std::vector<const AnimaCircuitElement*> visited;
  GraphSearch(visited, useDepth ? searchDepth : std::numeric_limits<int>::max());
  return visited;
}

void AnimaCircuitElement::GraphSearch(std::vector<const AnimaCircuitElement*>& visited, int depthLeft) const {
  if (depthLeft < 1) return;
  visited.push_back(this);
  for (const AnimaCircuitElement* element : GetPowerConnectedElements()) {
    const bool isKnown = std::find(visited.begin(), visited.end(), element) != visited.end();
    if (!isKnown) element->GraphSearch(visited, depthLeft - 1);
  }
}

bool AnimaCircuitElement::IsConnectedToPowerSource() const {
  for (const AnimaCircuitElement* element : GetPowerChainElements(false)) {
    for (const Ref<Port>& port : element->ports) {
      if (port->isPowerSource && port->powered && !port->blocked) return true;
    }
  }
  return false;
}

// --- Preview

void AnimaCircuitElement::GetPortsToHighlight(std::vector<Ref<Port>>& highlighted) const {
  const auto isListed = [&](const Ref<Port>& port) {
    return std::find(highlighted.begin(), highlighted.end(), port) != highlighted.end();
  };
  const bool fed = IsConnectedToPowerSource();
  for (const Ref<Port>& port : ports) {
    const Ref<Port> other = port->connectedPort;
    if (fed && port->blocked) {
      port->TurnAnimaPipesOff();
      if (other && other->blocked) other->TurnAnimaPipesOff();
    } else if (fed) {
      highlighted.push_back(port);
      if (other && !isListed(other)) highlighted.push_back(other);
      const Ref<CircuitElement_Conditioner> gate = port->connectedElement.As<CircuitElement_Conditioner>();
      if (gate && gate->PipesCanHighlight(port)) highlighted.push_back(gate->portOut);
    } else {
      const Ref<AnimaCircuitElement> partner = other && !other->blocked ? other->ParentElement() : nullptr;
      const bool partnerFeeds = port->blocked && partner && partner->IsConnectedToPowerSource();
      if (!partnerFeeds) port->TurnAnimaPipesOff();
    }
  }
}

}  // namespace VesperinYsra
