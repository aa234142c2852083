#include "game/scripting/actions/machines/CircuitActions.h"

#include "engine/object/TypeTable.h"
#include "game/circuits/elements/CircuitElement_Power.h"

namespace VesperinYsra {

COMPONENT(EventAction_CircuitCheck, EventAction) {
  FIELD(circuitElement);
  FIELD(poweredOnActions);
  FIELD(poweredOffActions);
}

COMPONENT(EventAction_Circuit_PowerOnOffCircuitElement, EventAction) {
  FIELD(circuitElementPortState);
  FIELD(circuitElementPort);
}

COMPONENT(EventAction_Circuit_TurnDiverter, EventAction) {
  FIELD(diverter);
  FIELD(diverterRotation);
}

COMPONENT(EventAction_LockUnlockCircuitElement, EventAction) {
  FIELD(circuitElement);
  FIELD(setLocked);
}

void EventAction_CircuitCheck::ActivationTime() {
  if (EndsWithout(circuitElement) || !circuitElement) return;
  for (const Ref<GameAction>& action : circuitElement->Powered() ? poweredOnActions : poweredOffActions)
    ActivateAllGameActions(action);
  ActionCompleted();
}

void EventAction_Circuit_PowerOnOffCircuitElement::ActivationTime() {
  AnimaCircuitElementPort& port = *circuitElementPort;
  if (circuitElementPortState == CircuitElementPortState::ON) {
    port.BecomePowerSource();
  } else {
    const Ref<AnimaCircuitElement> element = port.ParentElement();
    if (element.As<CircuitElement_Power>()) {
      port.PowerOff(false);
    } else {
      port.isPowerSource = false;
    }
    element->UpdateCircuit();
  }
  ActionCompleted();
}

void EventAction_Circuit_TurnDiverter::ActivationTime() {
  diverter->ReachedPort.RemoveAll(this);
  // The power follows also when this action is destroyed meanwhile.
  diverter->RotateDiverter(diverterRotation, true);
  if (!diverter->rotating) return Diverter_ReachedPort(*diverter);
  diverter->ReachedPort.Add(this, &EventAction_Circuit_TurnDiverter::Diverter_ReachedPort);
  AwaitMachine(diverter);
}

void EventAction_Circuit_TurnDiverter::Diverter_ReachedPort(CircuitElement_Diverter& turned) {
  turned.ReachedPort.RemoveAll(this);
  ActionCompleted();
}

void EventAction_LockUnlockCircuitElement::ActivationTime() {
  if (circuitElement) circuitElement->isLocked = setLocked;
  ActionCompleted();
}

}  // namespace VesperinYsra
