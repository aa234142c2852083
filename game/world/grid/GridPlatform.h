#pragma once

#include "game/player/PlayerHold.h"
#include "game/world/grid/GridPlatformPath.h"
#include "game/world/grid/GridPlatformStates.h"
#include "game/world/platforms/Platform_PressurePlate.h"

namespace VesperinYsra {
class AudioProperties;
}

namespace VesperinYsra::NPC::Platform {

/// A platform that travels from checkpoint to checkpoint of a grid. The player steers it from a control point,
/// by holding "Interact" and pushing the stick along the way; or a script drives it. It carries its rider as
/// its child.
class GridPlatform : public Platform_PressurePlate {
 public:
  enum class AutoMoveDirection { Manual = 0, Forward = 1, Backwards = 2 };
  using PlatformEventHandler = Event<>;

  static inline Global<bool> IsActivated;       ///< one is under the player's control
  PlatformEventHandler OnChangedAutoDirection;  ///< another script takes it over

  // --- Control
  /// She walks to the control point and lays her hand on it.
  void Activate(Ref<Transform> controlPoint);
  void Deactivate();
  bool IsControlled() const { return bool(actuatorTransform); }
  /// The stick drives it, and no script.
  bool IsSteered() const { return IsControlled() && autoMoveDirection == AutoMoveDirection::Manual; }
  void ChangedAutoDirection();
  /// At once, with the actions of leaving and arriving.
  void PutAt(const Ref<GridPoint>& checkpoint);
  /// Stops it, and lets its rider go.
  void EndAutomaticTravel();
  /// The same once it reaches that checkpoint, or the next one where none is given.
  void EndAutomaticTravelAt(const Ref<GridPoint>& goal);

  // --- For its states. A speed of 1 crosses a connection in a second, however long that is.
  void Move(Vector3 position);
  float Speed() const { return _speed; }
  void SetSpeed(float speed) { _speed = Clamp(speed, minSpeed, maxSpeed); }
  void ResetSpeed() { _speed = 0; }
  void ParentPlayer();
  void UnParentPlayer();
  /// She looks the way that she steers it.
  void TurnPlayer(float way) {
    if (way != 0) hold.Face(way > 0);
  }
  /// Nobody walks off a platform that moves by itself.
  void LockRider();

  // --- Set by the scene
  float maxSpeed = 1, minSpeed = 0.05f;
  float acceleration = 0.1f, deceleration = 0.5f;  ///< speed a second
  float decelerationThreshold = 0.9f;              ///< share of a crossing after which it slows down
  float onPointStopTime = 0.3f;                    ///< seconds on each checkpoint
  float controllAngleTresshold = 0.5f;             ///< least dot product of the stick and the way
  bool usePhysics = false;
  GridPlatformPath path;
  Ref<EventAction> actionsOnActivate, actionsOnDeactivate, actionsOnStartMove, actionsOnStopMove;
  AutoMoveDirection autoMoveDirection = AutoMoveDirection::Manual;

  // --- Running values
  bool Active = false;  ///< its states run
  GridPlatformStateMachine stateMachine;
  MoveDirectionType moveDirection = MoveDirectionType::Static;  ///< of this crossing, or the last
  GridPlatformState State() const { return stateMachine.State(); }
  float PathValue() const { return path.Interpolation; }
  int CheckpointIndex() const { return path.Current ? path.GetIndexOfGridPoint(path.Current->point) : -1; }

  void OnPlatformEnter(Ref<PlayerBehaviour> player) override;
  void OnPlatformExit(Ref<PlayerBehaviour> player) override;
  void OnCreated() override;
  void OnFrame() override;
  void OnPhysicsStep() override;

 private:
  void HoldPlayer();
  bool CarriesPlayer() const;
  Routine BeginControl();
  Routine EndControl();

  float _speed = 0;
  Ref<Rigidbody2D> m_rigidbody2D;
  Ref<AudioProperties> audioProperties;
  Ref<Transform> actuatorTransform;  ///< the control point
  PlayerHold hold;
  RoutineHandle controlChange;
  uint64_t arrival = 0;  ///< the subscription that ends its travel
};

}  // namespace VesperinYsra::NPC::Platform
