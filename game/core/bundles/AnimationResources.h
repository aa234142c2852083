#pragma once

#include <string>
#include <vector>

#include "engine/object/TypeTable.h"
#include "game/common/Engine.h"

// Records that the animators' tools fill. The game does not read them.

namespace VesperinYsra {

/// Which clips go into which bundle.
class AnimationResources : public Asset {
 public:
  /// Of a clip that only keeps the place for another.
  static constexpr const char* emptyClipSuffix = "_Empty";
  static constexpr const char* copiedClipSuffix = "_Copy";

  struct AnimationBundle {
    std::string name;
    std::vector<std::string> clips;
    std::string nameSuffix;
    bool overridesEmptyClips = false;
  };
  std::vector<AnimationBundle> animationBundles;
};

struct AnimationIntegration {
  float animationDuration = 0;
  float animationXOffset = 0, animationYOffset = 0;
  float endXOffset = 0, endYOffset = 0;
};

struct AnimationSequenceGroup {
  struct SequenceData {
    std::vector<std::string> states;
  };
  struct AnimationSequence {
    std::string startState;
    std::vector<SequenceData> paths;
  };
  std::vector<AnimationSequence> animationSequences;
};

class AnimationSequenceData : public Asset {
 public:
  std::vector<AnimationSequenceGroup> animationSequenceGroups;
};

}  // namespace VesperinYsra
