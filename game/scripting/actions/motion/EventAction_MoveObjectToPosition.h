#pragma once

#include <map>
#include <vector>

#include "engine/math/Curve.h"
#include "game/scripting/MoveAction.h"

namespace engine {
class Rigidbody2D;
}

namespace VesperinYsra {

class Platform_Moving;

/// Carries an object along the straight line to a target, in a time or at a speed. A newer move of the same
/// object cancels this one, which then never completes. The player is moved like any object: not locked.
class EventAction_MoveObjectToPosition : public MoveAction {
 public:
  enum class ObjectToMove { Player = 0, Other = 1 };
  enum class FacingDirection { Left = 0, Right = 1 };
  enum class MovementType { Time = 0, Speed = 1 };

  /// After each timed step; with physics after each step, once the body's move is requested.
  Event<> OnMoved;

  ObjectToMove objecToMove = ObjectToMove::Other;
  bool usePlayerAsObject = false;
  Ref<Transform> otherObject;
  bool faceDirection = true;  ///< a timed move first mirrors an object that looks away from the target
  FacingDirection initialFacingDirection = FacingDirection::Right;  ///< while its x scale is positive
  bool usePlayerAsTarget = false;
  Ref<Transform> targetPosition;  ///< none: the next two, seen from this object
  Vector3 targetPos;
  Quaternion targetRot;
  MovementType movementType = MovementType::Time;
  float time = 1;   ///< seconds
  float speed = 1;  ///< units a second; may change on the way
  float maxAllowedSpeed = 100;
  Curve movementCurveSpeed = Curve::Constant(1);  ///< factor, by the part of the way that is done
  bool usePhysics = false;                        ///< always on for a Platform_Moving
  bool smoothMove = false;                        ///< of timed moves, like the next
  bool useRotation = false;
  bool applyDelta = false;  ///< a move at a speed takes these along:
  std::vector<Ref<Transform>> nonRealtiveTransforms;

  bool moving = false;

  void CancelEventAction() override;
  void ActionCompleted() override;
  virtual void FlipIfNecessary();

  void OnFirstFrame() override { ResolveReferences(); }
  void OnPhysicsStep() override;
  void OnDestroyed() override { LeaveTable(); }

 private:
  void ResolveReferences();
  void ActivationTime() override;
  bool MovesThings() const override;
  Ref<Transform> MovedThing() const override { return otherObject; }
  bool IsOnItsWay() const override;
  void PutAtTarget();
  Routine MoveObjectTime();
  Routine MoveObjectSpeed();
  /// What is destroyed on its way has come to its end: the level goes on without it.
  bool CanMove() const { return otherObject && targetPosition; }
  Vector3 StepInTime(float seconds);  ///< answers the new place
  void Rotate();
  bool AimAtTarget();                  ///< false once the object has reached or passed it
  Vector3 StepAtSpeed(float seconds);  ///< answers the way
  void TakeAlong(Vector3 way);
  void Arrive();
  void CleanUp();
  void LeaveTable();

  /// By the number of the moved object.
  static inline Global<std::map<uint64_t, Ref<EventAction_MoveObjectToPosition>>> runningMovements;

  bool isResolved = false;
  uint64_t otherobjectID = 0;
  Ref<Rigidbody2D> objectRigidBody2D;
  Ref<Platform_Moving> movingPlatform;
  Vector3 currentDirection;
  float totaltDistance = 0, normalizedDistance = 0;
  float elapsed = 0, progress = 0;
  Vector3 startPosition, startRotation;
};

/// Changes the speed of a running move. Only the timed approach to a target speed completes.
class EventAction_ManipulateEAMoveObjectToPosition : public EventAction {
 public:
  enum class MaipulateSpeedBehaviour { Target = 0, Add = 1 };

  Ref<EventAction_MoveObjectToPosition> moveObjectToPosition;
  MaipulateSpeedBehaviour manipulateSpeedBehaviour = MaipulateSpeedBehaviour::Add;
  bool dynamically = true;  ///< approaches the target without end, instead of in toTargetTime
  float toTargetSpeed = 1;  ///< speed that is gained or lost in a second
  float toTargetTime = 1;   ///< seconds
  float targetValue = 0;
  float addSpeedTime = 1;  ///< seconds
  float valueToAdd = 1;
  bool decrementSpeedAgain = false;  ///< has no effect

  bool EverCompletes() const override {
    return manipulateSpeedBehaviour == MaipulateSpeedBehaviour::Target && !dynamically;
  }

 private:
  void ActivationTime() override;
  Routine toTargetDynamically();
  Routine toTargetSpeedFixed(float startSpeed, float targetSpeed, float time);
  Routine ChangeSpeedGradually(float startSpeed, float targetSpeed, float time);
};

}  // namespace VesperinYsra
