/*
 * Keeps a graph of waypoints whose connections are entered on both sides, and searches it for the
 * shortest route. The search stores its costs and parents in the waypoints themselves, so each run
 * overwrites what the last one left there. The connecters tie a waypoint of their own to a node
 * they touch or, touching none, to the nearer one found to the left or right, which makes a moving
 * object part of the graph.
 */
#include "game/npc/waypoints/Waypoint.h"

#include <algorithm>
#include <unordered_set>

#include "engine/object/TypeTable.h"
#include "engine/physics/Physics2D.h"

namespace VesperinYsra {

namespace {
constexpr const char* nodeName = "Node";  ///< of the layer, and of the tag
constexpr float nodeSearchRadius = 1, nodeSearchLength = 5;
}  // namespace

COMPONENT(Waypoint, Component) {
  FIELD(connectedWaypoints);
  FIELD(name);
}

COMPONENT(PathFinder, Component) {}
COMPONENT(PathConnecter, Component) { STATE(connectedNode); }
COMPONENT(CharacterPathConnecter, PathConnecter) {}

void Waypoint::OnCreated() {
  std::erase(connectedWaypoints, Ref<Waypoint>());
  // A connection entered on one side only becomes mutual here: the entry is found in this list
  // already, and just the way back is added.
  for (const Ref<Waypoint>& other : std::vector(connectedWaypoints)) ConnectToWaypoint(other);
}

void Waypoint::ConnectToWaypoint(Ref<Waypoint> other) {
  if (!other) return;
  if (!std::ranges::count(connectedWaypoints, other)) connectedWaypoints.push_back(other);
  if (!std::ranges::count(other->connectedWaypoints, Ref<Waypoint>(this)))
    other->connectedWaypoints.push_back(this);
  connectToWaypoint = nullptr;
}

void Waypoint::RemoveConnectionToWaypoint(Ref<Waypoint> other) {
  std::erase(connectedWaypoints, other);
  if (other) std::erase(other->connectedWaypoints, Ref<Waypoint>(this));
  removeConnectionToWaypoint = nullptr;
}

Waypoint& Waypoint::AttachNewWaypoint() {
  SceneObject& made = SceneObject::Create(object->name + "." + std::to_string(transform->ChildCount() + 1),
                                          transform->Parent());
  made.GetTransform().SetLocalPosition({0, 1, 0});
  waypointBrance.push_back(made);
  Waypoint& waypoint = made.AddComponent<Waypoint>();
  ConnectToWaypoint(waypoint);
  return waypoint;
}

// An A* search: Fcost adds the length walked so far to the straight distance to the goal, which is
// never longer than the real way, so the first arrival at the goal is the shortest. Both ends must
// be set. The result runs from start to goal inclusive, holds one entry if they are the same, and
// is empty if they are not connected.
std::vector<Ref<Transform>> PathFinder::FindPath(Ref<Waypoint> start, Ref<Waypoint> goal) const {
  const auto distance = [](const Waypoint& a, const Waypoint& b) {
    return Distance(a.transform->Position(), b.transform->Position());
  };
  // The route is read back along the parents until one is null, so a parent left by an earlier
  // search would carry it past the start.
  start->pathParentNode = nullptr;
  start->Gcost = 0;
  std::vector<Waypoint*> open{start.Get()};
  std::unordered_set<const Waypoint*> closed;
  while (!open.empty()) {
    Waypoint* current = *std::ranges::min_element(open, {}, &Waypoint::Fcost);
    if (goal == current) {
      std::vector<Ref<Transform>> route;
      for (; current; current = current->pathParentNode.Get())
        route.insert(route.begin(), current->transform);
      return route;
    }
    std::erase(open, current);
    closed.insert(current);
    for (const Ref<Waypoint>& neighbour : current->connectedWaypoints) {
      if (!neighbour || closed.contains(neighbour.Get())) continue;
      const float cost = current->Gcost + distance(*current, *neighbour);
      const bool isOpen = std::ranges::count(open, neighbour.Get());
      // Costs count only while the waypoint is open; otherwise they stem from an earlier search
      // and are overwritten. An open one with Gcost 5 gets a new parent when reached at 4, but not
      // at 6.
      if (isOpen && cost >= neighbour->Gcost) continue;
      neighbour->Gcost = cost;
      neighbour->Hcost = distance(*neighbour, *goal);
      neighbour->Fcost = cost + neighbour->Hcost;
      neighbour->pathParentNode = current;
      if (!isOpen) open.push_back(neighbour.Get());
    }
  }
  return {};
}

void PathConnecter::OnFrame() {
  if (!inCollider) FindClosestNode();
}

void PathConnecter::FindClosestNode() {
  const Vector3 position = transform->Position();
  const auto cast = [&](float side) {
    return Physics2D::CircleCast(position, nodeSearchRadius, {side, 0}, nodeSearchLength,
                                 LayerMask::Of(nodeName));
  };
  const auto distance = [&](const RaycastHit2D& hit) {
    if (!hit) return INFINITY;
    const Vector3 way = hit.collider->transform->Position() - position;
    // Height is left out of the comparison: a node 3 away in x and 4 in z counts as 5, however
    // high it lies.
    return std::hypot(way.x, way.z);
  };
  const RaycastHit2D left = cast(-1), right = cast(1);
  // A miss counts as infinitely far, so one hit wins against none, while two misses are equal and
  // keep the present connection.
  if (distance(left) != distance(right))
    ConnectNode(*(distance(left) < distance(right) ? left : right).collider);
}

bool PathConnecter::ConnectNode(Collider2D& node) {
  if (previousConnectedNode == &node) return false;
  // Must run before connectedNode is replaced, or the old node would keep its way back to ownNode.
  ownNode->RemoveConnectionToWaypoint(connectedNode);
  ownNode->connectedWaypoints.clear();
  connectedNode = node.GetComponent<Waypoint>();
  ownNode->ConnectToWaypoint(connectedNode);
  previousConnectedNode = node;
  return true;
}

void PathConnecter::OnTriggerStay(Collider2D&, Collider2D& other) {
  // The first touch connects; further nodes are ignored until one is left, and OnFrame does not
  // search meanwhile.
  if (other.object->HasTag(nodeName) && !std::exchange(inCollider, true)) ConnectNode(other);
}

void PathConnecter::OnTriggerExit(Collider2D&, Collider2D& other) {
  if (other.object->HasTag(nodeName)) inCollider = false;
}

bool CharacterPathConnecter::ConnectNode(Collider2D& node) {
  // Listeners hear of real changes only, and find connectedNode already updated.
  if (!PathConnecter::ConnectNode(node)) return false;
  NewConnectedNode(*this);
  return true;
}

}  // namespace VesperinYsra
