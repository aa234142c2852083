/*
 * Holds a colour as four floats, with arithmetic that treats opacity like the other channels. Sums
 * and products are not clamped, so White() + White() has 2 in each channel. Lerp clamps its
 * progress, not the colours.
 */
#pragma once

#include "engine/math/Vector.h"

namespace engine {

/// Red, green, blue and opacity, 0 to 1.
struct Color {
  float r = 1, g = 1, b = 1, a = 1;

  constexpr Color() = default;
  constexpr Color(float r, float g, float b, float a = 1) : r(r), g(g), b(b), a(a) {}
  bool operator==(const Color&) const = default;
  constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }

  static constexpr Color White() { return {1, 1, 1, 1}; }
  static constexpr Color Black() { return {0, 0, 0, 1}; }
  static constexpr Color Clear() { return {0, 0, 0, 0}; }
};

constexpr Color operator*(Color a, Color b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
// Opacity is scaled too: White() * 0.5f is a half transparent grey. WithAlpha changes opacity
// alone.
constexpr Color operator*(Color a, float f) { return {a.r * f, a.g * f, a.b * f, a.a * f}; }
constexpr Color operator+(Color a, Color b) { return {a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a}; }
constexpr Color operator-(Color a, Color b) { return {a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a}; }
inline Color Lerp(Color a, Color b, float progress) { return a + (b - a) * Clamp01(progress); }

}  // namespace engine
