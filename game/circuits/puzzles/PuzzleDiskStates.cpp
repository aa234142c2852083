/*
 * Moves a disk along its track, with one class for each way of moving. From a point it goes to
 * Move; when the stick is let go it passes through AlongPath, which may send it on to the next
 * point or back to the last. A collision interrupts the travel with a short bounce. The states
 * share the disk's PathProgress, MoveSign, TargetPoint and ActiveSegment, so what one leaves there
 * is where the next begins.
 */
#include "game/circuits/puzzles/PuzzleDiskStates.h"

#include "engine/physics/Rigidbody2D.h"
#include "game/circuits/puzzles/PuzzleDisk.h"
#include "game/circuits/puzzles/PuzzleManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra::Puzzle {

namespace {

using Direction = MoveSettings::AutoMoveDirection;

constexpr float bounceEndSpeed = 0.1f;  ///< progress a second
constexpr float slowestSpeed = 0.001f;  ///< so that it always arrives
/// The stick's share along the track plus the disk's own direction, without the sign: 2 is with it, 0 against.
constexpr float matchingAbove = 1.5f, opposingBelow = 0.5f;

/// How far a value has come from one number to another, 0 to 1.
float ShareOfWay(float from, float to, float value) {
  // Works downwards too: from 0.1 to 0, a value of 0.025 gives 0.75. Equal ends give 0 instead of
  // a division by 0.
  return from == to ? 0 : Clamp01((value - from) / (to - from));
}

void Run(const Ref<EventAction>& action) { GameAction::ActivateAllGameActions(action); }

}  // namespace

// Slide clamps progress to 0 and 1, so these ends are met exactly. With a MoveSign of 0 there is
// no destination to reach.
bool PuzzleDiskBaseState::ReachedDestination() const {
  return (disk.IsMovingForward() && disk.PathProgress >= 1) ||
         (disk.IsMovingBackward() && disk.PathProgress <= 0);
}

// Sets target and sign together, so that they agree. ActiveSegment is left to the caller.
void PuzzleDiskBaseState::HeadFor(const PuzzleSegment& segment, bool forward) {
  disk.TargetPoint = forward ? segment.end : segment.start;
  disk.MoveSign = forward ? 1 : -1;
}

// The sign is a parameter because a bounce slides against MoveSign without changing it. At speed
// 0.5, a frame of 0.02 seconds takes progress from 0.4 to 0.41.
void PuzzleDiskBaseState::Slide(float sign) {
  disk.PathProgress = Clamp01(disk.PathProgress + Time::Delta() * disk.Speed() * sign);
  disk.m_Rigidbody->MoveTo(disk.ActiveSegment->GetPoint(disk.PathProgress));
}

// --- On a point

void PuzzleDiskOnPoint::OnEnter() {
  // On the first entry there is no target yet, and the disk stays on its startPoint.
  if (disk.TargetPoint) {
    disk.Controlled() ? disk.spline->ControlledMode() : disk.spline->HighlightMode(false);
    disk.LastReachedPoint = disk.TargetPoint;
  }
  disk.LastReachedPoint->Occupy(&disk);
  ReachedPointHandler(disk);
  timeOnPoint = 0;
}

void PuzzleDiskOnPoint::OnExit() {
  // Another disk may have become the occupant in the meantime; its claim must stay.
  if (disk.LastReachedPoint->currentOccupant == &disk) disk.LastReachedPoint->Free();
  ExitPointHandler(disk);
}

void PuzzleDiskOnPoint::OnFrame() {
  if (timeOnPoint <= disk.onPointStateSettings.stopTime) {
    timeOnPoint += Time::Delta();
    return;
  }
  if (disk.HasInput() || !disk.IsManual()) {
    const Ref<PuzzleSegment> segment = disk.ActiveSegment;
    if (!segment->ContainsPoint(disk.LastReachedPoint)) return;
    const bool isAtEnd = disk.LastReachedPoint != segment->start;
    // At the end of its segment it tries the next one forward, then its own backward; at the
    // start, the previous one backward, then its own forward. An automatic disk at the end of the
    // track finds neither and stays.
    if (TryLeave(isAtEnd ? segment->next : segment->prev, isAtEnd) || TryLeave(segment, !isAtEnd)) return;
  }
  disk.SetSpeed(0);
}

