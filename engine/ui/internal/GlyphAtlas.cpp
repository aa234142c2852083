/*
 * Keeps glyph pictures in shared textures, so that a letter is drawn once for each size, look and
 * outline. Find looks in `spots`; for a new key it has FontFace draw the glyph, places it on the
 * newest page and copies its coverage there. Spots point into the pages' textures, so both are
 * cleared together, in the Input stage and not within Find.
 */
#include "engine/ui/internal/GlyphAtlas.h"

#include <map>
#include <tuple>

#include "engine/base/Background.h"
#include "engine/render/internal/PreparedTexture.h"
#include "engine/time/FrameLoop.h"
#include "engine/ui/internal/FontFace.h"

namespace engine {

namespace {

constexpr int pageSize = 512;
constexpr int gap = 1;  // empty texels between glyphs, for filtering
// Sizes of which no text needs the letters any more would stay for ever: beyond this everything begins anew.
constexpr size_t mostPages = 16;

std::vector<Color32> ClearTexels(int size) {
  return std::vector<Color32>(size_t(size) * size_t(size), {0, 0, 0, 0});
}

/// For a page of the usual size. Those of the next page are made in the background meanwhile.
std::vector<Color32> TakePreparedTexels() {
  // The task writes to `prepared`, so it has to be finished before the texels are moved out and
  // the next task starts. The first call finds no task and clears its own.
  static std::shared_ptr<BackgroundTask> task;
  static const auto prepared = std::make_shared<std::vector<Color32>>();
  if (task) task->Wait();
  std::vector<Color32> texels = task ? std::move(*prepared) : ClearTexels(pageSize);
  task = Background::Run([next = prepared] { *next = ClearTexels(pageSize); });
  return texels;
}

/// Glyphs stand in rows; each row is as high as its first glyph, with some room to spare.
struct Page {
  PreparedTexture texture;
  struct Row {
    // `used` is the x at which the row's next glyph begins.
    int bottom, height, used;
  };
  std::vector<Row> rows;
  int top = gap;

  explicit Page(int size) {
    std::vector<Color32> texels = size == pageSize ? TakePreparedTexels() : ClearTexels(size);
    texture.Exchange(size, size, texels);
    // The coverage goes into colour and alpha alike, which is white already multiplied by its
    // alpha.
    texture.isPremultiplied = true;
  }

  bool Place(int width, int height, int& x, int& y) {
    for (Row& row : rows) {
      // A row 40 high takes glyphs from 20 to 40, so that low ones do not waste a high row. The
      // gap counts at the right edge too.
      if (height > row.height || height * 2 < row.height || row.used + width + gap > texture.Width())
        continue;
      x = row.used;
      y = row.bottom;
      row.used += width + gap;
      return true;
    }
    // A glyph 32 high opens a row of 36, or less where the page ends sooner; without room for the
    // glyph itself the page counts as full.
    const int rowHeight = std::min(height + height / 8, texture.Height() - top - gap);
    if (rowHeight < height || width + 2 * gap > texture.Width()) return false;
    rows.push_back({top, rowHeight, gap + width + gap});
    x = gap;
    y = top;
    top += rowHeight + gap;
    return true;
  }
};

using Key = std::tuple<const FontFace*, int, uint32_t, int, int>;
std::map<Key, GlyphAtlas::Spot> spots;
// Held by pointer, so that the textures stay in place when the list grows.
std::vector<std::unique_ptr<Page>> pages;

void DropWhenFull() {
  if (pages.size() <= mostPages) return;
  pages.clear();
  spots.clear();
}
const AtStage drop(Stage::Input, DropWhenFull);

}  // namespace

const GlyphAtlas::Spot& GlyphAtlas::Find(const Font::Pick& font, uint32_t glyph, float pixelsPerEm,
                                         float outlineWidth) {
  // Quarters of a pixel make no visible difference.
  const int size = int(std::round(pixelsPerEm * 4)), outline = int(std::round(outlineWidth * 4));
  const int look = int(font.look.emboldened) | int(font.look.slanted) << 1;
  const auto [place, isNew] = spots.try_emplace({font.face, look, glyph, size, outline});
  Spot& spot = place->second;
  if (!isNew) return spot;

  // Draws at the rounded size of the key, not the one asked for: 33.1 pixels become 132 quarters,
  // so 33.
  const GlyphPicture picture = font.face->Draw(glyph, float(size) / 4, font.look, float(outline) / 4);
  // Spaces stay in the map with a null texture and are not drawn again.
  if (picture.coverage.empty()) return spot;
  int x = 0, y = 0;
  if (pages.empty() || !pages.back()->Place(picture.width, picture.height, x, y)) {
    // A glyph too large for the usual page gets one of its own measure: 600 by 400 makes a page of
    // 602, gaps included.
    const int least = std::max(picture.width, picture.height) + 2 * gap;
    pages.push_back(std::make_unique<Page>(std::max(pageSize, least)));
    pages.back()->Place(picture.width, picture.height, x, y);
  }
  Texture& texture = pages.back()->texture;
  const std::span<Color32> texels = texture.WriteTexels();
  const uint8_t* coverage = picture.coverage.data();
  for (int row = 0; row < picture.height; ++row) {
    Color32* texel = &texels[size_t(y + row) * texture.Width() + x];
    for (int column = 0; column < picture.width; ++column, ++coverage)
      *texel++ = {*coverage, *coverage, *coverage, *coverage};
  }
  const Vector2 from{float(x), float(y)}, extent{float(picture.width), float(picture.height)};
  const Vector2 corner{float(picture.left), float(picture.bottom)};
  const float width = float(texture.Width()), height = float(texture.Height());
  spot.texture = &texture;
  spot.uv = {{from.x / width, from.y / height}, {(from.x + extent.x) / width, (from.y + extent.y) / height}};
  spot.area = {corner, corner + extent};
  return spot;
}

}  // namespace engine
