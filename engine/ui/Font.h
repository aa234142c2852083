#pragma once

#include "engine/object/TypeTable.h"

namespace engine {

class FontFace;

enum class FontStyle : uint8_t { Normal, Bold, Italic, BoldAndItalic };

/// A typeface in up to four styles. Styles without a file of their own are made from the regular one, and
/// characters that the typeface lacks come from its fallbacks. Files are named as they lie in content/fonts.
class Font : public Asset {
 public:
  std::string regular, bold, italic, boldAndItalic;
  std::vector<Ref<Font>> fallbacks;

  /// By the name of its file in content/fonts, without ending.
  /// None, with a line in the log, where there is none.
  static Ref<Font> Named(std::string_view name);
  /// "DefaultSans": what texts without a font are set in.
  static Ref<Font> Default();
  std::string Name() const;

  /// How a face without a bold or slanted sister is made to look like one.
  struct Look {
    bool emboldened = false;
    bool slanted = false;
    bool operator==(const Look&) const = default;
  };
  struct Pick {
    FontFace* face = nullptr;
    Look look;
    bool operator==(const Pick&) const = default;
  };
  /// The face that shows a character; the typeface's own when none has it.
  Pick FaceFor(char32_t character, FontStyle style) const;
  /// The typeface's own face in a style, which also sets the height of lines; that of a fallback where its file is
  /// missing.
  Pick MainFace(FontStyle style) const;
};

}  // namespace engine
