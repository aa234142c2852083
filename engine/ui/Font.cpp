/*
 * Finds the font file that shows a character in a style. MainFace picks among the typeface's own
 * files and notes in Look what has to be imitated; FaceFor takes that face if it has the character
 * and else asks the fallbacks in order. A Pick without a face means that no file could be opened.
 */
#include "engine/ui/Font.h"

#include "engine/scene/Assets.h"
#include "engine/time/FrameLoop.h"
#include "engine/ui/internal/FontFace.h"

namespace engine {

RECORD(Font, Asset) {
  FIELD(regular);
  FIELD(bold);
  FIELD(italic);
  FIELD(boldAndItalic);
  FIELD(fallbacks);
}
static const AssetFiles<Font> files("fonts/", {".Font"});

namespace {

FontFace* Open(const std::string& file) { return file.empty() ? nullptr : FontFace::Open("fonts/" + file); }

bool IsBold(FontStyle style) { return style == FontStyle::Bold || style == FontStyle::BoldAndItalic; }
bool IsItalic(FontStyle style) { return style == FontStyle::Italic || style == FontStyle::BoldAndItalic; }

}  // namespace

Ref<Font> Font::Named(std::string_view name) { return Assets::Find<Font>(name); }

static bool isDefaultMissing = false;  // told once, not by each text in each frame
static AtStage reset(Stage::Reset, [] { isDefaultMissing = false; });

Ref<Font> Font::Default() {
  static Ref<Font> font;
  if (!font && !isDefaultMissing) {
    font = Named("DefaultSans");
    isDefaultMissing = !font;
  }
  return font;
}

// Without a slash, rfind gives npos, and npos + 1 is 0: the whole path.
std::string Font::Name() const { return path.substr(path.rfind('/') + 1); }

// BoldAndItalic tries its own file, then bold with a slant, then italic made bolder, then regular
// with both.
Font::Pick Font::MainFace(FontStyle style) const {
  if (IsBold(style) && IsItalic(style)) {
    if (FontFace* face = Open(boldAndItalic)) return {face, {}};
  }
  if (IsBold(style)) {
    if (FontFace* face = Open(bold)) return {face, {.slanted = IsItalic(style)}};
  }
  if (IsItalic(style)) {
    if (FontFace* face = Open(italic)) return {face, {.emboldened = IsBold(style)}};
  }
  if (FontFace* face = Open(regular))
    return {face, {.emboldened = IsBold(style), .slanted = IsItalic(style)}};
  // Its file is missing or broken.
  for (const Ref<Font>& fallback : fallbacks) {
    if (const Pick pick = fallback ? fallback->MainFace(style) : Pick(); pick.face) return pick;
  }
  return {};
}

// Goes down the fallbacks of fallbacks too and does not note where it was, so no font may lead
// back to itself.
Font::Pick Font::FaceFor(char32_t character, FontStyle style) const {
  const Pick main = MainFace(style);
  if (main.face && main.face->Has(character)) return main;
  for (const Ref<Font>& fallback : fallbacks) {
    if (!fallback) continue;
    const Pick pick = fallback->FaceFor(character, style);
    if (pick.face && pick.face->Has(character)) return pick;
  }
  return main;
}

}  // namespace engine
