#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

class CallbackTriggerInteractable;
class EventAction_TriggerAreaTransition;
class Interactable;
class PlayerBehaviour;

/// Two openings, one behind the other. Who uses one runs to the other by herself.
class Bridge_EnterOpening : public Component {
 public:
  Ref<CallbackTriggerInteractable> frontOpening, backOpening;
  Ref<EventAction_TriggerAreaTransition> toBackAreaTransition, toFrontAreaTransition;
  float triggerTransitionOnPercent = 0.5f;  ///< 0 at the front, 1 at the back
  float movementSpeed = 1;                  ///< units a second

  void OnFirstFrame() override;

 private:
  void OpeningUsed(Interactable& opening);
  Routine Cross(Ref<PlayerBehaviour> player, bool toBack);
  Routine RunThrough(Ref<PlayerBehaviour> player, bool toBack);

  Vector3 targetPosition;
};

}  // namespace VesperinYsra
