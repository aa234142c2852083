#pragma once

#include "game/traversal/TraversalState.h"

namespace VesperinYsra {

class InteractableCrawlTrigger;

/// On hands and knees through low passages; only her legs collide. As on the ground, the animation says how
/// fast she goes. A passage ends at a mouth, at a ledge or at the top of a ladder.
class PlayerStateCrawling : public TraversalState {
 public:
  float transitionToPullDown = 0.4f;  ///< so far before an edge she begins to go down over it
  float turnOffsetX = 0.5f;           ///< where her body is after a turn, in the new direction
  float crawlInputThreshold = 0.5f;   ///< backwards, for a turn

  float destination = 0;  ///< the x to which an automatic walk leads her

  bool transitioningToState = false;  ///< a pull-up into the passage still plays
  Ref<InteractableCrawlTrigger> currentCrawlTrigger;

  void StartCrawling(Ref<InteractableCrawlTrigger> crawlTrigger);
  void StartCrawlingFromLedge(Ref<Collider2D> ledge);
  void StopCrawling();
  /// Down the ladder whose upper trigger this is.
  void ActivateClimbTransition(Ref<Collider2D> climbTriggerHit);

  /// She cannot stand up.
  bool IsUnderRoof() const { return bool(Roof()); }
  /// For an automatic walk; ends also where the passage ends.
  Routine CrawlToDestination();

  void StartState() override;
  void FixedUpdateState() override;
  void ResetState() override;
  bool ShowsInteraction() const override { return true; }
  bool AllowsInteraction() const override { return true; }

 private:
  /// She stays down for as long as something is over her.
  bool IsMarkerGone() const override { return TraversalState::IsMarkerGone() && !IsUnderRoof(); }
  Ref<Collider2D> Roof() const;
  Ref<Collider2D> UnderHer(LayerMask layers) const;
  bool IsAtDestination() const;
  bool MustWait() const;
  bool WantsToTurn() const;
  void FallDown();
  Routine CrawlMovement();
  Routine CrawlTurn();
  bool HasLeftEntrance() const;
  bool CheckForClimbTransition();
  bool CheckForEdgeTransition();
  bool IsCloseToEnd(const Rect& box, bool rightEnd) const;
  void PullDown(bool faceRight, Ref<BoxCollider2D> area, State toMovementState);
};

}  // namespace VesperinYsra
