/*
 * Turns a text into lines of placed glyphs for whatever size and width is asked for. The
 * constructor splits it at line feeds, and MakeParagraph finds the direction, break places, font
 * runs and advances once. Advances are kept for a size of 1, so Break can divide a paragraph for
 * any size by adding them up, with the width divided by the size. Measure needs no more than that;
 * Lines has MakeLine shape the runs of a line again and put them into the order in which they are
 * seen.
 */
#include "engine/ui/ShapedText.h"

#include <hb.h>
#include <unicode/ubidi.h>
#include <unicode/ubrk.h>

#include <algorithm>

#include "engine/base/Strings.h"
#include "engine/ui/internal/FontFace.h"

namespace engine {

namespace {

// Keeps a line that fills its width exactly from being broken by rounding.
constexpr float tolerance = 1e-4f;

// Spaces at which a line may end and which may hang over its edge. U+2007 is left out, and so is
// U+00A0 by not being listed: both hold their neighbours together and count as ink.
bool IsSpace(char32_t code) {
  return code == ' ' || code == '\t' || code == 0x3000 ||
         (code >= 0x2000 && code <= 0x200B && code != 0x2007);
}

// Fonts have no glyphs for control characters.
char32_t Visible(char32_t code) { return code == '\t' ? U' ' : code; }

// One buffer serves many runs. `infos` and `positions` point into it and hold until the next call
// of Shape.
struct Shaping {
  hb_buffer_t* buffer = hb_buffer_create();
  ~Shaping() { hb_buffer_destroy(buffer); }

  void Shape(const std::vector<char32_t>& codes, int begin, int end, uint8_t level, uint32_t script,
             hb_font_t* font) {
    hb_buffer_clear_contents(buffer);
    // The whole paragraph is handed over with the run's range in it, so that letters can join
    // according to their neighbours outside of the run. Clusters thereby are indices into `codes`.
    hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(codes.data()),
                        static_cast<int>(codes.size()), begin, end - begin);
    hb_buffer_set_direction(buffer, level % 2 ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_buffer_set_script(buffer, static_cast<hb_script_t>(script));
    hb_buffer_set_language(buffer, hb_language_get_default());
    hb_shape(font, buffer, nullptr, 0);
    infos = hb_buffer_get_glyph_infos(buffer, &count);
    positions = hb_buffer_get_glyph_positions(buffer, &count);
  }

