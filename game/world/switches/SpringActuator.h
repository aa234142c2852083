#pragma once

#include <vector>

#include "game/world/switches/HeldActuator.h"

namespace engine {
class Animator;
}

namespace VesperinYsra {

/// A handle that rests in the center, is pushed to either side, and springs back when the stick is released.
/// It only asks its circuit whether there is power: each position has an action for either answer.
class SpringActuator : public HeldActuator {
 public:
  /// Pushes the handle to the right or up, else to the left or down, and holds it there for some seconds.
  void SimulateActivation(bool positive, float duration);

  void OnDisabled() override;

 protected:
  /// What a kind of handle has for one of its positions.
  struct PositionData {
    AnimatorName transIn, transOut;  ///< states of the handle; the center has none
    Ref<EventAction> action, poweredOffAction;
  };
  /// Positions are -1, 0 and 1.
  virtual PositionData DataOf(int position) const = 0;
  virtual Ref<Animator> HandleAnimator() const = 0;
  virtual std::string_view Axis() const = 0;
  /// Her part of a move to a neighbouring position. It lasts at least as long as the handle's.
  virtual Routine PlayerMove(int from, int to) = 0;
  /// Her clips after she has let go.
  virtual std::vector<AnimatorName> ReleaseStates() const = 0;

  /// The end of her grab.
  Routine HoldInCenter(AnimatorName neutralState);
  void StopSimulation();
  /// The handle has arrived there: runs the position's action.
  virtual void ReachPosition(int position);

  int handlePosition = 0;  ///< changes when the handle's clip gets there

 private:
  void FollowStick() override;
  void InterruptInPosition() override;
  void PlayerWasLost() override;
  Routine MoveTransition(int target);
  Routine WaitForRelease(RoutineHandle lastMove);

  RoutineHandle MoveHandleTo(int target);
  Routine PlayHandleAnimation(int target);
  Routine SimulatedActivation(int side, float duration);

  int shownPosition = 0;  ///< where the handle's last clip leads
  RoutineHandle handleMove, simulation;
};

}  // namespace VesperinYsra
