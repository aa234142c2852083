#pragma once

#include <vector>

#include "game/npc/grid/GridObject.h"
#include "game/npc/grid/HoldConditions.h"

namespace VesperinYsra {

struct GridObjectCheckpoint {
  Ref<GridPoint> point;
  bool triggerAction = false;
  Ref<EventAction> actionsOnReach;
  bool changeState = false;
  Ref<GridObjectBaseState> newState;
  bool overrideSpeed = false;
  float speed = 0;  ///< from the last point before it, until a checkpoint is the target again

  void OnReach() const;
};

/// Travels from checkpoint to checkpoint by the shortest routes, round and round or back and forth. Entered
/// again after another state, it goes on where it was.
class GridObjectPatrol : public GridObjectBaseState {
 public:
  std::vector<GridObjectCheckpoint> checkpoints;
  float moveSpeed = 5;   ///< units a second; on a curve, path value in each connectionTime
  bool reverse = false;  ///< back and forth

  int CheckpointIdx = 0;  ///< of the one that it travels to
  GridPath path;          ///< to that one
  int TargetIdx = 0;
  Ref<GridPoint> TargetPoint;
  float speed = 0;

  void Init() override;
  void Enter() override;
  void UpdateState() override;

 private:
  enum class Phase { Travelling, WaitingForRoute, Resting };

  void MoveStraight();
  void MoveAlongCurve();
  void SetupNextTarget();
  void SelectNextCheckpoint();
  void FindRoute();
  void HeadFor(int index);
  void FollowCurve(Ref<GridConnection> connection);
  void TakeCheckpointSpeed();

  Phase phase = Phase::WaitingForRoute;
  RouteFinder routes;
  Vector3 moveDirection;
  Ref<GridConnection> curve;  ///< none on a straight move
  float pathValue = 0;
  float moveSign = 0;  ///< 1 toward the curve's end, -1 toward its start
};

/// Stands still for a time, until some actions have completed, or until the state is changed from outside.
class GridObjectHold : public GridObjectBaseState {
 public:
  HoldState holdType = HoldState::Infinite;
  float holdTime = 0;  ///< seconds
  std::vector<Ref<EventAction>> conditions;
  Ref<GridObjectBaseState> newState;  ///< none: the previous one

  float timePassed = 0;

  int ConditionsMetCount() const { return completed.DoneCount(); }
  bool ConditionsMet() const { return completed.AllDone(); }

  void Enter() override;
  void UpdateState() override;

 private:
  void End();

  HoldConditions completed;
};

}  // namespace VesperinYsra
