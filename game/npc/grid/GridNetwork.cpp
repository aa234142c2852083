/*
 * Turns the points, connections and lines of a network into a graph and searches it for shortest
 * routes with A*. CompleteLists has to run before a search, because it makes the connections of
 * the lines and enters connections in the points they touch; Pathfind and ClosestGridPoint call it
 * themselves. Pathfind leaves costs and parents in the points, and CreatePath follows those
 * parents back from the goal. RouteFinder stands between a mover and Pathfind and spaces out the
 * searches while a route is blocked.
 */
#include "game/npc/grid/GridNetwork.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"

namespace VesperinYsra {

namespace {

constexpr float blockedRoutePause = 0.5f;  ///< seconds

template <class T>
std::vector<Ref<T>> ListedOrBelow(const GridNetwork& network, const std::vector<Ref<T>>& listed) {
  // A single listed entry is enough to turn off the search below the network, so a partly filled
  // list is taken as it stands.
  return listed.empty() ? network.GetComponentsInChildren<T>(true) : listed;
}

template <class T>
bool Contains(const std::vector<Ref<T>>& list, const Ref<T>& entry) {
  return std::ranges::find(list, entry) != list.end();
}

void CheckNetwork(const GridNetwork& network, ContentReport& report) {
  const GridPath points = ListedOrBelow(network, network.points);
  GridPath joined;
  const auto join = [&](const Ref<GridPoint>& point) {
    if (!point) return report.Add("one of its connections lacks a point");
    if (Contains(joined, point)) return;
    joined.push_back(point);
    if (!Contains(points, point))
      report.Add("the point " + point->object->name + " is not listed in its points");
  };
  for (const GridNetwork::Line& line : network.lines) {
    if (line.through.size() < 2) {
      report.Add("a line needs two points", "lines");
    } else {
      std::ranges::for_each(line.through, join);
    }
  }
  for (const Ref<GridConnection>& connection : ListedOrBelow(network, network.connections)) {
    // A null connection is passed on as two missing points, so it is reported instead of
    // dereferenced.
    join(connection ? connection->start.point : nullptr);
    join(connection ? connection->end.point : nullptr);
  }
  if (points.empty()) report.Add("it has no points");
  for (const Ref<GridPoint>& point : points) {
    if (!point) continue;
    if (points.size() > 1 && !Contains(joined, point)) {
      report.Add("the point " + point->object->name + " is not joined to any other");
    }
    for (const Ref<GridConnection>& connection : point->connections) {
      if (connection && connection->ContainsGridPoint(point)) continue;
      report.Add("the point " + point->object->name + " lists a connection that does not touch it");
    }
  }
}

ContentRule<GridNetwork> pointsAreListedAndJoined(CheckNetwork);

}  // namespace

RECORD(GridNetwork::Line) {
  FIELD(through);
  FIELD(oneWay);
}

COMPONENT(GridNetwork, Component) {
  FIELD(points);
  FIELD(connections);
  FIELD(lines);
}

void GridNetwork::CompleteLists() {
  if (std::exchange(listsAreComplete, true)) return;
  points = ListedOrBelow(*this, points);
  std::erase(points, Ref<GridPoint>());
  // Copied before connections is cleared and before the lines add components, so it holds just the
  // connections that existed already.
  const std::vector<Ref<GridConnection>> written = ListedOrBelow(*this, connections);
  connections.clear();
  // The lines are used up, or a copy of this network would make their connections a second time.
  for (const Line& line : std::exchange(lines, {})) {
    // A line through A, B and C gives A-B and B-C. With fewer than two points the loop makes
    // nothing.
    for (size_t i = 1; i < line.through.size(); ++i) {
      auto& connection = object->AddComponent<GridConnection>();
      connection.Init(line.through[i - 1], line.through[i], GridConnectionType::Linear);
      connection.backwardTraversable = !line.oneWay;
      connections.push_back(connection);
    }
  }
  std::ranges::copy_if(written, std::back_inserter(connections), [](const auto& each) { return bool(each); });
  for (const Ref<GridConnection>& connection : connections) {
    for (const Ref<GridPoint>& point : {connection->start.point, connection->end.point}) {
      // The search walks along the lists of the points, so a connection missing there could not be
      // travelled. The check keeps those that were entered by hand from appearing twice.
      if (point && !Contains(point->connections, connection)) point->connections.push_back(connection);
    }
  }
}

GridPath GridNetwork::Pathfind(Ref<GridPoint> start, Ref<GridPoint> goal, Ref<GridNetwork> grid) {
  struct Open {
    float cost;
    GridPoint* point;
    bool operator<(const Open& other) const { return cost > other.cost; }  // the cheapest on top of the heap
  };
  // Points are marked with the number of the search that reached or closed them, so marks of
  // earlier searches do not count. Numbers start at 1, since 0 in a point means never. Both
  // statics are shared by all networks, so one search must end before another begins.
  static uint64_t search = 0;
  static std::vector<Open> open;  // keeps its memory from search to search

  grid->CompleteLists();
  for (const Ref<GridPoint>& point : grid->points) {
    if (point) point->ClearCosts();
  }
  const Vector3 goalPosition = goal->Position();
  // The start may lie outside the list of points. Its parent must be null, or AddNodeToPath would
  // walk on past it.
  start->ClearCosts();
  start->reachedInSearch = ++search;
  open.assign({{0, start.Get()}});

  while (!open.empty()) {
    std::pop_heap(open.begin(), open.end());
    GridPoint& current = *open.back().point;
    open.pop_back();
    // The straight distance to the goal never exceeds the remaining route, so the first time the
    // goal comes off the heap, its route is a shortest one.
    if (goal == &current) return CreatePath(goal);
    // A point that was reached again by a shorter route is in the heap twice.
    if (std::exchange(current.closedInSearch, search) == search) continue;

    const Vector3 position = current.Position();
    for (const Ref<GridConnection>& link : current.connections) {
      const GridConnection* connection = link.Get();
      if (!connection) continue;
      // A point that is not the end is taken for the start, which relies on the connection
      // touching it. CheckNetwork reports those that do not.
      const bool forward = connection->end.point != &current;
      if (!(forward ? connection->forwardTraversable : connection->backwardTraversable)) continue;
      GridPoint* neighbour = (forward ? connection->end : connection->start).point.Get();
      if (!neighbour || neighbour->closedInSearch == search) continue;

      const Vector3 there = neighbour->Position();
      const float cost = current.Gcost + Distance(position, there);
      // With A at 0 0, B at 4 0, C at 4 3 and a connection between A and C, a search from A to C
      // reaches B at cost 4 and C at 5. C has the lower total, 5 against 4 + 3, and the route is
      // A, C.
      if (neighbour->reachedInSearch == search && cost >= neighbour->Gcost) continue;
      neighbour->reachedInSearch = search;
      neighbour->Gcost = cost;
      neighbour->Hcost = Distance(there, goalPosition);
      neighbour->pathParentNode = current;
      open.push_back({neighbour->Fcost(), neighbour});
      std::push_heap(open.begin(), open.end());
    }
  }
  Log::Info("No path");
  return {};
}

GridPath GridNetwork::CreatePath(Ref<GridPoint> goalNode) {
  GridPath path;
  AddNodeToPath(goalNode, path);
  std::ranges::reverse(path);
  return path;
}

void GridNetwork::AddNodeToPath(Ref<GridPoint> node, GridPath& path) {
  // Goes from the goal back to the start, the point without a parent; CreatePath then reverses the
  // order.
  for (; node; node = node->pathParentNode) path.push_back(node);
}

Ref<GridPoint> GridNetwork::ClosestGridPoint(Vector3 position) {
  CompleteLists();
  Ref<GridPoint> closest;
  float least = INFINITY;
  for (const Ref<GridPoint>& point : points) {
    // A null entry counts as infinitely far and is never chosen. Of points equally near, the first
    // listed wins.
    const float distance = point ? Distance(Vector2(point->Position()), Vector2(position)) : INFINITY;
    if (distance >= least) continue;
    least = distance;
    closest = point;
  }
  return closest;
}

GridPath RouteFinder::Find(const Component& mover, Ref<GridPoint> start, Ref<GridPoint> goal,
                           Ref<GridNetwork> grid) {
  // A waiting patrol asks in every update. After a failure at 10.0 the answer stays empty without
  // a search until 10.5.
  if (isBlocked && Time::Now() < nextSearch) return {};
  GridPath path = start && goal ? GridNetwork::Pathfind(start, goal, grid) : GridPath();
  if (path.empty() && !isBlocked) {
    const auto name = [](const Ref<GridPoint>& point) { return point ? point->Title() : "no point"; };
    Log::Warning("The route from " + name(start) + " to " + name(goal) + " is blocked; waiting", &mover);
  }
  isBlocked = path.empty();
  nextSearch = Time::Now() + blockedRoutePause;
  return path;
}

}  // namespace VesperinYsra
