#include "game/scripting/actions/motion/TransformActions.h"

#include "engine/math/Random.h"
#include "engine/object/TypeTable.h"
#include "engine/physics/Rigidbody2D.h"
#include "game/world/props/KinematicObject.h"

namespace VesperinYsra {

COMPONENT(EventAction_ChangeTransform, MoveAction) {
  FIELD(target);
  FIELD(newScale);
  FIELD(newRotation);
  FIELD(smoothTransition);
  FIELD(smoothTransitionTime);
}

COMPONENT(EventAction_RotateObject, MoveAction) {
  FIELD(kinematicObject);
  FIELD(actionType);
  FIELD(rotationSpeed);
  FIELD(rotateClockwise);
  FIELD(easeInDuration);
  FIELD(easeInCurve);
  FIELD(targetRotation);
  FIELD(rotationTime);
  FIELD(approachTargetClockwise);
  FIELD(rotationCurve);
  FIELD(actionsOnRotationReach);
}

COMPONENT(EventAction_Physics2D, EventAction) {
  FIELD(randomize);
  FIELD(setForce);
  FIELD(force);
  FIELD(minForce);
  FIELD(maxForce);
  FIELD(setRelativeForce);
  FIELD(relativeForce);
  FIELD(minRelativeForce);
  FIELD(maxRelativeForce);
  FIELD(setTorque);
  FIELD(torque);
  FIELD(minTorque);
  FIELD(maxTorque);
  FIELD(constantForces);
}

void EventAction_ChangeTransform::ActivationTime() {
  if (EndsWithout(target)) return;
  if (smoothTransition) {
    StopAllRoutines();
    StartRoutine(SmoothTransition());
    return;
  }
  target->SetLocalScale(newScale);
  target->SetAngles(newRotation);
  ActionCompleted();
}

Routine EventAction_ChangeTransform::SmoothTransition() {
  const Vector3 startScale = atOnce ? newScale : target->LocalScale(),
                startAngles = atOnce ? newRotation : target->Angles();
  co_await Tween(smoothTransitionTime, [&](float progress) {
    if (!target) return;
    target->SetLocalScale(Lerp(startScale, newScale, progress));
    target->SetAngles(Lerp(startAngles, newRotation, progress));
  });
  ActionCompleted();
}

void EventAction_RotateObject::ActivationTime() {
  if (actionType == Action::RotateToTarget) {
    AwaitMachine(kinematicObject);
    kinematicObject->RotateToTarget(targetRotation, approachTargetClockwise, rotationTime,
                                    atOnce ? Curve::Constant(1) : rotationCurve, actionsOnRotationReach,
                                    [self = Ref<EventAction_RotateObject>(this)] {
                                      if (self) self->EndTurn(true);
                                    });
    if (AwaitsMachine()) kinematicObject->TurnIsReplaced.Add(this, [this] { EndTurn(false); });
    return;
  }
  if (actionType == Action::RotateContinuously) {
    kinematicObject->RotateContinuously(rotateClockwise, rotationSpeed, easeInDuration, easeInCurve);
  } else {
    kinematicObject->StopRotation();
  }
  ActionCompleted();
}

Ref<Transform> EventAction_RotateObject::MovedThing() const { return PlaceOf(kinematicObject); }

void EventAction_RotateObject::EndTurn(bool hasArrived) {
  kinematicObject->TurnIsReplaced.RemoveAll(this);
  hasArrived ? ActionCompleted() : GiveUp();
}

static Vector2 RandomBetween(Vector2 min, Vector2 max) {
  return {Random::Range(min.x, max.x), Random::Range(min.y, max.y)};
}

void EventAction_Physics2D::ActivationTime() {
  for (const Ref<ConstantForce2D>& pull : constantForces) {
    if (setForce) pull->force = randomize ? RandomBetween(minForce, maxForce) : force;
    if (setRelativeForce) {
      pull->relativeForce = randomize ? RandomBetween(minRelativeForce, maxRelativeForce) : relativeForce;
    }
    if (setTorque) pull->torque = randomize ? Random::Range(minTorque, maxTorque) : torque;
  }
  ActionCompleted();
}

}  // namespace VesperinYsra
