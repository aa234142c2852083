#include "game/scripting/actions/motion/PathActions.h"

#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/common/Helper.h"
#include "game/scripting/ActionChain.h"

namespace VesperinYsra {

RECORD(EventAction_WaypointSystem::Waypoint) {
  FIELD(description);
  FIELD(position);
  FIELD(pos);
  FIELD(moveTime);
  FIELD(triggerUponReach);
  FIELD(wait);
  FIELD(waitUntilCompleted);
}

COMPONENT(EventAction_WaypointSystem, MoveAction) {
  FIELD(targetObject);
  FIELD(loop);
  FIELD(loopCount);
  FIELD(waypoints);
  STATE(running);
  STATE(nextWaypointIndex);
}

COMPONENT(EventAction_ParabolicJump, EventAction) {
  FIELD(animator);
  FIELD(patterns);
  FIELD(showGeneralSettings);
  FIELD(anticipationTrigger);
  FIELD(anticipationTime);
  FIELD(jumpTrigger);
  FIELD(airTime);
  FIELD(followthroughTrigger);
  FIELD(objectToMove);
  FIELD(points);
  OPERATION(AnimationDone);
}

static const ContentRule<EventAction_WaypointSystem> hasRoute(+[](const EventAction_WaypointSystem& self,
                                                                  ContentReport& report) {
  if (!report.IsInScene()) return;
  if (self.waypoints.empty()) report.Add("the route is empty", "waypoints");
  if (!self.targetObject) report.Add("there is nothing to move", "targetObject");
});

static const ContentRule<EventAction_ParabolicJump> hasCurve(+[](const EventAction_ParabolicJump& self,
                                                                 ContentReport& report) {
  if (self.CurveCount() < 1) report.Add("a curve has at least four points", "points");
});

// --- From waypoint to waypoint

void EventAction_WaypointSystem::PrepareRoute() {
  if (std::exchange(isPrepared, true)) return;
  for (Waypoint& waypoint : waypoints) {
    waypoint.pos = waypoint.position ? waypoint.position->Position() : transform->ToWorld(waypoint.pos);
  }
}

void EventAction_WaypointSystem::ActivationTime() {
  if (running) return;
  PrepareRoute();
  running = true;
  nextWaypointIndex = 0;
  StartLeg();
}

void EventAction_WaypointSystem::OnEnabled() {
  if (isOnLeg && !mover.IsRunning()) mover = StartRoutine(MoveToNextWaypoint());
}

// The route is kept. But nothing else shall wait for an action that may stay off.
void EventAction_WaypointSystem::OnDisabled() {
  if (running) ActionChain::Cut(*this);
}

void EventAction_WaypointSystem::AssignNextWaypoint() {
  startPosition = targetObject->GetTransform().Position();
  targetPosition = waypoints.at(size_t(nextWaypointIndex)).pos;
  elapsed = 0;
  isOnLeg = true;
}

void EventAction_WaypointSystem::StartLeg() {
  if (!targetObject) return EndRoute();  // it was destroyed on its way
  if (atOnce) {
    targetObject->GetTransform().SetPosition(waypoints.at(size_t(nextWaypointIndex)).pos);
    return WaypointReached();
  }
  AssignNextWaypoint();
  if (object->IsActiveInHierarchy()) mover = StartRoutine(MoveToNextWaypoint());
}

Routine EventAction_WaypointSystem::MoveToNextWaypoint() {
  for (float progress = 0; progress < 1 && targetObject;) {
    elapsed += Time::Delta();
    progress = Progress(elapsed, waypoints[size_t(nextWaypointIndex)].moveTime);
    targetObject->GetTransform().SetPosition(Lerp(startPosition, targetPosition, progress));
    co_await NextFrame();
  }
  isOnLeg = false;
  if (targetObject) {
    WaypointReached();
  } else {
    EndRoute();
  }
}

void EventAction_WaypointSystem::WaypointReached() {
  const Waypoint& reached = waypoints[size_t(nextWaypointIndex)];
  if (nextWaypointIndex + 1 < int(waypoints.size())) {
    ++nextWaypointIndex;
    const bool waits = reached.wait && reached.waitUntilCompleted;
    // First of all: what starts here may complete at once.
    if (waits) {
      awaited = reached.waitUntilCompleted;
      awaited->ObjectIsCompleted.Add(this, &EventAction_WaypointSystem::WaitUntilCompleted_ObjectIsCompleted);
      CallRepeatedly(0, 0, &EventAction_WaypointSystem::CheckAwaited);
    }
    GameAction::ActivateAllGameActions(reached.triggerUponReach);
    if (!waits) StartLeg();
    return;
  }
  GameAction::ActivateAllGameActions(reached.triggerUponReach);
  Log::Info("Reached last waypoint", this);
  if (loop && (loopCount == 0 || ++loopCounter < loopCount)) {
    nextWaypointIndex = 0;
    return StartLeg();
  }
  EndRoute();
}

GameFlow::GameActions EventAction_WaypointSystem::AlsoStarts() const {
  GameFlow::GameActions actions;
  for (const Waypoint& waypoint : waypoints) actions.push_back(waypoint.triggerUponReach);
  return actions;
}

void EventAction_WaypointSystem::EndRoute() {
  running = false;
  loopCounter = 0;
  ActionCompleted();
}

void EventAction_WaypointSystem::WaitUntilCompleted_ObjectIsCompleted(ProgressionEventObject& waited) {
  waited.ObjectIsCompleted.Remove(this, &EventAction_WaypointSystem::WaitUntilCompleted_ObjectIsCompleted);
  CancelCalls(&EventAction_WaypointSystem::CheckAwaited);
  StartLeg();
}

void EventAction_WaypointSystem::CheckAwaited() {
  if (awaited) return;
  CancelCalls(&EventAction_WaypointSystem::CheckAwaited);
  StartLeg();  // it was destroyed
}

// --- The jump

Vector3 EventAction_ParabolicJump::GetPoint(float t) const {
  const float place = Clamp01(t) * float(CurveCount());
  const size_t first = t >= 1 ? points.size() - 4 : 3 * size_t(place);
  const float part = t >= 1 ? 1 : place - std::floor(place);
  return transform->ToWorld(Bezier::GetPoint(points.at(first), points.at(first + 1), points.at(first + 2),
                                             points.at(first + 3), part));
}

void EventAction_ParabolicJump::ActivationTime() {
  objectToMove = animator->object;
  StartRoutine(ParabolicJump());
}

Routine EventAction_ParabolicJump::ParabolicJump() {
  if (!anticipationTrigger.empty()) {
    animator->SetTrigger(anticipationTrigger);
    co_await Seconds(anticipationTime);
  }
  if (animator && !jumpTrigger.empty()) {
    animator->SetTrigger(jumpTrigger);
    isInAir = true;
    co_await Tween(airTime, [&](float progress) {
      if (objectToMove) objectToMove->GetTransform().SetPosition(GetPoint(progress));
    });
    isInAir = false;
  }
  if (animator && !followthroughTrigger.empty()) {
    animator->SetTrigger(followthroughTrigger);
    const AnimatorState state = animator->GetState();  // usually still that of the flight
    if (!state.loops) co_await Seconds(state.length);
  }
  ActionCompleted();
}

// Nobody stays in the air.
void EventAction_ParabolicJump::CancelEventAction() {
  EventAction::CancelEventAction();
  if (std::exchange(isInAir, false) && objectToMove) objectToMove->GetTransform().SetPosition(GetPoint(1));
}

}  // namespace VesperinYsra
