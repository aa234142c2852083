#include "game/circuits/movers/ConnectedObjectStates.h"

#include "engine/physics/Rigidbody2D.h"
#include "game/circuits/movers/ConnectedObject.h"

namespace VesperinYsra::Circuit {

using State = ConnectedObjectState;

// --- On a point

void ConnectedObjectStateOnPoint::OnEnter() {
  const ConnectedObject::TranslationGrid& grid = conn.translationGrid;
  grid.CurrentPoint().OnEnter();
  // Read only now: the point's action may have sent it on already.
  const State previous = conn.PreviousState;
  if (previous != State::MoveForward && previous != State::MoveBackward) return;
  if (grid.lastReachedIndex == grid.destinationIndex) {
    conn.OnReachedTranslationTarget();
  } else {
    conn.SetActiveState(previous);
  }
}

void ConnectedObjectStateOnPoint::OnExit() { conn.translationGrid.CurrentPoint().OnExit(); }

// --- Between two points

void ConnectedObjectStateMove::OnEnter() {
  ConnectedObject::TranslationGrid& grid = conn.translationGrid;
  if (conn.PreviousState == State::OnPoint) {
    conn.translationProgress = isForward ? 0 : 1;
    grid.lerpStartIdx = isForward ? grid.lastReachedIndex : grid.lastReachedIndex - 1;
    grid.lerpEndIdx = grid.lerpStartIdx + 1;
  }
  lerpStart = grid.GetLocalPosition(grid.lerpStartIdx);
  lerpEnd = grid.GetLocalPosition(grid.lerpEndIdx);
  transformedStartPoint = conn.transform->ToWorld(lerpStart);
  transformedEndPoint = conn.transform->ToWorld(lerpEnd);
  motionTime = grid.GetMotionTime(grid.lerpEndIdx);
  motionCurve = grid.GetMotionCurve(grid.lerpEndIdx);
}

bool ConnectedObjectStateMove::Advance() {
  if (isForward ? conn.translationProgress >= 1 : conn.translationProgress <= 0) {
    conn.SetActiveState(State::OnPoint);
    return false;
  }
  conn.translationProgress += (isForward ? 1.0f : -1.0f) * Progress(conn.TimeStep(), motionTime);
  return true;
}

void ConnectedObjectStateMove::OnFrame() {
  if (!Advance()) return;
  conn.Object->SetLocalPosition(Lerp(lerpStart, lerpEnd, motionCurve.At(conn.translationProgress)));
}

void ConnectedObjectStateMove::OnPhysicsStep() {
  if (!Advance()) return;
  const Vector3 place =
      Lerp(transformedStartPoint, transformedEndPoint, motionCurve.At(conn.translationProgress));
  const Vector3 now = conn.Object->Position();
  if (now.z != place.z) conn.Object->SetPosition({now.x, now.y, place.z});
  conn.connectedRigidbody2D->MoveTo(place);
  conn.OnMoved(place);
}

void ConnectedObjectStateMove::OnExit() {
  if (conn.ActiveState() != State::OnPoint) return;
  ConnectedObject::TranslationGrid& grid = conn.translationGrid;
  conn.translationProgress = isForward ? 1 : 0;
  grid.lastReachedIndex = isForward ? grid.lerpEndIdx : grid.lerpStartIdx;
}

}  // namespace VesperinYsra::Circuit
