#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "engine/render/internal/Coverage.h"
#include "engine/render/internal/DrawList.h"

namespace engine {

/// Spares the graphics card the pixels of large sprites that are clear or hidden.
///
/// The screen is divided into cells. Sprites come front to back; each is cut down to the cells in which it has
/// something to show, and marks those that it fills with opaque texels. Cuts run along the borders of pixels, so
/// the pieces of a sprite neither overlap nor leave a gap.
class OcclusionGrid {
 public:
  /// A rectangle of a texture on a parallelogram in the world.
  struct Sheet {
    Vector3 corner, right, up;  ///< the lower left corner, and the two sides from it
    Rect texels;
    const Coverage* coverage;
    bool skipsClear;  ///< nothing is painted where the texture is clear
    bool hides;       ///< nothing shows through where it is opaque
  };
  /// Triangles of one sheet.
  struct Pieces {
    size_t first = 0, count = 0;
  };

  void Begin(const View& view, Vector2 screenPixels);
  /// None for a sheet that is too small for it to pay, or seen at a steep angle: that is drawn whole.
  std::optional<Pieces> Cut(const Sheet& sheet);
  /// Three corners a triangle, from (0, 0) to (1, 1) on the sheet.
  std::span<const Vector2> Corners(Pieces pieces) const {
    return {corners.data() + pieces.first, pieces.count};
  }

 private:
  using Row = uint64_t;  ///< a bit for each cell
  static constexpr int columns = 64;
  struct Projection;

  void AddPiece(const Projection& projection, int left, int bottom, int right, int top);

  View view;
  Vector2 pixels;
  int cellWidth = 1, cellHeight = 1;
  std::vector<Row> hidden, shown;
  std::vector<Vector2> corners;
};

}  // namespace engine
