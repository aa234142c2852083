#pragma once

#include <cstdint>
#include <limits>
#include <string_view>
#include <vector>

#include "engine/ui/Font.h"

namespace engine {

/// A glyph on its line. Positions count from the left end of the line and from its baseline.
struct PlacedGlyph {
  Font::Pick font;
  uint32_t glyph = 0;
  float x = 0;
  float y = 0;
};

struct ShapedLine {
  std::vector<PlacedGlyph> glyphs;
  float width = 0;  ///< without the spaces at its end
};

/// A text in any language, shaped once. Lines for any size and width follow from it cheaply, so that a size
/// that fits can be searched for.
///
/// Line breaks do not depend on the resolution: nothing is rounded to pixels here.
class ShapedText {
 public:
  static constexpr float noLimit = std::numeric_limits<float>::infinity();

  ShapedText() = default;
  ShapedText(std::string_view utf8, const Font& font, FontStyle style);

  struct Extent {
    float width = 0;
    int lines = 0;
    bool breaksWords = false;
  };

  /// What the text needs when its lines are at most `width` wide. A word that is wider gets broken.
  Extent Measure(float size, float width = noLimit) const;

  std::vector<ShapedLine> Lines(float size, float width = noLimit) const;

  /// Of one em, for the typeface in which the text is set.
  float ascent = 0;
  float descent = 0;
  float lineHeight = 0;

 private:
  struct Character {
    char32_t code = 0;
    float advance = 0;  ///< in ems; a cluster's whole advance stands at its first character
    bool beginsCluster = true;
    bool breakAfter = false;
    uint8_t level = 0;  ///< odd levels run from right to left
  };
  /// Neighbours that are shaped together: same direction, script and face.
  struct Run {
    int begin = 0;
    int end = 0;
    uint8_t level = 0;
    uint32_t script = 0;
    Font::Pick font;
  };
  struct Paragraph {
    std::vector<Character> characters;
    std::vector<char32_t> codes;
    std::vector<Run> runs;
  };
  struct Stretch {
    int begin = 0;
    int end = 0;
    float width = 0;  ///< in ems, without the spaces at its end
    bool breaksWord = false;
  };

  static void FindDirectionsAndBreaks(const std::vector<char32_t>& codes, std::vector<Character>& characters);
  static Paragraph MakeParagraph(std::vector<char32_t> codes, const Font& font, FontStyle style);
  static std::vector<Stretch> Break(const Paragraph& paragraph, float widthInEms);
  static ShapedLine MakeLine(const Paragraph& paragraph, Stretch stretch, float size);

  std::vector<Paragraph> paragraphs;
};

}  // namespace engine
