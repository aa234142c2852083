#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/render/Texture.h"

namespace engine {

/// Where a texture is clear and where it is opaque, in square cells. Any rectangle is answered in constant time.
class Coverage {
 public:
  enum class Kind : uint8_t { Clear, Mixed, Opaque };
  static constexpr int cellSize = 8;  ///< texels

  Coverage(std::span<const Color32> texels, int width, int height);

  /// Of all cells that a rectangle of texels touches; both ends belong to it and lie in the texture.
  Kind Of(int left, int bottom, int right, int top) const {
    const size_t x0 = size_t(left / cellSize), x1 = size_t(right / cellSize + 1);
    const size_t y0 = size_t(bottom / cellSize) * stride, y1 = size_t(top / cellSize + 1) * stride;
    const uint64_t sum = sums[y1 + x1] - sums[y1 + x0] - sums[y0 + x1] + sums[y0 + x0];
    return sum % notOpaque == 0 ? Kind::Clear : sum < notOpaque ? Kind::Opaque : Kind::Mixed;
  }

 private:
  /// What a cell adds to the sums: two counters in one number.
  static constexpr uint64_t notClear = 1, notOpaque = uint64_t(1) << 32;

  size_t stride;
  std::vector<uint64_t> sums;  ///< of all cells to the left of and below each corner
};

}  // namespace engine
