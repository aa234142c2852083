/*
 * Holds the two states of a grid object: one that patrols between checkpoints and one that stands
 * still. The patrol asks RouteFinder for a path to the current checkpoint, heads for its points
 * one after another, straight or along a curve, and in SetupNextTarget either goes on along the
 * path or deals with the checkpoint and searches the next route. TargetPoint is the point it heads
 * for and, on arrival, the start of the next search. The hold ends by changing the owner's state.
 */
#include "game/npc/grid/GridObjectStates.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

namespace {
/// Farther than this from a curve, an object goes straight to its target instead of jumping onto the curve.
constexpr float curveReach = 0.25f;
}  // namespace

RECORD(GridObjectCheckpoint) {
  FIELD(point);
  FIELD(triggerAction);
  FIELD(actionsOnReach);
  FIELD(changeState);
  FIELD(newState);
  FIELD(overrideSpeed);
  FIELD(speed);
}

COMPONENT(GridObjectPatrol, GridObjectBaseState) {
  FIELD(CheckpointIdx);
  FIELD(checkpoints);
  FIELD(moveSpeed);
  FIELD(reverse);
  STATE(TargetPoint);
  STATE(speed);
}

COMPONENT(GridObjectHold, GridObjectBaseState) {
  FIELD(holdType);
  FIELD(holdTime);
  FIELD(conditions);
  FIELD(newState);
  STATE(timePassed);
  STATE(ConditionsMet);
}

void GridObjectCheckpoint::OnReach() const {
  if (triggerAction && actionsOnReach) GameAction::ActivateAllGameActions(actionsOnReach);
}

// --- Patrol

void GridObjectPatrol::Init() {
  GridObject& owner = Owner();
  if (owner.startOnPoint && owner.startPoint) {
    owner.LastPoint = owner.startPoint;
    owner.SetOnPoint(true);
    // Already standing on a checkpoint, it sets out for the next one: with A, B, C and a start on
    // A, the index becomes 1.
    const auto here = std::ranges::find(checkpoints, owner.startPoint, &GridObjectCheckpoint::point);
    if (here != checkpoints.end()) {
      CheckpointIdx = int(here - checkpoints.begin());
      SelectNextCheckpoint();
    }
  } else {
    owner.LastPoint = owner.grid->ClosestGridPoint(owner.transform->Position());
  }
  // Speed and TargetPoint come before FindRoute, which starts its search at TargetPoint and may
  // replace the speed. Enter comes last, when there is a target to resume.
  speed = moveSpeed;
  TargetPoint = owner.LastPoint;
  FindRoute();
  Enter();
}

void GridObjectPatrol::Enter() {
  GridObjectBaseState::Enter();
  GridObject& owner = Owner();
  if (!TargetPoint) {
    // It joins the network at the closest point, and searches its route from there.
    speed = moveSpeed;
    TargetPoint = owner.grid->ClosestGridPoint(owner.transform->Position());
    path = {TargetPoint};
    TargetIdx = 0;
    phase = Phase::Travelling;
    FollowCurve(owner.CurrentConnection);
  } else {
    // Another state may have moved the object meanwhile, so its place on the curve is worked out
    // anew; too far off, it goes straight.
    FollowCurve(curve);
  }
  TakeCheckpointSpeed();
  moveDirection = owner.GetMoveDirection(TargetPoint->Position());
}

void GridObjectPatrol::UpdateState() {
  // A route found here is travelled in the same update.
  if (phase == Phase::WaitingForRoute) FindRoute();
  if (phase != Phase::Travelling) return;
  if (curve) {
    MoveAlongCurve();
  } else {
    MoveStraight();
  }
}

void GridObjectPatrol::MoveStraight() {
  GridObject& owner = Owner();
  const Vector3 target = TargetPoint->Position();
  // The direction was fixed when it set out, so an object pushed past the target also counts as
  // arrived instead of turning back.
  if (owner.ReachedTarget(target) || owner.BypassedTarget(target, moveDirection)) return SetupNextTarget();
  owner.SetOnPoint(false);
  // It stops at the point: a step beyond it and back would shake its riders.
  owner.MoveTo(MoveTowards(owner.transform->Position(), target, Time::Delta() * speed));
}

void GridObjectPatrol::MoveAlongCurve() {
  // The value is advanced after the move, so it may pass 0 or 1. SetupNextTarget then places the
  // object exactly on the point.
  if (moveSign > 0 ? pathValue >= 1 : pathValue <= 0) return SetupNextTarget();
  GridObject& owner = Owner();
  owner.SetOnPoint(false);
  owner.MoveTo(curve->GetPointOnCurve(pathValue));
  pathValue += Progress(Time::Delta() * speed, curve->connectionTime) * moveSign;
  owner.CurrentConnection = curve;
  owner.CurrentInterpolation = pathValue;
}

