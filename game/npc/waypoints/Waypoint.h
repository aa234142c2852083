#pragma once

#include <string>
#include <vector>

#include "game/common/Engine.h"

// An older way to move characters, beside the grid network: a graph of waypoints, its search, and what hooks
// moving things into it.

namespace VesperinYsra {

class Waypoint : public Component {
 public:
  std::vector<Ref<Waypoint>> connectedWaypoints;  ///< in a scene, one side of a link is enough
  std::string name;

  // What the last search that came here left.
  float Gcost = 0, Hcost = 0, Fcost = 0;
  Ref<Waypoint> pathParentNode;

  // --- For laying out a graph
  std::vector<Ref<SceneObject>> waypointBrance;  ///< made by AttachNewWaypoint
  Ref<Waypoint> connectToWaypoint, removeConnectionToWaypoint;

  void ConnectToWaypoint(Ref<Waypoint> other);
  void RemoveConnectionToWaypoint(Ref<Waypoint> other);
  Waypoint& AttachNewWaypoint();
  void RemoveWaypoint(int index) { Destroy(waypointBrance.at(index)); }

  void OnCreated() override;
};

class PathFinder : public Component {
 public:
  static inline Ref<PathFinder> Instance;

  /// A shortest route, with start and goal. Empty when there is none.
  std::vector<Ref<Transform>> FindPath(Ref<Waypoint> start, Ref<Waypoint> goal) const;

  void OnCreated() override { Instance = this; }
};

/// Keeps the waypoint of a moving object linked to the nearest node.
class PathConnecter : public Component {
 public:
  using PathConnecterEvent = Event<PathConnecter&>;

  PathConnecterEvent NewConnectedNode;
  Ref<Waypoint> connectedNode;
  bool inCollider = false;  ///< inside the trigger of a node

  virtual void FindClosestNode();
  /// False when it is linked to this one already.
  virtual bool ConnectNode(Collider2D& node);

  void OnFirstFrame() override { ownNode = GetComponent<Waypoint>(); }
  void OnFrame() override;
  void OnTriggerStay(Collider2D& own, Collider2D& other) override;
  void OnTriggerExit(Collider2D& own, Collider2D& other) override;

 private:
  Ref<Collider2D> previousConnectedNode;
  Ref<Waypoint> ownNode;
};

/// Also raises NewConnectedNode.
class CharacterPathConnecter : public PathConnecter {
 public:
  bool ConnectNode(Collider2D& node) override;
};

}  // namespace VesperinYsra
