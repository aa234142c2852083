#pragma once

#include <functional>

#include "game/scripting/Interactable.h"

namespace VesperinYsra {

/// The base of levers, switches and buttons. Each can stand at the gate of a circuit, which tells it whether
/// there is power and listens to it meanwhile.
class Interactable_Actuator : public Interactable {
 public:
  using ActivatorEvent = Event<Interactable_Actuator&>;
  ActivatorEvent Activated, Deactivated;  ///< while it has power

  /// Installed by the circuit. Without one it only moves.
  std::function<bool()> ActuatorIsPowered;
  bool activated = false;  ///< stands in its on position, with power or without

  /// One is in use: the touch button for it stays.
  static inline Global<bool> isActivated;

  void ActivatedEvent();
  void DeactivatedEvent();
  virtual void ReceivedPower() {}
  virtual void LostPower() {}

  void OnDisabled() override;

 protected:
  void SetInHands(bool taken);
  void AnnounceState(bool on) { on ? ActivatedEvent() : DeactivatedEvent(); }

  /// Whether it has power is only known when a saved game has set all machines. Until then these answer true,
  /// and one call follows afterwards: RunActionsOfState if its state was set, else ReceivedPower or LostPower.
  bool DeferStateActions();
  bool DeferPowerActions();
  virtual void RunActionsOfState() {}

 private:
  bool inHands = false;
  bool stateWasRestored = false;
};

}  // namespace VesperinYsra
