/*
 * Small vectors that are passed by value, with the arithmetic that the other math types build on.
 * The compound operators change a vector in place, while the free functions return new ones and
 * mostly work part by part. Lengths, distances and directions all come from Length, and blending
 * clamps its progress through Clamp01. Vectors of two and three parts convert into each other
 * without a cast.
 */
#pragma once

#include "engine/math/Scalar.h"

namespace engine {

struct Vector2 {
  // The JSON code walks these as floats in a row from x on, so their order and type have to stay.
  float x = 0, y = 0;

  constexpr Vector2() = default;
  constexpr Vector2(float x, float y) : x(x), y(y) {}
  bool operator==(const Vector2&) const = default;
  constexpr Vector2 operator-() const { return {-x, -y}; }
  constexpr Vector2& operator+=(Vector2 b) { return x += b.x, y += b.y, *this; }
  constexpr Vector2& operator-=(Vector2 b) { return x -= b.x, y -= b.y, *this; }
  // The factor is a copy, so v *= v.x multiplies both parts by the old x.
  constexpr Vector2& operator*=(float f) { return x *= f, y *= f, *this; }
  float Length() const { return std::sqrt(x * x + y * y); }
  constexpr float LengthSquared() const { return x * x + y * y; }
  /// The direction of the zero vector is the zero vector.
  Vector2 Normalized() const {
    float length = Length();
    // The limit keeps a tiny or zero length out of the division.
    return length > 1e-8f ? Vector2{x / length, y / length} : Vector2{};
  }
};

constexpr Vector2 operator+(Vector2 a, Vector2 b) { return {a.x + b.x, a.y + b.y}; }
constexpr Vector2 operator-(Vector2 a, Vector2 b) { return {a.x - b.x, a.y - b.y}; }
constexpr Vector2 operator*(Vector2 a, float f) { return {a.x * f, a.y * f}; }
constexpr Vector2 operator*(float f, Vector2 a) { return a * f; }
constexpr Vector2 operator/(Vector2 a, float f) { return {a.x / f, a.y / f}; }
constexpr float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }
// Positive when b lies counterclockwise from a: (1, 0) and (0, 1) give 1.
constexpr float Cross(Vector2 a, Vector2 b) { return a.x * b.y - a.y * b.x; }
inline float Distance(Vector2 a, Vector2 b) { return (a - b).Length(); }
inline Vector2 Lerp(Vector2 a, Vector2 b, float progress) { return a + (b - a) * Clamp01(progress); }
/// Between two directions in degrees, 0 to 180.
inline float Angle(Vector2 a, Vector2 b) {
  // Both products grow alike with the lengths, so neither vector has to be normalized. (1, 0) and
  // (0, 1) give atan2(1, 0), which is 90 degrees.
  return std::abs(std::atan2(Cross(a, b), Dot(a, b))) * radiansToDegrees;
}

struct Vector3 {
  float x = 0, y = 0, z = 0;

  constexpr Vector3() = default;
  constexpr Vector3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
  // Implicit, as is the way back. A sum of a Vector2 and a Vector3 therefore fits both operators
  // equally well and does not compile until one side is converted.
  constexpr Vector3(Vector2 v, float z = 0) : x(v.x), y(v.y), z(z) {}
  /// The picture's plane; depth is dropped.
  constexpr operator Vector2() const { return {x, y}; }
  bool operator==(const Vector3&) const = default;
  constexpr Vector3 operator-() const { return {-x, -y, -z}; }
  constexpr Vector3& operator+=(Vector3 b) { return x += b.x, y += b.y, z += b.z, *this; }
  constexpr Vector3& operator-=(Vector3 b) { return x -= b.x, y -= b.y, z -= b.z, *this; }
  constexpr Vector3& operator*=(float f) { return x *= f, y *= f, z *= f, *this; }
  float Length() const { return std::sqrt(x * x + y * y + z * z); }
  constexpr float LengthSquared() const { return x * x + y * y + z * z; }
  Vector3 Normalized() const {
    float length = Length();
    return length > 1e-8f ? Vector3{x / length, y / length, z / length} : Vector3{};
  }
};

constexpr Vector3 operator+(Vector3 a, Vector3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
constexpr Vector3 operator-(Vector3 a, Vector3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr Vector3 operator*(Vector3 a, float f) { return {a.x * f, a.y * f, a.z * f}; }
constexpr Vector3 operator*(float f, Vector3 a) { return a * f; }
constexpr Vector3 operator/(Vector3 a, float f) { return {a.x / f, a.y / f, a.z / f}; }
constexpr Vector3 Scaled(Vector3 a, Vector3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
constexpr float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr Vector3 Cross(Vector3 a, Vector3 b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline float Distance(Vector3 a, Vector3 b) { return (a - b).Length(); }
inline Vector3 Lerp(Vector3 a, Vector3 b, float progress) { return a + (b - a) * Clamp01(progress); }
inline Vector3 MoveTowards(Vector3 from, Vector3 to, float most) {
  Vector3 way = to - from;
  float length = way.Length();
  // Within reach the answer is exactly `to`, so a repeated call arrives without rounding errors.
  // From 0 to 10 along x with a step of 3, the way is scaled by 0.3 and the answer is 3. The test
  // for 0 guards the division when `most` is negative.
  return length <= most || length == 0 ? to : from + way * (most / length);
}

struct Vector4 {
  float x = 0, y = 0, z = 0, w = 0;
  bool operator==(const Vector4&) const = default;
};

}  // namespace engine
