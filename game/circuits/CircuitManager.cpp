/*
 * Passes updates through the elements of one circuit and remembers which were inactive at the
 * start. The first frame links the elements to this manager before a forced pass; later passes
 * follow when elements wake or anima vision stops. Missing entries are skipped.
 */
#include "game/circuits/CircuitManager.h"

#include <algorithm>

#include "engine/object/TypeTable.h"
#include "game/circuits/elements/AnimaCircuitElement.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

COMPONENT(CircuitManager, Component) { FIELD(circuitElements); }

void CircuitManager::OnFirstFrame() {
  for (const Ref<AnimaCircuitElement>& element : circuitElements) {
    if (!element) continue;
    element->circuitManager = this;
    if (!element->object->IsActiveInHierarchy()) sleepingElements.push_back(element);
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

// Partitioning moves those still inactive to the front. If B of A, B and C has woken, A and C stay
// listed, B gets a forced update, and an unforced pass then carries the result through the
// circuit. The copy is needed because erasing invalidates the range.
void CircuitManager::ElementStarts() {
  const auto firstAwake =
      std::ranges::partition(sleepingElements, [](const Ref<AnimaCircuitElement>& element) {
        return element && !element->object->IsActiveInHierarchy();
      });
  const std::vector<Ref<AnimaCircuitElement>> awake(firstAwake.begin(), firstAwake.end());
  sleepingElements.erase(firstAwake.begin(), firstAwake.end());
  if (awake.empty()) return;
  for (const Ref<AnimaCircuitElement>& element : awake) {
    if (element) element->UpdatePorts(true);
  }
  UpdateCircuit(false);
}

void CircuitManager::AnimaVisionStopped(Zuvi&) {
  // Diverters that were turned meanwhile only moved their blocks.
  if (changedCircuitElements.empty()) return;
  // The changed list only decides whether a pass is needed; the pass itself covers the whole
  // circuit.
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
