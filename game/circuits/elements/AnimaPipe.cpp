#include "game/circuits/elements/AnimaPipe.h"

#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/rendering/sprites/SpriteAnimaHint.h"

namespace VesperinYsra {

COMPONENT(AnimaPipe, Component) {
  FIELD(flowDelta);
  FIELD(pipeSegments);
  FIELD(startSegmentIndex);
  FIELD(endSegmentIndex);
  STATE(currentSegmentIndex);
}

static const ContentRule<AnimaPipe> indicesAreInside([](const AnimaPipe& self, ContentReport& report) {
  for (const int index : {self.startSegmentIndex, self.endSegmentIndex}) {
    if (index < 0 || index >= int(self.pipeSegments.size()))
      return report.Add("startSegmentIndex and endSegmentIndex must lie inside pipeSegments");
  }
});

SpriteAnimaFlickerPipe& AnimaPipe::CurrentSegment() const {
  return *pipeSegments.at(size_t(currentSegmentIndex));
}

void AnimaPipe::StartFillingPipeSystem(float flowSpeed) {
  StopPipeSystem();
  StartRoutine(Fill(flowSpeed));
}

void AnimaPipe::StartEmptyingPipeSystem(float flowSpeed) {
  StopPipeSystem();
  StartRoutine(Empty(flowSpeed));
}

void AnimaPipe::StopPipeSystem() { CurrentSegment().StopAllRoutines(); }

Routine AnimaPipe::Fill(float rate) {
  CurrentSegment().StartFillingPipe(rate);
  while (currentSegmentIndex <= endSegmentIndex) {
    if (CurrentSegment().pipeState == PipeState::Full) {
      if (currentSegmentIndex + 1 == int(pipeSegments.size())) co_return;
      ++currentSegmentIndex;
      CurrentSegment().StartFillingPipe(rate);
    }
    co_await NextFrame();
  }
}

Routine AnimaPipe::Empty(float rate) {
  CurrentSegment().StartEmptyingPipe(rate);
  while (true) {
    if (CurrentSegment().pipeState == PipeState::Empty) {
      if (currentSegmentIndex == 0) co_return;
      --currentSegmentIndex;
      CurrentSegment().StartEmptyingPipe(rate);
    }
    co_await NextFrame();
  }
}

}  // namespace VesperinYsra
