#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/ui/Font.h"

struct hb_font_t;

namespace engine {

/// The picture of one glyph as FreeType draws it: coverage from 0 to 255, lowest row first.
struct GlyphPicture {
  int width = 0;
  int height = 0;
  int left = 0;    ///< from the pen to the first column, in pixels
  int bottom = 0;  ///< from the baseline to the lowest row
  std::vector<uint8_t> coverage;
};

/// One opened font file. Faces stay open for the whole run and are shared by all who name the same file.
class FontFace {
 public:
  /// By its path below content/. None, with a line in the log, when the file is missing or broken.
  static FontFace* Open(const std::string& path);

  bool Has(char32_t character) const;

  /// Shapes in the font's own units, of which `unitsPerEm` make one em.
  hb_font_t* Shaper() const;
  float unitsPerEm = 1000;

  /// In ems. What lies below the baseline counts as positive descent.
  float ascent = 0;
  float descent = 0;
  float lineGap = 0;

  /// With an outline width above 0, the glyph grown by that many pixels on every side.
  GlyphPicture Draw(uint32_t glyph, float pixelsPerEm, Font::Look look, float outlineWidth) const;

  ~FontFace();

 private:
  struct Handles;
  explicit FontFace(std::unique_ptr<Handles> opened);

  std::unique_ptr<Handles> handles;
};

}  // namespace engine
