#pragma once

#include "engine/object/TypeTable.h"

namespace engine {

class Animator;
struct AnimatorState;

/// Something that happens while an animator is in a state. Written in the animator's file below its state,
/// with fields like a component; each animator has an object of its own for each place where it is written.
///
///     class StopWingModeBehaviour : public StateBehaviour { … };
///     RECORD(StopWingModeBehaviour, StateBehaviour) { FIELD(delay); }
///
/// All callbacks may play states, set parameters and start routines on the animator's components.
class StateBehaviour : public Asset {
 public:
  /// Set before any callback.
  Animator* animator = nullptr;

  /// Once, before the animator enters its first state.
  virtual void OnCreated() {}
  virtual void OnStateEnter(const AnimatorState& /*state*/) {}
  /// In each frame in which the state runs, after its time went on.
  virtual void OnStateFrame(const AnimatorState& /*state*/) {}
  /// Also when the object is switched off or goes.
  virtual void OnStateExit(const AnimatorState& /*state*/) {}
};

}  // namespace engine
