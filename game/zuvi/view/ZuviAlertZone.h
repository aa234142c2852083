#pragma once

#include "game/scripting/Interactable.h"

namespace VesperinYsra {

/// While the player is inside, the Zuvi's view shows its alert look.
class ZuviAlertZone : public Interactable {
 public:
  bool playerIsInsideArea = false;

  ZuviAlertZone() { isTrigger = true; }
  void StartActivation(Ref<PlayerBehaviour> caller) override;
  void StartActivationOnExit(Ref<PlayerBehaviour> caller) override;
  void OnDestroyed() override;
};

}  // namespace VesperinYsra
