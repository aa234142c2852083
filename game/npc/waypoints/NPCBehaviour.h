#pragma once

#include <string>
#include <vector>

#include "engine/physics/Physics2D.h"
#include "game/npc/waypoints/Waypoint.h"

namespace VesperinYsra {

class GameAction;

/// A character of the waypoint system. In each of his states he walks a route back and forth, or follows the
/// player along it; seeing her, or her coming close, can change the state. He starts in the first one.
class NPCBehaviour : public Component {
 public:
  struct State {
    struct NPCWaypoint {
      Ref<Waypoint> waypoint;
      float speedToPoint = 1;
      Ref<GameAction> triggerWhenReached;
      bool wait = false;
      Ref<GameAction> continueWhenCompleted;
    };

    std::string name;
    float stateChangeCooldownTime = 1;  ///< seconds
    float defaultSpeed = 1;             ///< to the points between those that are listed
    bool followPlayer = false;
    bool useGravity = false;
    std::vector<NPCWaypoint> waypoints;

    bool useLineOfSight = false;
    float lineOfSightLength = 3;
    float lineOfSightViewAngle = 45;  ///< degrees
    bool ignoreGeometry = false;
    std::string switchToStateUponDetection;

    bool useComfortZone = false;
    Ref<Transform> upperLeftDectectionPoint, lowerRightDetectionPoint;
    std::string switchToStateWhenPlayerInComfortZone;

    std::vector<Ref<Transform>> realWaypoints;  ///< the whole route, found at the start

    void AddNPCWaypoint() { waypoints.emplace_back(); }
    void RemoveNPCWaypoint(int index) { waypoints.erase(waypoints.begin() + index); }
  };

  std::vector<State> states;
  bool facingRight = true;
  LayerMask detectableLayers;  ///< what his sight can hit
  bool moving = false;
  bool stateChangeCooldown = false;  ///< changes are ignored meanwhile

  std::string CurrentStateName() const { return states.empty() ? "" : states[stateIndex].name; }
  int getCurrentWaypointIndex() const { return currentWaypointIndex; }
  void ChangeState(const std::string& newState, bool useCoolDown);
  void ResetStateChangeCooldown() { stateChangeCooldown = false; }
  void MoveToNextWaypoint();
  /// An index of the current route.
  int FindClosestPointTo(const Transform& other) const;
  void Flip() { facingRight = !facingRight; }

  // --- For laying him out
  std::vector<Ref<SceneObject>> grids;

  void AddState() { states.emplace_back(); }
  void RemoveState(int index);
  void AddGridObject();
  void RemoveGridObject(int index);

  void OnFirstFrame() override;
  void OnEnabled() override;
  void OnPhysicsStep() override;

 private:
  State& Current() { return states[stateIndex]; }
  const std::vector<Ref<Transform>>& Route() const { return states[stateIndex].realWaypoints; }
  void BuildRoute(State& state);
  void StartMove(int index);
  Routine MoveToWaypoint();
  Routine GoOn();
  Routine ActAt(State::NPCWaypoint entry);
  void StopWaiting();
  void ProbeGround();
  bool SeesPlayer();
  bool IsPlayerInComfortZone();
  void FollowPlayerAlongRoute();
  /// The neighbour of a route's entry on whose side he is.
  int SideOf(int index) const;

  Ref<CircleCollider2D> legCollider;
  Ref<Rigidbody2D> rigidBody2D;
  size_t stateIndex = 0;
  RaycastHit2D groundNormalCheckHit;
  Vector2 lookDirection{1, 0}, directionVector{1, 0};  ///< the second follows the slope
  Ref<Transform> currentWaypoint;
  int currentWaypointIndex = 0;
  int closestPlayerIndex = -1;
  Ref<GameAction> awaited;  ///< he stands until it has completed
};

}  // namespace VesperinYsra
