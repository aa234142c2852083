#pragma once

#include <string>
#include <vector>

#include "game/scripting/EventAction.h"

namespace engine {
class Animator;
class ClipPlayer;
}  // namespace engine

namespace VesperinYsra {

/// Fires a trigger or plays a state of an animator, or plays a clip of a ClipPlayer. It completes after the
/// length of the state that the animator is in at the end of that frame: with a blended transition, the old one.
class EventAction_PlayAnimation : public EventAction {
 public:
  // Whose animator; the first that applies
  bool usePlayer = false;
  bool selectAnimationFromChildren = false;
  Ref<Transform> animationParent;
  bool useAnimationParentTag = false;
  std::string animationParentTag;
  std::string animationChildName;  ///< a path; ".this" is the parent itself
  bool useTag = false;
  std::string animatorTag;
  Ref<Animator> animator;

  // What it plays
  std::string animationName;  ///< the trigger; for a ClipPlayer, the clip
  bool resetTrigger = false;  ///< at the end of this frame
  bool useStateName = false;
  AnimatorStateName stateName;
  bool useAdvancedStateSettings = false;
  int stateLayer = 0;
  float stateNormalizedTime = 0;
  bool useRemainderOfTime = false;          ///< a state left at 30 % starts the new one at 70 %
  bool completeFromAnimationEvent = false;  ///< the clip calls AnimationDone

  // A ClipPlayer instead
  bool useLegacy = false;
  Ref<ClipPlayer> legacyAnimation;
  float legacyAnimationSpeed = 1;  ///< the completion comes after the clip's length all the same
  bool playReversed = false;

  void AnimationDone() { ActionCompleted(); }

 private:
  void ActivationTime() override;
  void PlayClip();
  void FindAnimator();
  Routine WaitForAnimation();
  Routine DoResetTrigger();

  Ref<Animator> currentAnimator;
};

/// Stops the player's walk and fires one of her triggers. It completes when the state that this leads to has
/// played, or another animation has taken its place; until then it ignores activations.
class EventAction_PlayAnimationOnCharacter : public EventAction {
 public:
  AnimatorParameterName animationName;
  bool resetTrigger = false;

  bool isPlayingAnimation = false;

  void ActionCompleted() override;
  void CancelEventAction() override;

 private:
  void ActivationTime() override;
  Routine PlayAnimation();
};

class EventAction_ResetAnimatorTriggers : public EventAction {
 public:
  Ref<Animator> animator;
  bool usePlayer = false;
  bool allTriggers = false;
  std::vector<AnimatorParameterName> triggers;

 private:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
