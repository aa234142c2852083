#pragma once

#include <array>
#include <memory>

#include "game/npc/grid/GridConnection.h"

namespace VesperinYsra::NPC::Platform {

class GridPlatform;

enum class GridPlatformState { OnPoint = 0, Controlled = 1, Move = 2, Pull = 3 };

class GridPlatformStateBase {
 public:
  explicit GridPlatformStateBase(GridPlatform& owner) : platform(owner) {}
  virtual ~GridPlatformStateBase() = default;

  virtual void Init() {}
  virtual void Enter() {}
  virtual void OnFrame() = 0;
  virtual void OnPhysicsStep() {}
  virtual void Exit() {}

 protected:
  void ChangeState(GridPlatformState state);
  /// The one that it travels.
  GridConnection& Connection() const;
  /// Where the stick, or else the script, wants to go from a place between two checkpoints.
  Vector2 WantedDirection() const;
  /// Another platform stands on the intersection that comes next in this direction.
  bool MustWait(Vector2 direction) const;

  GridPlatform& platform;
};

/// Rests on a checkpoint for a moment; then it goes on, or the control ends.
class GridPlatformStateOnPoint : public GridPlatformStateBase {
 public:
  using GridPlatformStateBase::GridPlatformStateBase;
  void Init() override;
  void Enter() override;
  void OnFrame() override;

 private:
  float timePassed = 0;
};

/// Stands, and waits for the stick or for an occupied intersection.
class GridPlatformStateControlled : public GridPlatformStateBase {
 public:
  using GridPlatformStateBase::GridPlatformStateBase;
  void OnFrame() override;
};

/// Travels a connection, in each frame or in each physics step, and carries its rider.
class GridPlatformStateTravelling : public GridPlatformStateBase {
 public:
  using GridPlatformStateBase::GridPlatformStateBase;
  void OnFrame() override;
  void OnPhysicsStep() override;

 protected:
  virtual void CalculateMovement() = 0;
  /// After the movement, if the state is still the same.
  virtual void FollowPlayer() = 0;

  /// The stick points the way in which it left its checkpoint.
  bool IsFollowingDirection() const;
  /// Speeds up, or slows down near one end of the connection.
  void Accelerate(bool slowsNearEnd, float strength);
  /// Towards the connection's end for a sign of 1, and its start for -1.
  void Advance(float sign);
  /// True when it is there, and has changed its state.
  bool TryArrive(bool forward);
};

/// Driven by the stick, or by its automatic direction.
class GridPlatformStateMove : public GridPlatformStateTravelling {
 public:
  using GridPlatformStateTravelling::GridPlatformStateTravelling;
  void Enter() override;
  void Exit() override;

 private:
  void CalculateMovement() override;
  void FollowPlayer() override;
};

/// Let go on the way: finishes the crossing, or goes back.
class GridPlatformStatePull : public GridPlatformStateTravelling {
 public:
  using GridPlatformStateTravelling::GridPlatformStateTravelling;
  void Enter() override;
  void Exit() override;

 private:
  void CalculateMovement() override;
  void FollowPlayer() override;
};

class GridPlatformStateMachine {
 public:
  /// It begins OnPoint.
  void RegisterStates(GridPlatform& platform);
  /// The active state is left and entered again if it is the one named.
  void ChangeState(GridPlatformState newstate);
  GridPlatformState State() const { return state; }
  GridPlatformStateBase& ActiveState() const { return *states[size_t(state)]; }

 private:
  std::array<std::unique_ptr<GridPlatformStateBase>, 4> states;
  GridPlatformState state = GridPlatformState::OnPoint;
};

}  // namespace VesperinYsra::NPC::Platform
