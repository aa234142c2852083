#pragma once

#include <vector>

#include "game/npc/grid/GridNetwork.h"

namespace VesperinYsra {

class IZuviTarget;

/// Runs straight along the connections of a network in their listed order, lap after lap.
class GridWalker : public Component {
 public:
  using ReachedPointHandler = Event<GridWalker&, GridPoint&>;

  ReachedPointHandler ReachedPoint;
  Ref<GridNetwork> grid;
  /// Static: backward.
  VesperinYsra::MoveDirectionType MoveDirectionType = VesperinYsra::MoveDirectionType::Forward;
  Ref<GridConnection> ActiveSegment;  ///< none: the first one
  float speed = 0;                    ///< units a second
  Ref<IZuviTarget> ZuviTarget;        ///< beside it, if there is one

  bool IsZuviTarget() const { return bool(ZuviTarget); }
  Vector3 MoveDirection() const {
    return RunsForward() ? ActiveSegment->Forward() : ActiveSegment->Backward();
  }
  bool BypassesTarget(Vector3 position, Vector3 target) const {
    return Dot(MoveDirection(), target - position) < 0;
  }
  void SetupNextTarget();

  void OnCreated() override;
  void OnFrame() override;

 private:
  bool RunsForward() const { return MoveDirectionType == VesperinYsra::MoveDirectionType::Forward; }
};

/// Spreads copies of a walker evenly over a network that is one closed loop, and runs them together.
class GridObjectsStream : public Component {
 public:
  Ref<GridNetwork> grid;
  Ref<SceneObject> walkerTemplate;  ///< with a GridWalker on its root
  int count = 0;
  float speed = 0;
  VesperinYsra::MoveDirectionType MoveDirectionType = VesperinYsra::MoveDirectionType::Forward;
  std::vector<Ref<GridWalker>> walkers;

  void StartWalkers() { SetWalkersSpeed(speed); }
  void StopWalkers() { SetWalkersSpeed(0); }
  void ChangeWalkersDirection(VesperinYsra::MoveDirectionType direction);

  void OnCreated() override;

 protected:
  virtual void Walker_ReachedPoint(GridWalker& /*walker*/, GridPoint& /*point*/) {}
  /// For each new walker, before it gets its network, connection, direction and speed.
  virtual void SetupWalker(GridWalker& /*walker*/, GridConnection& /*gridConnection*/) {}

 private:
  void CreateWalker(Vector3 position, GridConnection& connection);
  void SetWalkersSpeed(float walkerSpeed);
};

}  // namespace VesperinYsra
