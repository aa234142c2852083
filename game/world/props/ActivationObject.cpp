/*
 * Gives the calls Activate and Deactivate their effect: one kind runs a scripted action for each,
 * the other picks one of two sprites.
 */
#include "game/world/props/ActivationObject.h"

#include "engine/object/TypeTable.h"
#include "engine/render/SpriteRenderer.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

COMPONENT(ActivationObject, Component) {
  OPERATION(Activate);
  OPERATION(Deactivate);
}
COMPONENT(ActivationObject_EventActions, ActivationObject) {
  FIELD(activationActions);
  FIELD(deactivationActions);
}
COMPONENT(MachinePart, ActivationObject) {
  FIELD(isOn);
  FIELD(onGraphic);
  FIELD(offGraphic);
  FIELD(reverseStateOnAction);
}

void ActivationObject_EventActions::Activate() { GameAction::ActivateAllGameActions(activationActions); }

void ActivationObject_EventActions::Deactivate() { GameAction::ActivateAllGameActions(deactivationActions); }

// Keeps isOn and the picture in step. With reverseStateOnAction set and isOn false, either call
// arrives here with true, and the next one with false.
void MachinePart::Show(bool on) {
  isOn = on;
  GetComponent<SpriteRenderer>()->sprite = on ? onGraphic : offGraphic;
}

}  // namespace VesperinYsra
