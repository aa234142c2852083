#pragma once

#include <vector>

#include "game/world/switches/Interactable_Actuator.h"

namespace VesperinYsra {

/// A push button that is on or off. One press sends the player to it and flips it. Each state switches objects
/// and runs an action; without power, both states share a third such set.
class ButtonActuator : public Interactable_Actuator {
 public:
  using Objects = std::vector<Ref<SceneObject>>;
  struct AudioEvents {
    Ref<EventAction> press, toggleOn, toggleOff;
  };

  bool isOn = false;
  Ref<Transform> playerFacingRightPosition, playerFacingLeftPosition;  ///< where she stands
  Ref<EventAction> onStateEventAction;
  Objects onStateEnableObjects, onStateDisableObjects;
  Ref<EventAction> offStateEventAction;
  Objects offStateEnableObjects, offStateDisableObjects;
  Ref<EventAction> actuatorOffStateEventAction;
  Objects actuatorOffStateEnableObjects, actuatorOffStateDisableObjects;
  bool triggerWhenReceivingPower = true;              ///< while on: applies the on set again
  bool triggerWhenLosingPower = true;                 ///< while on: applies the off set
  std::vector<Ref<ButtonActuator>> connectedButtons;  ///< take its state
  bool useToggleSounds = false;                       ///< instead of the press sound
  AudioEvents audioEvents;

  /// With the connected buttons. The set is applied also when the state stays the same.
  void SetButtonState(bool buttonState);
  void SetInternalState(bool buttonState);
  void TriggerOnStateActions();
  void TriggerOffStateActions();
  void TriggerActuatorPoweredOffActions();
  void ReceivedPower() override;
  void LostPower() override;

  void StartActivation(Ref<PlayerBehaviour> caller) override;
  void OnFirstFrame() override { AnnounceState(isOn); }

 private:
  void RunActionsOfState() override;
  Routine PressButton(Ref<PlayerBehaviour> player);

  RoutineHandle press;
};

}  // namespace VesperinYsra
