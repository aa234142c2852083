#pragma once

#include "game/circuits/puzzles/PuzzleDisk.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

/// Moves a disk to its next point, or through waypoints. For those, the points of its track lie in their order
/// below a child "points" of the track.
class EventAction_MovePuzzleDisk : public EventAction {
 public:
  using Direction = Puzzle::MoveSettings::AutoMoveDirection;

  Ref<Puzzle::PuzzleDisk> puzzleDisk;
  Direction autoMoveDirection = Direction::Forward;  ///< without waypoints
  bool useWaypoints = false;
  std::vector<Ref<Puzzle::PuzzleStopPoint>> puzzleDiskWaypoints;

  void ActionCompleted() override;
  void OnDestroyed() override;
  bool EverCompletes() const override { return bool(puzzleDisk); }

 protected:
  void ActivationTime() override;

 private:
  Direction GetDirection(const Puzzle::PuzzleStopPoint& point) const;
  void DiskReachedPoint(Puzzle::PuzzleDisk& disk);
  void StopDriving();

  size_t currentWaypointTargetIndex = 0;
  bool isDriving = false;
};

/// Sets the speed of the selected disk and of its whole track. Only while the player is locked.
class EventAction_PuzzleDiskSpeedManipulator : public EventAction {
 public:
  Ref<Puzzle::PuzzleManager> puzzleManager;
  float speed = 1;

 protected:
  void ActivationTime() override;
};

/// Enters a puzzle that is not solved yet, or leaves it.
class EventAction_PuzzleToggle : public EventAction {
 public:
  Ref<Puzzle::PuzzleManager> puzzle;
  bool autoInteract = false;
  bool useInternalTransition = false;  ///< she walks to panelPosition, and lays her hand on it
  Ref<Transform> panelPosition;

  bool EverCompletes() const override { return false; }

 protected:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