  unsigned count = 0;
  hb_glyph_info_t* infos = nullptr;
  hb_glyph_position_t* positions = nullptr;
};

}  // namespace

ShapedText::ShapedText(std::string_view utf8, const Font& font, FontStyle style) {
  const Font::Pick main = font.MainFace(style);
  // Without a face there are no paragraphs, and so neither lines nor an extent later on.
  if (!main.face) return;
  ascent = main.face->ascent;
  descent = main.face->descent;
  lineHeight = ascent + descent + main.face->lineGap;

  std::vector<char32_t> codes;
  for (const char32_t code : DecodeUtf8(utf8)) {
    // Dropped, so a carriage return with a line feed makes one break, not two.
    if (code == '\r') continue;
    if (code == '\n') {
      paragraphs.push_back(MakeParagraph(std::move(codes), font, style));
      codes.clear();
    } else {
      codes.push_back(Visible(code));
    }
  }
  // Also when nothing is left: a text that ends with a line feed has an empty last paragraph.
  paragraphs.push_back(MakeParagraph(std::move(codes), font, style));
}

void ShapedText::FindDirectionsAndBreaks(const std::vector<char32_t>& codes,
                                         std::vector<Character>& characters) {
  // ICU reads UTF-16, in which some characters take two places.
  std::u16string text;
  std::vector<int> placeOf;
  for (char32_t code : codes) {
    placeOf.push_back(int(text.size()));
    if (code >= 0x10000) {
      // Two surrogates: U+1F600 becomes 0xD7C0 + 0x7D = 0xD83D and 0xDC00 + 0x200 = 0xDE00.
      text += char16_t(0xD7C0 + (code >> 10));
      text += char16_t(0xDC00 + (code & 0x3FF));
    } else {
      text += char16_t(code);
    }
  }
  // One more entry for the end, so that the place after the last character can be looked up as
  // well.
  placeOf.push_back(int(text.size()));

  UErrorCode error = U_ZERO_ERROR;
  UBiDi* directions = ubidi_open();
  // The first character with a direction of its own decides for the paragraph; without one it runs
  // from left to right.
  ubidi_setPara(directions, text.data(), int(text.size()), UBIDI_DEFAULT_LTR, nullptr, &error);
  if (const UBiDiLevel* levels = ubidi_getLevels(directions, &error)) {
    for (size_t i = 0; i < codes.size(); ++i) characters[i].level = levels[placeOf[i]];
  }
  ubidi_close(directions);

  // Opened once and kept. It reads the text where it lies, so `text` has to live until the last
  // question below.
  static UBreakIterator* breaks = [] {
    UErrorCode error = U_ZERO_ERROR;
    return ubrk_open(UBRK_LINE, "en", nullptr, 0, &error);
  }();
  if (!breaks) return;
  error = U_ZERO_ERROR;
  ubrk_setText(breaks, text.data(), int(text.size()), &error);
  for (size_t i = 0; i < codes.size(); ++i)
    characters[i].breakAfter = ubrk_isBoundary(breaks, placeOf[i + 1]);
}

ShapedText::Paragraph ShapedText::MakeParagraph(std::vector<char32_t> codes, const Font& font,
                                                FontStyle style) {
  Paragraph paragraph;
  const int count = static_cast<int>(codes.size());
  paragraph.characters.resize(count);
  if (count == 0) return paragraph;

  FindDirectionsAndBreaks(codes, paragraph.characters);

  // Characters without a script of their own (spaces, digits, marks) go with what stands before them.
  hb_unicode_funcs_t* unicode = hb_unicode_funcs_get_default();
  const auto scriptOf = [&](int i) {
    const hb_script_t script = hb_unicode_script(unicode, codes[i]);
    const bool isShared =
        script == HB_SCRIPT_COMMON || script == HB_SCRIPT_INHERITED || script == HB_SCRIPT_UNKNOWN;
    return isShared ? HB_SCRIPT_COMMON : script;
  };
  // What stands before the first character with a script takes that script: a bracket before a
  // Hebrew word is shaped as Hebrew. Latin if there is none at all.
  hb_script_t script = HB_SCRIPT_LATIN;
  for (int i = 0; i < count; ++i) {
    if (scriptOf(i) != HB_SCRIPT_COMMON) {
      script = scriptOf(i);
      break;
    }
  }

  for (int i = 0; i < count; ++i) {
    Character& character = paragraph.characters[i];
    character.code = codes[i];
    const bool isShared = scriptOf(i) == HB_SCRIPT_COMMON;
    if (!isShared) script = scriptOf(i);

    Font::Pick pick = font.FaceFor(codes[i], style);
    if (!paragraph.runs.empty()) {
      Run& last = paragraph.runs.back();
      // Keeps a space or a digit in the font of the word before it where that has the glyph, which
      // saves needless runs.
      if (isShared && last.font.face->Has(codes[i])) pick = last.font;
      if (last.level == character.level && last.script == script && last.font == pick) {
        last.end = i + 1;
        continue;
      }
    }
    paragraph.runs.push_back({i, i + 1, character.level, script, pick});
  }

  Shaping shaping;
  for (const Run& run : paragraph.runs) {
    // Cleared first, then set again where shaping reports a cluster. If a font joins f and i into
    // one glyph, f carries the whole advance and i has none, and no line is broken between them.
    for (int i = run.begin; i < run.end; ++i) paragraph.characters[i].beginsCluster = false;
    shaping.Shape(codes, run.begin, run.end, run.level, run.script, run.font.face->Shaper());
    for (unsigned i = 0; i < shaping.count; ++i) {
      Character& character = paragraph.characters[shaping.infos[i].cluster];
      character.beginsCluster = true;
      // Added up, because several glyphs can belong to one cluster, such as a letter and its
      // accent.
      character.advance += shaping.positions[i].x_advance / run.font.face->unitsPerEm;
    }
  }
  paragraph.codes = std::move(codes);
  return paragraph;
}

std::vector<ShapedText::Stretch> ShapedText::Break(const Paragraph& paragraph, float limit) {
  std::vector<Stretch> lines;
  const auto& characters = paragraph.characters;
  const int count = static_cast<int>(characters.size());
  int begin = 0;
  float width = 0;  // up to here, with spaces
  float inked = 0;  // up to the last character that is no space
  int breakAt = 0;  // the last place where this line may end; `begin` while there is none
  float inkedAtBreak = 0;
  for (int i = 0; i < count; ++i) {
    const Character& character = characters[i];
    const bool isSpace = IsSpace(character.code);
    // Spaces never start a new line, they hang over. The last condition leaves at least one
    // character on a line, so the loop gets on even where nothing fits.
    if (!isSpace && character.beginsCluster && width + character.advance > limit + tolerance && i > begin) {
      const bool hasBreak = breakAt > begin;
      // With advances of 1 and a limit of 5, "aa bb cc" is cut before the first c: the line ends
      // at 6 and its width is 5, without the space. If there was no place to break, the word is
      // cut right here and the line marked for it.
      lines.push_back({begin, hasBreak ? breakAt : i, hasBreak ? inkedAtBreak : inked, !hasBreak});
      begin = lines.back().end;
      width = inked = inkedAtBreak = 0;
      breakAt = begin;
      // Back to the start of the new line, one less for the loop's own step: what came after the
      // break is measured anew.
      i = begin - 1;
      continue;
    }
    width += character.advance;
    if (!isSpace) inked = width;
    if (character.breakAfter) {
      breakAt = i + 1;
      inkedAtBreak = inked;
    }
  }
  // An empty paragraph still gives one line, of width 0.
  lines.push_back({begin, count, inked});
  return lines;
}

ShapedLine ShapedText::MakeLine(const Paragraph& paragraph, Stretch stretch, float size) {
  ShapedLine line;
  line.width = stretch.width * size;
  // Trailing spaces go before the runs are turned around; in a text from right to left they would
  // otherwise push the glyphs away from the left edge.
  int end = stretch.end;
  while (end > stretch.begin && IsSpace(paragraph.codes[end - 1])) --end;

  std::vector<Run> runs;
  for (const Run& run : paragraph.runs) {
    Run part = run;
    part.begin = std::max(run.begin, stretch.begin);
    part.end = std::min(run.end, end);
    // Runs that lie outside of the line end up with their begin at or past their end and drop out.
    if (part.begin < part.end) runs.push_back(part);
  }

  // From the order of reading to the order on the line: every stretch of runs at or above a level is turned
  // around, from the highest level down to the lowest odd one.
  uint8_t highest = 0;
  for (const Run& run : runs) highest = std::max(highest, run.level);
  // Runs A, B, C, D of levels 0, 1, 2, 1: level 2 turns C alone, level 1 turns B C D into D C B,
  // and the line reads A D C B.
  for (int level = highest; level > 0; --level) {
    for (auto first = runs.begin(); first != runs.end();) {
      if (first->level < level) {
        ++first;
        continue;
      }
      const auto last = std::find_if(first, runs.end(), [&](const Run& run) { return run.level < level; });
      std::reverse(first, last);
      first = last;
    }
  }

  Shaping shaping;
  float pen = 0;
  for (const Run& run : runs) {
    const float scale = size / run.font.face->unitsPerEm;
    // The paragraph kept advances but no glyphs, so these are made here, for the part of the run
    // on this line.
    shaping.Shape(paragraph.codes, run.begin, run.end, run.level, run.script, run.font.face->Shaper());
    for (unsigned i = 0; i < shaping.count; ++i) {
      const hb_glyph_position_t& position = shaping.positions[i];
      if (!IsSpace(paragraph.codes[shaping.infos[i].cluster])) {
        // After shaping, `codepoint` is the glyph's index in the font and no longer a character.
        line.glyphs.push_back({run.font, shaping.infos[i].codepoint, pen + position.x_offset * scale,
                               position.y_offset * scale});
      }
      // Spaces leave no glyph but still move the pen.
      pen += position.x_advance * scale;
    }
  }
  return line;
}

ShapedText::Extent ShapedText::Measure(float size, float width) const {
  Extent extent;
  if (size <= 0) return extent;
  for (const Paragraph& paragraph : paragraphs) {
    // Broken at a size of 1: a width of 200 at size 20 is a limit of 10. Lines does the same, so
    // both agree on the number of lines.
    for (const Stretch& line : Break(paragraph, width / size)) {
      extent.width = std::max(extent.width, line.width * size);
      ++extent.lines;
      extent.breaksWords |= line.breaksWord;
    }
  }
  return extent;
}

std::vector<ShapedLine> ShapedText::Lines(float size, float width) const {
  std::vector<ShapedLine> lines;
  if (size <= 0) return lines;
  for (const Paragraph& paragraph : paragraphs) {
    for (const Stretch& stretch : Break(paragraph, width / size))
      lines.push_back(MakeLine(paragraph, stretch, size));
  }
  return lines;
}

}  // namespace engine
