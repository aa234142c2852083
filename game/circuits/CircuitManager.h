#pragma once

#include <vector>

#include "game/common/Engine.h"

namespace VesperinYsra {

class AnimaCircuitElement;
class AnimaCircuitElementPort;
class Zuvi;

/// Holds one circuit together. Nothing happens in it from frame to frame: whoever changes power, or what is
/// blocked, asks for an update.
class CircuitManager : public Component {
 public:
  std::vector<Ref<AnimaCircuitElement>> circuitElements;
  std::vector<Ref<AnimaCircuitElement>> changedCircuitElements;  ///< while anima vision is on

  /// One pass through all elements. A forced one runs the actions of every port, changed or not.
  void UpdateCircuit(bool forceUpdateActions);
  /// An element runs for the first time. One that was off in the first pass catches up, like all that came with it.
  void ElementStarts();
  /// Those that show where power would go.
  std::vector<Ref<AnimaCircuitElementPort>> GetAllPortsToHighlight(const AnimaCircuitElement& origin);

  void OnFirstFrame() override;

 private:
  void AnimaVisionStopped(Zuvi& zuvi);

  std::vector<Ref<AnimaCircuitElement>> sleepingElements;  ///< off since the first pass
};

}  // namespace VesperinYsra
