#include "game/npc/waypoints/WaypointSystem.h"

#include <algorithm>
#include <map>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"

namespace VesperinYsra {

COMPONENT(WaypointGridManager, Component) {
  FIELD(name);
  FIELD(waypoints);
}

RECORD(WaypointSystem::Waypoint) {
  FIELD(name);
  FIELD(position);
  FIELD(offsetFromCenterHandle);
  FIELD(isSelected);
  FIELD(connectedWaypoints);
}

RECORD(WaypointSystem::Grid) {
  FIELD(name);
  FIELD(editGrid);
  FIELD(handlesOn);
  FIELD(hideGrid);
  FIELD(waypoints);
  FIELD(handleCenterPosition);
}

COMPONENT(WaypointSystem, Component) { FIELD(grids); }

Waypoint& WaypointGridManager::AddWaypoint() {
  const size_t count = transform->ChildCount();
  const Ref<Waypoint> last =
      count > 0 ? transform->Child(count - 1).object->GetComponent<Waypoint>() : nullptr;
  SceneObject& made = SceneObject::Create("W_" + std::to_string(count + 1), transform);
  waypoints.push_back(made);
  Waypoint& waypoint = made.AddComponent<Waypoint>();
  waypoint.ConnectToWaypoint(last);
  return waypoint;
}

void WaypointSystem::Grid::UpdateWaypointNames() {
  std::map<std::string, std::string> renamed;
  for (size_t i = 0; i < waypoints.size(); ++i) {
    const std::string newName = "WP " + std::to_string(i);
    renamed[std::exchange(waypoints[i].name, newName)] = newName;
  }
  for (Waypoint& waypoint : waypoints) {
    std::erase_if(waypoint.connectedWaypoints,
                  [&](const std::string& link) { return !renamed.contains(link); });
    for (std::string& link : waypoint.connectedWaypoints) link = renamed[link];
  }
}

void WaypointSystem::Grid::ConnectWaypoints(Waypoint* wp1, Waypoint* wp2) {
  if (!wp1 || !wp2) return Log::Info("ConnectWaypoint 1 or 2 is null!");
  RemoveConnectionBetweenWaypoints(*wp1, *wp2);
  wp1->connectedWaypoints.push_back(wp2->name);
  wp2->connectedWaypoints.push_back(wp1->name);
}

void WaypointSystem::Grid::RemoveConnectionBetweenWaypoints(Waypoint& wp1, Waypoint& wp2) {
  std::erase(wp1.connectedWaypoints, wp2.name);
  std::erase(wp2.connectedWaypoints, wp1.name);
}

void WaypointSystem::Grid::RemoveSelectedWaypoints() {
  std::erase_if(waypoints, [](const Waypoint& waypoint) { return waypoint.isSelected; });
}

bool WaypointSystem::Grid::NameStillInConnectedWaypoints(const std::string& waypointName) const {
  return std::ranges::find(waypoints, waypointName, &Waypoint::name) == waypoints.end();
}

void WaypointSystem::Grid::UpdateConnectedWaypoints() {
  for (Waypoint& waypoint : waypoints) {
    std::vector<std::string>& links = waypoint.connectedWaypoints;
    const auto loose =
        std::ranges::find_if(links, [&](const auto& link) { return NameStillInConnectedWaypoints(link); });
    if (loose == links.end()) continue;
    links.erase(loose);
    return;
  }
}

bool WaypointSystem::IsInEditGridMode() const { return std::ranges::any_of(grids, &Grid::editGrid); }

}  // namespace VesperinYsra
