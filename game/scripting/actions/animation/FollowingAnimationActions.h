#pragma once

#include <string>
#include <vector>

#include "game/scripting/EventAction.h"

namespace engine {
class Animator;
}  // namespace engine

// Actions that follow the player's animation, frame by frame.

namespace VesperinYsra {

/// Keeps another animator in step with hers until it is deactivated. Never done.
class EventAction_PlayAnimationPairNormalized : public EventAction {
 public:
  struct NormalizedAnimationPair {
    std::string animationState;         ///< plays on the other animator …
    std::string listenToStateOnPlayer;  ///< … while she is in this one
    Ref<EventAction> actionOnCompleted;
  };

  Ref<Animator> animator;
  std::vector<NormalizedAnimationPair> normalizedAnimationPairs;

  bool activated = false;

  void DeactivateAction();
  void AnimationCompleted();
  bool EverCompletes() const override { return false; }
  void OnFrame() override;
  void OnDisabled() override;

 private:
  void ActivationTime() override { activated = true; }

  const NormalizedAnimationPair* currentAnimationPair = nullptr;
};

class EventAction_DeactivateNormalizedAnimationPairs : public EventAction {
 public:
  Ref<EventAction_PlayAnimationPairNormalized> normalizedAnimationPairs;

 private:
  void ActivationTime() override;
};

/// Winds a clip of the ClipPlayer beside it forward while she goes right, and back while she goes left.
class EventAction_MotherChase : public EventAction {
 public:
  std::string animationName;
  float timeMultiplier = 0.2f;  ///< seconds of the clip for each unit that she goes
  bool completeOnReachingEnd = true;

  bool isActive = false;
  float time = 0;  ///< seconds into the clip

  bool EverCompletes() const override { return completeOnReachingEnd; }
  void OnFrame() override;

 private:
  void ActivationTime() override;
};

/// Knows whether she is in a state, and does nothing about it. Never done.
class EventAction_ListenToAnimationState : public EventAction {
 public:
  AnimatorStateName playerAnimationState;
  Ref<EventAction> actionsOnStateReach;  ///< has no effect

  bool isIn = false;

  bool EverCompletes() const override { return false; }
  void OnFrame() override;
};

}  // namespace VesperinYsra
