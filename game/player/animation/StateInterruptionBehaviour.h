#pragma once

#include "engine/animation/StateBehaviour.h"
#include "game/player/animation/StateInterruptionData.h"

namespace VesperinYsra {

class PlayerBehaviour;

/// On a state of the player's animator: inputs cut its animation short, at once or at a later moment of the
/// clip. An input that must wait arms the animator's parameter of its own name, and an arrow of the machine
/// does the rest.
class StateInterruptionBehaviour : public StateBehaviour {
 public:
  using Input = EnumUtil::InputActionName;

  std::vector<StateInputPeriod> stateInputPeriods;
  Ref<StateInterruptionData> data;

  StateInputPeriod& AddNewStateInputPeriod() { return stateInputPeriods.emplace_back(); }

  void OnStateEnter(const AnimatorState& state) override;
  void OnStateFrame(const AnimatorState& state) override;
  void OnStateExit(const AnimatorState& state) override;

 private:
  void CheckPeriods(const AnimatorState& state);
  void TestTime(const AnimatorState& state, const StateInputPeriod& period, int index);
  void TestInput(const AnimatorState& state, const StateInputPeriod& period, int index);
  bool IsTriggered(Input input, float deadZone) const;
  void PlayNextAnimation(const StateInputListener& listener);
  void Disarm();
  const StateInputListener* Armed() const;

  Ref<PlayerBehaviour> player;
  float currentAnimationTime = 0;  ///< seconds into the current loop
  const StateInputPeriod* queuedPeriod = nullptr;
  int queuedIndex = 0;
  float horizontal = 0, vertical = 0;
  float previousHorizontal = 0, previousVertical = 0;
  bool exitedState = false;
};

}  // namespace VesperinYsra
