/*
 * Keeps a body's requests and its transform in agreement between physics steps. Position and angle
 * are not stored here but read from and written to the transform, while requested moves, steady
 * forces and torques gather in fields. An enabled body is registered with PhysicsWorld and watches
 * its transform, so a write from outside marks it as moved and shifts or cancels a pending move.
 * ConstantForce2D adds to the same sums in its own step.
 */
#include "engine/physics/Rigidbody2D.h"

#include "engine/object/TypeTable.h"
#include "engine/physics/internal/PhysicsWorld.h"

namespace engine {

float Rigidbody2D::PlaneAngle(const Transform& transform) {
  const Placement2D placement(transform);
  const Vector3 scale = transform.WorldScale();
  const Vector2 up = placement.up * Sign(scale.y);
  // The sign above cancels a mirroring scale. An up of (-1, 0) gives atan2(1, 0), a quarter turn
  // counterclockwise. When up has no length left in the plane, right has to do.
  if (up.LengthSquared() > 1e-12f) return std::atan2(-up.x, up.y);
  const Vector2 right = placement.right * Sign(scale.x);
  return right.LengthSquared() > 1e-12f ? std::atan2(right.y, right.x) : 0;
}

void Rigidbody2D::Turn(Transform& transform, float degrees) {
  // Below a mirror, the same turn in the world goes the other way round.
  const bool mirrored = transform.Parent() && Placement2D(*transform.Parent()).IsMirrored();
  transform.SetLocalRotation(Quaternion::OfTurn(mirrored ? -degrees : degrees) * transform.LocalRotation());
}

float Rigidbody2D::Angle() const { return WrapAngle(PlaneAngle(*transform) * radiansToDegrees); }

// Turns by the difference instead of writing a rotation, so a tilt out of the plane is kept.
void Rigidbody2D::SetAngle(float degrees) { Turn(*transform, DeltaAngle(Angle(), degrees)); }

void Rigidbody2D::MoveTo(Vector2 position) {
  hasTarget = true;
  target = position;
  // OnTransformChanged measures from here how far a parent has carried the body since the request.
  seenPosition = Position();
}

void Rigidbody2D::AddForce(Vector2 force, ForceMode mode) {
  if (!IsDynamic()) return;
  if (mode == ForceMode::Push) {
    // A push of 6 at mass 2 adds 3 to the velocity at once; the lower bound keeps a mass of 0 from
    // dividing by zero.
    velocity += force / std::max(mass, 1e-4f);
  } else if (IsInWorld()) {
    steadyForce += force;
  }
}

void Rigidbody2D::AddTorque(float torque, ForceMode mode) {
  if (!IsDynamic()) return;
  if (mode == ForceMode::Push) {
    pushedTorque += torque;
  } else if (IsInWorld()) {
    steadyTorque += torque;
  }
}

void Rigidbody2D::OnEnabled() {
  transform->AddWatcher(*this);
  PhysicsWorld::Get().Add(*this);
}

void Rigidbody2D::OnDisabled() {
  transform->RemoveWatcher(*this);
  PhysicsWorld::Get().Remove(*this);
}

void Rigidbody2D::OnTransformChanged(Transform&, uint8_t changes) {
  if (changes & Reparented) carrierIsKnown = false;
  // The world writing this body's own result is no move from outside, unless a parent moved with
  // it.
  if (PhysicsWorld::Get().beingWritten == this && !(changes & ParentMoved)) return;
  isMoved = true;
  if (!hasTarget) return;
  const Vector2 now = Position(), way = now - seenPosition;
  if (changes & ParentMoved) {
    // Seen at 2 with a target of 5, a body carried to 3 now heads for 6.
    target += way;  // what is carried along still gets as far as it asked for
  } else if (changes & PositionXY) {
    // Under a parent, writing only the depth can stir the last digits of the rest.
    const bool onlyDepth = (changes & PositionZ) && way.LengthSquared() < 1e-8f;
    // A position written by hand cancels the request; a depth write survives if the rest moved
    // less than 0.0001 units.
    hasTarget = onlyDepth;
  }
  seenPosition = now;
}

void ConstantForce2D::OnPhysicsStep() {
  const Ref<Rigidbody2D> body = GetComponent<Rigidbody2D>();
  if (!body) return;
  const float angle = body->Angle() * degreesToRadians, cosine = std::cos(angle), sine = std::sin(angle);
  // Rotates the force into the world's directions: at 90 degrees, (1, 0) becomes (0, 1).
  const Vector2 turned{relativeForce.x * cosine - relativeForce.y * sine,
                       relativeForce.x * sine + relativeForce.y * cosine};
  body->AddForce(force + turned);
  body->AddTorque(torque);
}

void HingeJoint2D::OnEnabled() { PhysicsWorld::Get().Add(*this); }
void HingeJoint2D::OnDisabled() { PhysicsWorld::Get().Remove(*this); }

RECORD(Freeze) {
  FIELD(x);
  FIELD(y);
  FIELD(rotation);
}
COMPONENT(Rigidbody2D, Component) {
  FIELD(bodyType);
  FIELD(simulated);
  FIELD(mass);
  FIELD(gravityScale);
  FIELD(linearDrag);
  FIELD(angularDrag);
  FIELD(freeze);
  FIELD(interpolate);
  STATE(velocity);
  STATE(angularVelocity);
  STATE(Position);
  STATE(Angle);
}
COMPONENT(ConstantForce2D, Component) {
  FIELD(force);
  FIELD(relativeForce);
  FIELD(torque);
}
COMPONENT(HingeJoint2D, Component) {
  FIELD(connectedBody);
  FIELD(anchor);
  FIELD(useMotor);
  FIELD(motorSpeed);
  FIELD(maxMotorTorque);
  FIELD(useLimits);
  FIELD(lowerAngle);
  FIELD(upperAngle);
  FIELD(enableCollision);
}

}  // namespace engine
