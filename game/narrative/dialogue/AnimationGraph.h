#pragma once

#include <string>
#include <vector>

#include "engine/object/TypeTable.h"
#include "game/narrative/dialogue/DialogRecords.h"

namespace VesperinYsra {

class AnimationGraphState : public Asset {
 public:
  std::vector<Ref<AnimationGraphState>> connections;  ///< the states that may follow
  AnimatorStateName stateName;
  bool isLooping = false;  ///< it never ends, so no way leads through it
  float duration = 0;
};

/// Which of a person's motions may follow which, so that talks can lead from one to another without a jump.
class AnimationGraph : public Asset {
 public:
  std::vector<Ref<AnimationGraphState>> nodes;

  /// The states after the start, up to the end; empty where there is no way. Of several shortest ones, any.
  static std::vector<Ref<AnimationGraphState>> FindPath(Ref<AnimationGraphState> startState,
                                                        Ref<AnimationGraphState> endState);
  Ref<AnimationGraphState> FindState(int nameHash) const;
};

class AnimationGraphsResources : public Asset {
 public:
  std::vector<Ref<AnimationGraph>> animationGraphs;
};

/// Plays each state of the way to its end. An animator whose state is not
/// in the graph is an error, unless `onlyFromGraph`.
Routine TriggerSequenceOfAnimations(AnimationSequenceAction sequence, bool onlyFromGraph = false);

}  // namespace VesperinYsra
