#pragma once

#include <vector>

#include "game/scripting/Interactable.h"

namespace VesperinYsra {

class ClimbArea;

/// One end of a ladder. She walks to the ladder for as long as its button is held.
class InteractableClimbTrigger : public Interactable {
 public:
  // Set by the ladder.
  bool faceRight = false;
  bool middle = false;
  bool down = false;  ///< the upper end
  Ref<ClimbArea> climbArea;

  void StartActivation(Ref<PlayerBehaviour> caller) override;
  void OnFirstFrame() override;

 protected:
  bool PointsSideways(const PlayerBehaviour& player, Vector2 push) const override;
};

/// A ladder. A side ladder is seen from the side and ends at an edge; a middle ladder is seen from behind.
/// Clones set off none of its actions.
class ClimbArea : public Component {
 public:
  bool faceRight = false;  ///< she does while she is on it
  bool middleClimb = false;
  bool canSideJump = true;  ///< she can lean away from a side ladder, and jump from there
  Ref<BoxCollider2D> climbArea;
  Ref<InteractableClimbTrigger> upperClimbTrigger, lowerClimbTrigger;
  Vector2 stepOffset;  ///< of the first step
  Ref<EventAction> actionsOnStartTop, actionsOnStartBottom;
  Ref<EventAction> actionsOnReachedTop, actionsOnReachedBottom;
  bool triggerActionsOnStep = true;
  int triggeringStepNumber = 0;  ///< from the bottom
  Ref<EventAction> actionsOnStepUp, actionsOnStepDown;

  std::vector<Vector3> ladderSteps;  ///< for level tools
  bool triggeredActionsOnStepUp = false, triggeredActionsOnStepDown = false;

  void StartTop(const PlayerBehaviour& player) { Run(actionsOnStartTop, player); }
  void StartBottom(const PlayerBehaviour& player) { Run(actionsOnStartBottom, player); }
  void ReachedTop(const PlayerBehaviour& player) { Run(actionsOnReachedTop, player); }
  void ReachedBottom(const PlayerBehaviour& player) { Run(actionsOnReachedBottom, player); }
  /// Each direction runs its actions once, until the other one has run.
  void TriggerActionsOnReachedStepUp(int currentStepIndex, const PlayerBehaviour& player);
  void TriggerActionsOnReachedStepDown(int currentStepIndex, const PlayerBehaviour& player);
  void ResetVariables() { triggeredActionsOnStepUp = triggeredActionsOnStepDown = false; }

  float GetSideLadderXPoint(const PlayerBehaviour& player) const;
  /// Where she is on each step, the lowest first. There is at least one.
  std::vector<Vector3> StepsFor(const PlayerBehaviour& player, float depth) const;
  /// Fills `ladderSteps`, for the main player.
  void CalculateSteps();

  void OnFirstFrame() override;

 private:
  static void Run(Ref<EventAction> actions, const PlayerBehaviour& player);
};

}  // namespace VesperinYsra
