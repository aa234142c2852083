#include "game/scripting/actions/machines/PuzzleActions.h"

#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/circuits/puzzles/PuzzleManager.h"
#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

using namespace Puzzle;

COMPONENT(EventAction_MovePuzzleDisk, EventAction) {
  FIELD(puzzleDisk);
  FIELD(autoMoveDirection);
  FIELD(useWaypoints);
  FIELD(puzzleDiskWaypoints);
}

COMPONENT(EventAction_PuzzleDiskSpeedManipulator, EventAction) {
  FIELD(puzzleManager);
  FIELD(speed);
}

COMPONENT(EventAction_PuzzleToggle, EventAction) {
  FIELD(puzzle);
  FIELD(autoInteract);
  FIELD(useInternalTransition);
  FIELD(panelPosition);
}

static const ContentRule<EventAction_MovePuzzleDisk> waypointsAreOnTrack(
    [](const EventAction_MovePuzzleDisk& self, ContentReport& report) {
      if (!self.useWaypoints || !self.puzzleDisk || !self.puzzleDisk->spline) return;
      const Transform* points = self.puzzleDisk->spline->transform->Find("points");
      for (const Ref<PuzzleStopPoint>& waypoint : self.puzzleDiskWaypoints) {
        if (!waypoint || waypoint->transform->Parent() != points)
          return report.Add(
              "its puzzleDiskWaypoints must lie below the child \"points\" of the disk's track");
      }
    });

// --- Moving a disk

void EventAction_MovePuzzleDisk::ActivationTime() {
  if (EndsWithout(puzzleDisk)) return;
  if (!puzzleDisk) return;
  StopDriving();
  if (useWaypoints) {
    const auto isThere = [this] {
      return puzzleDisk->LastReachedPoint == puzzleDiskWaypoints[currentWaypointTargetIndex];
    };
    while (currentWaypointTargetIndex < puzzleDiskWaypoints.size() && isThere()) ++currentWaypointTargetIndex;
    if (currentWaypointTargetIndex == puzzleDiskWaypoints.size()) return ActionCompleted();
  }
  isDriving = true;
  puzzleDisk->states.onPoint.ReachedPointHandler.Add(this, &EventAction_MovePuzzleDisk::DiskReachedPoint);
  puzzleDisk->moveSettings.autoMoveDirection =
      useWaypoints ? GetDirection(*puzzleDiskWaypoints[currentWaypointTargetIndex]) : autoMoveDirection;
  puzzleDisk->manager->ChangeAutoControlledDisk(puzzleDisk);
  if (isDriving) AwaitMachine(puzzleDisk);
}

EventAction_MovePuzzleDisk::Direction EventAction_MovePuzzleDisk::GetDirection(
    const PuzzleStopPoint& point) const {
  const size_t here = puzzleDisk->LastReachedPoint->transform->SiblingIndex();
  const size_t there = point.transform->SiblingIndex();
  return here < there ? Direction::Forward : here > there ? Direction::Backward : Direction::Manual;
}

void EventAction_MovePuzzleDisk::DiskReachedPoint(PuzzleDisk& disk) {
  // A disk also reports its start point, in its first frame.
  if (!disk.TargetPoint) return;
  if (useWaypoints) {
    if (disk.LastReachedPoint != puzzleDiskWaypoints[currentWaypointTargetIndex]) return;
    if (++currentWaypointTargetIndex < puzzleDiskWaypoints.size()) {
      disk.moveSettings.autoMoveDirection = GetDirection(*puzzleDiskWaypoints[currentWaypointTargetIndex]);
      return;
    }
  }
  StopDriving();
  ActionCompleted();
}

void EventAction_MovePuzzleDisk::StopDriving() {
  if (!std::exchange(isDriving, false) || !puzzleDisk) return;
  puzzleDisk->states.onPoint.ReachedPointHandler.RemoveAll(this);
  puzzleDisk->moveSettings.autoMoveDirection = Direction::Manual;
}

void EventAction_MovePuzzleDisk::ActionCompleted() {
  // Before what follows, which may start this action again.
  currentWaypointTargetIndex = 0;
  if (puzzleDisk) puzzleDisk->SetControlled(false);
  EventAction::ActionCompleted();
}

// Without its driver the disk would never stop.
void EventAction_MovePuzzleDisk::OnDestroyed() {
  if (isDriving && puzzleDisk) puzzleDisk->SetControlled(false);
  StopDriving();
}

// --- The puzzle

void EventAction_PuzzleDiskSpeedManipulator::ActivationTime() {
  if (!PlayerBehaviour::Instance->PlayerLocked() || !puzzleManager || !puzzleManager->controlledDisk)
    return EndUnfinished();
  PuzzleDisk& disk = *puzzleManager->controlledDisk;
  for (const Ref<PuzzleSegment>& segment : disk.spline->segments) segment->speed = speed;
  disk.SetSpeed(speed);
  ActionCompleted();
}

void EventAction_PuzzleToggle::ActivationTime() {
  if (!puzzle || puzzle->completed) return;
  if (puzzle->active) {
    puzzle->Deactivate(useInternalTransition);
  } else if (useInternalTransition) {
    puzzle->Activate(panelPosition, autoInteract);
  } else {
    puzzle->Activate(autoInteract);
  }
}

}  // namespace VesperinYsra
