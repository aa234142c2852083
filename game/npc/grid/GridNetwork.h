#pragma once

#include <vector>

#include "game/npc/grid/GridConnection.h"

namespace VesperinYsra {

/// Points and the connections between them, along which people, platforms and walkers move.
///
///     Way: GridNetwork lines=(through=[A, B, C])
///       A: at 0 0 GridPoint
///       B: at 4 0 GridPoint
///       C: at 4 3 GridPoint
///       Leap: GridConnection type=Curve start=(point=../C localTangent=-1 2) end=(point=../A localTangent=0 3)
class GridNetwork : public Component {
 public:
  /// Straight connections from each point to the next.
  struct Line {
    GridPath through;
    bool oneWay = false;
  };

  GridPath points;                               ///< left empty: all that lie below it
  std::vector<Ref<GridConnection>> connections;  ///< likewise; those of the lines come first
  std::vector<Line> lines;

  /// A shortest route by straight distances, with start and goal. Empty when there is none.
  static GridPath Pathfind(Ref<GridPoint> start, Ref<GridPoint> goal, Ref<GridNetwork> grid);
  /// The route that the last search found to a point.
  static GridPath CreatePath(Ref<GridPoint> goalNode);
  static void AddNodeToPath(Ref<GridPoint> node, GridPath& path);
  /// Depth is ignored. None in a network without points.
  Ref<GridPoint> ClosestGridPoint(Vector3 position);

  /// Fills in the lists, its own and those of its points, once. Call it before reading them in OnCreated.
  void CompleteLists();

  void OnCreated() override { CompleteLists(); }

 private:
  bool listsAreComplete = false;
};

/// Asks for the routes of one mover. A blocked route is logged once and searched again after a pause.
class RouteFinder {
 public:
  /// Empty while there is none: stay, and ask again.
  GridPath Find(const Component& mover, Ref<GridPoint> start, Ref<GridPoint> goal, Ref<GridNetwork> grid);
  /// The next question is answered at once.
  void Reset() { *this = {}; }

 private:
  bool isBlocked = false;
  double nextSearch = 0;  ///< in scaled time
};

}  // namespace VesperinYsra
