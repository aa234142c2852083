#pragma once

#include "engine/math/Vector.h"
#include "engine/object/Component.h"

class b2Body;
class b2Joint;

namespace engine {

enum class BodyType {
  Dynamic,    ///< falls, is pushed, and stops at solid things
  Kinematic,  ///< goes where it is sent and pushes dynamic bodies
  Static,
};

enum class ForceMode {
  Steady,  ///< over the next physics step
  Push,    ///< at once, as one push
};

/// What a body cannot do by itself, whatever pulls at it. Requested moves are carried out all the same.
struct Freeze {
  bool x = false, y = false, rotation = false;
  bool operator==(const Freeze&) const = default;
};

/// Moves its object in the picture's plane, with all colliders on it and below it.
/// Depth belongs to the transform.
///
/// The transform always says where the body is; writing it moves the body at once. All fields can be written
/// at any time and count from the next physics step.
///
/// A parent that moves takes the bodies below it along, and their velocity counts from it. Only of two
/// dynamic bodies each goes its own way.
class Rigidbody2D : public Component, private TransformWatcher {
 public:
  BodyType bodyType = BodyType::Dynamic;
  bool simulated = true;  ///< off: it stands still, touches nothing, and queries pass through it
  float mass = 1;
  float gravityScale = 1;
  float linearDrag = 0;
  float angularDrag = 0.05f;
  Freeze freeze;
  bool interpolate = false;  ///< kept, and changes nothing: frames are paced to the steps

  Vector2 velocity;           ///< units a second; exactly 0 at rest
  float angularVelocity = 0;  ///< degrees a second, counterclockwise

  Vector2 Position() const { return transform->Position(); }
  /// At once. Takes back a requested move.
  void SetPosition(Vector2 position) { transform->SetPosition(position); }
  /// Counterclockwise in degrees, 0 to below 360.
  float Angle() const;
  void SetAngle(float degrees);

  /// Goes there in the next physics step; until then the old position is read, and the last request wins.
  /// A dynamic body stops at solid things on the way. Its velocity afterwards is the one it had before.
  void MoveTo(Vector2 position);
  /// Where a requested move leads; without one, where it is.
  Vector2 Destination() const { return hasTarget ? target : Position(); }
  /// Is carried so far in the next physics step, on top of its own movement and whatever is frozen.
  void MoveAlong(Vector2 way) { shift += way; }

  void AddForce(Vector2 force, ForceMode mode = ForceMode::Steady);
  /// Counterclockwise.
  void AddTorque(float torque, ForceMode mode = ForceMode::Steady);

  /// Before the contacts of the last physics step changed it.
  Vector2 VelocityBeforeStep() const { return velocityBefore; }
  bool IsDynamic() const { return bodyType == BodyType::Dynamic; }
  bool IsKinematic() const { return bodyType == BodyType::Kinematic; }

 private:
  friend class PhysicsWorld;

  void OnEnabled() override;
  void OnDisabled() override;
  void OnTransformChanged(Transform& transform, uint8_t changes) override;
  bool IsInWorld() const { return place >= 0 && simulated; }
  /// In radians, counterclockwise in the picture's plane, whatever mirrors the object.
  static float PlaneAngle(const Transform& transform);
  static void Turn(Transform& transform, float degrees);

  int32_t place = -1;  ///< among the bodies of the world; -1 while switched off
  bool wasInWorld = false;
  bool isMoved = true;  ///< the transform was written since the solver last looked
  bool carrierIsKnown = false;
  Ref<Rigidbody2D> carrier;  ///< the next body above, which takes this one along
  bool hasTarget = false;
  Vector2 target;
  Vector2 shift;         ///< asked for by MoveAlong
  Vector2 seenPosition;  ///< while a move is requested: to tell how far a parent carried the body
  Vector2 steadyForce;
  float steadyTorque = 0, pushedTorque = 0;

  // What the solver knows of it.
  b2Body* solverBody = nullptr;
  bool massIsStale = true, railsAreStale = true, isFinished = true;
  float solverMass = 0;
  float slowSeconds = 0;  ///< since when it settles
  Vector2 solverPosition;
  float solverAngle = 0;  ///< radians; it keeps growing over full turns
  Vector2 carried;        ///< the velocity of what carries it
  Vector2 velocityBefore;
  float angularVelocityBefore = 0;
  b2Joint *railX = nullptr, *railY = nullptr;  ///< hold a frozen body where it is
};

/// Pulls at the body beside it in every physics step.
class ConstantForce2D : public Component {
 public:
  Vector2 force;          ///< in the world's directions
  Vector2 relativeForce;  ///< in the body's own
  float torque = 0;

 private:
  void OnPhysicsStep() override;
};

/// Fixes the body beside it to a point, of another body or of the world, around which it turns.
class HingeJoint2D : public Component {
 public:
  Ref<Rigidbody2D> connectedBody;
  Vector2 anchor;  ///< in the object's own space; where it is when the joint begins, it stays
  bool useMotor = false;
  float motorSpeed = 0;  ///< degrees a second, counterclockwise
  float maxMotorTorque = 10000;
  bool useLimits = false;
  float lowerAngle = 0, upperAngle = 0;  ///< from the angle at the start
  bool enableCollision = false;          ///< between the two bodies

 private:
  friend class PhysicsWorld;

  void OnEnabled() override;
  void OnDisabled() override;

  int32_t place = -1;
  b2Joint* joint = nullptr;
  b2Body *solverBody = nullptr, *solverConnected = nullptr;
};

}  // namespace engine
