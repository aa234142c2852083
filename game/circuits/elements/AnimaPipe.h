#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

/// Pipes that fill and empty one after the other. Not built yet.
class AnimaPipe : public Component {
 public:
  void StartFillingPipeSystem(float /*flowSpeed*/) {}
  void StartEmptyingPipeSystem(float /*flowSpeed*/) {}
  void StopPipeSystem() {}
};

}  // namespace VesperinYsra
