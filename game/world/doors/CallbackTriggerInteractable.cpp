/*
 * Passes each activation on to the subscribers of Activated, after the base class has handled it.
 */
#include "game/world/doors/CallbackTriggerInteractable.h"

#include "engine/object/TypeTable.h"

namespace VesperinYsra {

COMPONENT(CallbackTriggerInteractable, Interactable) {}

void CallbackTriggerInteractable::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  Activated(*this);
}

}  // namespace VesperinYsra
