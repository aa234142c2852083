#pragma once

#include "engine/math/Curve.h"
#include "game/circuits/puzzles/PuzzleDiskStates.h"
#include "game/circuits/puzzles/PuzzleTrack.h"
#include "game/common/Flags.h"

namespace engine {
class Rigidbody2D;
}

namespace VesperinYsra::Puzzle {

class PuzzleManager;

/// Those without a comment change nothing.
enum class DiskBehaviour {
  undefined = 1,
  SpeedBased = 2,
  TimeBased = 4,
  ReleaseAutomove = 8,  ///< let go, it finds a point by itself
  Interruptible = 16,   ///< the stick can catch it on that way
  Acceleration = 32,    ///< it gathers speed
  CurveMotion = 64,
  MotionNoise = 128,
  Controllable = 256,  ///< the player can select it
  DampSpeed = 512,     ///< it loses speed at each point
  Rotation = 1024,
};
FLAGS(DiskBehaviour);

// Distances are progress along a segment, and speeds progress a second.
struct ControlSettings {
  float decelerationThresshold = 0.1f;  ///< so near to a point, a returning disk slows down
};
struct MoveSettings {
  enum class AutoMoveDirection { Manual = 0, Forward = 1, Backward = 2 };
  float accelerationDelta = 0.2f;  ///< share of the top speed that it gains in a second
  Ref<EventAction> onMoveStart, onAutomoveStart;
  Curve releasePull = Curve::Constant(1);  ///< share of the top speed, over the way that it travels on
  AutoMoveDirection autoMoveDirection = AutoMoveDirection::Manual;
};
struct OnPointSettings {
  float stopTime = 0.1f;  ///< seconds before it may leave
  float speedDamp = 0.5f;
};
struct CollisionSettings {
  float path = 0;   ///< how far it bounces
  float force = 0;  ///< the speed at which that begins
  Ref<EventAction> onHitTrigger;
};

/// Slides along its track from stop point to stop point. It has a kinematic body, a trigger and the tag
/// "PuzzleDisk", and lies below a PuzzleManager.
class PuzzleDisk : public Component {
 public:
  using DiskEventHandler = Event<>;
  DiskEventHandler DiskCollision, Control;

  DiskState State() const { return _state; }
  void SetState(DiskState state);
  bool Controlled() const { return _controlled; }
  /// Its actions run at every call.
  void SetControlled(bool controlled);
  float Speed() const { return _speed; }
  void SetSpeed(float speed);

  bool HasBehaviour(DiskBehaviour flags) const { return (behaviour & flags) == flags; }
  /// It can be taken, or be left for another. Between two points it rests only if it finds none by itself.
  bool Rests() const {
    return _state == DiskState::OnPoint ||
           (_state == DiskState::AlongPath && !HasBehaviour(DiskBehaviour::ReleaseAutomove));
  }
  bool IsManual() const { return moveSettings.autoMoveDirection == MoveSettings::AutoMoveDirection::Manual; }
  bool HasInput() const { return _controlled && InputDirection != Vector2(); }
  bool IsMovingForward() const { return MoveSign > 0; }
  bool IsMovingBackward() const { return MoveSign < 0; }
  void OnControlHandler() { Control(); }
  void OnReleaseHandler() {}  ///< no state answers to it
  void OnDiskCollision();

  // --- Set by the scene
  DiskBehaviour behaviour = DiskBehaviour::undefined | DiskBehaviour::SpeedBased |
                            DiskBehaviour::ReleaseAutomove | DiskBehaviour::Interruptible |
                            DiskBehaviour::Acceleration | DiskBehaviour::Controllable;
  DiskState startState = DiskState::OnPoint;
  Ref<PuzzleSpline> spline;
  Ref<PuzzleStopPoint> startPoint;
  float changeDiskAngleRange = 120;  ///< degrees around the stick in which the next disk is looked for
  ControlSettings controlSettings;
  OnPointSettings onPointStateSettings;
  MoveSettings moveSettings;
  CollisionSettings collisionSettings;
  Ref<EventAction> onControlStart, onControlStop;
  /// While it moves by itself and is controlled: the stick points with it, or against it.
  Ref<EventAction> onMatchingAutoDirection, onStopMatchingAutoDirection;
  Ref<EventAction> onMatchingOppositeAutoDirection, onStopMatchingOppositeAutoDirection;

  // --- Running values
  Ref<PuzzleManager> manager;
  Ref<Rigidbody2D> m_Rigidbody;
  Ref<PuzzleSegment> ActiveSegment;
  Ref<PuzzleStopPoint> LastReachedPoint, TargetPoint;
  Vector2 InputDirection;
  float PathProgress = 0;
  float MoveSign = 0;  ///< 1 towards the segment's end, -1 towards its start
  struct States {
    PuzzleDiskOnPoint onPoint;
    PuzzleDiskAlongPath alongPath;
    PuzzleDiskMove move;
    PuzzleDiskCollision collision;
    PuzzleDiskReturnPrevious returnPrevious;
    PuzzleDiskProceedNext proceedNext;
    explicit States(PuzzleDisk& disk);
    PuzzleDiskBaseState& operator[](DiskState state);
  } states{*this};

  void OnCreated() override;
  void OnFirstFrame() override { SetState(startState); }
  void OnFrame() override;
  void OnTriggerEnter(Collider2D& own, Collider2D& other) override;

 private:
  PuzzleDiskBaseState* activeState = nullptr;
  DiskState _state = DiskState::OnPoint;
  bool _controlled = false;
  float _speed = 0;
};

}  // namespace VesperinYsra::Puzzle
