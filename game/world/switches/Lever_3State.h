#pragma once

#include "game/world/switches/SpringActuator.h"

namespace VesperinYsra {

/// A lever that the horizontal stick holds to the left or to the right. She pulls it towards herself, and
/// changes sides for that.
class Lever_3State : public SpringActuator {
 public:
  enum class LeverState { Center, Left, Right };

  /// Despite their names: at the first she faces left and pulls to the right, at the second the other way.
  Ref<Transform> playerFacingRightPosition, playerFacingLeftPosition;
  Ref<Animator> leverAnimator;
  Ref<EventAction> actionAtLeft, actionAtCenter, actionAtRight;
  Ref<EventAction> poweredOffActionAtLeft, poweredOffActionAtCenter, poweredOffActionAtRight;

  LeverState handleState() const;
  /// Ends a simulated push. A player at the lever stays there.
  void InterruptHoldLever() { StopSimulation(); }
  void StartActivation(Ref<PlayerBehaviour> caller) override;

 private:
  PositionData DataOf(int position) const override;
  Ref<Animator> HandleAnimator() const override { return leverAnimator; }
  std::string_view Axis() const override;
  Routine PlayerMove(int from, int to) override;
  std::vector<AnimatorName> ReleaseStates() const override;
  void ReachPosition(int position) override;
  void PlayerArrived() override;
  Routine GrabHandle();

  bool cameFromLeft = false;
};

}  // namespace VesperinYsra
