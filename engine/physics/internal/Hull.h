#pragma once

#include <array>
#include <span>

#include "engine/math/Rect.h"
#include "engine/math/Vector.h"

namespace engine {

/// A convex piece of a collider in the world: its corners counterclockwise, grown by a radius.
/// One corner makes a circle, two make a capsule or, without radius, a line.
struct Hull {
  static constexpr int mostCorners = 8;

  std::array<Vector2, mostCorners> corners;
  int count = 0;
  float radius = 0;

  static Hull Circle(Vector2 center, float radius);
  static Hull Line(Vector2 from, Vector2 to, float radius = 0);
  /// Turned counterclockwise by degrees.
  static Hull Box(Vector2 center, Vector2 size, float angle = 0);
  /// Around up to `mostCorners` points in any order; points on a line or on one spot make a line or a point.
  static Hull Around(std::span<const Vector2> points, float radius = 0);

  std::span<const Vector2> Corners() const { return {corners.data(), size_t(count)}; }
  Rect Bounds() const;
  Vector2 Center() const;
};

struct HullHit {
  float distance = 0;
  Vector2 point;   ///< on the piece that was hit
  Vector2 normal;  ///< out of that piece; against the direction where the way began inside
};

/// Touching counts.
bool Contains(const Hull& hull, Vector2 point);
bool Overlap(const Hull& a, const Hull& b);

/// The way from `origin` along `direction` (of length 1), at most `distance` long. A way that begins inside
/// hits at distance 0.
bool Raycast(const Hull& hull, Vector2 origin, Vector2 direction, float distance, HullHit& hit);

/// The same for a whole shape that is moved along the way without turning.
bool Cast(const Hull& moving, const Hull& hull, Vector2 direction, float distance, HullHit& hit);

}  // namespace engine
