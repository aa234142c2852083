// What the level checker asks of circuits, which fail without a word: the lever moves, and nothing follows.

#include <algorithm>

#include "engine/scene/ContentCheck.h"
#include "engine/scene/Scene.h"
#include "game/circuits/CircuitManager.h"
#include "game/circuits/elements/AnimaCircuitElement.h"
#include "game/circuits/elements/CircuitElement_Actuator.h"

namespace VesperinYsra {

static const ContentSceneRule elementsHaveOneManager([](const Scene& scene, ContentReport& report) {
  const std::vector<Ref<CircuitManager>> managers = scene.FindAll<CircuitManager>();
  for (const Ref<AnimaCircuitElement>& element : scene.FindAll<AnimaCircuitElement>()) {
    const auto count = std::ranges::count_if(managers, [&](const Ref<CircuitManager>& manager) {
      return std::ranges::count(manager->circuitElements, element) > 0;
    });
    if (count == 1) continue;
    report.AddFor(*element, std::string(count ? "more than one" : "no") + " CircuitManager lists /" +
                                element->object->Path() + " in its circuitElements");
  }
});

static const ContentSceneRule actuatorsAreFed([](const Scene& scene, ContentReport& report) {
  using Port = AnimaCircuitElementPort;
  const std::vector<Ref<Port>> ports = scene.FindAll<Port>();
  for (const Ref<CircuitElement_Actuator>& actuator : scene.FindAll<CircuitElement_Actuator>()) {
    const Ref<Port> input = actuator->portIn;
    if (!input || !actuator->portOut) {
      report.AddFor(*actuator, "it needs a portIn and a portOut");
    } else if (!input->isPowerSource && !input->connectedPort &&
               std::ranges::none_of(ports,
                                    [&](const Ref<Port>& other) { return other->connectedPort == input; })) {
      report.AddFor(*input, "nothing feeds /" + input->object->Path() + ": it has no connectedPort",
                    "connectedPort");
    }
  }
});

}  // namespace VesperinYsra
