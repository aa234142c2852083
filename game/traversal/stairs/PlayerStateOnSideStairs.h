#pragma once

#include <vector>

#include "engine/object/Layers.h"
#include "engine/physics/Collider2D.h"
#include "game/player/states/IPlayerState.h"

namespace VesperinYsra {

class StairSide;

/// On stairs seen from the side. She has no speed here: each step is an animation that is played to its end,
/// and then she stands on the next step.
class PlayerStateOnSideStairs : public IPlayerState {
 public:
  using SideStairsEvent = Event<>;
  SideStairsEvent StartGoingUp, StartGoingDown;
  SideStairsEvent StopGoingUp, StopGoingDown;
  SideStairsEvent GoingUp, GoingDown;  ///< each step
  SideStairsEvent IdleUp, IdleDown;
  SideStairsEvent EndGoingUp, EndGoingDown;

  Ref<Transform> stairCheckUpper, stairCheckLower;  ///< corners of the box in which she notices stairs
  float inFrontOfStairDistance = 2;

  // How flights are built: the angle in degrees, the way from step to step along it, and where feet stand on
  // a step.
  float normalStairAngle = 35.5f, stepSize = 0.43f, stepOffsetX = 0.1f, stepOffsetY = -0.04f;
  float steepStairAngle = 45, stepSizeSteep = 0.3535f, stepOffsetSteepX = -0.15f, stepOffsetSteepY = -0.04f;
  // Where she enters and leaves a flight, from its first and last step.
  Vector2 normalLowerEnterOffset{-0.15f, 0}, normalLowerExitOffset{-0.25f, 0};
  Vector2 normalUpperEnterOffset{0.1f, 0}, normalUpperExitOffset{0.1f, 0};
  Vector2 steepLowerEnterOffset{-0.7f, 0}, steepLowerExitOffset{-0.3f, 0.3f};
  Vector2 steepUpperEnterOffset{-0.1f, 0}, steepUpperExitOffset{-0.1f, 0};
  float endBottomWalkDistance = 0.3f;
  // Steps that she leaves out.
  int normalSkipStepsUp = 0, normalSkipStepsDown = 0, normalSprintSkipsSteps = 1;
  int steepSkipStepsUp = 1, steepSkipStepsDown = 1, steepSprintSkipsSteps = 2;
  // Where the pivot is in each pose, from the step that she is on.
  Vector2 normalInitialStepDownOffset{0.1f, -0.25f}, normalInitialStepUpOffset{-0.05f, -0.23f};
  Vector2 normalEndingStepUpOffset{0.05f, -0.2f};
  Vector2 normalOffsetIdleUp{0.05f, 0.03f}, normalOffsetIdleDown{-0.05f, -0.22f};
  Vector2 normalOffsetStepUp{0.05f, 0.03f}, normalOffsetStepDown{0.03f, -0.22f};
  Vector2 normalJumpOffsetUp{0, 0.3f}, normalJumpOffsetDown{0, 0};
  Vector2 steepInitialStepDownOffset{0.35f, -0.55f}, steepInitialSteepUpOffset{-0.2f, -0.25f};
  Vector2 steepEndingStepUpOffset{0, -0.2f};
  Vector2 steepOffsetIdleUp{-0.07f, 0.27f}, steepOffsetIdleDown{0, 0.015f};
  Vector2 steepOffsetStepUp{-0.07f, 0.27f}, steepOffsetStepDown{0.09f, -0.03f};
  Vector2 steepJumpOffsetUp{0, 0.5f}, steepJumpOffsetDown{0, 0};
  Vector2 weakOffsetIdleUp{-0.2f, 0.05f}, weakOffsetIdleDown{0.1f, -0.2f};
  Vector2 weakOffsetStepUp{-0.23f, 0.05f}, weakOffsetStepDown{0.1f, -0.2f};

  float stairMovementInputThreshold = 0.5f, stairMovementInputThresholdMobile = 0.2f;
  float cameraFollowSpeedX = 1, cameraFollowSpeedY = 1;

  bool weakMovement = false;      ///< she drags herself along
  int currentStepPointIndex = 0;  ///< the step that she is on
  int stairLayer = -1;
  LayerMask stairLayerMask;