bool PuzzleDiskOnPoint::TryLeave(Ref<PuzzleSegment> segment, bool forward) {
  if (!segment) return false;
  // The direction is taken where the disk stands: at the start of a segment that it enters
  // forward, at the end of one that it enters backward. A stick within 90 degrees of it is enough.
  const Vector2 way = forward ? segment->ForwardDirection(0) : segment->BackwardDirection(1);
  const bool wants = disk.IsManual() ? Dot(disk.InputDirection, way) > 0
                                     : (disk.moveSettings.autoMoveDirection == Direction::Forward) == forward;
  if (!wants) return false;
  HeadFor(*segment, forward);
  disk.PathProgress = forward ? 0 : 1;
  if (disk.HasBehaviour(DiskBehaviour::DampSpeed))
    disk.SetSpeed(disk.Speed() * disk.onPointStateSettings.speedDamp);
  // ActiveSegment changes after this, so listeners to ExitPointHandler still find the segment by
  // which the disk came.
  disk.SetState(DiskState::Move);
  disk.ActiveSegment = segment;
  return true;
}

// --- Between two points

void PuzzleDiskAlongPath::OnFrame() {
  const PuzzleSegment& segment = *disk.ActiveSegment;
  if (!disk.IsManual()) {  // a script sends it on
    disk.SetState(DiskState::Move);
  } else if (disk.HasInput()) {
    const float push = Dot(disk.InputDirection, Vector2(segment.ForwardDirection(disk.PathProgress)));
    if (push != 0) {
      HeadFor(segment, push > 0);
      disk.SetState(DiskState::Move);
    }
    Run(disk.moveSettings.onMoveStart);
  } else if (disk.HasBehaviour(DiskBehaviour::ReleaseAutomove)) {
    Run(disk.moveSettings.onAutomoveStart);
    // With a forwardThresshold of 0.7, a disk let go at 0.8 on its way forward goes on, and one at
    // 0.6 returns. An occupied target sends it back in either case.
    const bool isPulled = (disk.IsMovingForward() && disk.PathProgress >= segment.forwardThresshold) ||
                          (disk.IsMovingBackward() && disk.PathProgress <= segment.backwardThresshold);
    disk.SetState(isPulled && !disk.TargetPoint->isOccupied() ? DiskState::Proceed : DiskState::Return);
  }
}

void PuzzleDiskTravelling::OnDiskCollision() { disk.SetState(DiskState::Collision); }

void PuzzleDiskMove::OnEnter() {
  disk.spline->ControlledMode();
  // Speed is gathered from 0 again after each entry, so also after a point or a bounce.
  accelerationTime = 0;
}

void PuzzleDiskMove::OnFrame() {
  if (disk.IsManual() && !disk.HasInput()) return disk.SetState(DiskState::AlongPath);
  if (ReachedDestination()) return disk.SetState(DiskState::OnPoint);

  const PuzzleSegment& segment = *disk.ActiveSegment;
  const float stick = Dot(disk.InputDirection, Vector2(segment.ForwardDirection(disk.PathProgress)));
  const float push = disk.IsManual()                                             ? stick
                     : disk.moveSettings.autoMoveDirection == Direction::Forward ? 1
                                                                                 : -1;
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  const bool canMatch = disk.Controlled() && !disk.IsManual() && player && player->PlayerLocked();
  // With an own direction of 1, a stick of 0.9 gives 1.9 and matches, -0.9 gives 0.1 and opposes,
  // and 0 gives 1, which is neither. Going backward gives the same numbers, as the sign is
  // dropped.
  const float agreement = std::abs(stick + push);
  SetMatching(canMatch && agreement > matchingAbove, canMatch && agreement < opposingBelow);

  if (std::abs(push) <= disk.manager->diskInputDeadzone) {
    accelerationTime = 0;
    return;
  }
  HeadFor(segment, push > 0);
  // This is a share of the top speed, not seconds: with accelerationDelta 0.2 it is 0.2 after one
  // second and full after five.
  accelerationTime = Clamp01(accelerationTime + Time::Delta() * disk.moveSettings.accelerationDelta);
  disk.SetSpeed(segment.speed * (disk.HasBehaviour(DiskBehaviour::Acceleration) ? accelerationTime : 1));
  Slide(disk.MoveSign);
}

void PuzzleDiskMove::OnExit() {
  // Puts the body on the stop point itself when it has arrived; left between two points, it stays
  // where it is.
  if (ReachedDestination()) disk.m_Rigidbody->MoveTo(disk.TargetPoint->transform->Position());
  SetMatching(false, false);
}

