#pragma once

#include "game/scripting/Interactable.h"

namespace VesperinYsra {

class PlayerStateModifier_DressUpBehaviour;

/// A place where the gestures that the player makes in her costume start actions.
class Interactable_DressUpGestureAction : public Interactable {
 public:
  Ref<GameAction> yesAction, noAction, waveAction;

  void StartActivation(Ref<PlayerBehaviour> caller) override;
  void StartActivationOnExit(Ref<PlayerBehaviour>) override { StopListening(); }

  void OnPhysicsStep() override;
  void OnDisabled() override { StopListening(); }

 private:
  void YesAction() { GameAction::ActivateAllGameActions(yesAction); }
  void NoAction() { GameAction::ActivateAllGameActions(noAction); }
  void WaveAction() { GameAction::ActivateAllGameActions(waveAction); }
  void StopListening();

  Ref<PlayerStateModifier_DressUpBehaviour> costume;  ///< while it listens
  Rect area;
};

}  // namespace VesperinYsra
