#pragma once

#include <string>

#include "game/world/switches/SpringActuator.h"

namespace VesperinYsra {

/// A handle in the back wall that the vertical stick holds up or down. On a tram she grabs it where she stands.
class Switch_3State : public SpringActuator {
 public:
  enum class HandleState { Down, Center, Up };

  Ref<Transform> playerPosition;
  Ref<Animator> switchAnimator;
  bool canInterruptGrabbing = true;  ///< letting go also ends her walk and her turn
  Ref<EventAction> actionsOnArrivedAtSwitch;
  Ref<EventAction> actionAtCenter, actionAtTop, actionAtBottom;
  Ref<EventAction> poweredOffActionAtCenter, poweredOffActionAtTop, poweredOffActionAtBottom;
  std::vector<std::string> releaseStates{"Ysra_3switch_turn_outwards"};  ///< hers, after letting go

  HandleState handleState() const { return HandleState(handlePosition + 1); }
  void StartActivation(Ref<PlayerBehaviour> caller) override;

  void OnPhysicsStep() override;

 private:
  PositionData DataOf(int position) const override;
  Ref<Animator> HandleAnimator() const override { return switchAnimator; }
  std::string_view Axis() const override;
  Routine PlayerMove(int from, int to) override;
  std::vector<AnimatorName> ReleaseStates() const override {
    return {releaseStates.begin(), releaseStates.end()};
  }
  bool CanInterruptGrabbing() const override { return canInterruptGrabbing; }
  void PlayerArrived() override;
  Routine GrabHandle();
};

}  // namespace VesperinYsra
