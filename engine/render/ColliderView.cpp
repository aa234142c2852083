#include "engine/render/ColliderView.h"

#include "engine/physics/LineSink.h"
#include "engine/physics/Physics2D.h"

namespace engine {

COMPONENT(ColliderView, Renderer) {
  FIELD(solid);
  FIELD(triggers);
  FIELD(bounds);
  FIELD(width);
}

Bounds ColliderView::GetBounds() const {
  constexpr float everywhere = 1e5f;
  const Vector3 middle = transform->Position(), reach{everywhere, everywhere, 0};
  return {middle - reach, middle + reach};
}

void ColliderView::Draw(DrawList& list, const Camera&) {
  struct Lines : LineSink {
    struct Line {
      Vector3 from, to;
      Color color;
    };
    std::vector<Line> all;
    void Line(Vector3 from, Vector3 to, Color color) override { all.push_back({from, to, color}); }
  } lines;
  Physics2D::Draw(lines, {solid, triggers, bounds});
  if (lines.all.empty()) return;
  DrawList::Run run = list.AddQuads(OwnPaint(), lines.all.size());
  Vertex* vertex = run.vertices.data();
  for (const auto& line : lines.all) {
    const Vector2 along = Vector2(line.to - line.from).Normalized() * (width / 2);
    const Vector3 aside{-along.y, along.x, 0};
    for (const Vector3& place : {line.from - aside, line.from + aside, line.to + aside, line.to - aside}) {
      *vertex++ = {place, {}, line.color, run.values};
    }
  }
}

}  // namespace engine
