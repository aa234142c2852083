#pragma once

#include "game/scripting/Interactable.h"

namespace VesperinYsra {

/// Starts a chain of actions and cannot be used again before its last one is done.
class EventActionChainTrigger : public Interactable {
 public:
  Ref<EventAction> triggerThisObject;       ///< the first of the chain
  Ref<EventAction> lastEventActionInChain;  ///< none: it is never busy, and never completes by itself

  void StartActivation(Ref<PlayerBehaviour> caller) override;
  void HandleLastActionIsDone(GameAction& gameAction);
  void OnDisabled() override;

  bool EverCompletes() const override { return setCompletedOnInteraction || lastEventActionInChain; }

 protected:
  GameFlow::GameActions AlsoStarts() const override;
};

}  // namespace VesperinYsra
