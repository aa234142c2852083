#pragma once

#include <string>
#include <vector>

#include "engine/object/TypeTable.h"
#include "game/common/EnumUtil.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

/// Waits for an input, or for a moment, that cuts an animation short.
struct StateInputListener {
  enum class StateTriggerTime { Instant, PeriodEnd, AnimationEnd };
  struct StateInputListenerCondition {
    std::string name;  ///< a truth value of the animator
    bool value = false;
  };

  bool useInput = true;
  EnumUtil::InputActionName inputName = EnumUtil::InputActionName::InteractDown;
  bool useSecondaryInput = false;  ///< both must be pressed
  EnumUtil::InputActionName secondaryInputName = EnumUtil::InputActionName::InteractDown;
  StateTriggerTime stateTriggerTime = StateTriggerTime::Instant;
  bool useTime = false;  ///< no input, but so many seconds after the period's start
  float time = 0;
  AnimatorStateName animationName;  ///< the state to play
  bool useFrame = false;            ///< from a frame on
  int frame = 0;
  float nextAnimationLength = 1;
  std::vector<float> nextAnimationFrameTimes;
  std::vector<StateInputListenerCondition> conditions;
  float playerOffsetX = 0, playerOffsetY = 0;
  float InputDeadZone = 0.2f, InputDeadZoneMobile = 0.1f;
  bool invokeMethod = false;  ///< calls an operation of the player's object, too
  std::string methodToInvoke;

  Vector2 PlayerOffset() const { return {playerOffsetX, playerOffsetY}; }
  float GetCurrentInputDeadZone() const { return InputDeadZoneMobile; }
};

/// A stretch of an animation, in seconds, with its listeners; the first ones win. It blocks inputs until
/// another period begins or the state is left.
struct StateInputPeriod {
  float startTime = 0, endTime = 1;
  std::vector<InputManager::BlockedInput> blockedInputs;
  std::vector<StateInputListener> inputListeners;

  StateInputListener& AddNewInputListener() { return inputListeners.emplace_back(); }
};

/// Listeners to copy from while animations are made.
class StateInterruptionData : public Asset {
 public:
  struct InputListenerTemplate {
    std::string templateName;
    std::vector<StateInputListener> listeners;
  };
  std::vector<InputListenerTemplate> templates;
};

}  // namespace VesperinYsra
