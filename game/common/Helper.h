#pragma once

#include <string>

#include "engine/math/Vector.h"

namespace VesperinYsra {

struct Helper {
  /// Keeps v in the old range and carries it over to the new one, which may run downwards.
  static float ValueMapping(float v, float oldMin, float oldMax, float newMin, float newMax) {
    return (newMax - newMin) * (engine::Clamp(v, oldMin, oldMax) - oldMin) / (oldMax - oldMin) + newMin;
  }
};

struct MathUtility {
  /// Keeps the size of a value in a range, and its sign.
  static float SignedClamp(float value, float min, float max) {
    return engine::Sign(value) * engine::Clamp(std::abs(value), min, max);
  }
};

struct StringExtensions {
  static std::string SurroundWith(const std::string& text, const std::string& ends) {
    return ends + text + ends;
  }
  static std::string SurroundWithDoubleQuotes(const std::string& text) { return SurroundWith(text, "\""); }
};

/// The cubic curve through four control points. t is kept between 0 and 1.
struct Bezier {
  using V3 = engine::Vector3;
  static V3 GetPoint(V3 p0, V3 p1, V3 p2, V3 p3, float t) {
    t = engine::Clamp01(t);
    const float u = 1 - t;
    return p0 * (u * u * u) + p1 * (3 * u * u * t) + p2 * (3 * u * t * t) + p3 * (t * t * t);
  }
  static V3 GetFirstDerivative(V3 p0, V3 p1, V3 p2, V3 p3, float t) {
    t = engine::Clamp01(t);
    const float u = 1 - t;
    return (p1 - p0) * (3 * u * u) + (p2 - p1) * (6 * u * t) + (p3 - p2) * (3 * t * t);
  }
};

}  // namespace VesperinYsra
