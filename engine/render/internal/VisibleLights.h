#pragma once

#include <cstdint>

#include "engine/math/Rect.h"

namespace engine {

struct Sight;

/// The lights that reach into a camera's picture, in the form in which shaders read them.
struct VisibleLights {
  static constexpr int most = 16, mostOnSurface = 8;
  /// Units beyond the wall of its room over which a light fades out.
  static constexpr float roomEdge = 0.25f;
  using Mask = uint32_t;  ///< a bit for each

  int count = 0;
  Vector4 places[most];  ///< x, y, z, 1 / range squared
  Vector4 colors[most];  ///< times intensity
  Vector4 rooms[most];   ///< left, bottom, right, top, with the edge

  explicit VisibleLights(const Sight& sight);
  Mask Reaching(const Bounds& bounds) const;
};

}  // namespace engine
