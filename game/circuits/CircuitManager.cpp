#include "game/circuits/CircuitManager.h"

#include "engine/object/TypeTable.h"
#include "game/circuits/elements/AnimaCircuitElement.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

COMPONENT(CircuitManager, Component) { FIELD(circuitElements); }

void CircuitManager::OnFirstFrame() {
  for (const Ref<AnimaCircuitElement>& element : circuitElements) {
    if (element) element->circuitManager = this;
  }
  if (Zuvi::Instance) Zuvi::Instance->AnimaVisionStopped.Add(this, &CircuitManager::AnimaVisionStopped);
  // Forced, so that lamps and doors match the circuit from the start.
  UpdateCircuit(true);
}

void CircuitManager::UpdateCircuit(bool forceUpdateActions) {
  for (const Ref<AnimaCircuitElement>& element : circuitElements) {
    if (element) element->UpdatePorts(forceUpdateActions);
  }
}

void CircuitManager::AnimaVisionStopped(Zuvi&) {
  // Diverters that were turned meanwhile only moved their blocks.
  if (changedCircuitElements.empty()) return;
  UpdateCircuit(false);
  changedCircuitElements.clear();
}

std::vector<Ref<AnimaCircuitElementPort>> CircuitManager::GetAllPortsToHighlight(
    const AnimaCircuitElement& origin) {
  std::vector<Ref<AnimaCircuitElementPort>> highlighted;
  for (const AnimaCircuitElement* element : origin.GetPowerChainElements(origin.highlightDepth)) {
    element->GetPortsToHighlight(highlighted);
  }
  return highlighted;
}

}  // namespace VesperinYsra
