#pragma once

#include <vector>

#include "game/common/Engine.h"

namespace VesperinYsra {

class SpriteAnimaFlickerPipe;

/// Pipes outside any circuit that fill and empty one after the other, when a script says so. The flow keeps
/// its place between two orders.
class AnimaPipe : public Component {
 public:
  float flowDelta = 0.1f;                                 ///< nothing reads it
  std::vector<Ref<SpriteAnimaFlickerPipe>> pipeSegments;  ///< in the order of the flow
  int startSegmentIndex = 0;
  int endSegmentIndex = 0;  ///< filling ends with the segment after this one
  int currentSegmentIndex = 0;

  void StartFillingPipeSystem(float flowSpeed);
  /// Down to the first segment.
  void StartEmptyingPipeSystem(float flowSpeed);
  void StopPipeSystem();

  void OnCreated() override { currentSegmentIndex = startSegmentIndex; }

 private:
  SpriteAnimaFlickerPipe& CurrentSegment() const;
  Routine Fill(float rate);
  Routine Empty(float rate);
};

}  // namespace VesperinYsra
