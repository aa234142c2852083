/*
 * Carries one part along its row of points, turns it step by step, or does both, as a stick or a
 * script asks. LayOutRow has to come first, because the steps rely on a filled row and on the
 * angle of index 0. UpdateMovementBehaviour then starts a step, continues it, breaks it off or
 * brings the part back. A step runs from currentIndex to targetIndex while progress goes from 0 to
 * 1, and PlaceByProgress turns that into a place and an angle. The flags moving, returning,
 * reachedTarget and atBlockedIndex carry the state from frame to frame.
 */
#include "game/circuits/movers/ControllableMover.h"

#include <algorithm>

#include "engine/object/TypeTable.h"
#include "game/circuits/elements/AnimaCircuitElement.h"

namespace VesperinYsra::Obsolete {

RECORD(Obsolete::ConnectedObject::IndexBehaviour) {
  FIELD(positionIndex);
  FIELD(objectRotation);
  FIELD(isBlocking);
  FIELD(isRotationNotIndex);
  FIELD(moveDistanceOffset);
  FIELD(activateActionWhenReached);
  FIELD(activateActionWhenExit);
  FIELD(connectedPort);
}

RECORD(Obsolete::ConnectedObject) {
  FIELD(name);
  FIELD(isActive);
  FIELD(obj);
  FIELD(minPos);
  FIELD(maxPos);
  FIELD(minPosition);
  FIELD(maxPosition);
  FIELD(moveTime);
  FIELD(followInput);
  FIELD(inputGridDirection);
  FIELD(invertedDirection);
  FIELD(movementBehaviour);
  FIELD(move);
  FIELD(moveDistance);
  FIELD(movementCurve);
  FIELD(rotate);
  FIELD(rotationAmount);
  FIELD(rotationCurve);
  FIELD(unstoppableAfterTime);
  FIELD(returnToLastPositionTime);
  FIELD(returnToLastPositionWithCurve);
  FIELD(returnToLastPositionCurve);
  FIELD(defaultIndex);
  FIELD(returnTime);
  FIELD(returnToDefaultPositionCurve);
  FIELD(defaultRotation);
  FIELD(returnToDefaultRotationCurve);
  FIELD(positions);
  FIELD(indexBehaviours);
}

namespace {
using Behaviour = ConnectedObject::ControllableMovementBehaviour;

constexpr float leastDirectionDot = 0.8f;  ///< the stick is within 37 degrees of the row
constexpr float angleTolerance = 1;        ///< degrees around objectRotation
constexpr float roundingSlack = 1e-3f;     ///< of a step: so that a row of whole steps gets no point too many
}  // namespace

// Call it once: without minPos and maxPos the ends are converted in place, and a second call would
// convert them again.
void ConnectedObject::LayOutRow(const Transform& receiver) {
  const bool namesEnds = minPos && maxPos;
  minPosition = namesEnds ? minPos->Position() : receiver.ToWorld(minPosition);
  maxPosition = namesEnds ? maxPos->Position() : receiver.ToWorld(maxPosition);
  // Also for a part that only turns: the row holds the indices to which a script can send it.
  if (positions.empty()) {
    const Vector3 row = maxPosition - minPosition;
    // With moveDistance 2, a row of length 6 gives 3 steps and the points 0, 2, 4 and 6. A length
    // of 7 is rounded up to 4 steps, so the last point lies past maxPosition, at 8.
    const int steps = moveDistance > 0 ? int(std::ceil(row.Length() / moveDistance - roundingSlack)) : 0;
    positions = {minPosition};
    for (int index = 1; index <= steps; ++index) {
      const IndexBehaviour* behaviour = BehaviourOf(index);
      // Each point is measured from the one before, so an offset shifts the later points too.
      const float distance = moveDistance + (behaviour ? behaviour->moveDistanceOffset : 0);
      positions.push_back(positions.back() + row.Normalized() * distance);
    }
  }
  // A part that only turns may start beyond the row, since its angle follows from the index alone.
  if (move) defaultIndex = std::clamp(defaultIndex, 0, int(positions.size()) - 1);
  currentIndex = targetIndex = defaultIndex;
  // Reckons back from the placed angle: at 30 degrees, with rotationAmount 90 and defaultIndex 1,
  // index 0 is at 120 and AngleOf(1) gives 30 again.
  if (obj) angleOfFirstIndex = obj->Angles().z + rotationAmount * float(defaultIndex);
}

// --- Whether it moves

float ConnectedObject::GetDirectionDot(Vector2 direction, bool forcedMovement) const {
  const bool usesInputGrid = !forcedMovement && followInput && inputGridDirection != Vector2();
  const float dot = Dot(usesInputGrid ? inputGridDirection : RowDirection(), direction);
  return invertedDirection && !forcedMovement ? -dot : dot;
}

bool ConnectedObject::CheckIfCanMove(Vector2 direction, float directionDot) {
  if (returning && movementBehaviour != Behaviour::Interruptible) return false;
  // The product shrinks with the stick's length as well as with its angle: a push of 0.7 straight
  // along the row is not enough.
  if (direction == Vector2() || std::abs(directionDot) <= leastDirectionDot) return false;
  // A reversed stick is refused in mid step. At a blocking point it is the other way round: the
  // old direction is refused and the reversed one let through.
  if (Dot(direction, currentDirection) >= 0) return !atBlockedIndex;
  if (!atBlockedIndex) return false;
  atBlockedIndex = false;
  currentDirection = direction;
  return true;
}

void ConnectedObject::UpdateMovementBehaviour(Vector2 direction, bool forcedMovement) {
  const float directionDot = GetDirectionDot(direction, forcedMovement);
  mayGoOn = forcedMovement;
  if (!forcedMovement) {
    // An inactive part keeps its flags and progress, so it stands still even between two points
    // until it is active again.
    if (!isActive || !obj) return;
    // directionDot is inverted already; the vector has to follow, so that both describe the way
    // the part goes.
    if (invertedDirection) direction = -direction;
    if (reachedTarget && !atBlockedIndex) currentDirection = direction;
    mayGoOn = CheckIfCanMove(direction, directionDot);
  }
  const bool isUnstoppable =
      movementBehaviour == Behaviour::Unstoppable && progress * moveTime >= unstoppableAfterTime;
  if (!moving) {
    if (mayGoOn) {
      // This prepares the step; the object itself first moves in the next frame.
      StartMoving(direction, directionDot);
    } else if (returning) {
      MoveBackBehaviour();
    }
  } else if (mayGoOn || isUnstoppable) {
    MoveBehaviour(direction, directionDot);
  } else {
    moving = false;
    returning = !reachedTarget;
    if (returning) StartMoveBackBehaviour();
  }
}

// --- Steps

void ConnectedObject::StartMoving(Vector2 direction, float directionDot) {
  moving = true;
  returning = false;
  if (reachedTarget) {
    ChangeDirectionBehaviour(direction, directionDot);
    reachedTarget = false;
  } else if (move && movementBehaviour == Behaviour::ReturnToDefault) {
    progress = 0;  // of the new step, which begins where it stands
    // Read before SetNextTarget overwrites both indices. The leaving actions are due if it stood
    // on a point, such as a blocking one, but not between two.
    const bool isOnPoint = currentIndex == targetIndex;
    if (SetNextTarget(direction, directionDot, true) && isOnPoint) LeavePoint(currentIndex);
  }
}

void ConnectedObject::ChangeDirectionBehaviour(Vector2 direction, float directionDot) {
  currentDirection = direction;
  progress = 0;
  if (move) {
    if (SetNextTarget(direction, directionDot, false)) LeavePoint(currentIndex);
  } else {
    targetIndex = currentIndex + (directionDot > 0 ? 1 : -1);
    RunAngleAction(&IndexBehaviour::activateActionWhenExit);
  }
}

// Counts from the point nearest to the object, not from the old indices. With four points and the
// object at index 3, a positive directionDot finds no neighbour: the result is false, both indices
// are 3, and the old start and target positions remain.
bool ConnectedObject::SetNextTarget(Vector2 direction, float directionDot, bool useCurrentStartPosition) {
  const int closest = ClosestIndex(), last = int(positions.size()) - 1;
  currentIndex = targetIndex = closest;
  // Points set by the scene need not follow the line between the ends, so the first step decides
  // when directionDot is 0. It is called after closest < last has shown that positions[1] exists.
  const auto pointsIntoRow = [&] { return Dot(Vector2(minPosition - positions[1]), direction) < 0; };
  if (directionDot < 0 && closest > 0) {
    --targetIndex;
  } else if (closest < last && (directionDot > 0 || (directionDot == 0 && closest == 0 && pointsIntoRow()))) {
    ++targetIndex;
  } else {
    return false;
  }
  startPosition = useCurrentStartPosition ? obj->Position() : positions[size_t(currentIndex)];
  targetPosition = positions[size_t(targetIndex)];
  return true;
}

void ConnectedObject::MoveBehaviour(Vector2 direction, float directionDot) {
  // With equal indices there is no step to make: the row ends here, or a pull back has just freed
  // the part from a block. Settling sets reachedTarget, from which a later frame can begin a
  // proper step.
  if (move && currentIndex == targetIndex) {
    reachedTarget = true;
    moving = false;
    currentDirection = direction;
    PlaceOn(currentIndex, AngleOf(currentIndex));
    return EnterPoint(currentIndex);
  }
  progress += Progress(Time::UnscaledDelta(), moveTime);
  progress < 1 ? PlaceByProgress() : Arrive(direction, directionDot);
}

// The object is placed before the event and the actions run, so they find it at its final place.
// During ReachedTarget, currentIndex still names the point that it left.
void ConnectedObject::Arrive(Vector2 direction, float directionDot) {
  PlaceOn(targetIndex, AngleOf(targetIndex));
  ReachedTarget(*this);
  progress = 0;
  if (move) EnterPoint(targetIndex);
  if (rotate) RunAngleAction(&IndexBehaviour::activateActionWhenReached);

  // An Unstoppable part halts at each point; a stick still held starts the next step from rest.
  if (reachedTarget || movementBehaviour == Behaviour::Unstoppable) {
    reachedTarget = true;
    moving = false;
    currentIndex = targetIndex;
    StopIfBlocked(targetIndex);
  } else if (!move) {
    currentIndex = targetIndex;
    targetIndex += directionDot > 0 ? 1 : -1;
  } else if (!StopIfBlocked(targetIndex) && SetNextTarget(direction, directionDot, false)) {
    LeavePoint(currentIndex);
    RunAngleAction(&IndexBehaviour::activateActionWhenExit);
  }
}

// --- Returning

bool ConnectedObject::GoesHome() const {
  return returning && movementBehaviour == Behaviour::ReturnToDefault;
}

void ConnectedObject::StartMoveBackBehaviour() {
  if (GoesHome()) {
    if (move) {
      // As if it had started from the point behind it, and had come this far.
      const Vector3 here = obj->Position(), home = positions[size_t(defaultIndex)];
      // With points at 0, 1 and 2 and home at 0, let go at 1.5 on the way to 2: it heads away, so
      // point 2 becomes the one behind it. The way is 2 long and 1.5 of it remains, which makes
      // progress 0.25.
      const bool headsHome = Dot(Vector2(targetPosition - here), Vector2(home - here)) > 0;
      if (!headsHome) currentIndex = targetIndex;
      startPosition = positions[size_t(currentIndex)];
      targetPosition = home;
      const float way = Distance(startPosition, home);
      progress = way > 0 ? 1 - Distance(here, home) / way : 1;
    } else {
      currentIndex = targetIndex;
    }
    targetIndex = defaultIndex;
  } else if (move && movementBehaviour == Behaviour::ReturnToLastPosition && returnToLastPositionWithCurve) {
    // MoveBackBehaviour counts this down to 0. Starting at 1 over the shortened stretch uses the
    // whole curve, however early the stick was let go.
    progress = 1;
    startPosition = positions[size_t(currentIndex)];
    targetPosition = obj->Position();
  }
}

// The way home counts progress up; the other returns count it down to the point that the step
// left. Let go halfway through a 2 second step, an Interruptible part takes 1 second back.
void ConnectedObject::MoveBackBehaviour() {
  if (GoesHome()) {
    progress += Progress(Time::UnscaledDelta(), returnTime);
    progress < 1 ? PlaceByProgress() : EndReturn(defaultIndex, HomeAngle());
  } else {
    const bool hasOwnTime = movementBehaviour == Behaviour::ReturnToLastPosition;
    progress -= Progress(Time::UnscaledDelta(), hasOwnTime ? returnToLastPositionTime : moveTime);
    progress > 0 ? PlaceByProgress() : EndReturn(currentIndex, AngleOf(currentIndex));
  }
}

// The angle is passed in because home may have another one than AngleOf gives. PlaceOn comes
// first, since RunAngleAction reads the angle from the object.
void ConnectedObject::EndReturn(int index, float angle) {
  PlaceOn(index, angle);
  progress = 0;
  returning = false;
  reachedTarget = true;
  currentIndex = targetIndex = index;
  EnterPoint(index);
  RunAngleAction(&IndexBehaviour::activateActionWhenReached);
  // It came back against the direction in which it had left.
  if (StopIfBlocked(index)) currentDirection = -currentDirection;
}

// --- Placing the object

const Curve& ConnectedObject::CurrentMovementCurve() const {
  if (GoesHome()) return returnToDefaultPositionCurve;
  const bool hasOwnCurve =
      movementBehaviour == Behaviour::ReturnToLastPosition && returnToLastPositionWithCurve;
  return returning && hasOwnCurve ? returnToLastPositionCurve : movementCurve;
}

void ConnectedObject::PlaceByProgress() {
  if (move) obj->SetPosition(Lerp(startPosition, targetPosition, CurrentMovementCurve().At(progress)));
  if (!rotate) return;
  const float targetRotation = GoesHome() ? HomeAngle() : AngleOf(targetIndex);
  const Curve& curve = GoesHome() ? returnToDefaultRotationCurve : rotationCurve;
  obj->SetRotation(Quaternion::OfTurn(Lerp(AngleOf(currentIndex), targetRotation, curve.At(progress))));
}

void ConnectedObject::PlaceOn(int index, float angle) {
  if (move) obj->SetPosition(positions[size_t(index)]);
  if (rotate) obj->SetRotation(Quaternion::OfTurn(angle));
}

// Needs a filled row. Of two points equally near, the lower index wins.
int ConnectedObject::ClosestIndex() const {
  const Vector3 here = obj->Position();
  return int(std::ranges::min_element(positions, {}, [&](Vector3 point) { return Distance(point, here); }) -
             positions.begin());
}

// --- What happens at points and angles

const ConnectedObject::IndexBehaviour* ConnectedObject::BehaviourOf(int index) const {
  // The first match counts. Entries about an angle are passed over, as their positionIndex may
  // just hold its default of 0.
  for (const IndexBehaviour& behaviour : indexBehaviours) {
    if (behaviour.positionIndex == index && !behaviour.isRotationNotIndex) return &behaviour;
  }
  return nullptr;
}

void ConnectedObject::EnterPoint(int index) const {
  const IndexBehaviour* behaviour = BehaviourOf(index);
  if (!behaviour) return;
  GameAction::ActivateAllGameActions(behaviour->activateActionWhenReached);
  if (behaviour->connectedPort) behaviour->connectedPort->BecomePowerSource();
}

void ConnectedObject::LeavePoint(int index) {
  atBlockedIndex = false;  // a script may drive it through a block
  const IndexBehaviour* behaviour = BehaviourOf(index);
  if (!behaviour) return;
  GameAction::ActivateAllGameActions(behaviour->activateActionWhenExit);
  if (!behaviour->connectedPort) return;
  // The flag falls before the update, so that the circuit is worked out without this source.
  behaviour->connectedPort->isPowerSource = false;
  behaviour->connectedPort->ParentElement()->UpdateCircuit();
}

// The argument picks the reached or the leaving action. With rotationAmount 90, index 1 lies at
// -90 degrees from index 0, so -90 is the objectRotation that matches it. Entries without that
// action are skipped, and the first match ends the search.
void ConnectedObject::RunAngleAction(Ref<GameAction> IndexBehaviour::*action) const {
  const float angle = obj->Angles().z - angleOfFirstIndex;
  for (const IndexBehaviour& behaviour : indexBehaviours) {
    if (behaviour.isRotationNotIndex && behaviour.*action &&
        std::abs(DeltaAngle(angle, behaviour.objectRotation)) <= angleTolerance) {
      return GameAction::ActivateAllGameActions(behaviour.*action);
    }
  }
}

// One blocking entry is enough, even if BehaviourOf would return another for the same point. The
// index passed in has to equal targetIndex, which becomes currentIndex.
bool ConnectedObject::StopIfBlocked(int index) {
  const bool blocks = std::ranges::any_of(indexBehaviours, [&](const IndexBehaviour& behaviour) {
    return behaviour.positionIndex == index && behaviour.isBlocking;
  });
  if (!blocks) return false;
  moving = false;
  atBlockedIndex = true;
  currentIndex = targetIndex;
  return true;
}

// A part already resting on the point is not held by this, since atBlockedIndex is set on arrival.
void ConnectedObject::SetBlocking(int positionIndex, bool blocking) {
  for (IndexBehaviour& behaviour : indexBehaviours) {
    if (behaviour.positionIndex == positionIndex) behaviour.isBlocking = blocking;
  }
}

// Arrive leaves reachedTarget false at a block. Once it is true, UpdateMovementBehaviour takes
// currentDirection from the stick again, so no direction counts as reversed.
void ConnectedObject::UnblockPositionIndex(int positionIndex) {
  SetBlocking(positionIndex, false);
  // At rest, it takes either direction again.
  if (std::exchange(atBlockedIndex, false) && IsAtRest()) reachedTarget = true;
}

}  // namespace VesperinYsra::Obsolete
