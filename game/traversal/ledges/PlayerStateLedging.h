#pragma once

#include "game/traversal/TraversalState.h"

namespace VesperinYsra {

/// Hanging from a ledge, and the short movements around edges: catching one, going down over it, pulling up
/// onto it, climbing a low wall. During those no movement state is current.
///
/// A ledge is a box at the end of a ground. She hangs on the left of one tagged "GrabableLeft", facing right.
class PlayerStateLedging : public TraversalState {
 public:
  // Where her body is while a clip plays. An x counts in the direction in which she faces.
  float animationPullUpYOffset = 0.05f;                                   ///< from the hang
  float animationPullDownYOffset = -2.25f, animationPullDownXOffset = 0;  ///< from where she stood
  float animationHangingYOffset = -0.7f, animationHangingXOffset = 0;     ///< from her height below the edge
  float pullUpEndPosOffsetX = 0.03f;
  float ledgeClimbYOffset = -1.44f, ledgeClimbXOffset = 0;  ///< from the top of a low wall
  float pullUpCameraTransitionTime = 1, ledgeClimbCameraTransitionTime = 1;
  float pullDownInputThreshold = 0.5f, pullUpInputThreshold = 0.5f, lookoutInputThreshold = 0.5f;
  float snapToGrabbableTime = 0.05f;  ///< seconds in which she glides to a ledge that she catches rising
  float attachToGrabbableVelXSwingThreshold = 0.1f;  ///< from this speed on she swings where there is no wall

  Ref<BoxCollider2D> currentGrabable;
  bool currentFaceRight = false;
  bool pulledUpToLook = false;

  /// False when she does not face it from outside.
  bool StartAttachingToGrabable(Ref<BoxCollider2D> edgeAreaCollider, bool fromAir);
  /// To `Hanging` or `Climbing`, from `Idle` or `Crawling`.
  void StartPullingDown(bool faceRight, Ref<BoxCollider2D> pullDownArea, State toMovementState,
                        State fromMovementState);
  Routine PullDown(bool faceRight, Ref<BoxCollider2D> area, State toMovementState, State fromMovementState);
  /// To `Idle` or `Crawling`.
  void StartPullingUp(Ref<BoxCollider2D> grabable, bool faceRight, State toMovementState);
  Vector3 GetPullUpEndPosition(Ref<BoxCollider2D> grabable, bool faceRight) const;
  /// She crawls already, and the rest of the pull-up is left out.
  void CutCrawlPullUp();
  void StartLedgeClimb(Ref<BoxCollider2D> smallClimbArea);
  void LandedOnLedge(Ref<BoxCollider2D> smallClimbArea);
  void FallOffEdge();
  /// A ledge on a platform carries her.
  void CheckForMovingPlatform(Ref<BoxCollider2D> grabable);

  // Called by animation clips, through the player: she stands before their end.
  void CutLedgeClimbMovement();
  void CutLedgePullUpMovement();

  void ResetState() override;

 private:
  void Abandoned() override;
  void BeginMovement(Ref<BoxCollider2D> area, bool faceRight);
  Vector3 HangPoint() const;
  bool HasWall() const;
  Routine AttachToGrabable(Ref<BoxCollider2D> edgeAreaCollider, bool faceRight, bool fromAir);
  Routine Hanging(bool fromAir, Vector2 velocity);
  Routine PullUp(Ref<BoxCollider2D> grabable, bool faceRight, State toMovementState);
  Routine PullUpToCrawl();
  void FinishPullUp();
  Routine LedgeClimb(Ref<BoxCollider2D> area, bool fromAir);
  void FinishLedgeClimb();
  Routine FinishInNextFrame(void (PlayerStateLedging::*finish)());

  RoutineHandle hangingMovement;
  Vector3 endPosition;  ///< of a small climb
};

}  // namespace VesperinYsra
