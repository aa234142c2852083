/*
 * Keeps an actuator's on position, reports it through events, and holds back what depends on power
 * while a saved game is setting the machines.
 */
#include "game/world/switches/Interactable_Actuator.h"

#include "engine/object/TypeTable.h"
#include "game/core/saves/SceneRestore.h"

namespace VesperinYsra {

COMPONENT(Interactable_Actuator, Interactable) {
  OPERATION(ActivatedEvent);
  OPERATION(DeactivatedEvent);
  STATE(activated);
}

void Interactable_Actuator::ActivatedEvent() {
  activated = true;
  Activated(*this);
}

void Interactable_Actuator::DeactivatedEvent() {
  activated = false;
  Deactivated(*this);
}

void Interactable_Actuator::SetInHands(bool taken) { isActivated = inHands = taken; }

bool Interactable_Actuator::DeferStateActions() {
  // A power call that follows leaves this flag set, so the booked call still runs the actions of
  // the restored state.
  stateWasRestored = DeferPowerActions();
  return stateWasRestored;
}

bool Interactable_Actuator::DeferPowerActions() {
  if (!SceneRestore::IsSettingMachines()) return false;
  SceneRestore::DeferOnce(*this, [this] {
    if (std::exchange(stateWasRestored, false)) {
      RunActionsOfState();
    } else if (ActuatorIsPowered()) {
      ReceivedPower();
    } else {
      LostPower();
    }
  });
  return true;
}

// isActivated is shared by all actuators, so only the one in her hands may clear it; disabling
// another must not end that use.
void Interactable_Actuator::OnDisabled() {
  // Its level ends, or a script took it away, while she held it.
  if (inHands) SetInHands(false);
}

}  // namespace VesperinYsra
