#pragma once

#include <vector>

#include "engine/math/Color.h"

namespace engine {

/// A value over time: keys joined by smooth pieces, held before the first and after the last.
struct Curve {
  struct Key {
    float time = 0, value = 0;
    float in = 0, out = 0;  ///< slopes before and after the key; infinite ones hold the value
    bool operator==(const Key&) const = default;
  };
  std::vector<Key> keys;

  bool operator==(const Curve&) const = default;
  static Curve Constant(float value);
  static Curve Linear(float fromTime, float fromValue, float toTime, float toValue);
  /// Starts and ends level.
  static Curve EaseInOut(float fromTime, float fromValue, float toTime, float toValue);

  /// 0 for a curve without keys.
  float At(float time) const;
  float Length() const { return keys.empty() ? 0 : keys.back().time; }
  void Add(float time, float value);  ///< keeps the order and smooths the slopes around it
};

/// Colours over 0 to 1, with opacity keyed apart.
struct Gradient {
  struct ColorKey {
    float time = 0;
    Color color;
    bool operator==(const ColorKey&) const = default;
  };
  struct AlphaKey {
    float time = 0, alpha = 1;
    bool operator==(const AlphaKey&) const = default;
  };
  std::vector<ColorKey> colors;
  std::vector<AlphaKey> alphas;

  bool operator==(const Gradient&) const = default;
  Color At(float time) const;
};

}  // namespace engine
