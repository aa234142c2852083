/*
 * Converts points, directions and vectors between a transform's space and the world, collects
 * descendants, and rotates flat vectors. Points go straight through the transform's own
 * conversion; vectors use it too, with the position cancelled out.
 */
#include "game/common/TransformExtensions.h"

#include "game/common/VectorExtensions.h"

namespace VesperinYsra {

using namespace engine;

Vector2 Vector2Extensions::Rotate(Vector2 vec, float degrees) {
  // The angle is worked out in double and rounded to float only in the result. (1, 0) turned by 90
  // degrees gives (0, 1), up to rounding.
  const double angle = double(degrees) * double(degreesToRadians);
  return {float(std::cos(angle) * vec.x - std::sin(angle) * vec.y),
          float(std::sin(angle) * vec.x + std::cos(angle) * vec.y)};
}

Vector3 TransformExtensions::WorldToLocal(const Transform& transform, Vector3 vector, TransformType type) {
  if (type == TransformType::Direction) return transform.Rotation().Inverse() * vector;
  // ToLocal takes the position off again, so adding it to a vector first leaves only turn and
  // scale in effect.
  const Vector3 point = type == TransformType::Point ? vector : vector + transform.Position();
  return transform.ToLocal(point);
}

Vector3 TransformExtensions::LocalToWorld(const Transform& transform, Vector3 vector, TransformType type) {
  if (type == TransformType::Direction) return transform.DirectionToWorld(vector);
  const Vector3 point = transform.ToWorld(vector);
  // ToWorld has added the position, which a vector must not carry, so it is taken off here.
  return type == TransformType::Point ? point : point - transform.Position();
}

std::vector<Transform*> TransformExtensions::GetChildren(const Transform& transform) {
  return transform.Children();
}

// Goes depth first in the order of the children. What the list already holds stays, and the
// starting transform itself is not added, even if it has no children.
void TransformExtensions::GetLeafsRecursively(const Transform& transform, std::vector<Transform*>& list) {
  for (Transform* child : transform.Children()) {
    if (child->ChildCount() == 0) {
      list.push_back(child);
    } else {
      GetLeafsRecursively(*child, list);
    }
  }
}

}  // namespace VesperinYsra
