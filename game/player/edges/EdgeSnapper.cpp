/*
 * Finds the ground that a marker's collider reaches and moves the marker into that ground's upper
 * corner, or only to its height. CheckForSnappedCollider runs first, because SnapToCollider works
 * on the ground it stored and, in one case, on its hit point. AssignRelativePosition then records
 * the distance between the two, and each successful snap marks that record as outdated.
 */
#include "game/player/edges/EdgeSnapper.h"

#include "engine/object/TypeTable.h"
#include "game/core/levels/LevelArea.h"
#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

COMPONENT(EdgeSnapper, Component) {
  FIELD(disableSnapping);
  FIELD(moveWithSnappedCollider);
  FIELD(snapToCorner);
  FIELD(snappedCollider);
  FIELD(levelAreaRestriction);
  OPERATION(CheckForSnappedCollider);
  OPERATION(SnapToCollider);
  OPERATION(AssignRelativePosition);
}

void EdgeSnapper::AssignVariables() {
  if (!ownCollider) ownCollider = GetComponent<Collider2D>();
  if (player) return;
  if (Ref<SceneObject> found = SceneObject::FindByTag(PlayerBehaviour::playerTag)) {
    player = found->GetComponent<PlayerBehaviour>();
  }
}

void EdgeSnapper::CheckForSnappedCollider() {
  AssignVariables();
  const Rect own = ownCollider->Bounds();
  const float depth = transform->Position().z;
  hit = {};
  // The ray runs up from the middle of the collider's bottom side, as far as the collider is high
  // and within one unit of depth. If no ground is accepted, the emptied hit clears snappedCollider
  // too.
  for (const RaycastHit2D& ground :
       Physics2D::RaycastAll({own.Center().x, own.min.y}, {0, 1}, own.Size().y,
                             LayerMask::Of({"Default", "IgnoreWallHit"}), {depth - 1, depth + 1})) {
    if (levelAreaRestriction && ground.collider->GetComponentInParent<LevelArea>() != levelAreaRestriction)
      continue;
    hit = ground;
    break;
  }
  snappedCollider = hit.collider;
}

bool EdgeSnapper::SnapToCollider() {
  disableSnapping = true;
  if (!snappedCollider) return false;
  AssignVariables();
  const Transform& ground = *snappedCollider->transform;
  const Vector3 place = transform->Position();
  const Vector2 half = ownCollider->Bounds().Size() / 2;
  const bool isLeft = place.x < ground.Position().x;
  upperSnapPoint = {place.x, place.y, ground.Position().z};
  // Half the marker's own size keeps it inside the ground. A left corner at (3, 1) and a marker of
  // 1 by 1 give a centre of (3.5, 0.5).
  auto moveInto = [&](Vector3 corner) {
    upperSnapPoint.y = corner.y - half.y;
    if (snapToCorner) upperSnapPoint.x = corner.x + (isLeft ? half.x : -half.x);
  };
  if (Ref<BoxCollider2D> box = snappedCollider.As<BoxCollider2D>()) {
    moveInto(ground.ToWorld({isLeft ? -box->size.x / 2 : box->size.x / 2, box->size.y / 2, 0}));
  } else if (Ref<EdgeCollider2D> edge = snappedCollider.As<EdgeCollider2D>()) {
    if (snapToCorner) {
      const Vector2 end = isLeft ? edge->points.front() : edge->points.back();
      moveInto(ground.ToWorld(Vector3(end + edge->offset)));
    } else {
      // Without a corner the height comes from the last stored hit, and x stays as it was.
      upperSnapPoint.y = hit.point.y - half.y;
    }
  }
  transform->SetPosition(upperSnapPoint);
  SnappedToCollider(*this);
  assignedRelativePosition = false;
  return true;
}

void EdgeSnapper::AssignRelativePosition() {
  snappedColliderRelativePos = transform->Position() - snappedCollider->transform->Position();
  assignedRelativePosition = true;
}

}  // namespace VesperinYsra
