/*
 * Cuts large sheets into triangles that leave out the cells of the screen where nothing of them
 * would be seen. Begin lays out the cells and must come before the first Cut of a view. Cut then
 * takes one sheet after another, nearest first, since what one marks in hidden is left out of
 * those that follow. It collects its own cells in shown and joins them into rectangles, which
 * AddPiece turns into triangles in corners; Pieces point in there until the next Begin.
 */
#include "engine/render/internal/OcclusionGrid.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "engine/render/internal/ConvexPolygon.h"

namespace engine {
namespace {

constexpr float leastCells = 8;  // that a sheet must cover to be cut
/// Texels around a point that can reach it through filtering, at the smallest mip map.
constexpr float filterReach = 6;
/// Farthest by nearest distance of a sheet's corners, up to which its cells all have about the same size on it.
constexpr double mostPerspective = 1.02;
constexpr float cellSlack = 1.06f;  // for that "about"

// Holds a point of the screen multiplied by its w, or the three factors of a line across the
// screen.
struct Homogeneous {
  double x, y, w;

  Homogeneous operator+(const Homogeneous& o) const { return {x + o.x, y + o.y, w + o.w}; }
  Homogeneous Cross(const Homogeneous& o) const {
    return {y * o.w - w * o.y, w * o.x - x * o.w, x * o.y - y * o.x};
  }
  double At(double atX, double atY) const { return x * atX + y * atY + w; }
  Vector2 Point() const { return {float(x / w), float(y / w)}; }
};

}  // namespace

/// From the pixels of the screen to a sheet.
struct OcclusionGrid::Projection {
  // Cut fills these with cross products, which invert the sheet's mapping to the screen but for a
  // common factor; the division by divisor cancels it.
  Homogeneous across, up, divisor;

