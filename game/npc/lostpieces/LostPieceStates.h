#pragma once

#include <vector>

#include "engine/physics/Rigidbody2D.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

class GameAction;
class LostPiece;
class LostPieceLight;
class LostPieceTarget;
class Physics2DListener;

/// A number that can be drawn anew.
struct RandomFloat {
  float value = 0;
  bool generateRandomValue = false;
  float minValue = 0, maxValue = 0;

  void GenerateValue();
};

enum class RotationDirection { Clockwise = 0, CounterClockwise = 1 };

/// What a lost piece does for a while. Each draws its random numbers when it is entered. Speeds are in units a
/// second, those of rotations in degrees a second.
struct LostPieceBaseState {
  std::vector<Ref<GameAction>> actionsOnEnterState, actionsOnExitState;
  LostPiece* Npc = nullptr;  ///< of which it is a member

  virtual ~LostPieceBaseState() = default;
  virtual void OnCreated() {}
  virtual void Enter() {}
  virtual void OnPhysicsStep() {}
  virtual void Exit() {}
  virtual void OnFrame() {}
  virtual void OnCollisionEnter(const Collision2D&) {}
  virtual void OnCollisionStay(const Collision2D&) {}
};

/// Lies still until it senses anima.
struct LostPieceIdle : LostPieceBaseState {
  RandomFloat rotationSpeed;
  RotationDirection rotationDirection = RotationDirection::Clockwise;

  void Enter() override;
  void OnFrame() override;
  void OnPhysicsStep() override;
  void Exit() override;
};

/// Rolls toward its target, and hops at one that is above it.
struct LostPieceChase : LostPieceBaseState {
  RandomFloat speed, jumpForce, rotationSpeed;
  ForceMode forceMode = ForceMode::Steady;

  void Enter() override;
  void OnFrame() override;
  void OnPhysicsStep() override;
  void OnCollisionEnter(const Collision2D& collision) override;
};

/// One leap at its target.
struct LostPieceAttack : LostPieceBaseState {
  Ref<Physics2DListener> hitboxListener;
  RandomFloat attackRange, attackForce, rotationSpeed;
  ForceMode forceMode = ForceMode::Steady;
  float attackAngle = 45;  ///< the leap rises by this number over 45 for each unit forward
  bool generateAttackAngleRandomValue = false;
  float attackAngleMinValue = 0, attackAngleMaxValue = 45;

  void OnCreated() override;
  void Enter() override;
  void OnFrame() override;
  void OnPhysicsStep() override;
  void OnCollisionEnter(const Collision2D& collision) override { OnCollisionStay(collision); }
  void OnCollisionStay(const Collision2D& collision) override;

 private:
  void HitboxEntered(const Collider2D& other);
};

/// Rides along with the player, unseen, for as long as her Zuvi is full.
struct LostPieceLeechPlayer : LostPieceBaseState {
  float leechRespawnHeight = 1.2f;  ///< above her feet it comes off

  void Enter() override;
  void OnFrame() override;
  void OnPhysicsStep() override;
  void Exit() override;

 private:
  Ref<LostPieceTarget> host;
  Vector3 offset;  ///< from it to her
};

/// Bounces off a light, and rolls or hops to one of its exits.
struct LostPieceExitLight : LostPieceBaseState {
  RandomFloat speed, bounceOffLightForce, jumpForce, rotationSpeed;
  ForceMode bounceForceMode = ForceMode::Steady, jumpForceMode = ForceMode::Steady;
  Ref<LostPieceLight> light;

  void Enter() override;
  void OnFrame() override;
  void OnPhysicsStep() override;

 private:
  /// Chooses the exit; answers 1 when the way there is to the right, else -1.
  float CalculateTarget();
  bool IsWallBeside(float side) const;
  void Hop(float side, float force, ForceMode mode);
  Routine WaitOneFrame();

  float xTargetPosition = 0;
  bool doFixedUpdate = false;  ///< off until a hop has lifted it
};

}  // namespace VesperinYsra
