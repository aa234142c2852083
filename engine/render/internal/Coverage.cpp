/*
 * Marks for each cell of a texture whether it has texels that are not clear or not opaque, then
 * sums the cells so that a rectangle needs only four lookups.
 */
#include "engine/render/internal/Coverage.h"

namespace engine {

Coverage::Coverage(std::span<const Color32> texels, int width, int height)
    : stride(size_t((width + cellSize - 1) / cellSize + 1)) {
  const size_t rows = size_t((height + cellSize - 1) / cellSize + 1);
  sums.resize(stride * rows);
  const Color32* texel = texels.data();
  for (int y = 0; y < height; ++y) {
    uint64_t* row = &sums[size_t(y / cellSize + 1) * stride + 1];
    for (int x = 0; x < width; ++x, ++texel)
      row[x / cellSize] |= (texel->a > 0 ? notClear : 0) | (texel->a < 255 ? notOpaque : 0);
  }
  // Row and column 0 stay zero, so rectangles at the edge need no special case.
  for (size_t y = 1; y < rows; ++y) {
    for (size_t at = y * stride + 1; at < (y + 1) * stride; ++at)
      sums[at] += sums[at - 1] + sums[at - stride] - sums[at - stride - 1];
  }
}

}  // namespace engine
