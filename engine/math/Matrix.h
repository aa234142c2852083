#pragma once

#include "engine/math/Quaternion.h"
#include "engine/math/Vector.h"

namespace engine {

/// Four columns, as the graphics card reads them: m[column * 4 + row].
struct Matrix {
  float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

  bool operator==(const Matrix&) const = default;
  static Matrix Placed(Vector3 position, const Quaternion& rotation, Vector3 scale);
  static Matrix Orthographic(float left, float right, float bottom, float top, float near, float far);
  /// Left-handed: z grows into the picture.
  static Matrix Perspective(float verticalDegrees, float aspect, float near, float far);

  Vector3 Point(Vector3 p) const;           ///< without the division by depth
  Vector3 ProjectedPoint(Vector3 p) const;  ///< with it
  Vector3 Direction(Vector3 d) const;
  Vector3 Position() const { return {m[12], m[13], m[14]}; }
  /// Of any matrix; of one that flattens space, the zero matrix.
  Matrix Inverse() const;
};

Matrix operator*(const Matrix& a, const Matrix& b);

}  // namespace engine
