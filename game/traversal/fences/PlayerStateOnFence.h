#pragma once

#include "game/traversal/TraversalState.h"

namespace VesperinYsra {

class FenceArea;

/// Climbing over a fence, or hanging on it. She is its child meanwhile, so a fence on a platform carries her.
class PlayerStateOnFence : public TraversalState {
 public:
  float fenceClimbCameraTransitionSpeed = 1;  ///< seconds
  // Each y counts from the top of the fence.
  Vector2 balconyStandingOffset{0.1f, -2.3f};       ///< before she climbs over; x towards the fence
  Vector2 balconyHangingOffset{-0.075f, -2.3f};     ///< x away from it
  float balconyHangingEndPosOffsetX = 0.1f;         ///< beyond the far face, after a hang
  Vector2 fenceStandingEndPosOffset{0.1f, -1.16f};  ///< beyond the far face of a low fence
  float lookoutInputThreshold = 0.5f, pullUpInputThreshold = 0.5f;

  Ref<FenceArea> fenceArea;
  bool onMovingPlatform = false;

  void StartFenceClimb(Ref<BoxCollider2D> fenceAreaHit, bool hanging);
  /// She caught its side, or else landed on it.
  void FromAirToFence(Ref<Collider2D> fenceAreaHit, bool grabbedSide);
  /// `flipped`: on the other face, where she will look the other way.
  Vector3 GetFenceHangingPosition(Ref<Collider2D> fenceAreaHit, bool flipped) const;

  void StartState() override;
  void ResetState() override;

 private:
  bool IsMarkerGone() const override;
  void GetOn(Ref<Collider2D> hit);
  void PlaceAtStandingPoint(Ref<Collider2D> hit);
  /// The x beyond the far face at which she stands free of it.
  float Beyond(Ref<Collider2D> hit, float offset) const;
  /// Plays a clip while the camera goes from `start` to the end, and puts her there. The end is asked for
  /// again after the clip, since a platform may have moved it.
  Routine MoveOver(AnimatorName clip, Vector3 start, std::function<Vector3()> end, float playFrom = 0);
  Routine MoveToOtherFace(AnimatorName clip, Ref<Collider2D> hit, Vector3 start);
  void StartHanging(Ref<Collider2D> hit, Vector3 start);

  Routine FenceClimb(Ref<Collider2D> hit, bool hanging);
  Routine FenceFromStandToHang(Ref<Collider2D> hit, Vector3 start);
  Routine FenceFromAirToHang(Ref<Collider2D> hit, bool grabbedSide);
  Routine FenceStandToStand(Ref<Collider2D> hit, bool fromAir);
  Routine FenceHangingState(Ref<Collider2D> hit, Vector3 start);
  Routine FenceFromHangingToStand(Ref<Collider2D> hit, Vector3 start, float playAnimationFrom);
  Routine FenceFromHangingToHanging(Ref<Collider2D> hit, Vector3 start);

  RoutineHandle fenceHangingMovement;
  bool pushHasCarriedOver = false;  ///< one that is held on does not take her back again
};

}  // namespace VesperinYsra
