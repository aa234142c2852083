#pragma once

#include "game/scripting/Interactable.h"

namespace VesperinYsra {

namespace NPC::Platform {
class GridPlatform;
}

/// The control point of a grid platform. It works only while the Zuvi holds a spark, which it does not take.
class Interactable_PlatformPanel : public Interactable {
 public:
  Ref<NPC::Platform::GridPlatform> platform;
  Ref<GameAction> actionsOnZuviEmpty;  ///< her hand stays on the panel until this one completes

  void StartActivation(Ref<PlayerBehaviour> caller) override;

 private:
  Routine ZuviEmptySequence(Ref<PlayerBehaviour> player);
  void ActionsOnZuviEmptyBegan(GameAction& gameAction);
  void ActionsOnZuviEmptyCompleted(GameAction& gameAction);

  bool waitsForActions = false;
};

}  // namespace VesperinYsra
