#pragma once

#include <vector>

#include "engine/physics/Collider2D.h"
#include "game/common/Engine.h"
#include "game/world/platforms/Passengers.h"

namespace VesperinYsra {

namespace Circuit {
class ConnectedObject;
}
class EdgeArea;
class EventAction_MoveObjectToPosition;
class GameAction;
class GridObject;
class GridPoint;
class PlayerBehaviour;

/// Ground that knows who stands on it: the player tells it when she steps on and off.
/// Alone, it is a pressure plate.
class Platform_PressurePlate : public Component {
 public:
  bool exitOnJump = true;  ///< a jump leaves it at once
  Ref<GameAction> actionsOnEnterPlatform, actionsOnExitPlatform;

  bool onPlatform = false;
  Ref<Collider2D> OwnCollider2D;

  virtual void OnPlatformEnter(Ref<PlayerBehaviour> player);
  virtual void OnPlatformExit(Ref<PlayerBehaviour> player);
  /// For a platform that receives contacts: enters when her legs touch it from above.
  void CheckCollision(const Collision2D& collision);

  void OnFirstFrame() override;

 protected:
  Ref<PlayerBehaviour> rider;  ///< while onPlatform
};

/// Carries the player as its child, however it is moved.
class Platform_Parenting : public Platform_PressurePlate {
 public:
  void OnPlatformEnter(Ref<PlayerBehaviour> player) override;
  void OnPlatformExit(Ref<PlayerBehaviour> player) override;

 private:
  Passengers passengers;
};

/// A kinematic body that a grid, a circuit or a script moves. It carries the player as far as it moves in each
/// physics step.
class Platform_Moving : public Platform_PressurePlate {
 public:
  using PlatformEvent = Event<Platform_Moving&>;
  PlatformEvent PlatformEnter, PlatformExit;

  bool applyEdgeFallCheck = false;  ///< who lands with the heels over its end goes on falling
  bool platformCollision = false;   ///< it stops being solid when it leaves one of collisionOffPoints
  std::vector<Ref<GridPoint>> collisionOnPoints, collisionOffPoints;

  bool IsActive = false;  ///< as SetActive left it

  /// Whether it is solid, and its ledges can be grabbed.
  void SetActive(bool state);
  /// It takes the player's steps on the ground itself.
  bool IsMovingPhysics() const { return platformPhysicsOffset.LengthSquared() > 0; }
  bool IsMoving() const { return IsMovingPhysics() || platformOffset.z != 0; }
  bool IsGridObject() const { return bool(gridObject); }
  bool IsConnectedObject() const { return bool(connectedObject); }
  bool IsEAMoveObjectToPosition() const { return bool(eventActionMoveObject); }

  // --- For what moves it
  void AttachEA_MoveObject(Ref<EventAction_MoveObjectToPosition> action);
  void DettachEA_MoveObject();
  /// With the position that its body has when this physics step is solved.
  void UpdateOffset(Vector2 platformPosition);
  void ResetOffsets();

  void OnPlatformEnter(Ref<PlayerBehaviour> player) override;
  void OnPlatformExit(Ref<PlayerBehaviour> player) override;
  void OnCreated() override;
  void OnFirstFrame() override;
  void OnPhysicsStep() override;
  void OnDisabled() override;

 private:
  void BodyWasSent();
  void GridPointReached(GridPoint& point);
  void GridPointLeft(GridPoint& point);
  void TranslationTargetReached();
  void CarryRider();

  Ref<Rigidbody2D> ownRigidBody2D;
  Ref<GridObject> gridObject;
  Ref<Circuit::ConnectedObject> connectedObject;
  Ref<EventAction_MoveObjectToPosition> eventActionMoveObject;
  std::vector<Ref<EdgeArea>> connectedEdgeAreas;
  Vector2 previousPhysicsPosition, platformPhysicsOffset;  ///< of the body
  Vector3 previousPosition, platformOffset;                ///< of the transform, which has the depth
  bool moveWasReported = false;                            ///< since its last physics step
};

}  // namespace VesperinYsra
