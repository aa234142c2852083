#pragma once

#include <array>

#include "engine/object/TypeTable.h"

namespace engine {

class Camera;
class Canvas;
class CanvasGroup;
class FitToContent;
class Graphic;
class LayoutElement;
class LayoutGroup;
class ScrollView;

/// Where things lie in a rectangle that is larger than they.
enum class Alignment : uint8_t {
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
/// 0 for left and top, 1 for right and bottom.
inline float PartAcross(Alignment alignment) { return float(int(alignment) % 3) / 2; }
inline float PartDown(Alignment alignment) { return float(int(alignment) / 3) / 2; }

/// Where a part of the interface lies: a rectangle that hangs on its parent's.
/// Everything below a canvas has one.
///
/// Anchors are places in the parent's rectangle, from (0, 0) in its lower left corner to (1, 1). Where both
/// are equal, the rectangle hangs on that point and has `size`; where they differ, it stretches with its
/// parent, and `size` is added to what lies between them.
///
/// The object's transform stands on the pivot. Either can be moved: before each drawing the other one
/// follows. When both were, the transform counts.
class RectTransform : public Component {
 public:
  Vector2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f};
  Vector2 pivot{0.5f, 0.5f};  ///< the point that is placed, and about which the rectangle turns and grows
  Vector2 anchoredPosition;   ///< of the pivot, seen from its place between the anchors
  Vector2 size{100, 100};

  /// The rectangle as its transform sees it: the pivot is (0, 0). As it was laid out last; what was never
  /// laid out is laid out now.
  Rect Area() const;
  float Width() const { return Area().Width(); }
  float Height() const { return Area().Height(); }
  /// In the world: lower left, upper left, upper right, lower right.
  std::array<Vector3, 4> Corners() const;

  /// The canvas that shows it; none outside of one.
  Ref<Canvas> GetCanvas() const;
  /// The place in the world where a point of the screen lies on the rectangle's plane, as the camera of its
  /// canvas sees it, or another one.
  Vector3 PointUnder(Vector2 screen) const;
  Vector3 PointUnder(Vector2 screen, const Camera* camera) const;
  bool Contains(Vector2 screen) const;

  /// Lays out the whole canvas now, so that what was changed in this frame can be measured.
  void Settle() const;

 private:
  friend class Canvas;
  friend struct Layout;
  friend struct PaintWalk;

  /// The components beside it that the interface asks in every frame.
  struct Parts {
    Ref<Canvas> canvas;
    Ref<CanvasGroup> group;
    Ref<Graphic> graphic;
    Ref<ScrollView> scrollView;
    Ref<LayoutGroup> layoutGroup;
    Ref<LayoutElement> layoutElement;
    Ref<FitToContent> fit;
  };
  const Parts& CachedParts();
  /// The one from which it is laid out: that of the uppermost canvas, or the uppermost of all.
  RectTransform& Topmost();

  Parts parts;
  size_t partsKnown = 0;       ///< how many components there were when they were looked up,
  uint64_t lastPartKnown = 0;  ///< and the last one's number
  Rect area;
  bool isSettled = false;
  Vector2 placedAt;        ///< where the last layout put the transform,
  Vector2 placedPosition;  ///< and from which anchoredPosition
};

}  // namespace engine
