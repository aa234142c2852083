#include "game/scripting/actions/machines/EventAction_ObjectManipulator.h"

#include <memory>

#include "engine/object/TypeTable.h"
#include "game/circuits/elements/CircuitElement_Power.h"
#include "game/world/switches/ButtonActuator.h"
#include "game/world/switches/Lever.h"
#include "game/world/switches/Lever_3State.h"
#include "game/world/switches/Switch.h"
#include "game/world/switches/Switch_3State.h"
#include "game/zuvi/targets/ZuviCylinder.h"

namespace VesperinYsra {

RECORD(EventAction_ObjectManipulator::PowerManipulator) {
  FIELD(isEnabled);
  FIELD(powerElement);
  FIELD(setPowered);
}
RECORD(EventAction_ObjectManipulator::LeverManipulator) {
  FIELD(isEnabled);
  FIELD(leverElement);
  FIELD(activateActuator);
  FIELD(setInstantly);
  FIELD(secondsToHold);
  FIELD(interruptOnComplete);
}
RECORD(EventAction_ObjectManipulator::Lever3Manipulator) {
  FIELD(isEnabled);
  FIELD(leverElement);
  FIELD(moveRight);
  FIELD(secondsToHold);
  FIELD(interruptOnComplete);
}
RECORD(EventAction_ObjectManipulator::ButtonManipulator) {
  FIELD(isEnabled);
  FIELD(buttonElement);
  FIELD(setOn);
}
RECORD(EventAction_ObjectManipulator::Switch2Manipulator) {
  FIELD(isEnabled);
  FIELD(switchElement);
  FIELD(activateActuator);
}
RECORD(EventAction_ObjectManipulator::Switch3Manipulator) {
  FIELD(isEnabled);
  FIELD(switchElement);
  FIELD(moveUp);
  FIELD(secondsToHold);
}
RECORD(EventAction_ObjectManipulator::CylinderManipulator) {
  FIELD(isEnabled);
  FIELD(cylinder);
  FIELD(shouldHaveAnima);
}
RECORD(EventAction_ObjectManipulator::DiverterManipulator) {
  FIELD(isEnabled);
  FIELD(diverter);
  FIELD(diverterRotation);
}
COMPONENT(EventAction_ObjectManipulator, EventAction) {
  FIELD(power);
  FIELD(lever);
  FIELD(lever3);
  FIELD(button);
  FIELD(switch2);
  FIELD(switch3);
  FIELD(cylinder);
  FIELD(diverter);
}

namespace {

/// Only at the next completion.
template <class HoldLever>
void InterruptOnCompletion(Ref<HoldLever> lever, Ref<GameAction> action) {
  if (!action) return;
  const auto subscription = std::make_shared<uint64_t>();
  *subscription = action->ActionIsDone.Add(lever.Get(), [lever, subscription](GameAction& done) {
    done.ActionIsDone.Remove(*subscription);
    lever->InterruptHoldLever();
  });
}

}  // namespace

void EventAction_ObjectManipulator::ActivationTime() {
  if (power.isEnabled && power.powerElement) power.Activate();
  if (lever.isEnabled && lever.leverElement) lever.Activate();
  if (lever3.isEnabled && lever3.leverElement) lever3.Activate();
  if (button.isEnabled && button.buttonElement) button.Activate();
  if (switch2.isEnabled && switch2.switchElement) switch2.Activate();
  if (switch3.isEnabled && switch3.switchElement) switch3.Activate();
  if (cylinder.isEnabled && cylinder.cylinder) cylinder.Activate();
  if (diverter.isEnabled && diverter.diverter) diverter.Activate();
}

void EventAction_ObjectManipulator::PowerManipulator::Activate() const {
  if (setPowered) {
    powerElement->PowerOn();
  } else {
    powerElement->PowerOff();
  }
  powerElement->UpdateCircuit();
}

void EventAction_ObjectManipulator::LeverManipulator::Activate() const {
  if (leverElement->isHoldLever) {
    leverElement->SimulateHoldLever(secondsToHold);
    InterruptOnCompletion(leverElement, interruptOnComplete);
  } else if (setInstantly && activateActuator) {
    leverElement->ActivateLever(true, true);
  } else if (setInstantly) {
    leverElement->DeactivateLever(true, true);
  } else if (activateActuator) {
    leverElement->SimulateActivateLever(true);
  } else {
    leverElement->SimulateDeactivateLever(true);
  }
}

void EventAction_ObjectManipulator::Lever3Manipulator::Activate() const {
  leverElement->SimulateActivation(moveRight, secondsToHold);
  InterruptOnCompletion(leverElement, interruptOnComplete);
}

void EventAction_ObjectManipulator::ButtonManipulator::Activate() const {
  buttonElement->SetButtonState(setOn);
}

void EventAction_ObjectManipulator::Switch2Manipulator::Activate() const {
  if (activateActuator) {
    switchElement->SimulateActivateSwitch();
  } else {
    switchElement->SimulateDeactiateSwitch();
  }
}

void EventAction_ObjectManipulator::Switch3Manipulator::Activate() const {
  switchElement->SimulateActivation(moveUp, secondsToHold);
}

void EventAction_ObjectManipulator::CylinderManipulator::Activate() const {
  if (shouldHaveAnima) {
    cylinder->Activate();
  } else {
    cylinder->Deactivate();
  }
}

void EventAction_ObjectManipulator::DiverterManipulator::Activate() const {
  diverter->RotateDiverter(diverterRotation, true);
}

}  // namespace VesperinYsra
