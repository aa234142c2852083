#include "game/world/grid/GridPlatformPath.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/scripting/EventAction.h"
#include "game/services/input/Steering.h"
#include "game/world/grid/GridPlatform.h"

namespace VesperinYsra::NPC::Platform {

RECORD(GridPlatformCheckpoint) {
  FIELD(point);
  FIELD(onEnterAction);
  FIELD(onExitAction);
}

RECORD(GridPlatformPath) {
  FIELD(checkpoints);
  FIELD(startPoint);
}

COMPONENT(GridPlatformSegment, GridConnection) { FIELD(tresshold); }

Vector2 DirectionAt(const GridConnection& connection, float pathValue) {
  return connection.type == GridConnectionType::Linear ? connection.Forward()
                                                       : connection.GetDirectionOnCurve(pathValue);
}

void GridPlatformPath::Init(GridPlatform& owner) {
  platform = owner;
  if (startPoint < 0 || startPoint >= int(checkpoints.size()))
    return Log::Error("Platform start index out of path range.", &owner);
  Current = LastReached = &checkpoints[size_t(startPoint)];
}

Ref<GridConnection> GridPlatformPath::GetConnection() {
  return !Current || TryLeave(false) || TryLeave(true) ? Connection : nullptr;
}

bool GridPlatformPath::TryLeave(bool forward) {
  using Direction = GridPlatform::AutoMoveDirection;
  if (Current == (forward ? &checkpoints.back() : &checkpoints.front())) return false;
  const Ref<GridPoint> here = Current->point, there = (forward ? Current + 1 : Current - 1)->point;
  const Ref<GridConnection> connection = here->ConnectionTo(there);
  const Ref<GridPoint> earlier = forward ? here : there, later = forward ? there : here;
  if (!connection || connection->start.point != earlier) {
    Log::Error(earlier->Title() + " needs a connection that starts there and leads to " + later->Title() +
                   ", its next checkpoint",
               platform.Get());
    return false;
  }
  const Vector2 way = forward ? DirectionAt(*connection, 0) : -DirectionAt(*connection, 1);
  const Direction automatic = platform->autoMoveDirection;
  const bool wants = automatic == Direction::Manual ? Dot(way, Steering::Direction()) > 0
                                                    : (automatic == Direction::Forward) == forward;
  if (!wants) return false;
  Log::Info("Platform: " + platform->object->name + (forward ? " Go foward " : " Go backward ") +
                there->object->name + " from point: " + here->object->name,
            platform.Get());
  ExitPoint();
  Connection = connection;
  Interpolation = forward ? 0 : 1;
  connection->currentMoveDirection = forward ? MoveDirectionType::Forward : MoveDirectionType::Backward;
  return true;
}

void GridPlatformPath::ExitPoint() {
  LastReached = std::exchange(Current, nullptr);
  OnExitPoint(*LastReached);
}

void GridPlatformPath::ReachPoint(const Ref<GridPoint>& point) {
  ReachPoint(checkpoints.at(size_t(GetIndexOfGridPoint(point))));
}

void GridPlatformPath::ReachPoint(const GridPlatformCheckpoint& checkpoint) {
  Current = &checkpoint;
  OnReachPoint(checkpoint);
}

Ref<GridPoint> GridPlatformPath::NextPoint(bool forward) const {
  if (!Current && Connection) return forward ? Connection->end.point : Connection->start.point;
  // There is no current one before the platform is first switched on.
  const GridPlatformCheckpoint* here = Current ? Current : &checkpoints.at(size_t(startPoint));
  const GridPlatformCheckpoint& end = forward ? checkpoints.back() : checkpoints.front();
  return here == &end ? nullptr : (forward ? here + 1 : here - 1)->point;
}

int GridPlatformPath::GetIndexOfGridPoint(const Ref<GridPoint>& gridpoint) const {
  const auto found = std::ranges::find(checkpoints, gridpoint, &GridPlatformCheckpoint::point);
  return found == checkpoints.end() ? -1 : int(found - checkpoints.begin());
}

}  // namespace VesperinYsra::NPC::Platform
