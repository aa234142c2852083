#pragma once

#include <algorithm>
#include <vector>

#include "game/circuits/elements/CircuitElement_Actuator.h"
#include "game/world/switches/Interactable_Actuator.h"

namespace VesperinYsra {

// What the savers of levers, switches and buttons share.

/// Some saver lists this actuator. A connected one with a record of its own knows better where it stood.
template <class Saver, class Actuator>
bool IsListed(std::vector<Ref<Actuator>> Saver::*list, const Ref<Actuator>& actuator) {
  return std::ranges::any_of(SceneObject::FindAll<Saver>(true), [&](const Ref<Saver>& saver) {
    return std::ranges::count((*saver).*list, actuator) > 0;
  });
}

inline void UpdateCircuitOf(const Interactable_Actuator& actuator) {
  if (const auto gate = actuator.GetComponentInParent<CircuitElement_Actuator>()) gate->UpdateCircuit();
}

}  // namespace VesperinYsra
