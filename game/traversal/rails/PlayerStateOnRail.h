#pragma once

#include "game/traversal/TraversalState.h"

namespace VesperinYsra {

class InteractableLedgeAreaTrigger;

/// Hanging under a rail, hand over hand. Its ways up and down are also those at the top of a middle ladder.
class PlayerStateOnRail : public TraversalState {
 public:
  // An x counts in the direction in which she faces.
  /// From her height below the rail's top.
  float animationOffsetPullUpX = 0, animationOffsetPullUpY = -0.38f;
  float animationOffsetPullDownY = -2.1f;  ///< from where she stood
  float animationEndPositionOffsetPullUpX = 0.2f;
  float endPositionPullDownOffsetY = -0.37f;  ///< from her height below the rail's top

  Ref<InteractableLedgeAreaTrigger> currentLedgeAreaTrigger;  ///< kept until she is on the ground again
  Ref<Collider2D> playerStopperHit;                           ///< in front of her

  virtual void AttachToLedge(Ref<BoxCollider2D> ledge);
  void StartPullingUpFromLedge(Ref<BoxCollider2D> ledge);
  /// Ends in the hang.
  void StartPullingDownToLedge(Ref<BoxCollider2D> ledge);
  virtual Routine PullUpLedge(Ref<BoxCollider2D> ledge);
  /// Leaves her below it, with physics off and the movement state unchanged.
  virtual Routine PullDownLedge(Ref<BoxCollider2D> ledge);
  void ResetCurrentLedgeAreaTrigger() { currentLedgeAreaTrigger = nullptr; }

  void FixedUpdateState() override;
  void UpdateState() override;

 private:
  void Abandoned() override;
  Routine PullDownAndHang(Ref<BoxCollider2D> ledge);
  void OnLedgeMovement();
  bool PushesAgainstStopper() const;
  void Drop();

  bool wasPushingUp = false;
};

}  // namespace VesperinYsra
