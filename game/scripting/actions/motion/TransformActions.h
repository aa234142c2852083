#pragma once

#include <vector>

#include "engine/math/Curve.h"
#include "game/scripting/MoveAction.h"

namespace engine {
class ConstantForce2D;
}

// Actions that scale, turn and push things. Angles are degrees, times seconds.

namespace VesperinYsra {

class KinematicObject;

class EventAction_ChangeTransform : public MoveAction {
 public:
  Ref<Transform> target;
  Vector3 newScale{1, 1, 1};
  Vector3 newRotation;            ///< in the world
  bool smoothTransition = false;  ///< from angles of 0 to 360, without wrapping: 350 to 10 passes 180
  float smoothTransitionTime = 1;

 private:
  void ActivationTime() override;
  Ref<Transform> MovedThing() const override { return target; }
  Routine SmoothTransition();
};

/// Turns a wheel or a valve. A turn to a target completes when it arrives, and never when another rotation takes
/// its place. The others complete at once.
class EventAction_RotateObject : public MoveAction {
 public:
  enum class Action { RotateToTarget = 0, RotateContinuously = 1, StopRotating = 2 };

  Ref<KinematicObject> kinematicObject;
  Action actionType = Action::RotateToTarget;

  // Continuously
  float rotationSpeed = 90;
  bool rotateClockwise = true;
  float easeInDuration = 1;
  Curve easeInCurve = Curve::EaseInOut(0, 0, 1, 1);

  // To a target
  float targetRotation = 90;
  float rotationTime = 1;
  bool approachTargetClockwise = true;
  Curve rotationCurve = Curve::EaseInOut(0, 0, 1, 1);
  Ref<GameAction> actionsOnRotationReach;

 private:
  void EndTurn(bool hasArrived);
  void ActivationTime() override;
  Ref<Transform> MovedThing() const override;
  GameFlow::GameActions AlsoStarts() const override { return {actionsOnRotationReach}; }
};

/// Sets constant forces.
class EventAction_Physics2D : public EventAction {
 public:
  bool randomize = false;  ///< each of them gets values of its own, between min and max
  bool setForce = false;
  Vector2 force, minForce, maxForce;
  bool setRelativeForce = false;
  Vector2 relativeForce, minRelativeForce, maxRelativeForce;
  bool setTorque = false;
  float torque = 0, minTorque = 0, maxTorque = 0;
  std::vector<Ref<ConstantForce2D>> constantForces;

 private:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