// The actions run when a value changes, so it can be called in each frame. Leaving the state with
// both false runs the stop actions that are still due.
void PuzzleDiskMove::SetMatching(bool withOwnDirection, bool againstOwnDirection) {
  if (std::exchange(matchingAutoDirection, withOwnDirection) != withOwnDirection)
    Run(withOwnDirection ? disk.onMatchingAutoDirection : disk.onStopMatchingAutoDirection);
  if (std::exchange(matchingOppositeAutoDirection, againstOwnDirection) != againstOwnDirection)
    Run(againstOwnDirection ? disk.onMatchingOppositeAutoDirection
                            : disk.onStopMatchingOppositeAutoDirection);
}

// --- Bouncing

void PuzzleDiskCollision::OnEnter() {
  Run(disk.collisionSettings.onHitTrigger);
  // MoveSign is kept, so after the bounce AlongPath still knows where the disk was heading.
  opositeMoveDirection = -disk.MoveSign;
  startProgress = disk.PathProgress;
  // The bounce stays on the segment: going forward at 0.3 with a path of 0.5, it ends at 0 and not
  // at -0.2.
  targetProgess = Clamp01(startProgress + disk.collisionSettings.path * opositeMoveDirection);
  EnterCollisionHandler(disk);
}

void PuzzleDiskCollision::OnFrame() {
  // The sign makes one test serve both ways. Bouncing back from 0.6 to 0.4, the product is -0.2 at
  // first and 0 on arrival. A path of 0 ends at once.
  if ((disk.PathProgress - targetProgess) * opositeMoveDirection >= 0)
    return disk.SetState(disk.HasInput() ? DiskState::Move : DiskState::AlongPath);
  const float blastProgress = ShareOfWay(startProgress, targetProgess, disk.PathProgress);
  // With a force of 2 the speed is 1.05 halfway. It ends above 0, so that the target is reached.
  disk.SetSpeed(Lerp(disk.collisionSettings.force, bounceEndSpeed, blastProgress));
  Slide(opositeMoveDirection);
}

// --- Let go

void PuzzleDiskReleased::OnFrame() {
  // Arriving comes before the stick, so a disk that has reached its point occupies it first. One
  // caught on the way goes to AlongPath, which gives it the stick's direction in the next frame.
  if (ReachedDestination()) {
    disk.SetSpeed(0);
    disk.SetState(DiskState::OnPoint);
  } else if (disk.HasBehaviour(DiskBehaviour::Interruptible) && disk.HasInput()) {
    disk.SetState(DiskState::AlongPath);
  } else {
    disk.SetSpeed(NextSpeed());
    Slide(disk.MoveSign);
  }
}

void PuzzleDiskReturnPrevious::OnEnter() {
  // Heads back to the point that it left: towards the start if it came from there, otherwise
  // towards the end.
  HeadFor(*disk.ActiveSegment, disk.LastReachedPoint != disk.ActiveSegment->start);
}

float PuzzleDiskReturnPrevious::NextSpeed() const {
  const float topSpeed = disk.ActiveSegment->speed;
  const float toNearerEnd = std::min(disk.PathProgress, 1 - disk.PathProgress);
  const float slowZone = disk.controlSettings.decelerationThresshold;
  // With a threshold of 0.1, the speed is full at 0.1 from an end and about half at 0.05. Either
  // end counts, so a disk let go close to the far one also sets off slowly.
  if (toNearerEnd < slowZone) return Lerp(topSpeed, slowestSpeed, ShareOfWay(slowZone, 0, toNearerEnd));
  // Closes a share of the gap to the top speed in each frame: from 0 towards 2, a frame of 0.02
  // seconds adds 0.04.
  return Lerp(disk.Speed(), topSpeed, Time::Delta());
}

void PuzzleDiskProceedNext::OnEnter() { releasePathStart = disk.PathProgress; }

float PuzzleDiskProceedNext::NextSpeed() const {
  // The curve spans the way left at release: let go at 0.6 going forward, the disk is at share 0.5
  // when it reaches 0.8. The lower bound keeps it moving where the curve falls to 0.
  const float share = ShareOfWay(releasePathStart, disk.IsMovingForward() ? 1 : 0, disk.PathProgress);
  return disk.ActiveSegment->speed * std::max(slowestSpeed, disk.moveSettings.releasePull.At(share));
}

}  // namespace VesperinYsra::Puzzle
