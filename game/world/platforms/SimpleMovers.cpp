/*
 * Moves objects by a small step each frame or physics step, and takes passengers along. The boat
 * makes them children of its boat transform while they are inside the trigger.
 * MovePlayerWithObject adds its own sideways way to the player's speed instead, on top of what its
 * base class does.
 */
#include "game/world/platforms/SimpleMovers.h"

#include "engine/object/TypeTable.h"
#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

COMPONENT(Platform, Component) { STATE(playerIsAttached); }
COMPONENT(MovePlayerWithObject, Component) { STATE(playerIsColliding); }
COMPONENT(MovingBoat, Component) {
  FIELD(boat);
  FIELD(moving);
  OPERATION(Activate);
}
COMPONENT(MovingObject, Component) {
  FIELD(direction);
  FIELD(speed);
  FIELD(fixedUpdate);
}

namespace {

void StepAlongOwnAxes(Transform& transform, Vector3 step) {
  transform.SetPosition(transform.Position() + transform.DirectionToWorld(step));
}

bool MayBoard(const Collider2D& collider) {
  return collider.object->HasTag(PlayerBehaviour::playerTag) || collider.object->HasTag("Follower");
}

}  // namespace

void MovePlayerWithObject::OnPhysicsStep() {
  const Vector3 position = transform->Position();
  // The exchange hands back the old position and stores the new one. It runs in every step,
  // attached or not, so that her first step aboard counts one step's movement and not the whole
  // way since the start.
  const float way = position.x - std::exchange(previousPosion, position).x;
  const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
  // The way is counted along her facing: 0.1 to the right adds 0.1 when she faces right and takes
  // off 0.1 when she faces left.
  if (playerIsAttached && player) player->animatedSpeed += player->facingRight ? way : -way;
}

void MovingBoat::OnPhysicsStep() {
  if (moving) StepAlongOwnAxes(*transform, {sailingSpeed * Time::PhysicsStep(), 0, 0});
}

void MovingBoat::OnTriggerEnter(Collider2D&, Collider2D& other) {
  if (MayBoard(other)) passengers.Attach(*this, *boat, *other.transform);
}

// One of a passenger's colliders may have left while another is still inside.
void MovingBoat::OnTriggerStay(Collider2D& own, Collider2D& other) {
  // Having a parent counts as being aboard, so the attach is not repeated in each step.
  if (!other.transform->Parent()) OnTriggerEnter(own, other);
}

void MovingBoat::OnTriggerExit(Collider2D&, Collider2D& other) {
  if (MayBoard(other)) passengers.Detach(*other.transform);
}

void MovingObject::OnFrame() {
  // The length of direction counts too: {2, 0, 0} at speed 3 makes 6 units a second.
  if (!fixedUpdate) StepAlongOwnAxes(*transform, direction * (Time::Delta() * speed));
}

void MovingObject::OnPhysicsStep() {
  if (fixedUpdate) StepAlongOwnAxes(*transform, direction * (Time::PhysicsStep() * speed));
}

}  // namespace VesperinYsra
