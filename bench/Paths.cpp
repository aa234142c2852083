/*
 * Builds a full grid of points, each lying on one column and one row, and times the search between
 * the first and the last point.
 */
#include "bench/Bench.h"
#include "game/npc/grid/GridNetwork.h"

using namespace VesperinYsra;

// The shortest way across a grid network of 40 x 25 points, corner to corner.
BENCH(paths) {
  constexpr int columns = 40, rows = 25;
  SceneObject& root = SceneObject::Create("Grid");
  root.SetActive(false);
  GridNetwork& grid = root.AddComponent<GridNetwork>();
  grid.lines.resize(columns + rows);
  for (int y = 0; y < rows; ++y) {
    for (int x = 0; x < columns; ++x) {
      GridPoint& point = SceneObject::Create("Point", grid.transform).AddComponent<GridPoint>();
      point.transform->SetPosition(Vector2(float(x), float(y)));
      grid.lines[x].through.push_back(point);
      grid.lines[columns + y].through.push_back(point);
    }
  }
  root.SetActive(true);
  GridPath path;
  const double seconds = MedianSeconds(
      500, [&] { path = GridNetwork::Pathfind(grid.points.front(), grid.points.back(), grid); });
  // 39 steps across and 24 up visit 64 points, both ends included.
  Require(path.size() == columns + rows - 1, "the route is a shortest one");
  Print({.name = "paths", .value = seconds * 1e3, .unit = "ms", .atMost = 0.1});
}
