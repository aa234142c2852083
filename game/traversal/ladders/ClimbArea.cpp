#include "game/traversal/ladders/ClimbArea.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/edges/EdgeArea.h"
#include "game/scripting/EventAction.h"
#include "game/traversal/Markers.h"
#include "game/traversal/ladders/PlayerStateClimbing.h"
#include "game/traversal/tunnels/PlayerStateCrawling.h"

namespace VesperinYsra {

COMPONENT(InteractableClimbTrigger, Interactable) {
  FIELD(faceRight);
  FIELD(middle);
  FIELD(down);
}

COMPONENT(ClimbArea, Component) {
  FIELD(faceRight);
  FIELD(middleClimb);
  FIELD(canSideJump);
  FIELD(climbArea);
  FIELD(upperClimbTrigger);
  FIELD(lowerClimbTrigger);
  FIELD(stepOffset);
  FIELD(actionsOnStartTop);
  FIELD(actionsOnStartBottom);
  FIELD(actionsOnReachedTop);
  FIELD(actionsOnReachedBottom);
  FIELD(triggerActionsOnStep);
  FIELD(triggeringStepNumber);
  FIELD(actionsOnStepUp);
  FIELD(actionsOnStepDown);
  STATE(triggeredActionsOnStepUp);
  STATE(triggeredActionsOnStepDown);
}

static const ContentRule<ClimbArea> complete([](const ClimbArea& self, ContentReport& report) {
  if (!self.climbArea || !self.upperClimbTrigger || !self.lowerClimbTrigger) {
    return report.Add("a ladder needs its climbArea, upperClimbTrigger and lowerClimbTrigger");
  }
  if (!self.middleClimb && !self.upperClimbTrigger->GetComponent<EdgeArea>()) {
    report.Add("the top of a side ladder needs an EdgeArea", "upperClimbTrigger");
  }
});

// --- The ends

void InteractableClimbTrigger::OnFirstFrame() { climbArea = GetComponentInParent<ClimbArea>(); }

void InteractableClimbTrigger::StartActivation(Ref<PlayerBehaviour> caller) {
  using State = Character::CharacterMovementState;
  Interactable::StartActivation(caller);
  switch (caller->movementState) {
    case State::Crawling:
      return caller->crawlingState->ActivateClimbTransition(boxCollider);
    case State::Climbing:
    case State::MovementTransition:
    case State::Hanging:
      return;
    default:
      if (middle) return caller->climbingState->StartTransitionToClimbMiddle(faceRight, down, climbArea);
      const State fromState = climbArea->upperClimbTrigger->GetComponent<EdgeArea>()->GetToMovementState();
      caller->climbingState->StartTransitionToClimb(faceRight, down, climbArea, fromState);
  }
}

bool InteractableClimbTrigger::PointsSideways(const PlayerBehaviour& player, Vector2 push) const {
  return Interactable::PointsSideways(player, push) && !PlayerBehaviour::IsUpOrDown(push);
}

// --- The ladder

void ClimbArea::OnFirstFrame() {
  for (const Ref<InteractableClimbTrigger>& end : {upperClimbTrigger, lowerClimbTrigger}) {
    end->down = end == upperClimbTrigger;
    end->faceRight = faceRight;
    end->middle = middleClimb;
  }
}

float ClimbArea::GetSideLadderXPoint(const PlayerBehaviour& player) const {
  const Rect top = Markers::BoundsOf(*upperClimbTrigger);
  const float radius = player.legsCollider->WorldRadius();
  return faceRight ? top.min.x - radius : top.max.x + radius;
}

std::vector<Vector3> ClimbArea::StepsFor(const PlayerBehaviour& player, float depth) const {
  const float x = (middleClimb ? climbArea->Bounds().Center().x : GetSideLadderXPoint(player)) + stepOffset.x;
  const float bottom = Markers::TopOf(*lowerClimbTrigger).y + stepOffset.y;
  const float stepHeight = player.climbingState->ladderStepHeight;
  const int count = std::max(Markers::StepsIn(Markers::TopOf(*upperClimbTrigger).y - bottom, stepHeight), 1);
  std::vector<Vector3> steps;
  for (int i = 0; i < count; ++i) steps.push_back({x, bottom + float(i) * stepHeight, depth});
  return steps;
}

void ClimbArea::CalculateSteps() {
  if (!PlayerBehaviour::Instance) return;
  ladderSteps = StepsFor(*PlayerBehaviour::Instance, transform->Position().z);
  triggeringStepNumber = std::clamp(triggeringStepNumber, 0, int(ladderSteps.size()) - 1);
}

void ClimbArea::Run(Ref<EventAction> actions, const PlayerBehaviour& player) {
  if (!player.isClone) GameAction::ActivateAllGameActions(actions);
}

void ClimbArea::TriggerActionsOnReachedStepUp(int currentStepIndex, const PlayerBehaviour& player) {
  if (player.isClone || !triggerActionsOnStep || triggeredActionsOnStepUp) return;
  if (currentStepIndex < triggeringStepNumber) return;
  Log::Info("Trigger actions on step up", this);
  triggeredActionsOnStepUp = true;
  triggeredActionsOnStepDown = false;
  Run(actionsOnStepUp, player);
}

void ClimbArea::TriggerActionsOnReachedStepDown(int currentStepIndex, const PlayerBehaviour& player) {
  if (player.isClone || !triggerActionsOnStep || triggeredActionsOnStepDown) return;
  if (currentStepIndex > triggeringStepNumber) return;
  Log::Info("Trigger actions on step down", this);
  triggeredActionsOnStepUp = false;
  triggeredActionsOnStepDown = true;
  Run(actionsOnStepDown, player);
}

}  // namespace VesperinYsra
