#pragma once

#include "engine/ui/Font.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/ShapedText.h"

namespace engine {

enum class TextAlignment : uint8_t {
  UpperLeft,
  UpperCenter,
  UpperRight,
  MiddleLeft,
  MiddleCenter,
  MiddleRight,
  LowerLeft,
  LowerCenter,
  LowerRight,
};

/// Words in any language. What is written into the fields shows in the same frame.
class Text : public Graphic {
 public:
  std::string text;
  Ref<Font> font;  ///< the default one where there is none
  FontStyle fontStyle = FontStyle::Normal;
  int fontSize = 32;
  TextAlignment alignment = TextAlignment::UpperLeft;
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

  // What was shaped, and from what.
  ShapedText shaped;
  std::string shapedText;
  uint64_t shapedFont = 0;
  FontStyle shapedStyle = FontStyle::Normal;
  bool isShaped = false;

  // The lines as they are shown, and for what room.
  std::vector<ShapedLine> lines;
  float shownSize = 0;
  Vector2 arrangedFor;
  float arrangedSpacing = 0;
  int arrangedSize = 0, arrangedSmallest = 0;
  bool arrangedWrapped = false, arrangedToFit = false;
  bool isArranged = false;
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
