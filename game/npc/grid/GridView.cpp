#include "engine/render/LineView.h"
#include "game/npc/grid/GridNetwork.h"

namespace VesperinYsra {

/// Draws the network beside it, for laying it out: points as crosses, connections white, one-way ones yellow and
/// closed ones red.
class GridView : public LineView {
 protected:
  void AddLines(LineSink& lines) override;
};

COMPONENT(GridView, LineView) {}

void GridView::AddLines(LineSink& lines) {
  constexpr float crossSize = 0.15f;
  constexpr int curveSegments = 16;
  const Color colors[] = {{1, 0.2f, 0.2f, 1}, {1, 0.9f, 0.2f, 1}, Color::White()};  // by open directions

  const GridNetwork& grid = *GetComponent<GridNetwork>();
  for (const Ref<GridPoint>& point : grid.points) {
    for (const Vector3 arm : {Vector3(crossSize, crossSize), Vector3(crossSize, -crossSize)}) {
      lines.Line(point->Position() - arm, point->Position() + arm, Color::White());
    }
  }
  for (const Ref<GridConnection>& connection : grid.connections) {
    for (int i = 0; i < curveSegments; ++i) {
      lines.Line(connection->GetInterpolatedPosition(float(i) / curveSegments),
                 connection->GetInterpolatedPosition(float(i + 1) / curveSegments),
                 colors[connection->forwardTraversable + connection->backwardTraversable]);
    }
  }
}

}  // namespace VesperinYsra
