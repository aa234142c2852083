#pragma once

#include <vector>

#include "game/traversal/TraversalState.h"

namespace VesperinYsra {

class ClimbArea;

/// On ladders. She has no speed here: each animation covers a few steps, and her body is at the lower end of
/// that span while it plays.
class PlayerStateClimbing : public TraversalState {
 public:
  // From the step to her place. The x of the first two is mirrored while she faces left.
  Vector2 ladderSideIdleOffset, ladderSideStepOffset;
  Vector2 ladderMiddleStepOffset{0, -0.05f};
  Vector2 lookOutOffset{0, -0.05f};
  Vector2 jumpOffLadderOffset{1, 0};
  float ladderStepHeight = 0.3f;
  // In steps: how far below the top she gets on at most, where she begins at the bottom, how many one
  // animation covers, and how far below the top the climb ends.
  int ladderSideInitialUpperStepIndexOffset = 7, ladderMiddleInitialUpperStepIndexOffset = 7;
  int ladderSideInitialLowerStepIndexOffset = 1, ladderMiddleInitialLowerStepIndexOffset = 0;
  int ladderSideStepsTaken = 2, ladderMiddleStepsTaken = 3;
  int ladderSideMaxUpperStepOffset = 9, ladderMiddleMaxUpperStepOffset = 9;
  float climbInputThreshold = 0.5f, climbInputThresholdMobile = 0.1f;
  float lookoutInputThreshold = 0.5f;
  float grabLadderInAirInputThreshold = 0.5f;  ///< towards the ladder that she has just left

  Ref<ClimbArea> currentClimbArea;
  int currentStepIndex = 0;
  bool goingDown = false;       ///< the last step did
  bool initialMovement = true;  ///< no full step was made yet, or she is back on the lowest one
  bool rightLeg = true;         ///< leads the next step
  bool jumpingOff = false;

  // --- Getting on (PlayerStateClimbing.cpp)
  void StartTransitionToClimb(bool faceRight, bool down, Ref<ClimbArea> climbArea, State fromMovementState);
  void StartTransitionToClimbMiddle(bool faceRight, bool down, Ref<ClimbArea> climbArea);
  /// Out of the air.
  void AttachToLadder(Ref<Collider2D> climbHit);
  void StartClimbMovement(bool startRightLeg, bool snapToStep, bool down, bool grabbed,
                          Ref<ClimbArea> climbArea);
  /// She has come down over the edge at the top of a side ladder.
  void ClimbOnFromEdge(Ref<ClimbArea> climbArea);
  /// The walk to the ladder is given up.
  bool CheckForClimbInterruption(Ref<ClimbArea> climbArea, bool down) const;

  // --- Getting off (LadderMovement.cpp)
  virtual void StopClimbing();
  void StopClimbingAndFall();
  void StartJumpOff();  ///< called by animation clips, through the player

  void StartState() override;
  void ResetState() override;

 protected:
  virtual Routine TransitionToClimb(bool faceRight, bool down, Ref<ClimbArea> climbArea,
                                    State fromMovementState);
  virtual Routine TransitionToClimbMiddle(bool faceRight, bool down, Ref<ClimbArea> climbArea);

 private:
  RoutineHandle WalkToLadder(float x, Ref<ClimbArea> climbArea, bool down);
  void BeginTransition(Ref<ClimbArea> climbArea);
  float InputThreshold() const;

  // Climbing (LadderMovement.cpp)
  Routine ClimbMovement(bool startRightLeg, bool grabbed);
  Routine StepUp();
  Routine StepDown();
  Routine StepOff();
  Routine Rest();
  Routine LookOut();
  Routine JumpOff();
  void EndClimbSideUp();
  void EndClimbMiddleUp();
  /// False when the ladder's actions have taken her off it.
  bool ReachTop();
  bool GoingUp() const;
  bool GoingDown() const;
  bool Idling() const;
  bool LeansAway() const;
  bool IsMiddle() const;
  void PlaceOnStep(int index);
  void SnapPlayerToStep(bool down);
  void ApplyStepOffset();

  static const AnimatorName sideIdleRight, middleDownLeft;

  std::vector<Vector3> ladderSteps;  ///< the lowest first
  int currentStepsTaken = 2;
};

}  // namespace VesperinYsra