  Vector2 operator()(float x, float y) const {
    const double scale = 1 / divisor.At(x, y);
    return {float(across.At(x, y) * scale), float(up.At(x, y) * scale)};
  }
};

void OcclusionGrid::Begin(const View& newView, Vector2 screenPixels) {
  view = newView;
  pixels = screenPixels;
  // Cards shade blocks of up to four by four pixels.
  constexpr int block = 4;
  // The 64 columns must span the whole width: 1920 pixels need 8 blocks, so cells are 32 by 16
  // pixels, and a height of 1080 takes 68 rows.
  cellWidth = std::max(1, int(std::ceil(pixels.x / (columns * block)))) * block;
  cellHeight = (cellWidth / block + 1) / 2 * block;
  hidden.assign(size_t(std::ceil(pixels.y / float(cellHeight))), 0);
  shown.resize(hidden.size());
  corners.clear();
}

std::optional<OcclusionGrid::Pieces> OcclusionGrid::Cut(const Sheet& sheet) {
  const float* m = view.projection.m;
  const auto onScreen = [&](Vector3 v, double w) {
    const auto row = [&](int i) {
      return double(m[i]) * v.x + double(m[4 + i]) * v.y + double(m[8 + i]) * v.z + m[12 + i] * w;
    };
    return Homogeneous{(row(0) + row(3)) * pixels.x / 2, (row(1) + row(3)) * pixels.y / 2, row(3)};
  };
  const Homogeneous origin = onScreen(sheet.corner - view.eye, 1), right = onScreen(sheet.right, 0),
                    up = onScreen(sheet.up, 0);
  const Homogeneous outline[] = {origin, origin + up, origin + up + right, origin + right};
  const auto [nearest, farthest] = std::ranges::minmax(outline, {}, &Homogeneous::w);
  // A corner at or behind the eye has no place on the screen, and under stronger perspective the
  // cell size measured in the middle would not hold elsewhere.
  if (nearest.w <= 0 || farthest.w > nearest.w * mostPerspective) return {};
  ConvexPolygon quad;
  for (const Homogeneous& corner : outline) quad.corners[quad.count++] = corner.Point();
  // The negated comparison also turns away an area that is not a number.
  if (!(quad.Area() >= leastCells * float(cellWidth * cellHeight))) return {};

  // Zero corners mean that no part is on the screen, unlike the empty optional, which has the
  // sheet drawn whole.
  const Pieces nothing{corners.size(), 0};
  quad.ClipTo({{0, 0}, pixels});
  if (quad.count == 0) return nothing;
  Rect box{quad.corners[0], quad.corners[0]};
  for (int i = 1; i < quad.count; ++i) box = box.Including({quad.corners[i], quad.corners[i]});
  const int firstRow = std::max(0, int(box.min.y) / cellHeight);
  const int lastRow = std::min(int(hidden.size()) - 1, int(box.max.y) / cellHeight);
  const int firstColumn = std::clamp(int(box.min.x) / cellWidth, 0, columns - 1);
  const int lastColumn = std::clamp(int(box.max.x) / cellWidth, 0, columns - 1);
  // Sets the bits from firstColumn to lastColumn: 2 and 4 give binary 11100.
  const Row spanned = ~Row(0) << firstColumn & ~Row(0) >> (columns - 1 - lastColumn);

  // What a cell covers on the sheet, around the point in its middle.
  const Projection toSheet{up.Cross(origin), origin.Cross(right), right.Cross(up)};
  const Vector2 middle = box.Center(), there = toSheet(middle.x, middle.y);
  const Vector2 wide = toSheet(middle.x + float(cellWidth) / 2, middle.y) - there;
  const Vector2 high = toSheet(middle.x, middle.y + float(cellHeight) / 2) - there;
  const Vector2 half =
      Vector2{std::abs(wide.x) + std::abs(high.x), std::abs(wide.y) + std::abs(high.y)} * cellSlack;
  const Rect& texels = sheet.texels;
  const Vector2 size = texels.Size(), reach{half.x * size.x + filterReach, half.y * size.y + filterReach};
  // Clamping keeps the question within the sheet's own rectangle, so neighbours in a shared
  // texture do not count.
  const auto column = [&](float x) { return int(std::clamp(x, texels.min.x, texels.max.x - 1)); };
  const auto line = [&](float y) { return int(std::clamp(y, texels.min.y, texels.max.y - 1)); };

  for (int y = firstRow; y <= lastRow; ++y) {
    // Rows may still hold bits of an earlier sheet, so each is cleared before use.
    Row& isShown = shown[size_t(y)] = 0;
    for (Row open = spanned & ~hidden[size_t(y)]; open; open &= open - 1) {
      const int x = std::countr_zero(open);
      const Vector2 at = toSheet((float(x) + 0.5f) * float(cellWidth), (float(y) + 0.5f) * float(cellHeight));
      const float away = std::min({at.x + half.x, at.y + half.y, 1 - at.x + half.x, 1 - at.y + half.y});
      if (away < 0) continue;
      const Vector2 texel{texels.min.x + at.x * size.x, texels.min.y + at.y * size.y};
      const Coverage::Kind kind = sheet.coverage->Of(column(texel.x - reach.x), line(texel.y - reach.y),
                                                     column(texel.x + reach.x), line(texel.y + reach.y));
      if (kind == Coverage::Kind::Clear && sheet.skipsClear) continue;
      isShown |= Row(1) << x;
      // A cell that reaches over the sheet's border must not hide anything, as what lies behind
      // shows beside the sheet.
      const bool isInside = at.x >= half.x && at.y >= half.y && at.x <= 1 - half.x && at.y <= 1 - half.y;
      if (kind == Coverage::Kind::Opaque && sheet.hides && isInside) hidden[size_t(y)] |= Row(1) << x;
    }
  }

  // Each run of cells grows upwards for as long as the next row has all of it.
  for (int y = firstRow; y <= lastRow; ++y) {
    // Binary 110110 gives two runs, at bits 1 and 4, each two cells wide. Row y always loses its
    // run, so the loop ends.
    while (const Row row = shown[size_t(y)]) {
      const int left = std::countr_zero(row), count = std::countr_one(row >> left);
      const Row run = ~Row(0) >> (columns - count) << left;
      int top = y;
      for (; top <= lastRow && (shown[size_t(top)] & run) == run; ++top) shown[size_t(top)] &= ~run;
      AddPiece(toSheet, left * cellWidth, y * cellHeight, (left + count) * cellWidth, top * cellHeight);
    }
  }
  return Pieces{nothing.first, corners.size() - nothing.first};
}

// The clip takes off what cells at the border reach beyond the sheet. A convex rest of n corners
// fans out into n - 2 triangles, so five corners add nine entries, and fewer than three add none.
void OcclusionGrid::AddPiece(const Projection& toSheet, int left, int bottom, int right, int top) {
  ConvexPolygon piece;
  for (const auto& [x, y] : {std::pair{left, bottom}, {left, top}, {right, top}, {right, bottom}})
    piece.corners[piece.count++] = toSheet(float(x), float(y));
  piece.ClipTo({{0, 0}, {1, 1}});
  for (int i = 2; i < piece.count; ++i)
    corners.insert(corners.end(), {piece.corners[0], piece.corners[i - 1], piece.corners[i]});
}

}  // namespace engine
