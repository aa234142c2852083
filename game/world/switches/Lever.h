#pragma once

#include <string>
#include <vector>

#include "game/world/switches/HeldActuator.h"

namespace engine {
class Animator;
}

namespace VesperinYsra {

/// A handle that rests on its left or on its right; one of the two sides is on. A hold lever springs back
/// unless it is held over there.
class Lever : public HeldActuator {
 public:
  /// What follows when the handle changes sides.
  struct Actions {
    bool triggerWhenReceivingPower = false;
    bool triggerWhenLosingPower = false;
    Ref<EventAction> actionsOnPullRight, actionsOnPullLeft;
    Ref<EventAction> actionsOnHold, actionsOnRelease;
  };
  struct AudioEvents {
    Ref<GameAction> pullRightStart, pullRightEnd;
    Ref<GameAction> pullLeftStart, pullLeftEnd;
    Ref<GameAction> interruptionImpact;
  };

  bool printLogs = false;
  /// Where she stands while the handle is on that side.
  Ref<Transform> leverLeftPosition, leverRightPosition;
  Ref<Transform> leverPivotPoint;
  Ref<Animator> leverAnimator;
  bool leverIsRight = false;
  bool rightIsPowered = true;  ///< the right side is on, else the left
  bool isHoldLever = false;
  bool interruptOnPlayingEventStart = false;  ///< she lets go when a talk begins
  Actions poweredOnActions, poweredOffActions;
  Ref<EventAction> actionsOnInterruptToIdle;     ///< she let go
  Ref<EventAction> actionsOnInterruptToNeutral;  ///< a pull was given up
  Ref<EventAction> actionsOnInterruptToGrab;     ///< a held lever sprang back
  std::vector<Ref<Lever>> connectedLevers;       ///< change sides together with this one
  AudioEvents audioEvents;
  SoundName rtpcImpactVelocity = "rtpc_impact_velocity";
  float leverLeftDefaultAngle = 30.11f;  ///< degrees; on the right it is the negative
  float interruptionAngleRange = 40;     ///< degrees that sound like the hardest impact

  bool IsOnPoweredSide() const { return leverIsRight == rightIsPowered; }
  /// The same once a simulated pull that is under way has ended: so it is saved.
  bool WillBeOnPoweredSide() const { return IsOnPoweredSide() != changeOfSide.IsRunning(); }
  /// A hold lever rests off its powered side: it is on while it is held.
  bool IsOn() const { return isHoldLever ? activated : IsOnPoweredSide(); }

  // --- Changing sides (Lever.cpp)
  void ActivateLever(bool triggerAnimation, bool syncronizeLevers);
  void DeactivateLever(bool triggerAnimation, bool syncronizeLevers);
  void HoldLever();
  void ReleaseHolding();
  void SynchronizeConnectedLevers();
  void ReceivedPower() override;
  void LostPower() override;

  /// The same without the player, at the pace of her pulls; at once while the lever is switched off.
  void SimulateActivateLever(bool syncronizeLever);
  void SimulateDeactivateLever(bool syncronizeLever);
  void SimulateHoldLever(float secondsToHold);
  /// Ends every simulated hold. A player who holds the lever lets go as if by herself.
  void InterruptHoldLever();
  Routine PlayLeverAnimation(bool shouldActivateLevel);
  AnimatorName GetLeverAnimationName(bool shouldActivateLevel) const;

  // --- Operated by the player (LeverOperation.cpp)
  bool isMovingLever = false;
  bool reachedHoldPosition = false;
  bool interrupting = false;  ///< a pull that was given up swings back

  bool grabbingLever() const { return grabbing; }
  bool atLever() const { return playerInPosition; }
  bool CanMoveLever() const { return canMoveHandle; }
  void SetCanMoveLever(bool can);
  void StartActivation(Ref<PlayerBehaviour> caller) override;

  void OnEnabled() override;
  void OnFirstFrame() override;
  void OnDisabled() override;

 private:
  void ShowSide();
  /// The handle goes back to the side that it came from.
  void InterruptHandle();
  void ForgetInterruption();
  void MoveTo(bool on, bool triggerAnimation, bool syncronizeLevers);
  /// Tells the circuit and runs the actions that fit to its power.
  void Switch(bool on, Ref<EventAction> Actions::*actions);
  void RunActions(bool powered, Ref<EventAction> Actions::*actions);
  void RunActionsOfState() override;
  Ref<EventAction> Actions::*PullActions() const;
  void MoveConnectedHandles(bool held);
  RoutineHandle Simulate(Routine simulation);
  void StopSimulations();
  Routine ActivateLeverSimulation(bool syncronizeLever);
  Routine DeactivateLeverSimulation(bool syncronizeLever);
  Routine HoldLeverSimulation(float secondsToHold);

  void CallStartPullAudioEvents();
  void CallFinishedPullAudioEvents();
  void CallHoldReleaseAudioEvents();
  /// The harder, the further it swings back.
  void StartInterruptionImpact();
  Routine SendInterruptionImpactAudioEvent();
  bool HandleRests() const;

  void PlayerArrived() override;
  void FollowStick() override;
  void InterruptInPosition() override { LetGo(); }
  Routine GrabLever();
  void SwingBack();
  void LetGo();
  void PlayerWasLost() override;
  Routine StartPullingLever();
  void FinishPullingLever();
  Routine InterruptToIdle();
  Routine InterruptToNeutral();
  Routine ReleaseAndGrabAgain();
  /// Turned and placed as she stands when the handle is on that side.
  void PlacePlayer(bool right);
  void Note(const char* step) const;

  bool isMovingOthers = false;  ///< links that lead back here end
  std::vector<RoutineHandle> simulations;
  RoutineHandle changeOfSide;      ///< the simulation that will turn the handle over
  bool changeMovesOthers = false;  ///< with it, those that are linked
  RoutineHandle impact;
};

}  // namespace VesperinYsra
