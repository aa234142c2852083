/*
 * Opens font files and draws their glyphs as coverage pictures. Open gives a file's bytes both to
 * FreeType, which draws, and to HarfBuzz, which shapes; Handles keeps them together and frees them
 * in order. Draw sets the size on the shared FreeType face and loads into its one glyph slot, so
 * two draws in one face must not overlap. A frame callback opens the listed fonts ahead of their
 * first use.
 */
#include "engine/ui/internal/FontFace.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include <hb-ot.h>
#include <hb.h>

#include <map>

#include "engine/base/Log.h"
#include "engine/render/Screen.h"
#include "engine/render/internal/GraphicsDevice.h"
#include "engine/scene/Content.h"
#include "engine/time/FrameLoop.h"

namespace engine {

namespace {

// A slant of 12 degrees, and strokes thicker by a twenty-fourth of an em.
constexpr FT_Fixed slantPerHeight = 0x366A;
constexpr float boldStrokePart = 1.0f / 24;

FT_Library Library() {
  static FT_Library library = [] {
    FT_Library made = nullptr;
    FT_Init_FreeType(&made);
    return made;
  }();
  return library;
}

// FreeType counts in 64ths of a pixel: 1.5 becomes 96. Adding a half rounds correctly for values
// from 0 up.
FT_Pos ToFixed(float pixels) { return static_cast<FT_Pos>(pixels * 64 + 0.5f); }

std::vector<std::string> FontFiles() {
  std::vector<std::string> files = Content::List(".ttf");
  for (const std::string& file : Content::List(".otf")) files.push_back(file);
  return files;
}

// The first text in a face reads its tables, which takes milliseconds: one face in each frame behind the splash.
const AtStage prepare(Stage::Deliveries, [] {
  if (!gpu::Context() || !Screen::IsWatched()) return;
  static std::vector<std::string> files = FontFiles();
  if (files.empty()) return;
  const std::string file = std::move(files.back());
  files.pop_back();
  // Looks for the file first, since Open would log an error for a missing one.
  const FontFace* face = Content::Find(file).empty() ? nullptr : FontFace::Open(file);
  if (!face) return;
  hb_buffer_t* word = hb_buffer_create();
  hb_buffer_add_utf8(word, "first", -1, 0, -1);
  // HarfBuzz needs a direction before it shapes; this takes direction and script from the letters.
  hb_buffer_guess_segment_properties(word);
  hb_shape(face->Shaper(), word, nullptr, 0);
  hb_buffer_destroy(word);
});

}  // namespace

struct FontFace::Handles {
  hb_blob_t* file = nullptr;  ///< mapped, so that only the letters in use are read
  FT_Face face = nullptr;
  hb_font_t* shaper = nullptr;

