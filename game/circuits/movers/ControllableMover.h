#pragma once

#include <string>
#include <vector>

#include "engine/math/Curve.h"
#include "game/common/Engine.h"

namespace VesperinYsra {
class AnimaCircuitElementPort;
class GameAction;
}  // namespace VesperinYsra

namespace VesperinYsra::Obsolete {

/// One moving part of a controllable receiver, such as a crane: it follows the stick. It steps from point to
/// point of a row, or turns by a fixed angle a step, or both. Its owner calls it in each frame;
/// its time is unscaled, for anima vision stops the world.
/// What is moved by commands instead is a Circuit::ConnectedObject.
struct ConnectedObject {
  /// What it does when the stick is let go between two points.
  enum class ControllableMovementBehaviour {
    Interruptible = 0,         ///< goes back, and can be caught on the way
    Unstoppable = 1,           ///< finishes the step
    ReturnToLastPosition = 2,  ///< goes back
    ReturnToDefault = 3,       ///< goes home
  };
  struct IndexBehaviour {
    int positionIndex = 0;
    float objectRotation = 0;         ///< degrees from the angle of index 0
    bool isBlocking = false;          ///< it stops here, and leaves only the way it came
    bool isRotationNotIndex = false;  ///< this is about objectRotation instead of the point
    float moveDistanceOffset = 0;     ///< more room before this point
    Ref<GameAction> activateActionWhenReached, activateActionWhenExit;
    Ref<AnimaCircuitElementPort> connectedPort;  ///< a source while the object rests here
  };
  using ConnectedObjectMoveEvent = Event<ConnectedObject&>;

  /// A step has arrived at targetIndex. A listener that sets reachedTarget makes it stay there.
  ConnectedObjectMoveEvent ReachedTarget;

  /// Makes the ends of the row world points, fills in `positions` where the scene has none,
  /// and starts at defaultIndex.
  void LayOutRow(const Transform& receiver);
  /// One frame. A forced one asks neither isActive nor whether it may move.
  void UpdateMovementBehaviour(Vector2 direction, bool forcedMovement);
  /// How far a direction drives it along the row.
  float GetDirectionDot(Vector2 direction, bool forcedMovement) const;
  void BlockPositionIndex(int positionIndex) { SetBlocking(positionIndex, true); }
  void UnblockPositionIndex(int positionIndex);
  void CalculateGlobalTime() { globalTime = moveTime * float(positions.size()); }
  Vector2 RowDirection() const { return (maxPosition - minPosition).Normalized(); }
  bool IsAtRest() const { return !moving && !returning; }

  // --- Set by the scene. Times are seconds, angles degrees.
  std::string name;
  bool isActive = true;  ///< it answers the stick
  Ref<Transform> obj;
  Ref<Transform> minPos, maxPos;     ///< the ends of the row
  Vector3 minPosition, maxPosition;  ///< without those two: in the receiver's space
  float moveTime = 1;                ///< of a step
  bool followInput = false;          ///< the stick counts along inputGridDirection instead of the row
  Vector2 inputGridDirection;
  bool invertedDirection = false;  ///< it moves against the stick
  ControllableMovementBehaviour movementBehaviour = ControllableMovementBehaviour::Interruptible;
  bool move = true;
  float moveDistance = 1;  ///< from point to point
  Curve movementCurve = Curve::Linear(0, 0, 1, 1);
  bool rotate = false;
  float rotationAmount = 90;  ///< clockwise, for each index
  Curve rotationCurve = Curve::Linear(0, 0, 1, 1);
  float unstoppableAfterTime = 0;  ///< let go earlier in a step, an Unstoppable one goes back
  float returnToLastPositionTime = 1;
  bool returnToLastPositionWithCurve = false;
  Curve returnToLastPositionCurve = Curve::Linear(0, 0, 1, 1);
  int defaultIndex = 0;  ///< where it begins, and its home
  float returnTime = 1;  ///< of the way home
  Curve returnToDefaultPositionCurve = Curve::Linear(0, 0, 1, 1);
  float defaultRotation = 0;  ///< at home, from the angle of index 0
  Curve returnToDefaultRotationCurve = Curve::Linear(0, 0, 1, 1);
  std::vector<Vector3> positions;  ///< in the world
  std::vector<IndexBehaviour> indexBehaviours;

  // --- Running values
  int currentIndex = 0, targetIndex = 0;  ///< the point that a step leaves, and where it goes
  bool returning = false, reachedTarget = true, moving = false;
  bool atBlockedIndex = false;
  bool mayGoOn = false;  ///< in its last frame the stick could move it, or a script did
  float progress = 0;
  float globalTime = 0;

 private:
  /// Pulling back from a blocking point frees it.
  bool CheckIfCanMove(Vector2 direction, float directionDot);
  void StartMoving(Vector2 direction, float directionDot);
  void ChangeDirectionBehaviour(Vector2 direction, float directionDot);
  bool SetNextTarget(Vector2 direction, float directionDot, bool useCurrentStartPosition);
  void MoveBehaviour(Vector2 direction, float directionDot);
  void Arrive(Vector2 direction, float directionDot);
  void StartMoveBackBehaviour();
  void MoveBackBehaviour();
  void EndReturn(int index, float angle);

  bool GoesHome() const;
  const Curve& CurrentMovementCurve() const;
  void PlaceByProgress();
  void PlaceOn(int index, float angle);
  float AngleOf(int index) const { return angleOfFirstIndex - rotationAmount * float(index); }
  float HomeAngle() const { return angleOfFirstIndex + defaultRotation; }
  int ClosestIndex() const;

  const IndexBehaviour* BehaviourOf(int index) const;
  void EnterPoint(int index) const;
  void LeavePoint(int index);
  void RunAngleAction(Ref<GameAction> IndexBehaviour::*action) const;
  bool StopIfBlocked(int index);
  void SetBlocking(int positionIndex, bool blocking);

  float angleOfFirstIndex = 0;  ///< in the world, so that it begins as the scene placed it
  Vector3 startPosition, targetPosition;
  Vector2 currentDirection;  ///< that began the movement
};

}  // namespace VesperinYsra::Obsolete
