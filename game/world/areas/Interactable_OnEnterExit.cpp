/*
 * Starts one action when the player enters and another when she leaves, each behind its own
 * switch, by way of virtual methods that subclasses can extend.
 */
#include "game/world/areas/Interactable_OnEnterExit.h"

#include "engine/object/TypeTable.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

COMPONENT(Interactable_OnEnterExit, Interactable) {
  FIELD(triggerActionOnEnter);
  FIELD(triggerActionOnExit);
  FIELD(actionOnEnter);
  FIELD(actionOnExit);
}

void Interactable_OnEnterExit::StartActivation(Ref<PlayerBehaviour> caller) {
  // Returning before the base call keeps a switched-off entry from counting as a use.
  if (!triggerActionOnEnter) return;
  OnTriggerEnterAction(caller);
  Interactable::StartActivation(caller);
}

void Interactable_OnEnterExit::StartActivationOnExit(Ref<PlayerBehaviour> caller) {
  if (triggerActionOnExit) OnTriggerExitAction(caller);
}

void Interactable_OnEnterExit::OnTriggerEnterAction(Ref<PlayerBehaviour>) {
  GameAction::ActivateAllGameActions(actionOnEnter);
}

void Interactable_OnEnterExit::OnTriggerExitAction(Ref<PlayerBehaviour>) {
  GameAction::ActivateAllGameActions(actionOnExit);
}

}  // namespace VesperinYsra