  // The bytes go last, because the FreeType face reads from them until it is closed. After a
  // failed opening some handles are null, which HarfBuzz accepts for the blob.
  ~Handles() {
    if (shaper) hb_font_destroy(shaper);
    if (face) FT_Done_Face(face);
    hb_blob_destroy(file);
  }
};

FontFace::FontFace(std::unique_ptr<Handles> opened) : handles(std::move(opened)) {
  const FT_Face face = handles->face;
  unitsPerEm = face->units_per_EM;
  ascent = face->ascender / unitsPerEm;
  descent = -face->descender / unitsPerEm;
  // FreeType's descender is negative and its height runs from baseline to baseline: 1200 with
  // ascender 800 and descender -200 leaves a gap of 200, or 0.2 em at 1000 units.
  lineGap = (face->height - face->ascender + face->descender) / unitsPerEm;
}

FontFace::~FontFace() = default;

FontFace* FontFace::Open(const std::string& path) {
  static std::map<std::string, std::unique_ptr<FontFace>> opened;
  // Takes the place before opening, so that a file that fails stays as null: it is logged once and
  // not tried again.
  const auto [place, isNew] = opened.try_emplace(path);
  if (!isNew) return place->second.get();

  auto handles = std::make_unique<Handles>();
  const std::filesystem::path file = Content::Find(path);
  if (file.empty()) {
    Log::Error(Content::ShownPath(path) + ": there is no such file");
    return nullptr;
  }
  handles->file = hb_blob_create_from_file(file.c_str());
  unsigned size = 0;
  const char* bytes = hb_blob_get_data(handles->file, &size);
  if (FT_New_Memory_Face(Library(), reinterpret_cast<const FT_Byte*>(bytes), FT_Long(size), 0,
                         &handles->face) ||
      !FT_IS_SCALABLE(handles->face)) {
    Log::Error(Content::ShownPath(path) + " is no font with outlines.");
    return nullptr;
  }
  hb_face_t* face = hb_face_create(handles->file, 0);
  handles->shaper = hb_font_create(face);
  // The font holds its own reference to the face, so this gives up just the local one.
  hb_face_destroy(face);

  place->second.reset(new FontFace(std::move(handles)));
  return place->second.get();
}

bool FontFace::Has(char32_t character) const { return FT_Get_Char_Index(handles->face, character) != 0; }

hb_font_t* FontFace::Shaper() const { return handles->shaper; }

GlyphPicture FontFace::Draw(uint32_t glyph, float pixelsPerEm, Font::Look look, float outlineWidth) const {
  const FT_Face face = handles->face;
  GlyphPicture picture;
  // At 72 dots per inch a point is a pixel, and a width of 0 means the same as the height.
  // FreeType returns 0 for success, so a failure here gives an empty picture.
  if (FT_Set_Char_Size(face, 0, ToFixed(pixelsPerEm), 72, 72)) return picture;
  if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)) return picture;
  if (face->glyph->format != FT_GLYPH_FORMAT_OUTLINE) return picture;

  if (look.emboldened) FT_Outline_Embolden(&face->glyph->outline, ToFixed(pixelsPerEm * boldStrokePart));
  if (look.slanted) {
    // In 16.16 fixed point, where 0x10000 is 1: x grows by about 0.21 times y, so a point 10
    // pixels above the baseline moves 2.1 to the right and the baseline stays.
    FT_Matrix slant{0x10000, slantPerHeight, 0, 0x10000};
    FT_Outline_Transform(&face->glyph->outline, &slant);
  }

  FT_Glyph shape = nullptr;
  // Copies the glyph out of the slot; from here on `shape` has to be freed.
  if (FT_Get_Glyph(face->glyph, &shape)) return picture;
  if (outlineWidth > 0) {
    FT_Stroker stroker = nullptr;
    FT_Stroker_New(Library(), &stroker);
    FT_Stroker_Set(stroker, ToFixed(outlineWidth), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    // Takes the outer border alone, which gives a filled, grown glyph rather than a ring. The last
    // argument frees the old shape as the new one replaces it.
    FT_Glyph_StrokeBorder(&shape, stroker, false, true);
    FT_Stroker_Done(stroker);
  }
  if (!FT_Glyph_To_Bitmap(&shape, FT_RENDER_MODE_NORMAL, nullptr, true)) {
    const auto drawn = reinterpret_cast<FT_BitmapGlyph>(shape);
    const FT_Bitmap& bitmap = drawn->bitmap;
    picture.width = static_cast<int>(bitmap.width);
    picture.height = static_cast<int>(bitmap.rows);
    picture.left = drawn->left;
    // A top of 9 with 12 rows gives -3: three rows lie below the baseline.
    picture.bottom = drawn->top - picture.height;
    picture.coverage.reserve(static_cast<size_t>(picture.width) * picture.height);
    // FreeType's rows run from the top down, so they are read backwards. A row may be padded,
    // hence steps of `pitch` but copies of `width`.
    for (int row = picture.height - 1; row >= 0; --row) {
      const uint8_t* first = bitmap.buffer + static_cast<ptrdiff_t>(row) * bitmap.pitch;
      picture.coverage.insert(picture.coverage.end(), first, first + picture.width);
    }
  }
  FT_Done_Glyph(shape);
  return picture;
}

}  // namespace engine
