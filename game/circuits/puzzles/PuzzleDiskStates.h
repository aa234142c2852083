#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra::Puzzle {

class PuzzleDisk;
class PuzzleSegment;

enum class DiskState { OnPoint = 0, AlongPath = 1, Move = 2, Collision = 3, Return = 4, Proceed = 5 };

class PuzzleDiskBaseState {
 public:
  using DiskEvent = Event<PuzzleDisk&>;

  explicit PuzzleDiskBaseState(PuzzleDisk& owner) : disk(owner) {}
  virtual ~PuzzleDiskBaseState() = default;

  virtual void OnEnter() {}
  virtual void OnExit() {}
  virtual void OnFrame() = 0;
  /// Another disk has touched it. Only a disk that travels bounces.
  virtual void OnDiskCollision() {}

 protected:
  bool ReachedDestination() const;
  void HeadFor(const PuzzleSegment& segment, bool forward);
  /// One frame at its speed: towards the segment's end for a sign of 1, and its start for -1.
  void Slide(float sign);

  PuzzleDisk& disk;
};

class PuzzleDiskOnPoint : public PuzzleDiskBaseState {
 public:
  DiskEvent ReachedPointHandler, ExitPointHandler;

  using PuzzleDiskBaseState::PuzzleDiskBaseState;
  void OnEnter() override;
  void OnExit() override;
  void OnFrame() override;

 private:
  /// Leaves along this segment, if there is one and the stick or the disk's own direction wants that.
  bool TryLeave(Ref<PuzzleSegment> segment, bool forward);

  float timeOnPoint = 0;
};

/// Between two points, without the stick.
class PuzzleDiskAlongPath : public PuzzleDiskBaseState {
 public:
  using PuzzleDiskBaseState::PuzzleDiskBaseState;
  void OnFrame() override;
};

class PuzzleDiskTravelling : public PuzzleDiskBaseState {
 public:
  using PuzzleDiskBaseState::PuzzleDiskBaseState;
  void OnDiskCollision() override;
};

/// Pushed by the stick, or moving by itself.
class PuzzleDiskMove : public PuzzleDiskTravelling {
 public:
  using PuzzleDiskTravelling::PuzzleDiskTravelling;
  void OnEnter() override;
  void OnExit() override;
  void OnFrame() override;

 private:
  void SetMatching(bool withOwnDirection, bool againstOwnDirection);

  float accelerationTime = 0;  ///< 0 to 1
  bool matchingAutoDirection = false, matchingOppositeAutoDirection = false;
};

/// Bounces back from another disk.
class PuzzleDiskCollision : public PuzzleDiskBaseState {
 public:
  DiskEvent EnterCollisionHandler, ExitCollisionHandler;

  using PuzzleDiskBaseState::PuzzleDiskBaseState;
  void OnEnter() override;
  void OnExit() override { ExitCollisionHandler(disk); }
  void OnFrame() override;

 private:
  float opositeMoveDirection = 0;
  float startProgress = 0, targetProgess = 0;
};

/// Let go, it finds a point by itself.
class PuzzleDiskReleased : public PuzzleDiskTravelling {
 public:
  using PuzzleDiskTravelling::PuzzleDiskTravelling;
  void OnFrame() override;

 protected:
  virtual float NextSpeed() const = 0;
};

class PuzzleDiskReturnPrevious : public PuzzleDiskReleased {
 public:
  using PuzzleDiskReleased::PuzzleDiskReleased;
  void OnEnter() override;

 private:
  float NextSpeed() const override;
};

class PuzzleDiskProceedNext : public PuzzleDiskReleased {
 public:
  using PuzzleDiskReleased::PuzzleDiskReleased;
  void OnEnter() override;

 private:
  float NextSpeed() const override;

  float releasePathStart = 0;
};

}  // namespace VesperinYsra::Puzzle