void GridObjectPatrol::SetupNextTarget() {
  GridObject& owner = Owner();
  owner.MoveTo(TargetPoint->Position());
  // LastPoint is set before the object counts as on the point, because SetOnPoint(false) later
  // reports LastPoint as the one left.
  owner.LastPoint = TargetPoint;
  owner.SetOnPoint(true);
  owner.OnReachedPoint(*TargetPoint);
  if (TargetIdx + 1 < int(path.size())) return HeadFor(TargetIdx + 1);

  if (CheckpointIdx < int(checkpoints.size())) {
    // Copied, so the entry does not depend on the list while the actions and the new state run.
    const GridObjectCheckpoint reached = checkpoints[CheckpointIdx];
    // The path may also end elsewhere, as after joining the network at the closest point; the
    // checkpoint then stays the goal. One without a point counts as reached wherever the object
    // is.
    if (!reached.point || reached.point == TargetPoint) {
      reached.OnReach();
      // The rest still runs after the change, so the next route is prepared for when this state is
      // entered again.
      if (reached.changeState) owner.ChangeState(reached.newState);
      const bool wasLast = CheckpointIdx + 1 == int(checkpoints.size());
      const auto liesElsewhere = [&](const auto& each) { return each.point && each.point != TargetPoint; };
      SelectNextCheckpoint();
      // With no checkpoint elsewhere, it would arrive at the same point again and again and raise
      // its events each time. Testing for the last entry lets several checkpoints on one point
      // have their turn first.
      if (wasLast && std::ranges::none_of(checkpoints, liesElsewhere)) {
        phase = Phase::Resting;
        return;
      }
    }
  }
  FindRoute();
}

void GridObjectPatrol::SelectNextCheckpoint() {
  if (++CheckpointIdx < int(checkpoints.size())) return;
  if (reverse) std::ranges::reverse(checkpoints);
  // Back and forth, A, B, C becomes C, B, A after C is reached, and index 1 is B, since it already
  // stands on C. A lone checkpoint keeps index 0.
  CheckpointIdx = reverse && checkpoints.size() > 1 ? 1 : 0;
}

void GridObjectPatrol::FindRoute() {
  GridObject& owner = Owner();
  if (CheckpointIdx < 0 || CheckpointIdx >= int(checkpoints.size())) {
    Log::Error("The field checkpoints has no entry " + std::to_string(CheckpointIdx) + "; it stands still",
               this);
    phase = Phase::Resting;
    return;
  }
  Ref<GridPoint> goal = checkpoints[CheckpointIdx].point;
  if (!goal) {
    Log::Error(
        "Checkpoint's point is null! in " + owner.object->name + " at index " + std::to_string(CheckpointIdx),
        this);
    goal = TargetPoint;
  }
  path = routes.Find(*this, TargetPoint, goal, owner.grid);
  phase = path.empty() ? Phase::WaitingForRoute : Phase::Travelling;
  // Entry 0 is the point it starts from, so it heads for entry 1. When start and goal are the
  // same, entry 0 is the target, and the next update handles the arrival.
  if (!path.empty()) HeadFor(path.size() > 1 ? 1 : 0);
}

void GridObjectPatrol::HeadFor(int index) {
  GridObject& owner = Owner();
  const Ref<GridPoint> from = TargetPoint;
  TargetIdx = index;
  TargetPoint = path[index];
  curve = nullptr;
  if (from != TargetPoint) {
    // Of two connections between the same points, one may be closed in this direction.
    const auto open = std::ranges::find_if(
        from->connections, [&](const auto& each) { return each && each->LeadsTo(TargetPoint); });
    // If no connection is open that way any more, one that touches both points is kept as the
    // current one.
    owner.CurrentConnection = open != from->connections.end() ? *open : from->ConnectionTo(TargetPoint);
    FollowCurve(owner.CurrentConnection);
  }
  moveDirection = owner.GetMoveDirection(TargetPoint->Position());
  TakeCheckpointSpeed();
}

/// Takes the connection as the way to the target if it is a curve that leads there and the object is on it.
void GridObjectPatrol::FollowCurve(Ref<GridConnection> connection) {
  GridObject& owner = Owner();
  // With usePhysics the transform still shows the place before this step's move, which would give
  // a wrong path value right after an arrival.
  const Vector3 position = owner.RequestedPosition();
  curve = nullptr;
  if (!connection || connection->type != GridConnectionType::Curve) return;
  if (!connection->ContainsGridPoint(TargetPoint)) return;
  pathValue = connection->ClosestPathValue(position);
  if (Distance(connection->GetPointOnCurve(pathValue), position) > curveReach) return;
  curve = connection;
  moveSign = connection->end.point == TargetPoint ? 1 : -1;
  owner.CurrentInterpolation = pathValue;
}

void GridObjectPatrol::TakeCheckpointSpeed() {
  // A target that is no checkpoint leaves the speed as it was. If several checkpoints share the
  // point, the first in the list decides.
  const auto checkpoint = std::ranges::find(checkpoints, TargetPoint, &GridObjectCheckpoint::point);
  if (checkpoint != checkpoints.end()) speed = checkpoint->overrideSpeed ? checkpoint->speed : moveSpeed;
}

// --- Hold

void GridObjectHold::Enter() {
  GridObjectBaseState::Enter();
  timePassed = 0;
  completed.Watch(*this, conditions);
}

void GridObjectHold::UpdateState() {
  if (holdType == HoldState::Conditioned && ConditionsMet()) return End();
  if (holdType != HoldState::Exact) return;
  // Tested before time is added, so a holdTime of 0 ends in the first update. With 1 second and
  // steps of 0.25, the fifth update ends it.
  if (timePassed >= holdTime) return End();
  timePassed += Time::Delta();
}

void GridObjectHold::End() {
  // Without either state it keeps holding, and the next update tries again.
  if (const Ref<GridObjectBaseState> next = newState ? newState : Owner().PreviousState)
    Owner().ChangeState(next);
}

}  // namespace VesperinYsra
