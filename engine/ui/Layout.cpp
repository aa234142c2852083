/*
 * Lays out a tree of rectangles in one flat list in which parents stand before their children.
 * Settle fills the list, then goes through it twice for the widths and twice for the heights:
 * backward to learn what is needed, forward to give out sizes and places. Layout groups join in
 * through Measure on the way back and Arrange on the way forward, both fed from the shared
 * `children` list. Widths come first because the height of a text and the rows of a grid follow
 * from them. The results reach the rectangles and transforms at the very end.
 */
#include "engine/ui/Layout.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"

namespace engine {

RECORD(Padding) {
  FIELD(left);
  FIELD(right);
  FIELD(top);
  FIELD(bottom);
}
COMPONENT(LayoutGroup, Component) {
  FIELD(padding);
  FIELD(childAlignment);
}
COMPONENT(LineLayout, LayoutGroup) {
  FIELD(spacing);
  FIELD(stretches);
}
COMPONENT(RowLayout, LineLayout) {}
COMPONENT(ColumnLayout, LineLayout) {}
COMPONENT(GridLayout, LayoutGroup) {
  FIELD(cellSize);
  FIELD(spacing);
  FIELD(columns);
}
COMPONENT(LayoutElement, Component) {
  FIELD(size);
  FIELD(share);
  FIELD(isIgnored);
}
COMPONENT(FitToContent, Component) {
  FIELD(width);
  FIELD(height);
}

namespace {

float Of(const Vector2& v, int axis) { return axis == 0 ? v.x : v.y; }
float& Of(Vector2& v, int axis) { return axis == 0 ? v.x : v.y; }

float AlignedAt(Alignment alignment, int axis) {
  return axis == 0 ? PartAcross(alignment) : PartDown(alignment);
}

// Null also for what is disabled or destroyed, so a layout that is switched off counts as absent.
template <class T>
T* IfEnabled(const Ref<T>& component) {
  T* found = component.Get();
  return found && found->IsEnabled() && !found->IsDestroyed() ? found : nullptr;
}

}  // namespace

// Along the line the sizes add up with gaps between them, across it the largest counts. Three
// children of 50 with a spacing of 10 need 170 along and 50 across.
float LineLayout::Measure(int axis, float /*width*/, std::span<const LayoutChild> children) const {
  float length = 0;
  for (const LayoutChild& child : children) {
    length = axis == Along() ? length + child.size[axis] : std::max(length, child.size[axis]);
  }
  if (axis == Along() && children.size() > 1) length += spacing * float(children.size() - 1);
  return length;
}

void LineLayout::Arrange(int axis, Vector2 room, std::span<LayoutChild> children) const {
  const float given = Of(room, axis);
  const float aligned = AlignedAt(childAlignment, axis);
  if (axis != Along()) {
    for (LayoutChild& child : children) {
      // Across the line a share is a mere switch: whatever is above 0 takes the full room.
      if (stretches || child.share[axis] > 0) child.size[axis] = given;
      child.start[axis] = (given - child.size[axis]) * aligned;
    }
    return;
  }
  // Negative where the children need more than there is. They are not shrunk then; centred ones
  // stick out on both sides.
  float left = given - Measure(axis, room.x, children);
  float shares = 0;
  for (const LayoutChild& child : children) shares += child.share[axis];
  if (shares > 0 && left > 0) {
    // With a room of 300, a spacing of 20 and two children of 100, 80 is left; shares of 1 and 3
    // make them 120 and 160.
    for (LayoutChild& child : children) child.size[axis] += left * child.share[axis] / shares;
    left = 0;
  }
  float at = left * aligned;
  for (LayoutChild& child : children) {
    child.start[axis] = at;
    at += child.size[axis] + spacing;
  }
}

int GridLayout::ColumnsIn(float width) const {
  if (columns > 0) return columns;
  const float step = cellSize.x + spacing.x;
  // The last column has no spacing after it, so one is added to the width before dividing: 320
  // with cells of 100 and a spacing of 10 gives 330 / 110 = 3. The small addition keeps rounding
  // from losing a column.
  return step > 0 ? std::max(1, int((width + spacing.x) / step + 0.001f)) : 1;
}

float GridLayout::Measure(int axis, float width, std::span<const LayoutChild> children) const {
  const int count = int(children.size());
  if (count == 0) return 0;
  // How wide a free grid gets is up to what holds it; it asks for one row.
  const int inRow = axis == 0 ? (columns > 0 ? std::min(columns, count) : count) : ColumnsIn(width);
  // Rows are rounded up: 7 children with 3 in a row need (7 + 2) / 3 = 3.
  const int cells = axis == 0 ? inRow : (count + inRow - 1) / inRow;
  return float(cells) * (Of(cellSize, axis) + Of(spacing, axis)) - Of(spacing, axis);
}

void GridLayout::Arrange(int axis, Vector2 room, std::span<LayoutChild> children) const {
  const int count = int(children.size());
  const int inRow = ColumnsIn(room.x);
  const int cells = axis == 0 ? std::min(inRow, count) : (count + inRow - 1) / inRow;
  const float step = Of(cellSize, axis) + Of(spacing, axis);
  // Taken from the whole block of cells, so a last row that is not full keeps to the columns above
  // it.
  const float left = Of(room, axis) - (float(cells) * step - Of(spacing, axis));
  for (int i = 0; i < count; ++i) {
    children[i].size[axis] = Of(cellSize, axis);
    children[i].start[axis] =
        left * AlignedAt(childAlignment, axis) + step * float(axis == 0 ? i % inRow : i / inRow);
  }
}

namespace {

/// A rectangle while everything is laid out. Its children follow one another in the list.
struct Node {
  RectTransform* rect;
  LayoutGroup* group;
  // An index, as the list may move in memory while it grows; -1 for the topmost.
  int parent;
  int firstChild = 0, childCount = 0;
  Vector2 needed;  ///< what its content needs; negative where nothing asks for room
  Vector2 size;
  Vector2 place;  ///< of the pivot, seen from the parent's
  LayoutChild inLayout;
};

}  // namespace

void Layout::Settle(RectTransform& topmost) {
  // Static to reuse their memory. A layout started from within this one would clear the lists that
  // are in use here.
  static std::vector<Node> nodes;
  static std::vector<LayoutChild> children;
  static std::vector<int> laidOut;
  nodes.clear();

  const auto add = [](RectTransform& rect, int parent) {
    // CachedParts brings the lookups up to date here; the passes below read `parts` directly and
    // rely on it.
    nodes.push_back({&rect, IfEnabled(rect.CachedParts().layoutGroup), parent});
    if (!rect.isSettled || parent < 0) return;
    // The transform was moved by itself.
    const Vector2 place = rect.transform->LocalPosition();
    // Counted from the last layout, so a change made to anchoredPosition meanwhile is overruled.
    // Placed at x = 10 from an anchored 5 and then moved to 30, it becomes 25.
    if (place != rect.placedAt) rect.anchoredPosition = rect.placedPosition + place - rect.placedAt;
  };
  add(topmost, -1);
  // The list grows during the loop. A node's children are added in one go before the next node has
  // its turn, which keeps them side by side.
  for (size_t i = 0; i < nodes.size(); ++i) {
    nodes[i].firstChild = int(nodes.size());
    for (Transform* child : nodes[i].rect->transform->Children()) {
      if (!child->object->IsActiveSelf() || child->object->IsDestroyed()) continue;
      if (RectTransform* rect = child->object->GetComponent<RectTransform>().Get()) add(*rect, int(i));
    }
    nodes[i].childCount = int(nodes.size()) - nodes[i].firstChild;
  }

  // The children that a layout places, with what they need along an axis.
  const auto gather = [](const Node& node, int axis) {
    // `children` and `laidOut` run in parallel: the second holds the node index for the entry of
    // the first.
    children.clear();
    laidOut.clear();
    for (int i = node.firstChild; i < node.firstChild + node.childCount; ++i) {
      Node& child = nodes[i];
      const LayoutElement* element = IfEnabled(child.rect->parts.layoutElement);
      if (element && element->isIgnored) continue;
      const float needed = Of(child.needed, axis);
      child.inLayout.size[axis] = needed >= 0 ? needed : Of(child.rect->size, axis);
      child.inLayout.share[axis] = element ? Of(element->share, axis) : 0;
      children.push_back(child.inLayout);
      laidOut.push_back(i);
    }
  };

  for (int axis = 0; axis < 2; ++axis) {
    // From the leaves to the root: what everything needs.
    // The widths are settled before heights are asked for.
    for (size_t i = nodes.size(); i-- > 0;) {
      Node& node = nodes[i];
      const RectTransform::Parts& parts = node.rect->parts;
      float& needed = Of(node.needed, axis);
      // Stays negative where nothing asks for room; `gather` and the fitting below then fall back
      // on the rectangle's own size.
      needed = -1;
      if (node.group) {
        gather(node, axis);
        const Padding& padding = node.group->padding;
        // Has a meaning on the second pass only, when the widths are settled.
        const float width = node.size.x - padding.left - padding.right;
        needed = node.group->Measure(axis, width, children) +
                 (axis == 0 ? padding.left + padding.right : padding.top + padding.bottom);
      } else if (Graphic* graphic = IfEnabled(parts.graphic)) {
        needed = (axis == 0 ? graphic->NaturalWidth() : graphic->NaturalHeight(node.size.x)).value_or(-1);
      }
      // Comes last because its size outranks what the content asked for.
      if (const LayoutElement* element = IfEnabled(parts.layoutElement)) {
        if (Of(element->size, axis) >= 0) needed = Of(element->size, axis);
      }
    }

    // From the root to the leaves: what everything gets.
    // Layouts place their children before those have their turn.
    for (Node& node : nodes) {
      const RectTransform& rect = *node.rect;
      const Node* parent = node.parent >= 0 ? &nodes[node.parent] : nullptr;
      const LayoutElement* element = IfEnabled(rect.parts.layoutElement);
      float& size = Of(node.size, axis);
      float& place = Of(node.place, axis);
      const float pivot = Of(rect.pivot, axis);
      if (!parent) {
        size = Of(rect.size, axis);
      } else {
        const float room = Of(parent->size, axis);
        const float corner = -Of(parent->rect->pivot, axis) * room;
        const float from = Of(rect.anchorMin, axis) * room, to = Of(rect.anchorMax, axis) * room;
        // Where the pivot stands with an anchored position of 0, seen from the parent's pivot. In
        // a parent 200 wide with its pivot in the middle, anchors at 1 give -100 + 200 = 100.
        const float hangsAt = corner + from + (to - from) * pivot;
        if (parent->group && !(element && element->isIgnored)) {
          const Padding& padding = parent->group->padding;
          size = node.inLayout.size[axis];
          // Layouts count down from the top while y grows upward, hence the subtraction. With a
          // room of 200, the parent's pivot in the middle and a top padding of 10, a first child
          // 40 high with a middle pivot stands at -100 + 200 - 10 - 20 = 70.
          place = axis == 0 ? corner + padding.left + node.inLayout.start[0] + pivot * size
                            : corner + room - padding.top - node.inLayout.start[1] - (1 - pivot) * size;
          // Keeps the anchored position in step with the place that the layout chose; what was set
          // there is overwritten.
          Of(node.rect->anchoredPosition, axis) = place - hangsAt;
        } else {
          const FitToContent* fit = IfEnabled(rect.parts.fit);
          const bool fits = fit && (axis == 0 ? fit->width : fit->height) && Of(node.needed, axis) >= 0;
          size = fits ? Of(node.needed, axis) : to - from + Of(rect.size, axis);
          place = hangsAt + Of(rect.anchoredPosition, axis);
        }
      }
      if (node.group) {
        // Gathered again, since the list holds whatever the last group left in it.
        gather(node, axis);
        const Padding& padding = node.group->padding;
        const Vector2 room{node.size.x - padding.left - padding.right,
                           node.size.y - padding.top - padding.bottom};
        node.group->Arrange(axis, room, children);
        for (size_t i = 0; i < laidOut.size(); ++i) {
          // Arrange worked on copies. The children stand later in the list and read these values
          // when their turn comes.
          nodes[laidOut[i]].inLayout.size[axis] = children[i].size[axis];
          nodes[laidOut[i]].inLayout.start[axis] = children[i].start[axis];
        }
      }
    }
  }

  for (const Node& node : nodes) {
    RectTransform& rect = *node.rect;
    rect.area = {{-rect.pivot.x * node.size.x, -rect.pivot.y * node.size.y},
                 {(1 - rect.pivot.x) * node.size.x, (1 - rect.pivot.y) * node.size.y}};
    const Vector3 place = rect.transform->LocalPosition();
    // The topmost one is never moved, and the others keep their depth.
    if (node.parent >= 0 && Vector2(place) != node.place) {
      rect.transform->SetLocalPosition({node.place.x, node.place.y, place.z});
    }
    // Read back from the transform, so that the next layout compares with exactly what it reports.
    rect.placedAt = rect.transform->LocalPosition();
    rect.placedPosition = rect.anchoredPosition;
    rect.isSettled = true;
  }
}

}  // namespace engine
