/*
 * Implements the nodes of a grid network and the occupancy marker beside them; a point finds its
 * marker on its own object when it is created.
 */
#include "game/npc/grid/GridPoint.h"

#include "engine/object/TypeTable.h"
#include "game/npc/grid/GridConnection.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

COMPONENT(GridIntersection, Component) {
  FIELD(occupant);
  FIELD(onOccupyActions);
  FIELD(onFreeActions);
  STATE(IsOccupied);
}

COMPONENT(GridPoint, Component) {
  FIELD(title);
  FIELD(connections);
}

void GridIntersection::Occupy(Ref<SceneObject> newOccupant) {
  // Replaces an earlier occupant without a test, so callers check IsFree first. It is set before
  // the actions run, so they find the intersection occupied.
  occupant = newOccupant;
  if (onOccupyActions) GameAction::ActivateAllGameActions(onOccupyActions);
}

void GridIntersection::Free() {
  occupant = nullptr;
  if (onFreeActions) GameAction::ActivateAllGameActions(onFreeActions);
}

void GridPoint::OnCreated() { intersection = GetComponent<GridIntersection>(); }

// A title of 7 gives gridpoint_7.
std::string GridPoint::Title() const { return title.empty() ? object->name : "gridpoint_" + title; }

Ref<GridConnection> GridPoint::ConnectionTo(const Ref<GridPoint>& other) const {
  for (const Ref<GridConnection>& connection : connections) {
    // Direction is ignored, so the result may be closed toward the other point.
    if (connection && connection->ContainsGridPoint(other)) return connection;
  }
  return nullptr;
}

void GridPoint::ClearCosts() {
  Gcost = Hcost = 0;
  // The search marks stay, as the next search has a new number.
  pathParentNode = nullptr;
}

}  // namespace VesperinYsra
