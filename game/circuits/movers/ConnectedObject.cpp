#include "game/circuits/movers/ConnectedObject.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/circuits/elements/AnimaCircuitElement.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"
#include "game/world/platforms/Platform_PressurePlate.h"

namespace VesperinYsra::Circuit {

using State = ConnectedObjectState;

RECORD(ConnectedObject::MotionEvent) {
  FIELD(actionOnReach);
  FIELD(actionOnExit);
  FIELD(motionCurve);
  FIELD(motionTime);
  FIELD(useSharedMotion);
}

RECORD(ConnectedObject::Translation, ConnectedObject::MotionEvent) {
  FIELD(interpolatedPosition);
  FIELD(turnPortOnReach);
  FIELD(port);
}

RECORD(ConnectedObject::Rotation, ConnectedObject::MotionEvent) {
  FIELD(angle);
  FIELD(reachSpecificAngle);
  FIELD(specificAngle);
  FIELD(toRight);
}

RECORD(ConnectedObject::TranslationGrid) {
  FIELD(parentTransform);
  FIELD(startIndex);
  FIELD(minPosition);
  FIELD(maxPosition);
  FIELD(sharedMotionTime);
  FIELD(sharedMotionCurve);
  FIELD(min);
  FIELD(max);
  FIELD(positions);
  FIELD(onBackwardMoveFail);
  FIELD(onForwardMoveFail);
}

RECORD(ConnectedObject::RotationGrid) {
  FIELD(lookAtTarget);
  FIELD(lookTarget);
  FIELD(rotations);
  FIELD(startIndex);
  FIELD(sharedMotionTime);
  FIELD(sharedMotionCurve);
}

COMPONENT(ConnectedObject, Component) {
  FIELD(Object);
  FIELD(translationGrid);
  FIELD(rotationGrid);
  FIELD(stopBehaviour);
  FIELD(interuptable);
  FIELD(useUnscaledTime);
  OPERATION(PlaceOn);
  STATE(ActiveState);
  STATE(LastReachedIndex);
  STATE(translationProgress);
}

static const ContentRule<ConnectedObject> isComplete([](const ConnectedObject& self, ContentReport& report) {
  if (!self.Object) report.Add("it needs an Object to move");
  const ConnectedObject::TranslationGrid& grid = self.translationGrid;
  if (grid.startIndex < 0 || grid.startIndex >= grid.Count())
    report.Add("translationGrid.startIndex is none of its points");
  for (int index = 0; index < grid.Count(); ++index) {
    if (grid[index].turnPortOnReach && !grid[index].port) report.Add("turnPortOnReach needs a port");
  }
});

// --- Points and rotations

void ConnectedObject::MotionEvent::OnExit() const { GameAction::ActivateAllGameActions(actionOnExit); }

void ConnectedObject::MotionEvent::OnEnter() const { GameAction::ActivateAllGameActions(actionOnReach); }

void ConnectedObject::Translation::OnExit() const {
  MotionEvent::OnExit();
  if (!turnPortOnReach) return;
  port->isPowerSource = false;
  port->PowerOff(false);
  port->ParentElement()->UpdateCircuit();
}

void ConnectedObject::Translation::OnEnter() const {
  MotionEvent::OnEnter();
  if (turnPortOnReach) port->BecomePowerSource();
}

float ConnectedObject::Rotation::TurnFrom(float startAngle) const {
  constexpr int fullTurn = 360;
  float amount = angle;
  if (reachSpecificAngle) {
    const int turned = toRight ? fullTurn - int(angle) % fullTurn : int(angle) % fullTurn;
    const int missing = specificAngle - std::abs(turned + int(std::lround(startAngle))) % fullTurn;
    amount += float(toRight ? fullTurn - missing : missing);
  }
  return toRight ? -amount : amount;
}

const ConnectedObject::Translation& ConnectedObject::TranslationGrid::operator[](int index) const {
  return index == 0 ? min : index == Count() - 1 ? max : positions.at(size_t(index - 1));
}

Vector3 ConnectedObject::TranslationGrid::GetLocalPosition(int index) const {
  if (index == 0) return minPosition;
  if (index == Count() - 1) return maxPosition;
  return Lerp(minPosition, maxPosition, (*this)[index].interpolatedPosition);
}

float ConnectedObject::TranslationGrid::GetMotionTime(int index) const {
  if (command.overrideMotion) return command.motionTime;
  return (*this)[index].useSharedMotion ? sharedMotionTime : (*this)[index].motionTime;
}

const Curve& ConnectedObject::TranslationGrid::GetMotionCurve(int index) const {
  if (command.overrideMotion) return command.motionCurve;
  return (*this)[index].useSharedMotion ? sharedMotionCurve : (*this)[index].motionCurve;
}

// --- States

void ConnectedObject::OnCreated() {
  if (!translationGrid.parentTransform) translationGrid.parentTransform = transform;
  translationGrid.lastReachedIndex = translationGrid.startIndex;
  rotationGrid.lastReachedIndex = rotationGrid.startIndex;
}

ConnectedObjectStateBase& ConnectedObject::StateOf(State state) {
  if (state == State::MoveForward) return moveForward;
  if (state == State::MoveBackward) return moveBackward;
  if (state == State::OnPoint) return onPoint;
  return onPath;
}

void ConnectedObject::SetActiveState(State state) {
  PreviousState = std::exchange(_activeState, state);
  StateOf(PreviousState).OnExit();
  StateOf(state).OnEnter();
  OnStateChange(PreviousState, _activeState);
}

void ConnectedObject::OnFrame() {
  if (usePhysics || !Object) return;
  if (rotationGrid.lookAtTarget) {
    const Vector2 up = rotationGrid.lookTarget->Position() - Object->Position();
    Object->SetRotation(Quaternion::OfTurn(std::atan2(-up.x, up.y) * radiansToDegrees));
  }
  StateOf(_activeState).OnFrame();
}

void ConnectedObject::OnPhysicsStep() {
  if (!usePhysics || !Object) return;
  StateOf(_activeState).OnPhysicsStep();
  if (_activeState == State::MoveForward || _activeState == State::MoveBackward) return;
  // A rider who walks by herself takes a step at each report.
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (player && player->currentPlatform && Object == player->currentPlatform->transform &&
      player->AutoMovementOnPlatform()) {
    OnMoved(connectedRigidbody2D->Position());
  }
}

// --- Along the row

void ConnectedObject::Move(int index, const ConnectedObjectCommand& command) {
  TranslationGrid& grid = translationGrid;
  index = std::clamp(index, 0, grid.Count() - 1);
  grid.destinationIndex = index;
  grid.command = command;
  if (!IsOnPoint())
    return SetActiveState(index <= grid.lerpStartIdx ? State::MoveBackward : State::MoveForward);
  if (index != grid.lastReachedIndex)
    return SetActiveState(index < grid.lastReachedIndex ? State::MoveBackward : State::MoveForward);
  if (index == 0) {
    GameAction::ActivateAllGameActions(grid.onBackwardMoveFail);
  } else if (OnMax()) {
    GameAction::ActivateAllGameActions(grid.onForwardMoveFail);
  }
  OnReachedTranslationTarget();
}

void ConnectedObject::MoveForward(const ConnectedObjectCommand& command) {
  Move(IsOnPoint() ? LastReachedIndex() + 1 : translationGrid.lerpEndIdx, command);
}

void ConnectedObject::MoveBackward(const ConnectedObjectCommand& command) {
  Move(IsOnPoint() ? LastReachedIndex() - 1 : translationGrid.lerpStartIdx, command);
}

void ConnectedObject::ReturnToLast(const ConnectedObjectCommand& command) {
  Move(LastReachedIndex(), command);
}

void ConnectedObject::StopMovement(const ConnectedObjectCommand& command) {
  if (!interuptable || IsOnPoint()) return;
  if (stopBehaviour == StopBehaviour::OnInterpolatedPosition) {
    SetActiveState(State::OnPath);
  } else if (stopBehaviour == StopBehaviour::ReturnToLast) {
    ReturnToLast(command);
  } else if (_activeState == State::MoveForward) {
    MoveForward(command);
  } else if (_activeState == State::MoveBackward) {
    MoveBackward(command);
  }
}

void ConnectedObject::PlaceOn(int index) {
  // The end of a running move would count as an arrival on its own segment.
  if (!IsOnPoint()) SetActiveState(State::OnPath);
  index = std::clamp(index, 0, translationGrid.Count() - 1);
  translationGrid.startIndex = translationGrid.lastReachedIndex = index;
  Object->SetLocalPosition(translationGrid.GetLocalPosition(index));
  translationProgress = 0;
  SetActiveState(State::OnPoint);  // the point's action may send it on
}

// --- Turning

bool ConnectedObject::BeginRotation(int index) {
  if (index < 0 || index >= int(rotationGrid.rotations.size())) {
    Log::Error("rotationGrid.rotations has no entry " + std::to_string(index), this);
    return false;
  }
  if (currentRotation.IsRunning() && !interuptable) return false;
  currentRotation.Stop();
  currentTurn.Stop();
  turnEnd.reset();
  turnsLeft = 0;
  rotationGrid.targetIndex = index;
  return true;
}

void ConnectedObject::Rotate(int index) {
  if (BeginRotation(index)) currentRotation = StartRoutine(RotateToTargetAngle(true));
}

void ConnectedObject::RotateRepeat(int index, int times) {
  if (!BeginRotation(index)) return;
  turnsLeft = std::max(times, 0);
  currentRotation = StartRoutine(RepeatRotation());
}

void ConnectedObject::RotateInf(int index) {
  if (!BeginRotation(index)) return;
  turnsLeft = endless;
  currentRotation = StartRoutine(RepeatRotation());
}

void ConnectedObject::StopRotation() {
  currentRotation.Stop();
  turnsLeft = 0;
  if (!currentTurn.IsRunning()) turnEnd.reset();
}

Routine ConnectedObject::RepeatRotation() {
  while (turnsLeft != 0) {
    if (!co_await Restart(currentTurn, RotateToTargetAngle(false))) co_return;
  }
}

Routine ConnectedObject::RotateToTargetAngle(bool isOnlyTurn) {
  rotationGrid.rotations.at(size_t(rotationGrid.lastReachedIndex)).OnExit();
  const Rotation& target = rotationGrid.rotations.at(size_t(rotationGrid.targetIndex));
  const float seconds = target.useSharedMotion ? rotationGrid.sharedMotionTime : target.motionTime;
  const Curve& curve = target.useSharedMotion ? rotationGrid.sharedMotionCurve : target.motionCurve;
  const Vector3 start = Object->Angles();
  const float turn = target.TurnFrom(start.z);
  turnEnd = Vector3(start.x, start.y, start.z + turn);
  for (float progress = 0; progress < 1;) {
    Object->SetAngles({start.x, start.y, start.z + Lerp(0, turn, curve.At(progress))});
    progress += Progress(TimeStep(), seconds);
    co_await NextFrame();
  }
  if (isOnlyTurn) currentRotation = {};  // what follows may ask for the next one
  EndTurn();
}

void ConnectedObject::EndTurn() {
  const int index = rotationGrid.targetIndex;
  if (turnsLeft > 0) --turnsLeft;
  Object->SetAngles(*std::exchange(turnEnd, std::nullopt));
  OnReachedRotationTarget();
  rotationGrid.lastReachedIndex = index;
  rotationGrid.rotations.at(size_t(index)).OnEnter();
}

// A turn would not go on afterwards, and whoever waits for its end would wait for ever.
void ConnectedObject::OnDeactivated() {
  if (turnEnd && Object && !IsDestroyed()) EndTurn();
}

void ConnectedObject::OnEnabled() {
  if (turnsLeft != 0 && !currentRotation.IsRunning()) currentRotation = StartRoutine(RepeatRotation());
}

}  // namespace VesperinYsra::Circuit
