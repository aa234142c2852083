#pragma once

#include <vector>

#include "game/services/input/InputEmulation.h"
#include "game/traversal/TraversalState.h"

namespace VesperinYsra {

class VerticalStairs;
class VerticalStairsTrigger;

/// On stairs that lead into the picture. Each step is an animation that is played to its end. On the way down
/// her body is one step below her feet, so a turn costs one step of the index.
class PlayerStateClimbingStairs : public TraversalState {
 public:
  using VerticalStairsEvent = Event<>;
  VerticalStairsEvent StartGoingUp, StartGoingDown;              ///< each step
  VerticalStairsEvent StartIdle;                                 ///< she stops, or has come to an end
  VerticalStairsEvent ChangedDirectionUp, ChangedDirectionDown;  ///< also when a climb begins

  float stepsOffsetY = -0.04f;  ///< of the steps between the ends
  float stepHeight = 0.26f;
  float stairMovementInputThreshold = 0.5f, stairMovementInputThresholdMobile = 0.1f;
  // Kept with the level, not read.
  float initialZValue = 0, initialStepOffsetY = 0;
  int upperStepIndexThreshold = 2, lowerStepIndexThreshold = 2;

  bool goingUp = false;
  Ref<VerticalStairs> currentStairs;
  int currentStepIndex = 0;           ///< from the top
  bool endingStairsMovement = false;  ///< she stands at an end
  bool endingOnTop = false;

  /// `ignoreInitialMovement`: she comes from a bridge, and does not turn to the stairs first.
  void StartStairsMovement(Ref<VerticalStairs> verticalStairs, bool upperTrigger, bool ignoreInitialMovement);
  void SnapToNearestStep();
  /// One physics step of a climb without steps.
  void StairsMovement();

  void StartState() override;
  void ResetState() override;
  bool ShowsInteraction() const override { return endingStairsMovement; }
  bool AllowsInteraction() const override;

  void OnCreated() override;

 private:
  int Count() const { return int(stepPoints.size()); }
  void CalculateSteps();
  void SetStairsPosition();
  void CalculateZPosition();
  void GoToStep(int index);
  float InputThreshold() const;
  bool GoingUp() const;
  bool GoingDown() const;

  // On the flight
  Routine StairMovement(bool startUpper, bool ignoreInitialMovement);
  Routine Enter(bool startUpper, bool ignoreInitialMovement);
  Routine PlayStep(bool up);
  Routine Step(bool up);
  /// Runs the flight's step actions; false when they have taken her off it.
  bool PassStep(bool up);
  Routine StepDown();
  Routine StepUp();
  Routine StandOnStep();
  /// Stops the climb routine.
  void ArriveAtEnd(bool top);

  // At its ends
  Ref<VerticalStairsTrigger> End(bool top) const;
  Routine ReachedStairEnd(bool top);
  bool IsHeldAtEnd() const;
  Routine WaitAtOpenEnd(bool top);
  Routine WaitAtClosedEnd(bool top);
  bool TurnsBack(bool top) const;
  Routine ClimbBack(bool top);
  Routine WalkOff(bool top, bool faceRight);
  Routine EndTransition(bool top, bool faceRight);
  void EnterPlatform();
  void ExitPlatform();

  std::vector<Vector3> stepPoints;  ///< the top first
  bool rightLeg = false;            ///< makes the next step
  bool wantsUp = false;             ///< the direction of this step; `goingUp` follows after it
  InputEmulation::ActionRef emulatedJumpInput, emulatedInteractInput;  ///< handed on to the ground
};

}  // namespace VesperinYsra
