#pragma once

#include <string>
#include <vector>

#include "engine/animation/StateBehaviour.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

/// While this animation plays she uses neither things nor the Zuvi.
class DisablePlayerInteractionBehaviour : public StateBehaviour {
 public:
  void OnStateEnter(const AnimatorState&) override { Allow(false); }
  void OnStateExit(const AnimatorState&) override { Allow(true); }

 private:
  void Allow(bool on);
};

class EnablePlayerInteractionBehaviour : public StateBehaviour {
 public:
  void OnStateEnter(const AnimatorState& state) override;
};

/// A pair on two parts of a Zuvi animation: between them no anima flows.
class StateMachinePauseAnimaTransfer : public StateBehaviour {
 public:
  void OnStateEnter(const AnimatorState& state) override;
};
class StateMachineResumeAnimaTransfer : public StateBehaviour {
 public:
  void OnStateEnter(const AnimatorState& state) override;
};

/// Writes into the log when its state begins and ends.
class PlayAnimationBehaviour : public StateBehaviour {
 public:
  std::string animationName;
  bool initialAnimation = false;
  std::vector<std::string> transitionAnimations;

  void OnStateEnter(const AnimatorState& state) override;
  void OnStateExit(const AnimatorState& state) override;
};

// Marks that animations carry; they do nothing.
class ClimbingStatePullUpBehaviour : public StateBehaviour {};
class StopWingModeBehaviour : public StateBehaviour {};
class EndSideStairMovementBehaviour : public StateBehaviour {};

}  // namespace VesperinYsra
