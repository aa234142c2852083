/*
 * Holds the track that a disk moves on: points it can occupy, segments that turn progress into a
 * place and a direction, and the spline that links them. On creation the spline joins segments
 * that share a point. A point decides in Occupy whether its goal is met and tells its listeners,
 * and Free undoes that. The spline's modes run actions and record the state.
 */
#include "game/circuits/puzzles/PuzzleTrack.h"

#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/circuits/puzzles/PuzzleDisk.h"
#include "game/common/Helper.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra::Puzzle {

COMPONENT(PuzzleStopPoint, Component) {
  FIELD(type);
  FIELD(targetOccupant);
  FIELD(onSet);
  FIELD(onFree);
  STATE(isOccupied);
  STATE(set);
}

COMPONENT(PuzzleSegment, Component) {
  FIELD(prev);
  FIELD(next);
  FIELD(start);
  FIELD(end);
  FIELD(type);
  FIELD(tangentIN);
  FIELD(tangentOUT);
  FIELD(speed);
  FIELD(backwardThresshold);
  FIELD(forwardThresshold);
}

COMPONENT(PuzzleSpline, Component) {
  FIELD(disk);
  FIELD(segments);
  FIELD(onNormalModeActivated);
  FIELD(onHighlightModeActivated);
  FIELD(onControlledModeActivated);
  FIELD(onReleaseModeActivated);
  STATE(state);
}

// GetPoint and ForwardDirection read both ends directly, so a segment that lacks one is reported.
static const ContentRule<PuzzleSegment> hasEnds([](const PuzzleSegment& self, ContentReport& report) {
  if (!self.start || !self.end) report.Add("it needs a start and an end");
});

// --- Points

bool PuzzleStopPoint::Occupy(Ref<PuzzleDisk> disk) {
  // Refuses an occupied point, even to the disk that already holds it, so the events do not run
  // twice.
  if (isOccupied()) return false;
  currentOccupant = disk;
  // Written before the event, because PuzzleManager's handler reads it to see whether all goals
  // are met.
  set = type == PuzzleStopType::Goal || (type == PuzzleStopType::GoalMatch && disk == targetOccupant);
  onBecomeOccupied();
  if (set) GameAction::ActivateAllGameActions(onSet);
  return true;
}

void PuzzleStopPoint::Free() {
  currentOccupant = nullptr;
  // Must run before set is cleared, since only a goal that was met has something to undo.
  if (set) GameAction::ActivateAllGameActions(onFree);
  set = false;
  onBecomeFree();
}

// --- Segments

Vector3 PuzzleSegment::GetPoint(float t) const {
  const Vector3 from = start->transform->Position(), to = end->transform->Position();
  if (type == PuzzleSegmentType::Linear) return Lerp(from, to, t);
  // The two tangents serve as the inner control points of a cubic curve, so equal steps of t need
  // not cover equal distances.
  return Bezier::GetPoint(from, GetWorldTangentIN(), GetWorldTangentOUT(), to, t);
}

Vector3 PuzzleSegment::ForwardDirection(float t) const {
  const Vector3 from = start->transform->Position(), to = end->transform->Position();
  if (type == PuzzleSegmentType::Linear) return (to - from).Normalized();
  return Bezier::GetFirstDerivative(from, GetWorldTangentIN(), GetWorldTangentOUT(), to, t).Normalized();
}

// --- Tracks

void PuzzleSpline::OnCreated() {
  // Compares each pair: with A from P1 to P2 and B from P2 to P3, A gets B as next and B gets A as
  // prev. Links set by the scene stay, and at a fork the first match in list order wins.
  for (const Ref<PuzzleSegment>& first : segments) {
    for (const Ref<PuzzleSegment>& second : segments) {
      if (first->end != second->start) continue;
      if (!first->next) first->next = second;
      if (!second->prev) second->prev = first;
    }
  }
}

void PuzzleSpline::NormalMode(bool ignoreActions) {
  if (!ignoreActions) GameAction::ActivateAllGameActions(onNormalModeActivated);
  state = PuzzleSplineState::Normal;
}

void PuzzleSpline::HighlightMode(bool ignoreActions) {
  if (!ignoreActions) GameAction::ActivateAllGameActions(onHighlightModeActivated);
  state = PuzzleSplineState::Highlighted;
}

void PuzzleSpline::ControlledMode() {
  GameAction::ActivateAllGameActions(onControlledModeActivated);
  state = PuzzleSplineState::Controlled;
}

void PuzzleSpline::ReleasedMode() {
  if (disk->State() == DiskState::OnPoint) return HighlightMode(false);
  GameAction::ActivateAllGameActions(onReleaseModeActivated);
  state = PuzzleSplineState::Released;
}

}  // namespace VesperinYsra::Puzzle
