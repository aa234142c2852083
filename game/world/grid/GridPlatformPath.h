#pragma once

#include <vector>

#include "game/npc/grid/GridConnection.h"

namespace VesperinYsra::NPC::Platform {

class GridPlatform;

struct GridPlatformCheckpoint {
  Ref<GridPoint> point;
  Ref<EventAction> onEnterAction, onExitAction;
};

/// A connection like any other.
class GridPlatformSegment : public GridConnection {
 public:
  float tresshold = 0.5f;  ///< nothing reads it
};

/// The route of a grid platform, and where on it that is. A connection leads from each checkpoint to the next,
/// and starts at the earlier one.
struct GridPlatformPath {
  using CheckpointEventHandler = Event<const GridPlatformCheckpoint&>;
  CheckpointEventHandler OnReachPoint, OnExitPoint;

  std::vector<GridPlatformCheckpoint> checkpoints;
  int startPoint = 0;  ///< the scene places the platform there

  Ref<GridConnection> Connection;                       ///< that is travelled, or was last
  const GridPlatformCheckpoint* Current = nullptr;      ///< null between two
  const GridPlatformCheckpoint* LastReached = nullptr;  ///< that it left last
  float Interpolation = 0;                              ///< the path value on Connection

  void Init(GridPlatform& owner);
  /// On a checkpoint: leaves it by the connection that the stick or the automatic direction chooses, if any.
  Ref<GridConnection> GetConnection();
  void ExitPoint();
  void ReachPoint(const Ref<GridPoint>& point);
  void ReachPoint(const GridPlatformCheckpoint& checkpoint);
  /// -1 for none.
  int GetIndexOfGridPoint(const Ref<GridPoint>& gridpoint) const;
  /// None at the end of the route. Between two checkpoints: the one that lies that way.
  Ref<GridPoint> NextPoint(bool forward) const;
  auto begin() const { return checkpoints.begin(); }
  auto end() const { return checkpoints.end(); }

 private:
  bool TryLeave(bool forward);

  Ref<GridPlatform> platform;
};

/// From its start towards its end, at a path value.
Vector2 DirectionAt(const GridConnection& connection, float pathValue);

}  // namespace VesperinYsra::NPC::Platform
