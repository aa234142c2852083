/*
 * Holds objects at a place that is given by a target, by a distance remembered from the first
 * frame, or by a locked position. The relative and the locked kind share HoldAxes, which corrects
 * only the chosen axes. StackableObject works through the hierarchy instead: it becomes the child
 * of what it lands on and is let go when the contact ends.
 */
#include "game/world/props/PositionLocks.h"

#include "engine/object/TypeTable.h"
#include "engine/physics/Physics2D.h"
#include "engine/ui/RectTransform.h"

namespace VesperinYsra {

COMPONENT(SetPositionToTarget, Component) {
  FIELD(target);
  FIELD(offset);
}
COMPONENT(RelativeUIPosition, Component) {
  FIELD(targetRectTransform);
  FIELD(offset);
}
COMPONENT(RelativePositionToObject, Component) {
  FIELD(relativeToObject);
  FIELD(useLocalPosition);
  FIELD(x);
  FIELD(y);
  FIELD(z);
  FIELD(offset);
}
COMPONENT(GameObjectLock, Component) {
  FIELD(lockedPosition);
  FIELD(locked);
  FIELD(useLocalPosition);
  FIELD(lockX);
  FIELD(lockY);
  FIELD(lockZ);
  OPERATION(LockToPosition);
  OPERATION(UpdateLock);
}
COMPONENT(StackableObject, Component) { FIELD(stackableLayer); }

namespace {

struct Axes {
  bool x, y, z;
};

Vector3 PositionOf(const Transform& transform, bool local) {
  return local ? transform.LocalPosition() : transform.Position();
}

// Axes that are not held keep their present value: held (5, 1, 0) against now (2, 3, 0) with only
// x chosen gives (5, 3, 0).
void HoldAxes(Transform& transform, bool local, Axes axes, Vector3 held) {
  const Vector3 now = PositionOf(transform, local);
  const Vector3 wanted{axes.x ? held.x : now.x, axes.y ? held.y : now.y, axes.z ? held.z : now.z};
  // Leaves the transform untouched while it is already in place.
  if (wanted == now) return;
  if (local) {
    transform.SetLocalPosition(wanted);
  } else {
    transform.SetPosition(wanted);
  }
}

}  // namespace

void SetPositionToTarget::OnFrame() {
  if (target) transform->SetPosition(target->GetTransform().Position() + offset);
}

void RelativeUIPosition::OnLateFrame() {
  // The offset is taken off here, while SetPositionToTarget adds it: a target at 10 with offset 3
  // gives 7.
  if (targetRectTransform) transform->SetPosition(targetRectTransform->transform->Position() - offset);
}

void RelativePositionToObject::OnFirstFrame() {
  if (!relativeToObject) return;
  // Replaces the offset field with the arrangement found at the start. At 7 beside an object at 4
  // it becomes 3, and when that object moves to 10 this one goes to 13. In local mode it is the
  // whole local position, and the other object's place plays no part.
  offset =
      useLocalPosition ? transform->LocalPosition() : transform->Position() - relativeToObject->Position();
}

void RelativePositionToObject::OnLateFrame() {
  if (useLocalPosition) {
    HoldAxes(*transform, true, {x, y, z}, offset);
  } else if (relativeToObject) {
    HoldAxes(*transform, false, {x, y, z}, relativeToObject->Position() + offset);
  }
}

void GameObjectLock::LockToPosition() {
  locked = !locked;
  // Taken in the same space that UpdateLock writes, so useLocalPosition must not change while the
  // lock is on. A second call only releases it.
  if (locked) lockedPosition = PositionOf(*transform, useLocalPosition);
}

void GameObjectLock::UpdateLock() {
  if (locked) HoldAxes(*transform, useLocalPosition, {lockX, lockY, lockZ}, lockedPosition);
}

void StackableObject::OnCollisionEnter(const Collision2D& collision) {
  constexpr float straightDown = 1e-10f;  ///< squared distance of the direction from it
  SceneObject& other = collision.OtherObject();
  // Only a practically vertical fall counts. A sideways part of a thousandth of the speed already
  // gives about 1e-6, far over the limit.
  if ((collision.relativeVelocity.Normalized() - Vector2{0, -1}).LengthSquared() >= straightDown) return;
  if (stackableLayer.Contains(other.Layer()) && !other.GetTransform().IsBelow(*transform)) {
    transform->SetParent(&other.GetTransform());
  }
}

void StackableObject::OnCollisionExit(const Collision2D& collision) {
  SceneObject& other = collision.OtherObject();
  // A parent set by something else in the meantime is kept. Otherwise the object ends with no
  // parent, not with the one it had before the landing.
  if (stackableLayer.Contains(other.Layer()) && transform->Parent() == &other.GetTransform()) {
    transform->SetParent(nullptr);
  }
}

}  // namespace VesperinYsra
