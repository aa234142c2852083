#pragma once

#include <algorithm>
#include <cmath>

namespace engine {

inline constexpr float pi = 3.14159265358979f;
inline constexpr float degreesToRadians = pi / 180.0f;
inline constexpr float radiansToDegrees = 180.0f / pi;

inline float Clamp(float value, float low, float high) {
  // In a reversed range the lower limit is tested first.
  return value < low ? low : value > high ? high : value;
}
inline float Clamp01(float value) { return Clamp(value, 0, 1); }
/// From a to b; progress beyond 0 to 1 is clamped.
inline float Lerp(float a, float b, float progress) { return a + (b - a) * Clamp01(progress); }
/// How far a time has come through a duration, 0 to 1. A duration of 0 or less is finished at once.
inline float Progress(float elapsed, float duration) {
  return duration > 0 ? Clamp01(elapsed / duration) : 1;
}
inline float MoveTowards(float from, float to, float most) {
  return std::abs(to - from) <= most ? to : from + (to > from ? most : -most);
}
/// 1 for positive numbers and 0, -1 for negative ones.
inline float Sign(float value) { return value < 0 ? -1.0f : 1.0f; }
/// An angle in degrees from 0 to below 360.
inline float WrapAngle(float degrees) {
  float angle = std::fmod(degrees, 360.0f);
  if (angle < 0) angle += 360;
  return angle >= 360 ? 0 : angle;
}
/// The shortest way from one angle to another in degrees, -180 to 180.
inline float DeltaAngle(float from, float to) {
  float delta = WrapAngle(to - from);
  return delta > 180 ? delta - 360 : delta;
}
/// Follows a target like a critically damped spring; `velocity` is kept by the caller.
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float step,
                 float maxSpeed = INFINITY);
inline float SmoothStep(float a, float b, float progress) {
  float t = Clamp01(progress);
  return a + (b - a) * t * t * (3 - 2 * t);
}
inline bool Near(float a, float b, float tolerance = 1e-5f) {
  return std::abs(a - b) <= tolerance * std::max({1.0f, std::abs(a), std::abs(b)});
}

}  // namespace engine
