#pragma once

#include "game/scripting/ProgressionEventObject.h"

namespace VesperinYsra {

class PlayerBehaviour;

/// Whatever a designer can set off.
class GameAction : public ProgressionEventObject {
 public:
  Event<GameAction&> ActionIsActivated;
  Event<GameAction&> ActionIsDone;

  /// Sets off every action on this one's object.
  void ActivateAllGameActions() {
    for (const Ref<GameAction>& action : GetComponents<GameAction>()) action->Activate(nullptr);
  }
  virtual void Activate(Ref<PlayerBehaviour> /*caller*/) { ActionIsActivated(*this); }
};

}  // namespace VesperinYsra
