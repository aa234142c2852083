#pragma once

#include <string>
#include <vector>

#include "engine/ui/FontFace.h"

namespace engine {

enum class FontStyle { Normal, Bold, Italic, BoldAndItalic };

// A typeface in up to four styles. Styles without a file of their own are made from the regular one,
// and characters that the typeface lacks come from its fallbacks.
class Font {
 public:
  std::string name;

  std::string regular;
  std::string bold;
  std::string italic;
  std::string boldAndItalic;
  std::vector<Font*> fallbacks;

  struct Pick {
    FontFace* face = nullptr;
    FontFace::Look look;
    bool operator==(const Pick&) const = default;
  };

  // The face that shows a character; the typeface's own when none has it.
  Pick FaceFor(char32_t character, FontStyle style) const;

  // The typeface's own face in a style, which also sets the height of lines.
  Pick MainFace(FontStyle style) const;
};

}  // namespace engine
