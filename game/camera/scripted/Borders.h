#pragma once

#include <optional>

#include "engine/math/Color.h"
#include "game/common/Engine.h"
#include "game/common/Helper.h"

namespace VesperinYsra {

/// A rectangle around its object, in world units. Its corners stay where they were when they were first read.
class Borders : public Component {
 public:
  Vector2 areaSize;
  Color color{1, 0, 0, 1};  ///< in the level editor

  Vector2 min() { return Center() - areaSize / 2; }
  Vector2 max() { return Center() + areaSize / 2; }
  /// The nearest point inside.
  Vector2 Clamped(Vector2 point) {
    return {Clamp(point.x, min().x, max().x), Clamp(point.y, min().y, max().y)};
  }

 private:
  Vector2 Center() {
    if (!center) center = transform->Position();
    return *center;
  }

  std::optional<Vector2> center;
};

/// Where an axis of a stick points: from `middle` inside the dead zone to an end at full deflection.
inline float Deflected(float axis, float deadZone, float min, float middle, float max) {
  return Helper::ValueMapping(std::abs(axis), deadZone, 1, middle, axis > 0 ? max : min);
}

}  // namespace VesperinYsra
