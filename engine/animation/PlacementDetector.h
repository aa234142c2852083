#pragma once

#include <cstdint>

#include "engine/math/Vector.h"
#include "engine/object/Ref.h"

namespace engine {

class Transform;

/// Tells an object that moves from one that was placed or mirrored at once. What goes on at its speed, slows down,
/// follows the velocity of its body or is carried by its parent has moved.
class PlacementDetector {
 public:
  /// Both ways are in the object's own right and up.
  struct Change {
    Vector2 way;     ///< all of it
    Vector2 placed;  ///< the part that no motion explains
    bool mirrored = false;
    bool isFirst = false;  ///< there was no earlier look
  };

  /// What happened since the last call.
  Change Take(const Transform& transform, bool facesLeft);
  /// Whether it was placed or mirrored after a call in this frame.
  bool HasNews(const Transform& transform, bool facesLeft) const;

 private:
  /// In the world's directions, without what the parent did.
  Vector2 OwnStep(const Transform& transform) const;
  Vector2 Unexplained(const Transform& transform, Vector2 step, float seconds) const;

  bool hasLooked = false, facedLeft = false;
  uint64_t frame = 0;
  Ref<Transform> parent;
  Vector3 position, localPosition;
  Vector2 velocity;      ///< of its motion
  Vector2 previousStep;  ///< of the last frame, placed or not
};

}  // namespace engine
