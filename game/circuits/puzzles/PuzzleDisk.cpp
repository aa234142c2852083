/*
 * Holds what the states of a sliding disk share, and passes frames, control and collisions on to
 * the active one. OnCreated finds the body, the manager and the first segment, which have to be
 * there before the first frame enters startState. From then on the states do the moving and call
 * SetState to hand over to one another.
 */
#include "game/circuits/puzzles/PuzzleDisk.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/physics/Collider2D.h"
#include "engine/physics/Rigidbody2D.h"
#include "engine/scene/ContentCheck.h"
#include "game/circuits/puzzles/PuzzleManager.h"
#include "game/core/GameManager.h"
#include "game/scripting/EventAction.h"
#include "game/services/input/Steering.h"

namespace VesperinYsra::Puzzle {

RECORD(ControlSettings) { FIELD(decelerationThresshold); }

RECORD(MoveSettings) {
  FIELD(accelerationDelta);
  FIELD(onMoveStart);
  FIELD(onAutomoveStart);
  FIELD(releasePull);
  FIELD(autoMoveDirection);
}

RECORD(OnPointSettings) {
  FIELD(stopTime);
  FIELD(speedDamp);
}

RECORD(CollisionSettings) {
  FIELD(path);
  FIELD(force);
  FIELD(onHitTrigger);
}

COMPONENT(PuzzleDisk, Component) {
  FIELD(behaviour);
  FIELD(startState);
  FIELD(spline);
  FIELD(startPoint);
  FIELD(changeDiskAngleRange);
  FIELD(controlSettings);
  FIELD(onPointStateSettings);
  FIELD(moveSettings);
  FIELD(collisionSettings);
  FIELD(onControlStart);
  FIELD(onControlStop);
  FIELD(onMatchingAutoDirection);
  FIELD(onStopMatchingAutoDirection);
  FIELD(onMatchingOppositeAutoDirection);
  FIELD(onStopMatchingOppositeAutoDirection);
  OPERATION(OnControlHandler);
  OPERATION(OnReleaseHandler);
  OPERATION(OnDiskCollision);
  STATE(State);
  STATE(Controlled);
  STATE(Speed);
  STATE(PathProgress);
}

namespace {

constexpr const char* diskTag = "PuzzleDisk";

// A point shared by two segments yields the earlier one in the track's order; empty entries are
// skipped.
Ref<PuzzleSegment> FirstSegmentAt(const PuzzleSpline& track, const Ref<PuzzleStopPoint>& point) {
  const auto found = std::ranges::find_if(track.segments, [&](const Ref<PuzzleSegment>& segment) {
    return segment && segment->ContainsPoint(point);
  });
  return found == track.segments.end() ? nullptr : *found;
}

const ContentRule<PuzzleDisk> isComplete([](const PuzzleDisk& self, ContentReport& report) {
  if (!self.spline || !self.startPoint || !FirstSegmentAt(*self.spline, self.startPoint))
    report.Add("it needs a spline, and a startPoint on one of its segments");
  if (!self.GetComponent<Rigidbody2D>()) report.Add("it needs a Rigidbody2D beside it");
  // A bounce begins at the speed force. At 0 the disk would not leave its place, so its progress
  // could not reach the end of the bounce.
  if (self.collisionSettings.path > 0 && self.collisionSettings.force <= 0)
    report.Add("without collisionSettings.force a bounce never ends");
});

}  // namespace

// The disk is still being constructed here, so the states may keep the reference but not use the
// disk yet.
PuzzleDisk::States::States(PuzzleDisk& disk)
    : onPoint(disk), alongPath(disk), move(disk), collision(disk), returnPrevious(disk), proceedNext(disk) {}

PuzzleDiskBaseState& PuzzleDisk::States::operator[](DiskState state) {
  // The order must match the values of DiskState, which serve as the index.
  PuzzleDiskBaseState* const all[] = {&onPoint, &alongPath, &move, &collision, &returnPrevious, &proceedNext};
  return *all[size_t(state)];
}

void PuzzleDisk::OnCreated() {
  m_Rigidbody = GetComponent<Rigidbody2D>();
  manager = GetComponentInParent<PuzzleManager>();
  LastReachedPoint = startPoint;
  ActiveSegment = FirstSegmentAt(*spline, startPoint);
  manager->ListenTo(*this);
}

void PuzzleDisk::OnFrame() {
  if (GameManager::IsTimeFrozen()) return;  // no stick is read in a pause, which is not letting go
  activeState->OnFrame();
  // Read after the state has run, so a state works with the stick of the frame before. The value
  // stays when control is lost, which is why HasInput also asks for control.
  if (_controlled) InputDirection = Steering::Stick();
}

// State() still gives the old state while OnExit and OnEnter run. OnEnter must not change the
// state itself, because the outer call would then write its own value over _state.
void PuzzleDisk::SetState(DiskState state) {
  if (activeState) activeState->OnExit();
  activeState = &states[state];
  activeState->OnEnter();
  _state = state;
}

void PuzzleDisk::SetControlled(bool controlled) {
  _controlled = controlled;
  Log::Info((controlled ? "Controlled " : "Not Controlled ") + object->name, this);
  if (controlled) Control();
  GameAction::ActivateAllGameActions(controlled ? onControlStart : onControlStop);
}

void PuzzleDisk::SetSpeed(float speed) {
  _speed = speed;
  // The sound gets the share of the segment's top speed: 0.5 on a segment of speed 2 gives 0.25. A
  // segment without speed is left out, as it would divide by 0.
  if (manager->controlledDisk == this && ActiveSegment->speed > 0)
    manager->PlaySpeedSound(speed / ActiveSegment->speed);
}

void PuzzleDisk::OnTriggerEnter(Collider2D&, Collider2D& other) {
  if (other.object->HasTag(diskTag)) OnDiskCollision();
}

void PuzzleDisk::OnDiskCollision() {
  // A contact can come before the first frame has set a state. Listeners of DiskCollision run
  // after the state has reacted.
  if (activeState) activeState->OnDiskCollision();
  DiskCollision();
}

}  // namespace VesperinYsra::Puzzle
