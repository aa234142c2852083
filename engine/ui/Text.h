#pragma once

#include "engine/ui/Font.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/ShapedText.h"

namespace engine {

/// Words in any language. What is written into the fields shows in the same frame.
class Text : public Graphic {
 public:
  std::string text;
  Ref<Font> font;  ///< the default one where there is none
  FontStyle fontStyle = FontStyle::Normal;
  int fontSize = 32;
  Alignment alignment = Alignment::UpperLeft;
  float lineSpacing = 1;
  bool wraps = true;     ///< breaks lines that are wider than the rectangle
  bool bestFit = false;  ///< takes the largest size from `smallestSize` to `fontSize` that fits
  int smallestSize = 12;

  /// The size in which it is set, and how many lines it takes.
  float ShownSize();
  int LineCount();

  std::optional<float> NaturalWidth() override;
  std::optional<float> NaturalHeight(float width) override;
  void Paint(Painter& painter) override;

 private:
  const ShapedText& Shaped();
  float HeightOf(int lineCount, float size);
  bool Fits(float size, Vector2 room);
  /// Makes the lines for a room, unless they are there.
  void Arrange(Vector2 room);

  // Both are made anew when what they were made from changes.
  struct Source {
    std::string text;
    uint64_t font = 0;
    FontStyle style = FontStyle::Normal;
  };
  std::optional<Source> shapedFrom;
  ShapedText shaped;

  struct Wish {
    Vector2 room;
    float lineSpacing;
    int size, smallest;
    bool wraps, fits;
    bool operator==(const Wish&) const = default;
  };
  std::optional<Wish> arrangedFor;
  std::vector<ShapedLine> lines;
  float shownSize = 0;
};

/// Beside a text: the same once more, behind it.
class Shadow : public Component {
 public:
  Color color{0, 0, 0, 0.5f};
  Vector2 distance{2, -2};
};

/// Beside a text: a line around its letters.
class Outline : public Component {
 public:
  Color color = Color::Black();
  float width = 2;
};

}  // namespace engine
