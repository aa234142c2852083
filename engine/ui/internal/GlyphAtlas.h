#pragma once

#include "engine/render/Texture.h"
#include "engine/ui/Font.h"

namespace engine {

/// The letters that texts on the screen need, drawn once in their size in pixels.
struct GlyphAtlas {
  /// Where a glyph lies in its texture, and where that part belongs, in pixels from the pen.
  struct Spot {
    const Texture* texture = nullptr;  ///< null for what has no ink
    Rect uv;
    Rect area;
  };
  static const Spot& Find(const Font::Pick& font, uint32_t glyph, float pixelsPerEm, float outlineWidth = 0);
};

}  // namespace engine
