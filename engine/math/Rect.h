/*
 * Plain value types for upright areas and boxes, each kept as two corners from which size and
 * center are worked out on every call. Only OfCorners puts its corners in order; the tests and the
 * union rely on min not lying above max.
 */
#pragma once

#include "engine/math/Vector.h"

namespace engine {

/// An area in the picture's plane, from its lower left to its upper right corner.
struct Rect {
  Vector2 min, max;

  static constexpr Rect Around(Vector2 center, Vector2 size) {
    return {center - size * 0.5f, center + size * 0.5f};
  }
  static constexpr Rect OfCorners(Vector2 a, Vector2 b) {
    return {{a.x < b.x ? a.x : b.x, a.y < b.y ? a.y : b.y}, {a.x < b.x ? b.x : a.x, a.y < b.y ? b.y : a.y}};
  }
  bool operator==(const Rect&) const = default;
  constexpr Vector2 Size() const { return max - min; }
  constexpr Vector2 Center() const { return (min + max) * 0.5f; }
  constexpr float Width() const { return max.x - min.x; }
  constexpr float Height() const { return max.y - min.y; }
  constexpr bool Contains(Vector2 p) const {
    return p.x >= min.x && p.x <= max.x && p.y >= min.y && p.y <= max.y;
  }
  constexpr bool Overlaps(const Rect& o) const {
    // Areas that merely share an edge or a corner overlap too.
    return min.x <= o.max.x && max.x >= o.min.x && min.y <= o.max.y && max.y >= o.min.y;
  }
  // The smallest area around both. A default Rect is the point at the origin, so a union begun
  // with one takes the origin in.
  constexpr Rect Including(const Rect& o) const {
    return {{min.x < o.min.x ? min.x : o.min.x, min.y < o.min.y ? min.y : o.min.y},
            {max.x > o.max.x ? max.x : o.max.x, max.y > o.max.y ? max.y : o.max.y}};
  }
  // A negative amount shrinks; beyond half a side, min passes max.
  constexpr Rect Grown(float by) const { return {{min.x - by, min.y - by}, {max.x + by, max.y + by}}; }
};

/// A box in space, as renderers and three-dimensional bounds use it.
struct Bounds {
  Vector3 min, max;

  bool operator==(const Bounds&) const = default;
  constexpr Vector3 Size() const { return max - min; }
  constexpr Vector3 Center() const { return (min + max) * 0.5f; }
  constexpr Vector3 Extents() const { return (max - min) * 0.5f; }
};

}  // namespace engine
