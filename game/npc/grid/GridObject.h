#pragma once

#include <optional>

#include "game/npc/grid/GridNetwork.h"

namespace engine {
class Rigidbody2D;
}

namespace VesperinYsra {

class EventAction;
class GridObject;

/// What a grid object does for a while. It lies on the grid object or below it.
class GridObjectBaseState : public Component {
 public:
  Ref<EventAction> onEnterActions, onExitActions;

  GridObject& Owner();

  virtual void UpdateState() = 0;
  virtual void Enter();
  virtual void Exit();
  /// In place of Enter, for the state in which its owner starts.
  virtual void Init() { Enter(); }

 private:
  Ref<GridObject> gridObject;
};

/// A thing that its states move along a grid network: a platform, a carrier, a cable car.
class GridObject : public Component {
 public:
  using GridObjectEvent = Event<>;
  using PointHandler = Event<GridPoint&>;
  using GridObjectPointHandler = Event<GridPoint&, GridObject&>;

  GridObjectEvent OnMoved;  ///< after each physics step's run, also without a move; only with usePhysics
  PointHandler ReachedPoint, ExitPoint;
  GridObjectPointHandler GridObjectReachedPoint;  ///< after ReachedPoint

  Ref<GridNetwork> grid;
  float gridPointTresshold = 0.05f;  ///< nearer than this is arrived
  bool startOnPoint = false;
  Ref<GridPoint> startPoint;
  Ref<GridConnection> startConnection;  ///< without startOnPoint
  Ref<GridObjectBaseState> startState;
  bool usePhysics = false;  ///< runs in physics steps and moves its body; else in frames, and its transform

  Ref<GridObjectBaseState> ActiveState, PreviousState;
  Ref<GridConnection> CurrentConnection;  ///< travelled now, or last
  float CurrentInterpolation = 0;         ///< the path value on it, if it is a curve
  Ref<GridPoint> LastPoint;

  /// Also to the active state, which is left and entered again.
  void ChangeState(Ref<GridObjectBaseState> newState);
  void ReturnPreviousState() { ChangeState(PreviousState); }

  bool OnPoint() const { return onPoint; }
  /// Leaving a point raises ExitPoint.
  void SetOnPoint(bool on);
  void OnReachedPoint(GridPoint& point);
  void OnExitPoint(GridPoint& point) { ExitPoint(point); }
  void OnMovedEvent() { OnMoved(); }

  bool ReachedTarget(Vector3 position) const;
  bool BypassedTarget(Vector3 position, Vector3 moveDirection) const;
  Vector3 GetMoveDirection(Vector3 destination) const;
  /// At once; with usePhysics, x and y follow when the step is solved.
  void MoveTo(Vector3 position);
  /// For subscribers of OnMoved: where it will be when this step is solved.
  Vector3 RequestedPosition() const { return requestedPosition.value_or(transform->Position()); }

  void OnCreated() override;
  void OnFirstFrame() override;
  void OnPhysicsStep() override;
  void OnFrame() override;

 private:
  bool onPoint = false;
  Ref<Rigidbody2D> body;
  std::optional<Vector3> requestedPosition;
};

}  // namespace VesperinYsra
