#pragma once

#include <span>
#include <vector>

#include "engine/math/Vector.h"
#include "engine/object/Layers.h"
#include "engine/physics/Collider2D.h"
#include "engine/physics/Rigidbody2D.h"

namespace engine {

class LineSink;

struct RaycastHit2D {
  Ref<Collider2D> collider;
  Vector2 point;
  Vector2 normal;    ///< out of the collider; against the direction where the way began inside
  Vector2 centroid;  ///< of a circle or box that was cast: where it is when it touches
  float distance = 0;

  explicit operator bool() const { return bool(collider); }
};

/// Which depths (z of the colliders' objects) a query looks at.
struct DepthRange {
  float nearest = -INFINITY, farthest = INFINITY;
};

struct ContactPoint2D {
  Vector2 point;
  Vector2 normal;  ///< toward the receiver
};

/// What a component is told of solid contacts. Triggers report only the two colliders.
struct Collision2D {
  Collider2D& own;
  Collider2D& other;
  Vector2 relativeVelocity;                ///< of the own body, seen from the other one, before the impact
  std::span<const ContactPoint2D> points;  ///< none when the contact ends

  /// The object of the other body, or of the other collider when that has no body.
  SceneObject& OtherObject() const;
};

/// Questions about the world as it is now, after everything that was written in the same call.
///
/// They find triggers, too, and never colliders that are switched off. Ignored pairs do not matter here: who
/// asks filters. Answers are ordered by distance, then by the order in which the colliders were created. The
/// forms with a buffer fill it as far as it reaches, leave the rest of it as it is,
/// and answer how much they wrote.
struct Physics2D {
  using Colliders = std::vector<Ref<Collider2D>>;
  using Hits = std::vector<RaycastHit2D>;
  using ColliderBuffer = std::span<Ref<Collider2D>>;
  using HitBuffer = std::span<RaycastHit2D>;

  static Ref<Collider2D> OverlapPoint(Vector2 point, LayerMask layers = LayerMask::All(),
                                      DepthRange depth = {});
  static Colliders OverlapPointAll(Vector2 point, LayerMask layers = LayerMask::All(), DepthRange depth = {});

  static Ref<Collider2D> OverlapCircle(Vector2 center, float radius, LayerMask layers = LayerMask::All(),
                                       DepthRange depth = {});
  static Colliders OverlapCircleAll(Vector2 center, float radius, LayerMask layers = LayerMask::All(),
                                    DepthRange depth = {});
  static int OverlapCircleNonAlloc(Vector2 center, float radius, ColliderBuffer found,
                                   LayerMask layers = LayerMask::All(), DepthRange depth = {});

  static Colliders OverlapBoxAll(Vector2 center, Vector2 size, float angle,
                                 LayerMask layers = LayerMask::All(), DepthRange depth = {});

  /// Between two corners, in any order.
  static Ref<Collider2D> OverlapArea(Vector2 cornerA, Vector2 cornerB, LayerMask layers = LayerMask::All(),
                                     DepthRange depth = {});
  static Colliders OverlapAreaAll(Vector2 cornerA, Vector2 cornerB, LayerMask layers = LayerMask::All(),
                                  DepthRange depth = {});
  static int OverlapAreaNonAlloc(Vector2 cornerA, Vector2 cornerB, ColliderBuffer found,
                                 LayerMask layers = LayerMask::All(), DepthRange depth = {});

  /// The direction can have any length. In a zero direction nothing lies but what is there at the start.
  static RaycastHit2D Raycast(Vector2 origin, Vector2 direction, float distance = INFINITY,
                              LayerMask layers = LayerMask::All(), DepthRange depth = {});
  static Hits RaycastAll(Vector2 origin, Vector2 direction, float distance = INFINITY,
                         LayerMask layers = LayerMask::All(), DepthRange depth = {});
  static int RaycastNonAlloc(Vector2 origin, Vector2 direction, HitBuffer hits, float distance = INFINITY,
                             LayerMask layers = LayerMask::All(), DepthRange depth = {});

  static RaycastHit2D CircleCast(Vector2 origin, float radius, Vector2 direction, float distance = INFINITY,
                                 LayerMask layers = LayerMask::All(), DepthRange depth = {});
  static int CircleCastNonAlloc(Vector2 origin, float radius, Vector2 direction, HitBuffer hits,
                                float distance = INFINITY, LayerMask layers = LayerMask::All(),
                                DepthRange depth = {});

  static RaycastHit2D BoxCast(Vector2 origin, Vector2 size, float angle, Vector2 direction,
                              float distance = INFINITY, LayerMask layers = LayerMask::All(),
                              DepthRange depth = {});
  static Hits BoxCastAll(Vector2 origin, Vector2 size, float angle, Vector2 direction,
                         float distance = INFINITY, LayerMask layers = LayerMask::All(),
                         DepthRange depth = {});
  static int BoxCastNonAlloc(Vector2 origin, Vector2 size, float angle, Vector2 direction, HitBuffer hits,
                             float distance = INFINITY, LayerMask layers = LayerMask::All(),
                             DepthRange depth = {});

  /// Switches triggers and contacts between two colliders off or on. It holds while a collider is switched
  /// off and on again, and is forgotten when the object of one of them is deactivated or destroyed.
  static void IgnoreCollision(const Ref<Collider2D>& a, const Ref<Collider2D>& b, bool ignore = true);
  static bool IsCollisionIgnored(const Ref<Collider2D>& a, const Ref<Collider2D>& b);

  static Vector2 Gravity();
  static void SetGravity(Vector2 unitsPerSecondSquared);

  /// The colliders of the world as lines: solid ones, triggers, and their bounds.
  struct Shown {
    bool solid = true, triggers = true, bounds = false;
  };
  static void Draw(LineSink& lines, Shown shown);
  static void Draw(LineSink& lines) { Draw(lines, Shown()); }
};

}  // namespace engine
