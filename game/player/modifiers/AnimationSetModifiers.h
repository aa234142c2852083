#pragma once

#include <map>
#include <string>

#include "engine/animation/Animator.h"
#include "game/player/modifiers/PlayerStateModifier.h"

namespace VesperinYsra {

/// Clips that play in place of some of Ysra's own. Her states and transitions stay.
class AnimationOverrideSet : public Asset {
 public:
  std::map<std::string, std::string> replaces;  ///< for one of her clips, another

  Animator::ClipSet Resolve() const;
};

/// A modifier that brings its own animations.
class AnimationSetModifier : public PlayerStateModifier {
 public:
  void Activate() override;
  void Deactivate() override;

 protected:
  virtual Ref<AnimationOverrideSet> OverrideSet() const = 0;
  /// After the animations were changed: takes her abilities, or gives them back.
  virtual void Apply(bool on) = 0;

 private:
  void Install(Animator::ClipSet clips);

  Animator::ClipSet defaultAnimatorController;
};

/// She only walks, and looks about.
class PlayerStateModifier_ExplorativeBehaviour : public AnimationSetModifier {
 public:
  Ref<AnimationOverrideSet> explorativeBehaviourController;

 private:
  Ref<AnimationOverrideSet> OverrideSet() const override { return explorativeBehaviourController; }
  void Apply(bool on) override;
};

/// She drags herself along, and cannot use the Zuvi.
class PlayerStateModifier_WeakBehaviour : public AnimationSetModifier {
 public:
  Ref<AnimationOverrideSet> weakBehaviourController;

 private:
  Ref<AnimationOverrideSet> OverrideSet() const override { return weakBehaviourController; }
  void Apply(bool on) override;
};

/// She stands at the window of a tram, and no movement state acts.
class PlayerStateModifier_TramBehaviour : public AnimationSetModifier {
 public:
  Ref<AnimationOverrideSet> tramBehaviourController;

  void Activate() override;

 private:
  Ref<AnimationOverrideSet> OverrideSet() const override { return tramBehaviourController; }
  void Apply(bool on) override;

  std::string originalIdleStateBehaviour;
};

}  // namespace VesperinYsra
