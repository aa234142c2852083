#pragma once

#include "engine/math/Vector.h"

namespace engine {

/// A rotation in space. Angles are in degrees and turn about z first, then x, then y.
struct Quaternion {
  float x = 0, y = 0, z = 0, w = 1;

  bool operator==(const Quaternion&) const = default;
  static Quaternion OfAngles(Vector3 degrees);
  /// Turned in the picture's plane, counterclockwise.
  static Quaternion OfTurn(float degrees);
  static Quaternion AroundAxis(Vector3 axis, float degrees);
  /// The shortest turn from one direction to another.
  static Quaternion Between(Vector3 from, Vector3 to);
  /// Looks along `forward` with `up` above.
  static Quaternion Looking(Vector3 forward, Vector3 up = {0, 1, 0});

  /// Each from 0 to below 360.
  Vector3 Angles() const;
  constexpr Quaternion Inverse() const { return {-x, -y, -z, w}; }
  Quaternion Normalized() const;
};

Quaternion operator*(const Quaternion& a, const Quaternion& b);
Vector3 operator*(const Quaternion& rotation, Vector3 v);
Quaternion Slerp(Quaternion a, Quaternion b, float progress);
float Angle(const Quaternion& a, const Quaternion& b);

}  // namespace engine
