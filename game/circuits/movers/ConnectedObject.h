#pragma once

#include <optional>
#include <vector>

#include "game/circuits/movers/ConnectedObjectCommand.h"
#include "game/circuits/movers/ConnectedObjectStates.h"

namespace engine {
class Rigidbody2D;
}

namespace VesperinYsra {
class AnimaCircuitElementPort;
class EventAction;
class GameAction;
}  // namespace VesperinYsra

namespace VesperinYsra::Circuit {

/// Moves one of its children along a straight row of points, and turns it.
/// It is moved by commands; what follows the player's stick is an Obsolete::ConnectedObject.
class ConnectedObject : public Component {
 public:
  enum class StopBehaviour { OnInterpolatedPosition = 0, ReturnToLast = 1, ContinueToNext = 2 };
  using PlatformMovement = Event<Vector2>;
  using MovementCommand = Event<>;
  using StateChange = Event<ConnectedObjectState, ConnectedObjectState>;

  /// Where a motion ends.
  struct MotionEvent {
    Ref<GameAction> actionOnReach, actionOnExit;
    Curve motionCurve = Curve::Linear(0, 0, 1, 1);
    float motionTime = 1;         ///< seconds
    bool useSharedMotion = true;  ///< the grid's time and curve count instead

    void OnExit() const;
    void OnEnter() const;
  };
  struct Translation : MotionEvent {
    float interpolatedPosition = 0;  ///< 0 is the grid's minimum, 1 its maximum
    bool turnPortOnReach = false;    ///< the port is a source while the object rests here
    Ref<AnimaCircuitElementPort> port;

    void OnExit() const;
    void OnEnter() const;
  };
  struct Rotation : MotionEvent {
    float angle = 0;                  ///< degrees that one turn takes
    bool reachSpecificAngle = false;  ///< the turn is made longer or shorter, to end on specificAngle
    int specificAngle = 0;
    bool toRight = false;  ///< clockwise

    /// Degrees of a turn from this angle, counterclockwise.
    float TurnFrom(float startAngle) const;
  };

  /// Point 0 is `min`, then come `positions`, and the last is `max`. The motion of a segment is that of its
  /// higher point, in both directions.
  struct TranslationGrid {
    Ref<Transform> parentTransform;  ///< left empty: the mover's own
    int startIndex = 0;              ///< the scene places the object there
    int lastReachedIndex = 0, destinationIndex = 0;
    int lerpStartIdx = 0, lerpEndIdx = 1;                  ///< the segment that is travelled
    Vector3 minPosition{-1, -1, 0}, maxPosition{1, 1, 0};  ///< in the space of the object's parent
    float sharedMotionTime = 2;                            ///< seconds of each segment
    Curve sharedMotionCurve = Curve::Linear(0, 0, 1, 1);
    ConnectedObjectCommand command;  ///< of the latest request
    Translation min, max;
    std::vector<Translation> positions;
    Ref<EventAction> onBackwardMoveFail, onForwardMoveFail;  ///< it is sent to the end on which it rests

    int Count() const { return int(positions.size()) + 2; }
    const Translation& operator[](int index) const;
    Vector3 GetLocalPosition(int index) const;
    Vector3 GetWorldPosition(int index) const { return parentTransform->ToWorld(GetLocalPosition(index)); }
    float GetMotionTime(int index) const;
    const Curve& GetMotionCurve(int index) const;
    const Translation& CurrentPoint() const { return (*this)[lastReachedIndex]; }
    const Translation& Next() const { return (*this)[lastReachedIndex + 1]; }
    const Translation& Previous() const { return (*this)[lastReachedIndex - 1]; }
    Vector3 Forward() const { return (GetWorldPosition(Count() - 1) - GetWorldPosition(0)).Normalized(); }
    Vector3 Backward() const { return -Forward(); }
  };
  struct RotationGrid {
    bool lookAtTarget = false;  ///< the object's up side points at lookTarget; not with physics
    Ref<Transform> lookTarget;
    std::vector<Rotation> rotations;
    int startIndex = 0;
    int lastReachedIndex = 0, targetIndex = 0;
    float sharedMotionTime = 2;  ///< seconds of each turn
    Curve sharedMotionCurve = Curve::Linear(0, 0, 1, 1);
  };

  PlatformMovement OnMoved;  ///< with the position that its body was sent to
  MovementCommand OnReachedTranslationTarget, OnReachedRotationTarget;
  StateChange OnStateChange;  ///< with the previous state and the new one

  // --- Orders. An index beyond the row means its end.
  void Move(int index, const ConnectedObjectCommand& command);
  void MoveForward(const ConnectedObjectCommand& command);
  void MoveBackward(const ConnectedObjectCommand& command);
  void ReturnToLast(const ConnectedObjectCommand& command);
  void StopMovement(const ConnectedObjectCommand& command);
  /// At once; it also becomes the start point.
  void PlaceOn(int index);
  void Rotate(int index);
  void RotateRepeat(int index, int times);
  void RotateInf(int index);
  /// A turn that is one of several still runs to its end.
  void StopRotation();

  ConnectedObjectState ActiveState() const { return _activeState; }
  void SetActiveState(ConnectedObjectState state);
  int LastReachedIndex() const { return translationGrid.lastReachedIndex; }
  bool OnMax() const { return translationGrid.lastReachedIndex + 1 == translationGrid.Count(); }
  /// Seconds of this frame or physics step, on its clock.
  float TimeStep() const { return useUnscaledTime ? Time::UnscaledDelta() : Time::Delta(); }

  // --- Set by the scene
  Ref<Transform> Object;
  TranslationGrid translationGrid;
  RotationGrid rotationGrid;
  StopBehaviour stopBehaviour = StopBehaviour::OnInterpolatedPosition;
  bool interuptable = true;      ///< it can be stopped, and a rotation can be replaced
  bool useUnscaledTime = false;  ///< it goes on while the game stands still, as in the diary

  // --- Running values
  bool usePhysics = false;  ///< a moving platform below it sets this and the body
  Ref<Rigidbody2D> connectedRigidbody2D;
  ConnectedObjectState PreviousState = ConnectedObjectState::OnPoint;
  float translationProgress = 0;  ///< from lerpStartIdx to lerpEndIdx

  void OnCreated() override;
  void OnEnabled() override;
  void OnFrame() override;
  void OnPhysicsStep() override;
  void OnDeactivated() override;

 private:
  ConnectedObjectStateBase& StateOf(ConnectedObjectState state);
  bool IsOnPoint() const { return _activeState == ConnectedObjectState::OnPoint; }
  /// Makes way for a new rotation; false when that is refused.
  bool BeginRotation(int index);
  Routine RotateToTargetAngle(bool isOnlyTurn);
  void EndTurn();
  Routine RepeatRotation();

  ConnectedObjectState _activeState = ConnectedObjectState::OnPoint;
  ConnectedObjectStateOnPoint onPoint{*this};
  ConnectedObjectStateOnPath onPath{*this};
  ConnectedObjectStateMoveForward moveForward{*this};
  ConnectedObjectStateMoveBackward moveBackward{*this};
  RoutineHandle currentRotation;
  RoutineHandle currentTurn;  ///< of a repeated rotation
  static constexpr int endless = -1;
  int turnsLeft = 0;               ///< of a repeated rotation, with the one that runs
  std::optional<Vector3> turnEnd;  ///< the angles to which it turns
};

}  // namespace VesperinYsra::Circuit
