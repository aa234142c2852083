#pragma once

#include <vector>

#include "game/world/switches/HeldActuator.h"

namespace engine {
class Animator;
}

namespace VesperinYsra {

/// A handle that stands up or down; one of the two positions is on. The vertical stick moves it.
class Switch : public HeldActuator {
 public:
  Ref<Transform> playerFacingLeftPosition, playerFacingRightPosition;  ///< where she stands
  Ref<Transform> switchBase;                                           ///< decides from which side she comes
  Ref<Animator> switchAnimator;
  bool switchIsUp = true;
  bool downIsPowered = true;  ///< down is on, else up
  Ref<EventAction> actionsOnGrabbed, actionsOnReleased;
  /// "PulledDown" means switched on and "PulledUp" switched off, whichever way the handle moves.
  Ref<EventAction> actionsOnPulledDown, actionsOnPulledUp;
  Ref<EventAction> poweredOffActionsOnPulledDown, poweredOffActionsOnPulledUp;
  bool triggerWhenReceivingPower = false;      ///< while on: runs actionsOnPulledDown again
  bool triggerWhenLosingPower = false;         ///< while on: runs actionsOnPulledUp
  std::vector<Ref<Switch>> connectedSwitches;  ///< toggle whenever this one is moved

  bool IsOn() const { return switchIsUp != downIsPowered; }

  // --- Changing position
  void ActivateSwitch() { SetOn(true); }
  void DeactivateSwitch() { SetOn(false); }
  /// With the connected switches.
  void UpdateSwitchState(bool IsUp);
  /// The same without the player. The second also makes her let go.
  void SimulateActivateSwitch();
  void SimulateDeactiateSwitch();
  /// At once, in silence and alone: for a saved game.
  void Put(bool on);
  void ReceivedPower() override;
  void LostPower() override;

  void StartActivation(Ref<PlayerBehaviour> caller) override;
  bool EverCompletes() const override { return true; }
  void OnEnabled() override { ShowPosition(); }
  void OnFirstFrame() override;

 private:
  void SetOn(bool on);
  void TurnHandle();
  /// Tells the circuit where the handle stands, and runs the actions of that position.
  void FollowHandle();
  void RunActionsOfState() override;
  void ShowPosition();
  void ShowPull(bool up);

  void PlayerArrived() override;
  void FollowStick() override;
  void InterruptInPosition() override;
  void PlayerWasLost() override;
  Routine GrabHandle();
  Routine MoveHandle(bool up);
  Routine ReleaseHandle(RoutineHandle lastMove);

  bool atFacingRight = false;
  bool isFinishingMove = false;  ///< the handle has tipped over, and goes on by itself
};

}  // namespace VesperinYsra
