#pragma once

#include <vector>

#include "game/world/switches/Interactable_Actuator.h"

namespace VesperinYsra {

// Switches that need no walk and no animation of the player.

/// Runs the actions of another object, and nothing else of a use.
class InteractableSwitch : public Interactable {
 public:
  Ref<SceneObject> obj;
  bool activated = false;  ///< a one-shot that has been used

  void StartActivation(Ref<PlayerBehaviour> caller) override;
};

/// Is busy while its button is held, and runs actions when that is released.
class InteractableButtonRelease : public Interactable {
 public:
  Ref<EventAction> triggerEventActionsWhenButtonReleased;
  /// It can be used again when this completes, or after a time, or else at once.
  Ref<EventAction> reenableInteractionOnCompleted;
  bool useReenableTime = false;
  float reenableTime = 1;  ///< seconds
  Ref<EventAction> actionsOnReenable;

  bool buttonIsDown = false;

  void StartActivation(Ref<PlayerBehaviour> caller) override;
  void ObjectIsInactive(bool enableCollider) override;

  void OnCreated() override;
  void OnFirstFrame() override;
  void OnFrame() override;
  void OnDisabled() override;

 private:
  void Reenable() { ObjectIsInactive(true); }
};

/// Not for the player: shows one of two objects by whether it has power, and may pass that on.
class BinaryInteractable : public Interactable_Actuator {
 public:
  bool shouldTransferPower = false;
  Ref<SceneObject> powerOnInteractable, powerOffInteractable;

  void ReceivedPower() override;
  void LostPower() override;

  void OnFirstFrame() override;
};

/// A machine that can run by itself.
class ICanBeAutomated {
 public:
  virtual ~ICanBeAutomated() = default;
  bool IsRunningAutomatically = false;
};

/// Toggles that for each of its machines.
class AutomaticMachineSwitch : public Interactable {
 public:
  std::vector<Ref<SceneObject>> machines;

  void StartActivation(Ref<PlayerBehaviour> caller) override;
};

/// Alternates two groups of lights.
class LightSwitchChain : public Interactable {
 public:
  Ref<SceneObject> lightGroupA, lightGroupB;
  bool lightGroupAIsOn = true;  ///< despite its name: B shines

  void StartActivation(Ref<PlayerBehaviour> caller) override;
  void FlipSwitch();

  void OnEnabled() override;
  void OnDisabled() override;
};

}  // namespace VesperinYsra
