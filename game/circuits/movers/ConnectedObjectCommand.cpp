#include "game/circuits/movers/ConnectedObjectCommand.h"

#include "engine/object/TypeTable.h"
#include "game/circuits/movers/ConnectedObject.h"

namespace VesperinYsra {

RECORD(ConnectedObjectCommand) {
  FIELD(connectedObject);
  FIELD(type);
  FIELD(index);
  FIELD(param);
  FIELD(overrideMotion);
  FIELD(motionTime);
  FIELD(motionCurve);
}

void ConnectedObjectCommand::Exec() {
  Circuit::ConnectedObject& mover = *connectedObject;
  completed = false;
  // Before the order is given: a mover that is there already says so at once.
  const auto waitFor = [this](Event<>& arrival) {
    arrival.RemoveAll(&listener);
    arrival.Add(&listener, [this] { OnCommandCompleted(); });
  };
  switch (type) {
    case CommandType::MoveTo:
      waitFor(mover.OnReachedTranslationTarget);
      return mover.Move(index, *this);
    case CommandType::Forward:
      waitFor(mover.OnReachedTranslationTarget);
      return mover.MoveForward(*this);
    case CommandType::Backward:
      waitFor(mover.OnReachedTranslationTarget);
      return mover.MoveBackward(*this);
    case CommandType::ReturnToLast:
      waitFor(mover.OnReachedTranslationTarget);
      return mover.ReturnToLast(*this);
    case CommandType::ReturnToStart:
      waitFor(mover.OnReachedTranslationTarget);
      return mover.Move(mover.translationGrid.startIndex, *this);
    case CommandType::Rotate:
      waitFor(mover.OnReachedRotationTarget);
      return mover.Rotate(index);
    case CommandType::RotateRepeat:
      waitFor(mover.OnReachedRotationTarget);
      return mover.RotateRepeat(index, param);
    case CommandType::InfiniteRotation:
      OnCommandCompleted();
      return mover.RotateInf(index);
    case CommandType::StopTranslation:
      OnCommandCompleted();
      return mover.StopMovement(*this);
    case CommandType::StopRotation:
      OnCommandCompleted();
      return mover.StopRotation();
    case CommandType::PingPong:
    case CommandType::NonGrid:
      return;
  }
}

void ConnectedObjectCommand::ExecAtOnce() {
  Exec();
  if (connectedObject->ActiveState() == Circuit::ConnectedObjectState::OnPoint) return;
  Circuit::ConnectedObject::TranslationGrid& grid = connectedObject->translationGrid;
  const int startIndex = grid.startIndex, goal = grid.destinationIndex;
  int next = grid.lastReachedIndex;
  // With the actions of the points on the way. One of them may send it elsewhere.
  do {
    next += next < goal ? 1 : next > goal ? -1 : 0;  // it may have been on its way back to the last one
    connectedObject->SetActiveState(Circuit::ConnectedObjectState::OnPath);
    connectedObject->PlaceOn(next);
  } while (next != goal && grid.lastReachedIndex == next &&
           connectedObject->ActiveState() == Circuit::ConnectedObjectState::OnPoint);
  grid.startIndex = startIndex;
  OnCommandCompleted();
}

void ConnectedObjectCommand::OnCommandCompleted() {
  completed = true;
  if (!connectedObject) return;
  connectedObject->OnReachedTranslationTarget.RemoveAll(&listener);
  connectedObject->OnReachedRotationTarget.RemoveAll(&listener);
}

}  // namespace VesperinYsra
