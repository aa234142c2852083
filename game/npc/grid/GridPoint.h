#pragma once

#include <string>
#include <vector>

#include "game/common/Engine.h"

namespace VesperinYsra {

class EventAction;
class GridConnection;

/// Beside a point: who stands on it, so that grid platforms keep out of each other's way.
class GridIntersection : public Component {
 public:
  Ref<SceneObject> occupant;
  Ref<EventAction> onOccupyActions, onFreeActions;

  bool IsOccupied() const { return bool(occupant); }
  bool IsFree() const { return !occupant; }
  void Occupy(Ref<SceneObject> newOccupant);
  void Free();
};

/// A node of a grid network.
class GridPoint : public Component {
 public:
  std::string title;
  std::vector<Ref<GridConnection>> connections;  ///< that touch it; its network adds those left out
  Ref<GridIntersection> intersection;

  // What the last search left here.
  float Gcost = 0;  ///< length of the best known route from the start
  float Hcost = 0;  ///< straight distance to the goal
  Ref<GridPoint> pathParentNode;

  std::string Title() const;
  Vector3 Position() const { return transform->Position(); }
  bool IsIntersection() const { return connections.size() >= 3 && intersection; }
  /// The first of its connections that touches the other point, or none.
  Ref<GridConnection> ConnectionTo(const Ref<GridPoint>& other) const;
  float Fcost() const { return Gcost + Hcost; }
  void ClearCosts();

  void OnCreated() override;

 private:
  friend class GridNetwork;
  uint64_t reachedInSearch = 0, closedInSearch = 0;  ///< numbers of searches, so that no mark needs clearing
};

using GridPath = std::vector<Ref<GridPoint>>;

}  // namespace VesperinYsra
