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

 private:
  bool inHands = false;
};

}  // namespace VesperinYsra
