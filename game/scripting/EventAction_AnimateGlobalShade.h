#pragma once

#include <map>
#include <vector>

#include "game/core/Flags.h"
#include "game/rendering/GlobalShadeTracker.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

namespace GLFog {
class GlobalFog;
}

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
  bool HasAnimation(AnimationThread bit) const;

  void OnCreated() override;
  void OnDestroyed() override;

 protected:
  void ActivationTime() override;

 private:
  void StartAnimating(AnimationThread thread);
  void InterruptAnimation(AnimationThread thread);
  static Ref<GLFog::GlobalFog> FogOf(AnimationThread thread);

  std::vector<AnimationThread> animationThreadValues;  ///< one by one
  /// Who started each thread last.
  static inline std::map<AnimationThread, Ref<EventAction_AnimateGlobalShade>> routines;
};

}  // namespace VesperinYsra
