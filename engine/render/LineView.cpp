/*
 * Collects the lines a derived class gives in AddLines and draws each as a quad of its own. They
 * are gathered first because the number of quads must be known when the run is taken.
 */
#include "engine/render/LineView.h"

namespace engine {

COMPONENT(LineView, Renderer) { FIELD(width); }

Bounds LineView::GetBounds() const {
  // Which lines there are is known only in Draw, so the bounds reach far out in x and y.
  constexpr float everywhere = 1e5f;
  const Vector3 middle = transform->Position(), reach{everywhere, everywhere, 0};
  return {middle - reach, middle + reach};
}

void LineView::Draw(DrawList& list, const Camera&) {
  struct Lines : LineSink {
    struct Line {
      Vector3 from, to;
      Color color;
    };
    std::vector<Line> all;
    void Line(Vector3 from, Vector3 to, Color color) override { all.push_back({from, to, color}); }
  } lines;
  AddLines(lines);
  if (lines.all.empty()) return;
  DrawList::Run run = list.AddQuads(OwnPaint(), lines.all.size());
  Vertex* vertex = run.vertices.data();
  for (const auto& line : lines.all) {
    // At a width of 0.03, a line along x gets an aside of (0, 0.015).
    const Vector2 along = Vector2(line.to - line.from).Normalized() * (width / 2);
    const Vector3 aside{-along.y, along.x, 0};
    for (const Vector3& place : {line.from - aside, line.from + aside, line.to + aside, line.to - aside}) {
      *vertex++ = {place, {}, line.color, run.values};
    }
  }
}

}  // namespace engine