  /// Takes her onto a flight, from where she walks or where she lands.
  void StartStairMovement(Ref<Collider2D> stairCollider, bool fromAir);
  bool IsSprintingUpStairs() const { return fastMovement; }
  /// The flight that she touches, by her feet or in the box in front of them.
  Ref<Collider2D> CheckIfOnStairs(bool useGroundCheck) const;
  Ref<Collider2D> CheckIfInFrontOfStairs() const;
  /// From her step onto the flight's collider, along which an automatic walk leads.
  void PutOnSlope();

  // For clip events and scripts, which can call an operation but not raise an event.
  void StartGoingUpEvent() { StartGoingUp(); }
  void StartGoingDownEvent() { StartGoingDown(); }
  void StopGoingUpEvent() { StopGoingUp(); }
  void StopGoingDownEvent() { StopGoingDown(); }
  void GoingUpEvent() { GoingUp(); }
  void GoingDownEvent() { GoingDown(); }
  void IdleUpEvent() { IdleUp(); }
  void IdleDownEvent() { IdleDown(); }
  void EndGoingUpEvent() { EndGoingUp(); }
  void EndGoingDownEvent() { EndGoingDown(); }

  void UpdateState() override;
  void ResetState() override;
  void OnCreated() override;

 private:
  // Geometry (SideStairsGeometry.cpp)
  template <class T>
  const T& Either(const T& normal, const T& steep) const {
    return isSteepStairs ? steep : normal;
  }
  int Count() const { return int(slopePoints.size()); }
  void CalculateStairsPoints(const EdgeCollider2D& slope);
  bool CheckIfGoingDown() const;
  Vector2 GetIdleOffset(bool goingUp) const;
  Vector2 GetMovementOffset(bool goingUp) const;
  Vector2 Mirrored(Vector2 offset) const;
  void SetStairsIdleOffset(bool goingDown);
  void SetStepMovementOffset(bool goingDown);
  void ApplyInitialStepDownOffset();
  void ApplyInitialStepUpOffset();
  void PlaceOnStep(Vector2 offset);
  int NearestStep(Vector2 point) const;
  int LandingStep(Vector2 point) const;

  // Movement (PlayerStateOnSideStairs.cpp)
  float InputThreshold() const;
  bool HasMovingInput() const;
  /// The stick points away from where she looks.
  bool CheckForFlip() const;
  bool CheckForDirectionChangeOnStairs();
  void LandOnStairs();
  void StandOn(int step);
  void WalkToStairs();
  void AtFirstStairPoint(bool fromAir);
  Routine CheckForJump(bool goingDown);
  Routine StairMovement(bool firstStepUp, bool fromAir);
  Routine StepOntoFirst();
  Routine InitialStepDown();
  Routine GoingUpMovement(bool startRightLeg);
  Routine GoingDownMovement(bool startRightLeg);
  Routine IdleMovement(bool wentDown);
  bool IsFastStep(bool goingUpRight) const;
  /// False where she may not jump; the press is forgotten then.
  bool StairJump(bool goingDown);
  void EndStairsMovementTop();
  void EndStairsMovementBottom();
  Routine StartEndStairsMovementBottom();
  void WalkOff(float distance);
  void DisableStairMovement();
  void GiveBackPhysicsAndCamera();
  // A flight leads through the floor above it. Who leaves it halfway is let out of that floor first.
  std::vector<Ref<Collider2D>> FloorsAroundHer() const;
  void PassThroughFloors();
  Routine TouchFloorsOnceOutside();
  void TouchFloors();

  std::vector<Ref<Collider2D>> passedFloors;  ///< they do not touch her
  std::vector<Vector3> slopePoints;           ///< the steps of this flight, the lowest first
  Ref<StairSide> currentStairSide;
  bool isSteepStairs = false;
  Vector2 slopeBottom, slopeTop;  ///< the ends of its collider
  Vector3 lowerEnterStairPoint, lowerExitStairPoint, upperEnterStairPoint, upperExitStairPoint;

  bool fastMovement = false;
  bool willDoStairJump = false;
  RoutineHandle jumpCheck;
};

}  // namespace VesperinYsra
