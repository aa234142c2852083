#pragma once

#include "game/scripting/Interactable.h"

namespace VesperinYsra {

/// A place that starts some actions when the player comes, and others when she leaves.
class Interactable_OnEnterExit : public Interactable {
 public:
  Interactable_OnEnterExit() { isTrigger = true; }

  bool triggerActionOnEnter = true;  ///< off: coming does nothing at all, and does not use it up
  bool triggerActionOnExit = true;
  Ref<EventAction> actionOnEnter, actionOnExit;

  void StartActivation(Ref<PlayerBehaviour> caller) override;
  void StartActivationOnExit(Ref<PlayerBehaviour> caller) override;
  /// Subclasses call these first.
  virtual void OnTriggerEnterAction(Ref<PlayerBehaviour> caller);
  virtual void OnTriggerExitAction(Ref<PlayerBehaviour> caller);
};

}  // namespace VesperinYsra
