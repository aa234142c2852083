#pragma once

#include <utility>
#include <vector>

#include "game/common/Engine.h"

namespace engine {
class Renderer;
}

namespace VesperinYsra {

class AnimatableZOffsetGroup;
class RuntimeSpriteSorter;

/// On the rig of a creature made of several sprites: keeps their order in depth when it turns round, and lets
/// clips shift them.
class Hollowkin : public Component {
 public:
  bool spriteSortingOrderIsFlipped = false;
  bool applyZOffsets = false;  ///< in each frame
  float globalZOffset = 0;

  /// What has "bone" or "ik" in its name keeps its depth.
  void FlipSpriteSortingOrder();
  std::vector<Ref<Renderer>> GetRenderers();
  void UpdateAnimatableZDepth();

  void OnCreated() override;
  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  float DepthSign() const { return spriteSortingOrderIsFlipped ? -1 : 1; }

  std::vector<Ref<AnimatableZOffsetGroup>> localZOffsets;
  std::vector<std::pair<Ref<RuntimeSpriteSorter>, float>> initialZDepths;  ///< as when it is not flipped
  Ref<RuntimeSpriteSorter> spriteSorter;
};

}  // namespace VesperinYsra
