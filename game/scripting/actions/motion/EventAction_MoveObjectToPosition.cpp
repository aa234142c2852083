#include "game/scripting/actions/motion/EventAction_MoveObjectToPosition.h"

#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/player/PlayerBehaviour.h"
#include "game/world/platforms/Platform_PressurePlate.h"

namespace VesperinYsra {

COMPONENT(EventAction_MoveObjectToPosition, MoveAction) {
  FIELD(objecToMove);
  FIELD(usePlayerAsObject);
  FIELD(otherObject);
  FIELD(faceDirection);
  FIELD(initialFacingDirection);
  FIELD(usePlayerAsTarget);
  FIELD(targetPosition);
  FIELD(targetPos);
  FIELD(targetRot);
  FIELD(movementType);
  FIELD(time);
  FIELD(speed);
  FIELD(maxAllowedSpeed);
  FIELD(movementCurveSpeed);
  FIELD(usePhysics);
  FIELD(smoothMove);
  FIELD(useRotation);
  FIELD(applyDelta);
  FIELD(nonRealtiveTransforms);
  STATE(moving);
}

COMPONENT(EventAction_ManipulateEAMoveObjectToPosition, EventAction) {
  FIELD(moveObjectToPosition);
  FIELD(manipulateSpeedBehaviour);
  FIELD(dynamically);
  FIELD(toTargetSpeed);
  FIELD(toTargetTime);
  FIELD(targetValue);
  FIELD(addSpeedTime);
  FIELD(valueToAdd);
  FIELD(decrementSpeedAgain);
}

using Move = EventAction_MoveObjectToPosition;

static const ContentRule<Move> canMove(+[](const Move& self, ContentReport& report) {
  if (self.usePlayerAsObject || self.objecToMove == Move::ObjectToMove::Player) return;
  if (!self.otherObject) {
    if (report.IsInScene()) report.Add("there is nothing to move", "otherObject");
  } else if (self.usePhysics && !self.otherObject->object->GetComponent<Rigidbody2D>()) {
    report.Add("the moved object has no Rigidbody2D", "usePhysics");
  }
});

// Also called by the first activation: an object may be switched on and started in one call.
void EventAction_MoveObjectToPosition::ResolveReferences() {
  if (isResolved) return;
  if (usePlayerAsObject) objecToMove = ObjectToMove::Player;
  if (objecToMove == ObjectToMove::Player) otherObject = PlayerBehaviour::Instance->transform;
  SceneObject& moved = *otherObject->object;
  if (!targetPosition) {
    targetPosition = &SceneObject::Create(moved.name + "_targetPosition", transform).GetTransform();
    targetPosition->SetLocalPosition(targetPos);
    targetPosition->SetRotation(targetRot);
  }
  if (usePlayerAsTarget) targetPosition = PlayerBehaviour::Instance->transform;
  movingPlatform = moved.GetComponent<Platform_Moving>();
  if (movingPlatform) usePhysics = true;
  if (usePhysics) objectRigidBody2D = moved.GetComponent<Rigidbody2D>();
  otherobjectID = moved.Number();
  isResolved = true;
}

void EventAction_MoveObjectToPosition::ActivationTime() {
  // Two moves that start each other end when what went to and fro is destroyed.
  if (EndsWithout(otherObject)) return;
  ResolveReferences();
  if (atOnce) PutAtTarget();
  if (const Ref<Move> earlier = std::exchange(runningMovements[otherobjectID], this)) {
    earlier->CancelEventAction();
  }
  const bool isTimed = movementType == MovementType::Time;
  if (isTimed) {
    elapsed = progress = 0;
    startPosition = otherObject->Position();
    startRotation = otherObject->Angles();
    FlipIfNecessary();
  } else {
    const Vector3 way = targetPosition->Position() - otherObject->Position();
    currentDirection = way.Normalized();
    totaltDistance = way.Length();
  }
  moving = true;
  if (movingPlatform) movingPlatform->AttachEA_MoveObject(this);
  if (!usePhysics) StartRoutine(isTimed ? MoveObjectTime() : MoveObjectSpeed());
}

bool EventAction_MoveObjectToPosition::MovesThings() const {
  return objecToMove == ObjectToMove::Other && !usePlayerAsObject && !usePlayerAsTarget;
}

/// A jump is over at once: nobody shall see it again. What was put at its target has arrived, too.
bool EventAction_MoveObjectToPosition::IsOnItsWay() const {
  constexpr float longestJump = 0.05f;  // seconds
  constexpr float nearby = 0.01f;
  if (!IsUnderWay()) return false;
  if (isDelayed) return true;
  if (isResolved && CanMove() && Distance(otherObject->Position(), targetPosition->Position()) < nearby)
    return false;
  return movementType == MovementType::Speed || time > longestJump;
}

/// There the move still takes its time: what follows it shall not happen behind the loading screen.
void EventAction_MoveObjectToPosition::PutAtTarget() {
  if (movementType == MovementType::Time) {
    FlipIfNecessary();
    if (useRotation) otherObject->SetLocalAngles(targetPosition->Angles());
  } else {
    TakeAlong(targetPosition->Position() - otherObject->Position());
  }
  otherObject->SetPosition(targetPosition->Position());
}

void EventAction_MoveObjectToPosition::FlipIfNecessary() {
  if (!faceDirection) return;
  const float way = targetPosition->Position().x - otherObject->Position().x;
  if (initialFacingDirection == FacingDirection::Left ? way > 0 : way < 0) {
    const Vector3 scale = otherObject->LocalScale();
    otherObject->SetLocalScale({-scale.x, scale.y, scale.z});
  }
}

// --- Steps

Vector3 EventAction_MoveObjectToPosition::StepInTime(float seconds) {
  elapsed += seconds;
  progress = Progress(elapsed, time);
  return Lerp(startPosition, targetPosition->Position(), smoothMove ? SmoothStep(0, 1, progress) : progress);
}

void EventAction_MoveObjectToPosition::Rotate() {
  if (useRotation) otherObject->SetLocalAngles(Lerp(startRotation, targetPosition->Angles(), progress));
}

bool EventAction_MoveObjectToPosition::AimAtTarget() {
  const Vector3 way = targetPosition->Position() - otherObject->Position();
  const Vector3 previousDirection = std::exchange(currentDirection, way.Normalized());
  normalizedDistance = totaltDistance > 0 ? Clamp01(1 - way.Length() / totaltDistance) : 0;
  return Dot(currentDirection, previousDirection) > 0;
}

Vector3 EventAction_MoveObjectToPosition::StepAtSpeed(float seconds) {
  speed = Clamp(speed, -maxAllowedSpeed, maxAllowedSpeed);
  const Vector3 step = currentDirection * (seconds * speed * movementCurveSpeed.At(normalizedDistance));
  TakeAlong(step);
  return step;
}

void EventAction_MoveObjectToPosition::TakeAlong(Vector3 way) {
  if (!applyDelta) return;
  for (const Ref<Transform>& companion : nonRealtiveTransforms) {
    if (companion) companion->SetPosition(companion->Position() + way);
  }
}

Routine EventAction_MoveObjectToPosition::MoveObjectTime() {
  while (CanMove() && progress < 1) {
    otherObject->SetPosition(StepInTime(Time::Delta()));
    OnMoved();
    co_await NextFrame();
    if (CanMove()) Rotate();
  }
  Arrive();
}

Routine EventAction_MoveObjectToPosition::MoveObjectSpeed() {
  while (CanMove() && AimAtTarget()) {
    const Vector3 step = StepAtSpeed(Time::Delta());
    otherObject->SetPosition(otherObject->Position() + step);
    co_await NextFrame();
  }
  if (CanMove()) otherObject->SetPosition(targetPosition->Position());
  Arrive();
}

void EventAction_MoveObjectToPosition::OnPhysicsStep() {
  if (!moving || !usePhysics) return;
  if (!CanMove()) return Arrive();
  if (!objectRigidBody2D) return CancelEventAction();
  bool isThere = false;
  if (movementType == MovementType::Time) {
    objectRigidBody2D->MoveTo(StepInTime(Time::PhysicsStep()));
    Rotate();
    isThere = progress >= 1;
  } else {
    isThere = !AimAtTarget();
    objectRigidBody2D->MoveTo(objectRigidBody2D->Position() + Vector2(StepAtSpeed(Time::PhysicsStep())));
  }
  OnMoved();
  if (isThere) Arrive();
}

// --- The end

void EventAction_MoveObjectToPosition::Arrive() {
  CleanUp();
  ActionCompleted();
}

void EventAction_MoveObjectToPosition::CancelEventAction() {
  EventAction::CancelEventAction();
  CleanUp();
}

// While this one is idle, the platform may listen to another action.
void EventAction_MoveObjectToPosition::CleanUp() {
  if (std::exchange(moving, false) && movingPlatform) movingPlatform->DettachEA_MoveObject();
}

void EventAction_MoveObjectToPosition::ActionCompleted() {
  MoveAction::ActionCompleted();
  if (!moving) LeaveTable();  // the completion may have started it again
}

void EventAction_MoveObjectToPosition::LeaveTable() {
  const auto entry = runningMovements.find(otherobjectID);
  if (entry != runningMovements.end() && entry->second.Get() == this) runningMovements.erase(entry);
}

// --- Changing the speed

void EventAction_ManipulateEAMoveObjectToPosition::ActivationTime() {
  if (manipulateSpeedBehaviour == MaipulateSpeedBehaviour::Add) {
    StartRoutine(ChangeSpeedGradually(0, valueToAdd, addSpeedTime));
  } else if (dynamically) {
    StartRoutine(toTargetDynamically());
  } else {
    StartRoutine(toTargetSpeedFixed(moveObjectToPosition->speed, targetValue, toTargetTime));
  }
}

Routine EventAction_ManipulateEAMoveObjectToPosition::toTargetDynamically() {
  while (moveObjectToPosition) {
    float& speed = moveObjectToPosition->speed;
    speed = MoveTowards(speed, targetValue, Time::Delta() * toTargetSpeed);
    co_await NextFrame();
  }
}

Routine EventAction_ManipulateEAMoveObjectToPosition::toTargetSpeedFixed(float startSpeed, float targetSpeed,
                                                                         float time) {
  const auto approach = [&](float progress) {
    if (moveObjectToPosition) moveObjectToPosition->speed = Lerp(startSpeed, targetSpeed, progress);
  };
  if (co_await Tween(time, approach)) ActionCompleted();
}

Routine EventAction_ManipulateEAMoveObjectToPosition::ChangeSpeedGradually(float startSpeed,
                                                                           float targetSpeed, float time) {
  float previous = startSpeed;
  co_await Tween(time, [&](float progress) {
    const float value = Lerp(startSpeed, targetSpeed, progress);
    if (moveObjectToPosition) moveObjectToPosition->speed += value - std::exchange(previous, value);
  });
}

}  // namespace VesperinYsra
