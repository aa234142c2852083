/*
 * Sets a text into lines and paints them, keeping two results between frames. Shaped redoes the
 * shaping when text, font or style differ from the last time, and Arrange redoes the lines when
 * the room or a layout field differs. Paint, ShownSize and LineCount go through Arrange first, so
 * that `lines` and `shownSize` match the fields; the natural sizes just measure and leave both as
 * they are.
 */
#include "engine/ui/Text.h"

#include "engine/ui/internal/GlyphAtlas.h"
#include "engine/ui/internal/Painter.h"

namespace engine {

COMPONENT(Text, Graphic) {
  FIELD(text);
  FIELD(font);
  FIELD(fontStyle);
  FIELD(fontSize);
  FIELD(alignment);
  FIELD(lineSpacing);
  FIELD(wraps);
  FIELD(bestFit);
  FIELD(smallestSize);
  STATE(ShownSize);
  STATE(LineCount);
}
COMPONENT(Shadow, Component) {
  FIELD(color);
  FIELD(distance);
}
COMPONENT(Outline, Component) {
  FIELD(color);
  FIELD(width);
}

const ShapedText& Text::Shaped() {
  const Ref<Font> shown = font ? font : Font::Default();
  if (!shapedFrom || shapedFrom->text != text || shapedFrom->font != shown.Number() ||
      shapedFrom->style != fontStyle) {
    shapedFrom = {text, shown.Number(), fontStyle};
    shaped = shown ? ShapedText(text, *shown, fontStyle) : ShapedText();
    // The lines hold glyphs of the former shaping, so Arrange has to make them again even for the
    // same room.
    arrangedFor.reset();
  }
  return shaped;
}

// Spacing counts between lines: with ascent 0.9, descent 0.3, line height 1.2 and spacing 1, three
// lines of size 20 take 20 * (1.2 + 2.4) = 72. No lines are as high as one.
float Text::HeightOf(int lineCount, float size) {
  const ShapedText& words = Shaped();
  return size *
         (words.ascent + words.descent + words.lineHeight * lineSpacing * float(std::max(0, lineCount - 1)));
}

bool Text::Fits(float size, Vector2 room) {
  const ShapedText::Extent extent = Shaped().Measure(size, wraps ? room.x : ShapedText::noLimit);
  // Breaking words could squeeze a text into a narrow room at a large size, so a size that needs
  // it does not count as fitting.
  return !extent.breaksWords && extent.width <= room.x && HeightOf(extent.lines, size) <= room.y;
}

void Text::Arrange(Vector2 room) {
  // Has to come before the comparison, since it clears `arrangedFor` when the text has changed.
  const ShapedText& words = Shaped();
  const Wish wish{room, lineSpacing, fontSize, smallestSize, wraps, bestFit};
  if (arrangedFor == wish) return;
  arrangedFor = wish;
  int size = fontSize;
  if (bestFit && !Fits(float(size), room)) {
    int fitting = std::min(smallestSize, fontSize);
    // Halves the span between a size taken as fitting and one known to be too large. From 12 to
    // 32, with 25 as the largest that fits, it tries 22, 27, 24, 25 and 26 and keeps 25. The lower
    // end is not tried, so it is used even where it does not fit.
    for (int tooLarge = fontSize; tooLarge - fitting > 1;) {
      const int middle = (fitting + tooLarge) / 2;
      (Fits(float(middle), room) ? fitting : tooLarge) = middle;
    }
    size = fitting;
  }
  shownSize = float(size);
  lines = words.Lines(shownSize, wraps ? room.x : ShapedText::noLimit);
}

float Text::ShownSize() {
  Arrange(GetRect()->Area().Size());
  return shownSize;
}

int Text::LineCount() {
  Arrange(GetRect()->Area().Size());
  return int(lines.size());
}

std::optional<float> Text::NaturalWidth() { return Shaped().Measure(float(fontSize)).width; }

std::optional<float> Text::NaturalHeight(float width) {
  // Asks for the full `fontSize` even with best fit, where the shown size in turn depends on the
  // room.
  const float size = float(fontSize);
  return HeightOf(Shaped().Measure(size, wraps ? width : ShapedText::noLimit).lines, size);
}

void Text::Paint(Painter& painter) {
  if (text.empty()) return;
  const Rect area = GetRect()->Area();
  Arrange(area.Size());

  const float size = shownSize;
  const float pixels = painter.PixelsPerUnit();
  const float across = PartAcross(alignment), down = PartDown(alignment);
  // With the top at 100, a height of 100, a text 40 high, a part of 0.5 and an ascent of 18, the
  // baseline is at 100 - 30 - 18 = 52.
  const float firstBaseline =
      area.max.y - (area.Height() - HeightOf(int(lines.size()), size)) * down - shaped.ascent * size;

  const auto paintLetters = [&](Vector2 offset, Color letterColor, float outlineWidth) {
    for (size_t i = 0; i < lines.size(); ++i) {
      const ShapedLine& line = lines[i];
      const Vector2 begin{area.min.x + (area.Width() - line.width) * across,
                          firstBaseline - float(i) * shaped.lineHeight * lineSpacing * size};
      const Rect covers{{begin.x, begin.y - shaped.descent * size},
                        {begin.x + line.width, begin.y + shaped.ascent * size}};
      if (!painter.Shows(covers.Grown(size / 2))) continue;
      const Vector2 pen = painter.OnPixels(begin + offset);
      for (const PlacedGlyph& letter : line.glyphs) {
        const GlyphAtlas::Spot& spot =
            GlyphAtlas::Find(letter.font, letter.glyph, size * pixels, outlineWidth * pixels);
        if (!spot.texture) continue;
        // Whole pixels from the pen, so that a letter's picture is not blurred between pixels when
        // the pen stands on one.
        const Vector2 at =
            pen + Vector2{std::round(letter.x * pixels), std::round(letter.y * pixels)} / pixels;
        painter.AddRect({at + spot.area.min / pixels, at + spot.area.max / pixels}, spot.uv, spot.texture,
                        letterColor);
      }
    }
  };
  const Ref<Shadow> shadow = GetComponent<Shadow>();
  const Ref<Outline> outline = GetComponent<Outline>();
  const float outlineWidth = outline && outline->IsEnabled() ? outline->width : 0;
  // What lies behind fades with the letters.
  if (shadow && shadow->IsEnabled()) {
    // Takes the outline's width too, so that the shadow has the shape of the outlined letters.
    paintLetters(shadow->distance, shadow->color.WithAlpha(shadow->color.a * color.a), outlineWidth);
  }
  if (outlineWidth > 0) paintLetters({}, outline->color.WithAlpha(outline->color.a * color.a), outlineWidth);
  paintLetters({}, color, 0);
}

}  // namespace engine
