#include "engine/ui/Font.h"

#include "engine/platform/Platform.h"

namespace engine {

RECORD(Font, Asset) {
  FIELD(regular);
  FIELD(bold);
  FIELD(italic);
  FIELD(boldAndItalic);
  FIELD(fallbacks);
}

namespace {

FontFace* Open(const std::string& file) {
  return file.empty() ? nullptr : FontFace::Open(Folders::Content() / "fonts" / file);
}

bool IsBold(FontStyle style) { return style == FontStyle::Bold || style == FontStyle::BoldAndItalic; }
bool IsItalic(FontStyle style) { return style == FontStyle::Italic || style == FontStyle::BoldAndItalic; }

}  // namespace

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
  return {Open(regular), {.emboldened = IsBold(style), .slanted = IsItalic(style)}};
}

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
