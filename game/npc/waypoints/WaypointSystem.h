#pragma once

#include <string>
#include <vector>

#include "game/npc/waypoints/Waypoint.h"

// Helps for laying out groups of waypoints. Nothing of them acts while the game runs.

namespace VesperinYsra {

/// A row of waypoints below its object.
class WaypointGridManager : public Component {
 public:
  std::string name;
  std::vector<Ref<SceneObject>> waypoints;

  /// Linked to the last one.
  Waypoint& AddWaypoint();
  void RemoveWaypoint(int index) { Destroy(waypoints.at(index)); }
};

/// Groups of waypoints that are plain records.
class WaypointSystem : public Component {
 public:
  struct Waypoint {
    std::string name;
    Vector3 position;  ///< in the system's own space
    Vector3 offsetFromCenterHandle;
    bool isSelected = false;
    std::vector<std::string> connectedWaypoints;  ///< by name
  };
  struct Grid {
    std::string name;
    bool editGrid = false, handlesOn = false, hideGrid = false;
    std::vector<Waypoint> waypoints;
    Vector3 handleCenterPosition;

    /// "WP " and the index; links follow.
    void UpdateWaypointNames();
    static void ConnectWaypoints(Waypoint* wp1, Waypoint* wp2);
    static void RemoveConnectionBetweenWaypoints(Waypoint& wp1, Waypoint& wp2);
    void RemoveSelectedWaypoints();
    /// True when no waypoint bears the name, so that only links can.
    bool NameStillInConnectedWaypoints(const std::string& waypointName) const;
    /// Removes the first link that leads nowhere.
    void UpdateConnectedWaypoints();
  };

  std::vector<Grid> grids;

  bool IsInEditGridMode() const;
  Vector3 InverseTransformPoint(Vector3 point) const { return transform->ToLocal(point); }
};

}  // namespace VesperinYsra
