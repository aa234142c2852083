#pragma once

#include <string>
#include <vector>

#include "game/scripting/MoveAction.h"

namespace engine {
class Animator;
}

// Actions that move an object along several points.

namespace VesperinYsra {

/// Moves an object from waypoint to waypoint, each leg in its own time. It goes on where it was when its
/// object is switched off and on again. While it runs, and after it was cancelled, it ignores activations.
class EventAction_WaypointSystem : public MoveAction {
 public:
  struct Waypoint {
    std::string description;
    Ref<Transform> position;  ///< where it is when the level begins; none: the next
    Vector3 pos;              ///< seen from this object; in the world once the route is prepared
    float moveTime = 1;       ///< seconds of the leg that ends here
    Ref<GameAction> triggerUponReach;
    bool wait = false;  ///< until the next completion of waitUntilCompleted; never at the last waypoint
    Ref<GameAction> waitUntilCompleted;
  };

  Ref<SceneObject> targetObject;
  bool loop = true;
  int loopCount = 0;  ///< passes; 0 is without end
  std::vector<Waypoint> waypoints;

  bool running = false;
  int nextWaypointIndex = 0;

  bool EverCompletes() const override { return !loop || loopCount != 0; }
  void OnFirstFrame() override { PrepareRoute(); }
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  void PrepareRoute();
  void ActivationTime() override;
  GameFlow::GameActions AlsoStarts() const override;
  bool MovesThings() const override { return !loop; }
  Ref<Transform> MovedThing() const override {
    return targetObject ? Ref<Transform>(targetObject->GetTransform()) : nullptr;
  }
  bool IsOnItsWay() const override { return IsUnderWay() && (isOnLeg || !running); }
  void AssignNextWaypoint();
  void StartLeg();
  Routine MoveToNextWaypoint();
  void WaypointReached();
  void EndRoute();
  void WaitUntilCompleted_ObjectIsCompleted(ProgressionEventObject& waited);
  void CheckAwaited();

  bool isPrepared = false;
  bool isOnLeg = false;
  Ref<GameAction> awaited;  ///< before the next leg
  RoutineHandle mover;
  float elapsed = 0;  ///< seconds of this leg
  Vector3 startPosition, targetPosition;
  int loopCounter = 0;
};

/// Lets a figure gather itself, fly along a curve and land. A phase without a trigger is left out.
class EventAction_ParabolicJump : public EventAction {
 public:
  Ref<Animator> animator;                                                      ///< its object jumps
  std::vector<std::string> patterns{"anticipation", "jump", "followthrough"};  ///< for the level editor …
  bool showGeneralSettings = false;                                            ///< … like this
  AnimatorParameterName anticipationTrigger;
  float anticipationTime = 1;  ///< seconds
  AnimatorParameterName jumpTrigger;
  float airTime = 2;  ///< seconds
  AnimatorParameterName followthroughTrigger;
  Ref<SceneObject> objectToMove;  ///< set at each activation
  /// Seen from this object: the start, and two handles and an end for each cubic segment.
  std::vector<Vector3> points{{1, 0, 0}, {2, 0, 0}, {3, 0, 0}, {4, 0, 0}};

  int CurveCount() const { return (int(points.size()) - 1) / 3; }
  /// In the world, for 0 to 1.
  Vector3 GetPoint(float t) const;
  void AnimationDone() { ActionCompleted(); }
  void CancelEventAction() override;

 private:
  void ActivationTime() override;
  Routine ParabolicJump();

  bool isInAir = false;
};

}  // namespace VesperinYsra
