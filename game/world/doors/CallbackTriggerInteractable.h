#pragma once

#include "game/scripting/Interactable.h"

namespace VesperinYsra {

/// Tells a door or an opening that it was used.
class CallbackTriggerInteractable : public Interactable {
 public:
  InteractableEvent Activated;

  void StartActivation(Ref<PlayerBehaviour> caller) override;
};

}  // namespace VesperinYsra
