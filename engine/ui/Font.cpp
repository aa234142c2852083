#include "engine/ui/Font.h"

namespace engine {

namespace {

bool IsBold(FontStyle style) { return style == FontStyle::Bold || style == FontStyle::BoldAndItalic; }
bool IsItalic(FontStyle style) { return style == FontStyle::Italic || style == FontStyle::BoldAndItalic; }

}  // namespace

Font::Pick Font::MainFace(FontStyle style) const {
  const auto open = [](const std::string& file) { return file.empty() ? nullptr : FontFace::Open(file); };
  if (IsBold(style) && IsItalic(style)) {
    if (FontFace* face = open(boldAndItalic)) return {face, {}};
  }
  if (IsBold(style)) {
    if (FontFace* face = open(bold)) return {face, {.slanted = IsItalic(style)}};
  }
  if (IsItalic(style)) {
    if (FontFace* face = open(italic)) return {face, {.emboldened = IsBold(style)}};
  }
  return {open(regular), {.emboldened = IsBold(style), .slanted = IsItalic(style)}};
}

Font::Pick Font::FaceFor(char32_t character, FontStyle style) const {
  const Pick main = MainFace(style);
  if (main.face && main.face->Has(character)) return main;
  for (const auto& fallback : fallbacks) {
    const Pick pick = fallback->FaceFor(character, style);
    if (pick.face && pick.face->Has(character)) return pick;
  }
  return main;
}

}  // namespace engine
