/*
 * Joins the listed waypoints of each state into one route at the start, then walks it in a cycle:
 * StartMove picks a point, MoveToWaypoint goes there and acts, and MoveToNextWaypoint chooses the
 * following one. State changes and the pursuit of the player redirect him through StartMove too,
 * which first ends the running walk and its wait, so that two walks do not compete for the body.
 * Each physics step refreshes the ground probe that the walk relies on, and then lets the senses
 * redirect him.
 */
#include "game/npc/waypoints/NPCBehaviour.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/npc/waypoints/WaypointSystem.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/GameAction.h"

namespace VesperinYsra {

namespace {
// Decides whether he is at a point already when a walk begins. A walk under way ends by passing
// the point instead.
constexpr float waypointReach = 0.2f;
constexpr float groundProbeMargin = 0.1f;
constexpr const char *groundLayer = "Default", *playerLayer = "Player";
}  // namespace

RECORD(NPCBehaviour::State::NPCWaypoint) {
  FIELD(waypoint);
  FIELD(speedToPoint);
  FIELD(triggerWhenReached);
  FIELD(wait);
  FIELD(continueWhenCompleted);
}

RECORD(NPCBehaviour::State) {
  FIELD(name);
  FIELD(stateChangeCooldownTime);
  FIELD(defaultSpeed);
  FIELD(useLineOfSight);
  FIELD(lineOfSightLength);
  FIELD(lineOfSightViewAngle);
  FIELD(ignoreGeometry);
  FIELD(switchToStateUponDetection);
  FIELD(useComfortZone);
  FIELD(upperLeftDectectionPoint);
  FIELD(lowerRightDetectionPoint);
  FIELD(switchToStateWhenPlayerInComfortZone);
  FIELD(followPlayer);
  FIELD(useGravity);
  FIELD(waypoints);
}

COMPONENT(NPCBehaviour, Component) {
  FIELD(states);
  FIELD(facingRight);
  FIELD(detectableLayers);
  FIELD(grids);
  STATE(CurrentStateName);
  STATE(moving);
}

void NPCBehaviour::OnFirstFrame() {
  legCollider = GetComponent<CircleCollider2D>();
  rigidBody2D = GetComponent<Rigidbody2D>();
  for (State& state : states) BuildRoute(state);
  if (states.empty() || Route().empty()) {
    return Log::Error("The first of his states has no route (states, waypoints); he stands still", this);
  }
  StartMove(0);
}

void NPCBehaviour::OnEnabled() {
  // Switching him off has ended his walk, or his wait.
  if (!moving) return;
  StopAllRoutines();
  StartRoutine(GoOn());
}

// The awaited action outlives the routine that was cut off, so the rest of the wait is sat out
// first. Then he heads for the same point again; if he is still within waypointReach of it, he
// passes on without setting off its action a second time.
Routine NPCBehaviour::GoOn() {
  co_await Until([this] { return !awaited; });
  StartMove(currentWaypointIndex);
}

// Finds a path for each neighbouring pair in the list. A path A, B, C followed by C, D gives A, B,
// C, D, since the shared C is dropped from the second. One failed leg empties the whole route, so
// he does not walk just a part of it. A single listed waypoint makes no pair and leaves the route
// empty.
void NPCBehaviour::BuildRoute(State& state) {
  state.realWaypoints.clear();
  for (size_t i = 1; i < state.waypoints.size(); ++i) {
    const Ref<Waypoint> from = state.waypoints[i - 1].waypoint, to = state.waypoints[i].waypoint;
    std::vector<Ref<Transform>> leg;
    if (from && to && PathFinder::Instance) leg = PathFinder::Instance->FindPath(from, to);
    if (leg.empty()) {
      Log::Error("No route to waypoint " + std::to_string(i) + " of the state " + state.name, this);
      return state.realWaypoints.clear();
    }
    const bool hasJoint = std::ranges::count(state.realWaypoints, leg.front());
    state.realWaypoints.insert(state.realWaypoints.end(), leg.begin() + hasJoint, leg.end());
  }
}

void NPCBehaviour::ChangeState(const std::string& newState, bool useCoolDown) {
  if (stateChangeCooldown || states.empty()) return;
  if (const auto named = std::ranges::find(states, newState, &State::name); named != states.end()) {
    stateIndex = size_t(named - states.begin());
    StartMove(0);
  }
  stateChangeCooldown = useCoolDown;
  // After a change Current() is the state just entered, so its own cooldown time counts, not that
  // of the state he left.
  if (useCoolDown) CallLater(Current().stateChangeCooldownTime, &NPCBehaviour::ResetStateChangeCooldown);
}

// --- Walking

void NPCBehaviour::StartMove(int index) {
  // Both calls precede the check for an empty route, so that entering a state without one still
  // ends the old walk and drops the subscription to an awaited action.
  StopAllRoutines();
  StopWaiting();
  moving = !Route().empty();
  if (!moving) return;
  currentWaypointIndex = std::clamp(index, 0, int(Route().size()) - 1);
  currentWaypoint = Route()[currentWaypointIndex];
  StartRoutine(MoveToWaypoint());
}

void NPCBehaviour::MoveToNextWaypoint() {
  StopAllRoutines();
  moving = false;
  if (Current().followPlayer) {
    // He stands at the point nearest to her, with moving false, until FollowPlayerAlongRoute
    // notices that her nearest point has changed.
    if (currentWaypointIndex == closestPlayerIndex) return;
    StartMove(currentWaypointIndex + (closestPlayerIndex > currentWaypointIndex ? 1 : -1));
  } else if (currentWaypointIndex + 1 < int(Route().size())) {
    StartMove(currentWaypointIndex + 1);
  } else {
    // Turning the route round keeps the index counting upwards. After A, B, C it reads C, B, A,
    // and he starts at index 0, which is the C he has just reached; MoveToWaypoint finds him
    // within reach of it and goes on to B.
    std::ranges::reverse(Current().realWaypoints);
    StartMove(0);
  }
}

Routine NPCBehaviour::MoveToWaypoint() {
  const bool useGravity = Current().useGravity;
  rigidBody2D->bodyType = useGravity ? BodyType::Dynamic : BodyType::Kinematic;
  Vector2 position = rigidBody2D->Position();
  const Vector2 startOffset = Vector2(currentWaypoint->Position()) - position;
  if (startOffset.x != 0) facingRight = startOffset.x > 0;
  if (startOffset.Length() <= waypointReach) {
    co_await NextPhysicsStep();  // all points of the route may be so near
    co_return MoveToNextWaypoint();
  }

  // The route holds bare transforms, so the listed entry is found by position, and the first match
  // counts. Points that the path finder put in between match none and get the default speed, with
  // no action and no wait.
  const auto listed = std::ranges::find_if(Current().waypoints, [&](const State::NPCWaypoint& each) {
    return each.waypoint && each.waypoint->transform->Position() == currentWaypoint->Position();
  });
  const State::NPCWaypoint entry = listed != Current().waypoints.end()
                                       ? *listed
                                       : State::NPCWaypoint{.speedToPoint = Current().defaultSpeed};
  // Ends once the intended position has passed the point, measured along the line from the start,
  // so a long step cannot overshoot it unnoticed. From x = 0 to a point at 3, the product at 2.9
  // is 3 * 0.1 and he goes on; at 3.1 it is negative and he stops.
  while (Dot(startOffset, Vector2(currentWaypoint->Position()) - position) > 0) {
    // In the air a walker with gravity waits here without moving himself; OnPhysicsStep renews
    // groundNormalCheckHit meanwhile, which is what lets him out of the wait.
    ProbeGround();
    while (useGravity && !groundNormalCheckHit) co_await NextPhysicsStep();
    const Vector2 direct = (Vector2(currentWaypoint->Position()) - rigidBody2D->Position()).Normalized();
    position = rigidBody2D->Position() +
               (useGravity ? directionVector : direct) * (Time::PhysicsStep() * entry.speedToPoint);
    rigidBody2D->MoveTo(position);
    co_await NextPhysicsStep();
  }
  co_await ActAt(entry);
  MoveToNextWaypoint();
}

Routine NPCBehaviour::ActAt(State::NPCWaypoint entry) {
  awaited = entry.wait ? entry.continueWhenCompleted : nullptr;
  // Subscribed before the trigger is set off, because the triggered action may complete the
  // awaited one at once, and he would then wait for an event already past.
  if (awaited) awaited->ObjectIsCompleted.Add(this, [this](ProgressionEventObject&) { StopWaiting(); });
  if (entry.triggerWhenReached) GameAction::ActivateAllGameActions(entry.triggerWhenReached);
  co_await Until([this] { return !awaited; });
}

void NPCBehaviour::StopWaiting() {
  if (awaited) awaited->ObjectIsCompleted.RemoveAll(this);
  awaited = nullptr;
}

// --- Senses

void NPCBehaviour::OnPhysicsStep() {
  if (states.empty()) return;
  ProbeGround();
  if (!PlayerBehaviour::Instance) return;
  // Sight comes first: its change starts the cooldown, which makes ChangeState ignore a comfort
  // zone reported in the same step.
  if (Current().useLineOfSight && SeesPlayer() && !Current().switchToStateUponDetection.empty()) {
    ChangeState(Current().switchToStateUponDetection, true);
  }
  if (Current().useComfortZone && IsPlayerInComfortZone() &&
      !Current().switchToStateWhenPlayerInComfortZone.empty()) {
    ChangeState(Current().switchToStateWhenPlayerInComfortZone, true);
  }
  if (Current().followPlayer && !Route().empty()) FollowPlayerAlongRoute();
}

void NPCBehaviour::ProbeGround() {
  lookDirection = {facingRight ? 1.0f : -1.0f, 0};
  groundNormalCheckHit =
      Physics2D::Raycast(legCollider->Bounds().Center(), {0, -1}, legCollider->radius + groundProbeMargin,
                         LayerMask::Of(groundLayer));
  const Vector2 normal = groundNormalCheckHit ? groundNormalCheckHit.normal : Vector2(0, 1);
  // The normal turned by a quarter gives the way along the ground. On a slope rising to the right
  // with the normal (-0.6, 0.8) this is (0.8, 0.6) facing right and (-0.8, -0.6) facing left.
  // Without a hit the normal points straight up and the way is level.
  directionVector = Vector2(normal.y, -normal.x) * lookDirection.x;
}

bool NPCBehaviour::SeesPlayer() {
  const State& state = Current();
  const Vector2 eyes = transform->Position();
  const Vector2 way = PlayerBehaviour::Instance->bodyCollider->Bounds().Center() - eyes;
  if (Angle(lookDirection, way) >= state.lineOfSightViewAngle) return false;
  // With ignoreGeometry the ray meets the player's layer alone, so walls do not hide her.
  // Otherwise the hit may be anything in detectableLayers, and it must carry her tag.
  const RaycastHit2D hit =
      Physics2D::Raycast(eyes, way, state.lineOfSightLength,
                         state.ignoreGeometry ? LayerMask::Of(playerLayer) : detectableLayers);
  if (hit && state.ignoreGeometry) Log::Info("player hit", this);
  return hit && (state.ignoreGeometry || hit.collider->object->HasTag(PlayerBehaviour::playerTag));
}

bool NPCBehaviour::IsPlayerInComfortZone() {
  const bool isInside = bool(Physics2D::OverlapArea(Current().upperLeftDectectionPoint->Position(),
                                                    Current().lowerRightDetectionPoint->Position(),
                                                    LayerMask::Of(playerLayer)));
  if (isInside) Log::Info("Player in comfort zone", this);
  return isInside;
}

// --- Following

int NPCBehaviour::FindClosestPointTo(const Transform& other) const {
  const auto distance = [&](const Ref<Transform>& point) {
    return Distance(Vector2(point->Position()), Vector2(other.Position()));
  };
  return int(std::ranges::min_element(Route(), {}, distance) - Route().begin());
}

int NPCBehaviour::SideOf(int index) const {
  if (index == int(Route().size()) - 1) return index - 1;
  if (index == 0) return 1;
  const Vector3 point = Route()[index]->Position();
  const auto toward = [&](int neighbour) {
    return Dot((transform->Position() - point).Normalized(),
               (Route()[neighbour]->Position() - point).Normalized());
  };
  const float before = toward(index - 1), after = toward(index + 1);
  return before > after ? index - 1 : after > before ? index + 1 : 0;
}

void NPCBehaviour::FollowPlayerAlongRoute() {
  const int hers = FindClosestPointTo(*PlayerBehaviour::Instance->transform);
  // Acts just when her nearest point changes; restarting the walk at each step would cut off his
  // waits and actions.
  if (std::exchange(closestPlayerIndex, hers) == hers) return;
  const int own = FindClosestPointTo(*transform);
  if (hers == own) return StartMove(own);
  if (!moving) return StartMove(hers > own ? own + 1 : own - 1);
  // Avoids turning back to a point he has already passed. With own = 2 and her at 4, he goes
  // straight to 3 if he stands on the side of 3, but to 2 first if he is still on the side of 1.
  StartMove(hers > own ? std::max(SideOf(own), own) : std::min(SideOf(own), own));
}

// --- Laying him out

void NPCBehaviour::RemoveState(int index) {
  states.erase(states.begin() + index);
  // Erasing shifts the later states, so the old index could name another state or lie past the
  // end.
  stateIndex = 0;
}

void NPCBehaviour::AddGridObject() {
  SceneObject& made = SceneObject::Create("Grid_" + std::to_string(grids.size()));
  made.AddComponent<WaypointGridManager>();
  grids.push_back(made);
}

void NPCBehaviour::RemoveGridObject(int index) {
  // at() throws on a bad index before anything is changed, and the object is destroyed while the
  // list still refers to it.
  Destroy(grids.at(index));
  grids.erase(grids.begin() + index);
}

}  // namespace VesperinYsra
