#include "game/rendering/shading/ShadeTypes.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace VesperinYsra {

bool IsApproximately(float a, float b) {
  return std::abs(b - a) <
         std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 8 * std::numeric_limits<float>::denorm_min());
}

Vector4 SineColorChannels(double seconds, float period) {
  // The three waves cancel each other, so that only their offsets remain in the sum.
  constexpr float offset = 0.25f, sum = 3 * offset;
  const double turns = period > 0 ? std::fmod(seconds / period, 1) : 0;
  const auto channel = [&](int third) {
    return (0.5f * std::sin(2 * pi * (float(turns) + float(third) / 3)) + offset) / sum;
  };
  return {channel(0), channel(1), channel(2), 0};
}

}  // namespace VesperinYsra
