#pragma once

#include "engine/physics/Physics2D.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

class LevelArea;
class PlayerBehaviour;

/// Ties a marker to the ground that it belongs to, and puts it into that ground's upper corner. Level tools
/// do that; the game only reads which ground it is.
class EdgeSnapper : public Component {
 public:
  Event<EdgeSnapper&> SnappedToCollider;

  bool disableSnapping = true;  ///< its outline is not shown
  bool moveWithSnappedCollider = true;
  bool snapToCorner = true;  ///< else only to the ground's height
  Ref<Collider2D> snappedCollider;
  Ref<LevelArea> levelAreaRestriction;  ///< only grounds of this area count
  Vector3 snappedColliderRelativePos;
  bool assignedRelativePosition = false;
  Ref<Collider2D> ownCollider;
  Ref<PlayerBehaviour> player;

  void AssignVariables();
  void CheckForSnappedCollider();
  bool SnapToCollider();
  void AssignRelativePosition();

 private:
  Vector3 upperSnapPoint;
  RaycastHit2D hit;
};

}  // namespace VesperinYsra
