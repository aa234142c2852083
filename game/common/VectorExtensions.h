/*
 * Small functions that take vectors by value and return a new one with some components changed;
 * the caller's vector stays as it was, so the result has to be used. All but Rotate are constexpr
 * and defined here. Rotate needs sine and cosine and has its body in TransformExtensions.cpp.
 */
#pragma once

#include "engine/math/Vector.h"

namespace VesperinYsra {

/// Changed copies of flat vectors.
struct Vector2Extensions {
  using V2 = engine::Vector2;
  using V3 = engine::Vector3;
  static constexpr V2 AddX(V2 v, float x) { return {v.x + x, v.y}; }
  static constexpr V2 AddY(V2 v, float y) { return {v.x, v.y + y}; }
  static constexpr V2 AddXY(V2 v, float x, float y) { return {v.x + x, v.y + y}; }
  // The z of toAdd is left out.
  static constexpr V2 AddXY(V2 v, V3 toAdd) { return {v.x + toAdd.x, v.y + toAdd.y}; }
  /// Counterclockwise.
  static V2 Rotate(V2 vec, float degrees);
};

/// Changed copies of vectors.
struct Vector3Extensions {
  using V2 = engine::Vector2;
  using V3 = engine::Vector3;
  static constexpr V3 SetX(V3 v, float x) { return {x, v.y, v.z}; }
  static constexpr V3 SetY(V3 v, float y) { return {v.x, y, v.z}; }
  static constexpr V3 SetZ(V3 v, float z) { return {v.x, v.y, z}; }
  static constexpr V3 AddX(V3 v, float x) { return {v.x + x, v.y, v.z}; }
  static constexpr V3 AddY(V3 v, float y) { return {v.x, v.y + y, v.z}; }
  static constexpr V3 AddZ(V3 v, float z) { return {v.x, v.y, v.z + z}; }
  static constexpr V3 AddXY(V3 v, float x, float y) { return {v.x + x, v.y + y, v.z}; }
  static constexpr V3 AddXZ(V3 v, float x, float z) { return {v.x + x, v.y, v.z + z}; }
  static constexpr V3 AddYZ(V3 v, float y, float z) { return {v.x, v.y + y, v.z + z}; }
  static constexpr V3 AddXY(V3 v, V2 add) { return AddXY(v, add.x, add.y); }
  // The flat vector's y goes to z: (1, 2, 3) with (10, 20) gives (11, 2, 23).
  static constexpr V3 AddXZ(V3 v, V2 add) { return AddXZ(v, add.x, add.y); }
  // Here x goes to y, and y to z: (1, 2, 3) with (10, 20) gives (1, 12, 23).
  static constexpr V3 AddYZ(V3 v, V2 add) { return AddYZ(v, add.x, add.y); }
  /// A zero becomes infinite.
  static constexpr V3 Inversed(V3 v) { return {1 / v.x, 1 / v.y, 1 / v.z}; }
  static constexpr V3 Scaled(V3 v, V3 scaleFactor) {
    return {v.x * scaleFactor.x, v.y * scaleFactor.y, v.z * scaleFactor.z};
  }
  // Undoes Scaled, up to rounding: (6, 8, 1) by (2, 4, 1) gives (3, 2, 1). A factor of 0 gives an
  // infinite component, or NaN where v is 0 as well.
  static constexpr V3 InverseScaled(V3 v, V3 scaleFactor) { return Scaled(v, Inversed(scaleFactor)); }
};

}  // namespace VesperinYsra
