#pragma once

#include "engine/math/Curve.h"
#include "game/common/Engine.h"

namespace VesperinYsra::Circuit {

class ConnectedObject;

enum class ConnectedObjectState {
  OnPoint = 0,
  OnPath = 1,  ///< stopped between two points
  MoveForward = 2,
  MoveBackward = 3,
  OutsideGrid = 4,  ///< never entered
};

class ConnectedObjectStateBase {
 public:
  explicit ConnectedObjectStateBase(ConnectedObject& mover) : conn(mover) {}
  virtual ~ConnectedObjectStateBase() = default;

  virtual void OnEnter() {}
  virtual void OnFrame() {}
  virtual void OnPhysicsStep() {}
  virtual void OnExit() {}

 protected:
  ConnectedObject& conn;
};

/// Also passed through at each point on the way.
class ConnectedObjectStateOnPoint : public ConnectedObjectStateBase {
 public:
  using ConnectedObjectStateBase::ConnectedObjectStateBase;
  void OnEnter() override;
  void OnExit() override;
};

class ConnectedObjectStateOnPath : public ConnectedObjectStateBase {
 public:
  using ConnectedObjectStateBase::ConnectedObjectStateBase;
};

/// Travels one segment.
class ConnectedObjectStateMove : public ConnectedObjectStateBase {
 public:
  void OnEnter() override;
  void OnFrame() override;
  void OnPhysicsStep() override;
  void OnExit() override;

 protected:
  ConnectedObjectStateMove(ConnectedObject& mover, bool forward)
      : ConnectedObjectStateBase(mover), isForward(forward) {}

 private:
  /// False when it has arrived instead.
  bool Advance();

  const bool isForward;
  float motionTime = 1;
  Curve motionCurve;
  Vector3 lerpStart, lerpEnd;
  Vector3 transformedStartPoint, transformedEndPoint;  ///< the same in the world
};

class ConnectedObjectStateMoveForward : public ConnectedObjectStateMove {
 public:
  explicit ConnectedObjectStateMoveForward(ConnectedObject& mover) : ConnectedObjectStateMove(mover, true) {}
};

class ConnectedObjectStateMoveBackward : public ConnectedObjectStateMove {
 public:
  explicit ConnectedObjectStateMoveBackward(ConnectedObject& mover)
      : ConnectedObjectStateMove(mover, false) {}
};

}  // namespace VesperinYsra::Circuit
