#include <gtest/gtest.h>

#include "engine/ui/ShapedText.h"
#include "engine/ui/internal/FontFace.h"

namespace engine {
namespace {

constexpr float size = 20;

ShapedText Shape(std::string_view text, FontStyle style = FontStyle::Normal) {
  return ShapedText(text, *Font::Default(), style);
}

/// The glyphs of the first line, from left to right.
std::vector<uint32_t> Glyphs(std::string_view text) {
  std::vector<uint32_t> glyphs;
  const std::vector<ShapedLine> lines = Shape(text).Lines(size);
  for (const PlacedGlyph& glyph : lines[0].glyphs) glyphs.push_back(glyph.glyph);
  return glyphs;
}

TEST(ShapedText, BreaksLinesWhereItsLanguageAllows) {
  const float word = Shape("lantern").Measure(size).width;
  struct Case {
    const char* text;
    float width;
    int lines;
    bool breaksWords;
  };
  for (const Case& row : std::initializer_list<Case>{
           {"", 100, 1, false},
           {"lantern", word, 1, false},
           {"lantern lantern  ", word * 2.2f, 1, false},  // spaces at the end need no room
           {"lantern lantern", word, 2, false},
           {"lantern\n\nlantern", 1000, 3, false},
           {"lantern", word * 0.6f, 2, true},
           {"lantern", 1, 7, true},                          // never less than a letter a line
           {"灯が消えた灯が消えた", size * 5.1f, 2, false},  // no spaces needed
       }) {
    const ShapedText::Extent extent = Shape(row.text).Measure(size, row.width);
    EXPECT_EQ(extent.lines, row.lines) << row.text;
    EXPECT_EQ(extent.breaksWords, row.breaksWords) << row.text;
    EXPECT_EQ(Shape(row.text).Lines(size, row.width).size(), size_t(row.lines)) << row.text;
  }
}

TEST(ShapedText, JoinsAndOrdersLettersAsTheirScriptDoes) {
  // Arabic runs from the right, its letters join, numbers inside it run from the left.
  const std::vector<uint32_t> lamp = Glyphs("نور"), lamp12 = Glyphs("نور 12"), lamp21 = Glyphs("نور 21");
  ASSERT_EQ(lamp12.size(), 5u);
  EXPECT_EQ(std::vector(lamp12.begin() + 2, lamp12.end()), lamp);
  EXPECT_EQ(lamp12[0], lamp21[1]);
  EXPECT_NE(Glyphs("ن"), std::vector<uint32_t>{lamp.back()})
      << "a letter at the beginning of a word has another form";
  // In Devanagari the short i stands before the consonant that it follows.
  EXPECT_EQ(Glyphs("कि").back(), Glyphs("क")[0]);
  EXPECT_EQ(Glyphs("Ωμέγα").size(), 5u);
  EXPECT_EQ(Glyphs("Фонарь").size(), 6u);
}

TEST(ShapedText, ReadsBrokenTextWithoutLosingTheRest) {
  EXPECT_EQ(Glyphs("a\xC3").size(), 2u);
  EXPECT_EQ(Glyphs("\xFF"
                   "a\xE2\x82z")
                .back(),
            Glyphs("z")[0]);
  EXPECT_EQ(Glyphs("\xED\xA0\x80")[0], Glyphs("\xFF")[0]);
}

TEST(ShapedText, IsSetInAFallbackWhenItsOwnFontIsMissing) {
  Font font;
  font.regular = "gone.ttf";
  font.fallbacks = {Font::Default()};
  const ShapedText text("Resume", font, FontStyle::Normal);
  EXPECT_GT(text.lineHeight, 0);
  EXPECT_EQ(text.Lines(size)[0].glyphs.size(), 6u);
}

TEST(ShapedText, MakesStylesThatATypefaceLacks) {
  // Arabic has no slanted sister, so its upright letters are slanted.
  const Font::Pick slanted = Font::Default()->FaceFor(U'ن', FontStyle::Italic);
  EXPECT_TRUE(slanted.look.slanted);
  EXPECT_FALSE(Font::Default()->FaceFor(U'a', FontStyle::Italic).look.slanted);
  const auto ink = [](Font::Look look) {
    const GlyphPicture picture = Font::Default()->MainFace(FontStyle::Normal).face->Draw(40, 40, look, 0);
    int sum = 0;
    for (uint8_t coverage : picture.coverage) sum += coverage;
    return sum;
  };
  EXPECT_GT(ink({.emboldened = true}), ink({}) * 1.1f);
}

}  // namespace
}  // namespace engine
