#pragma once

#include "game/common/Flags.h"
#include "game/rendering/shading/GlobalShadeTracker.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

/// Fades the fogs of a level to other looks, and moves the points that they are measured from.
class EventAction_AnimateGlobalShade : public EventAction {
 public:
  enum class AnimationThread {
    NormalTracker = 1,
    NormalLUT = 2,
    AnimaLut = 4,
    ObjectsLut = 8,
    WaitLerping = 16,  ///< the action is never done
    AnimaTracker = 32,
    ObjectsTracker = 64
  };
  using AnimateTracker = GlobalShadeTracker::AnimateTracker;

  AnimationThread animationThread = AnimationThread::NormalTracker;
  float animationTime = 0;  ///< seconds of the looks' change; 0: at once
  int normalLutIndex = 0, animaLutIndex = 0, objectsLutIndex = 0;
  AnimateTracker normalTrackerAnimation, animaTrackerAnimation, objectsTrackerAnimation;

  bool Instant() const { return animationTime == 0; }
  bool HasAnimation(AnimationThread bit) const { return (int(animationThread) & int(bit)) == int(bit); }
  bool EverCompletes() const override { return !HasAnimation(AnimationThread::WaitLerping); }

 protected:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
