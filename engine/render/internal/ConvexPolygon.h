#pragma once

#include <cmath>

#include "engine/math/Rect.h"

namespace engine {

/// A triangle or a quad, and what is left of it inside a rectangle.
struct ConvexPolygon {
  static constexpr int mostCorners = 12;
  Vector2 corners[mostCorners];
  int count = 0;

  void ClipTo(const Rect& rect) {
    Clip(&Vector2::x, rect.min.x, 1);
    Clip(&Vector2::x, rect.max.x, -1);
    Clip(&Vector2::y, rect.min.y, 1);
    Clip(&Vector2::y, rect.max.y, -1);
  }

  float Area() const {
    float twice = 0;
    for (int i = 2; i < count; ++i) {
      const Vector2 a = corners[i - 1] - corners[0], b = corners[i] - corners[0];
      twice += a.x * b.y - a.y * b.x;
    }
    return std::abs(twice) / 2;
  }

 private:
  /// Keeps what lies on one side of a limit along an axis.
  void Clip(float Vector2::*axis, float limit, float side) {
    const ConvexPolygon whole = *this;
    count = 0;
    for (int i = 0; i < whole.count && count + 2 <= mostCorners; ++i) {
      const Vector2 from = whole.corners[i], to = whole.corners[(i + 1) % whole.count];
      const float fromInside = (from.*axis - limit) * side, toInside = (to.*axis - limit) * side;
      if (fromInside >= 0) corners[count++] = from;
      if ((fromInside >= 0) == (toInside >= 0)) continue;
      corners[count] = from + (to - from) * (fromInside / (fromInside - toInside));
      corners[count++].*axis = limit;
    }
  }
};

}  // namespace engine
