#pragma once

#include <span>

#include "engine/ui/RectTransform.h"

namespace engine {

/// The space between a layout's edge and what it holds.
struct Padding {
  float left = 0, right = 0, top = 0, bottom = 0;
  bool operator==(const Padding&) const = default;
};

/// A child while its layout places it. Index 0 is across, from the left; 1 is along the height, from the top.
struct LayoutChild {
  float size[2];   ///< what it needs, then what it gets
  float share[2];  ///< of the room that is left over
  float start[2];
};

/// Places the rectangles right below it. Inactive and destroyed ones take no room. A text or a layout is as
/// large as its content needs, or as its LayoutElement says; others keep their size.
class LayoutGroup : public Component {
 public:
  Padding padding;
  Alignment childAlignment = Alignment::UpperLeft;

 protected:
  LayoutGroup() = default;

 private:
  friend struct Layout;
  /// The room that the children need along an axis, without the padding. The width is known when heights are
  /// asked for.
  virtual float Measure(int axis, float width, std::span<const LayoutChild> children) const = 0;
  /// Gives each one its size and start in the room inside the padding.
  virtual void Arrange(int axis, Vector2 room, std::span<LayoutChild> children) const = 0;
};

/// A row or a column.
class LineLayout : public LayoutGroup {
 public:
  float spacing = 0;
  bool stretches = false;  ///< children are as wide as a column, or as high as a row

 private:
  virtual int Along() const = 0;
  float Measure(int axis, float width, std::span<const LayoutChild> children) const override;
  void Arrange(int axis, Vector2 room, std::span<LayoutChild> children) const override;
};

class RowLayout : public LineLayout {
  int Along() const override { return 0; }
};
class ColumnLayout : public LineLayout {
  int Along() const override { return 1; }
};

/// Cells of one size, row by row from the upper left.
class GridLayout : public LayoutGroup {
 public:
  Vector2 cellSize{100, 100};
  Vector2 spacing;
  int columns = 0;  ///< 0: as many as the width holds

 private:
  float Measure(int axis, float width, std::span<const LayoutChild> children) const override;
  void Arrange(int axis, Vector2 room, std::span<LayoutChild> children) const override;
  int ColumnsIn(float width) const;
};

/// What a child of a layout wants, where its content does not say it. Negative numbers ask for nothing.
class LayoutElement : public Component {
 public:
  Vector2 size{-1, -1};
  Vector2 share;           ///< its part of the room that is left over, beside those of its siblings
  bool isIgnored = false;  ///< it hangs on its anchors as outside of a layout
};

/// Lays out the rectangle and all below it.
struct Layout {
  static void Settle(RectTransform& topmost);
};

/// Makes the rectangle beside it as large as its text or layout needs.
class FitToContent : public Component {
 public:
  bool width = false, height = true;
};

}  // namespace engine
