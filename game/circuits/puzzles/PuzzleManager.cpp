/*
 * Runs a session at a panel of disks, from holding the player to starting the sequence for a
 * solved or an abandoned panel. Activate leads, directly or after the walk to the panel, to
 * ActivatePuzzle, which picks a disk and sets active; from then on OnFrame turns "Interact", stick
 * and touches into pushing or selecting. Stop points answer through TrackedPointOccupied, which
 * completes the puzzle once all of them are set. Leaving goes through Deactivate and ends in
 * DeactivatePuzzle, which chooses its sequence by completed, so that flag has to be settled
 * before.
 */
#include "game/circuits/puzzles/PuzzleManager.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "engine/object/TypeTable.h"
#include "engine/physics/Collider2D.h"
#include "engine/render/Camera.h"
#include "game/camera/CameraInGame.h"
#include "game/circuits/puzzles/PuzzleDisk.h"
#include "game/core/GameManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/actions/sound/AudioActions.h"
#include "game/services/input/Steering.h"
#include "game/world/PanelHand.h"
#include "game/world/props/Ubereact.h"

namespace VesperinYsra::Puzzle {

COMPONENT(PuzzleManager, Component) {
  FIELD(diskInputDeadzone);
  FIELD(controlledDisk);
  FIELD(trackedPoints);
  FIELD(ubereactOnEnter);
  FIELD(ubereactOnComplete);
  FIELD(ubereactOnExit);
  FIELD(onDiskHighlight);
  FIELD(onDiskControl);
  FIELD(onDiskRelease);
  FIELD(onPointSet);
  FIELD(onDiskImpact);
  FIELD(onDiskImpactEnd);
  FIELD(onDiskReachedNonTrackedPoint);
  FIELD(onDiskMoveStart);
  FIELD(onDiskMoveStop);
  FIELD(rtpc);
  FIELD(highlightWaitTime);
  OPERATION(Deactivate);
  OPERATION(StartTransitionFromPuzzle);
  STATE(active);
  STATE(completed);
}

static void Run(const Ref<EventAction>& action) { GameAction::ActivateAllGameActions(action); }

static void Start(const Ref<Ubereact>& sequence) {
  if (sequence) sequence->Activate();
}

// Paired with OnDisabled, which removes the handlers again; otherwise a panel that is enabled
// twice would hear each occupied point twice.
void PuzzleManager::OnEnabled() {
  for (const Ref<PuzzleStopPoint>& point : trackedPoints)
    point->onBecomeOccupied.Add(this, &PuzzleManager::TrackedPointOccupied);
}

// Gathered once; ControllableDisks reads this list, so a track that is added below the panel later
// is not offered for selection.
void PuzzleManager::OnFirstFrame() { splines = GetComponentsInChildren<PuzzleSpline>(); }

void PuzzleManager::OnDisabled() {
  for (const Ref<PuzzleStopPoint>& point : trackedPoints) {
    if (point) point->onBecomeOccupied.RemoveAll(this);
  }
  if (!completed) Start(ubereactOnExit);
}

// --- Entering

void PuzzleManager::Activate(bool movesByItself) {
  // Remembered because the way in decides the way out: completing and cancelling pass this flag on
  // to Deactivate.
  usedInternalTransition = false;
  HoldPlayer(movesByItself);
  ActivatePuzzle(movesByItself);
}

void PuzzleManager::Activate(Ref<Transform> panelPosition, bool movesByItself) {
  usedInternalTransition = true;
  currentInteractionPanel = panelPosition;
  StartTransitionToPuzzle(panelPosition, movesByItself);
}

void PuzzleManager::StartTransitionToPuzzle(Ref<Transform> panelPosition, bool movesByItself) {
  HoldPlayer(movesByItself);
  entering = StartRoutine(TransitionToPuzzle(panelPosition, movesByItself));
}

// Stops both transitions first, so that a leaving routine still under way cannot deactivate the
// session that starts now. A hold that is already held is kept, and its callbacks are not
// registered a second time.
void PuzzleManager::HoldPlayer(bool movesByItself) {
  entering.Stop();
  leaving.Stop();
  if (!hold.IsHeld()) {
    hold.Take(*this, PlayerBehaviour::Instance);
    hold.OnEnd([this] {
      entering.Stop();
      leaving.Stop();
      if (PlayerBehaviour::Instance) PanelHand::Withdraw(*PlayerBehaviour::Instance);
    });
    hold.OnInterrupted([this] { EndInput(); });
  }
  InPuzzle = true;
  IsAutoInteracting = movesByItself;
  hold.Lock();
}

// Without a panel position she skips the walk and lays her hand on where she stands. A walk that
// fails ends the routine before ActivatePuzzle, so the input stays off.
Routine PuzzleManager::TransitionToPuzzle(Ref<Transform> panelPosition, bool movesByItself) {
  const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
  if (!panelPosition) {
    Log::Error("Panel position is null in " + object->name, this);
  } else if (!co_await hold.WalkTo(panelPosition->Position())) {
    co_return;
  }
  co_await NextFrame();  // she is set idle first
  co_await player->PlayAnimation(PanelHand::start, 0.0f);
  co_await player->PlayAnimation(PanelHand::idle, 0.0f);
  ActivatePuzzle(movesByItself);
}

void PuzzleManager::ActivatePuzzle(bool movesByItself) {
  autoInteract = movesByItself;
  const std::vector<Ref<PuzzleDisk>> disks = ControllableDisks();
  if (autoInteract) {
    // Takes the first controllable disk that moves by itself; with none, the selection becomes
    // empty.
    const auto moving =
        std::ranges::find_if(disks, [](const Ref<PuzzleDisk>& disk) { return !disk->IsManual(); });
    ChangeAutoControlledDisk(moving == disks.end() ? nullptr : *moving);
  } else if (!controlledDisk && !disks.empty()) {
    // Only fills an empty selection, so a disk chosen by the scene or left over from the last
    // visit stays selected.
    controlledDisk = disks.front();
  }
  // The press that opened the panel must not push a disk at once. With "Interact" still down,
  // OnFrame waits until it was up for one frame.
  suspended = !autoInteract && Steering::IsInteractHeld();
  active = true;
  Start(ubereactOnEnter);
  if (controlledDisk) controlledDisk->spline->HighlightMode(false);
  hold.Lock();
}

// --- Leaving

void PuzzleManager::Deactivate(bool useInternalTransition) {
  // A disk may slide into the last goal after she has left.
  useInternalTransition&& hold.IsHeld() ? StartTransitionFromPuzzle() : DeactivatePuzzle();
}

// Input stops at once, while the disk's release and the closing sequence wait until her hand is
// withdrawn.
void PuzzleManager::StartTransitionFromPuzzle() {
  active = false;
  entering.Stop();
  Restart(leaving, TransitionFromPuzzle());
}

Routine PuzzleManager::TransitionFromPuzzle() {
  co_await PanelHand::WithdrawAndWait(PlayerBehaviour::Instance);
  DeactivatePuzzle();
}

void PuzzleManager::DeactivatePuzzle() {
  EndInput();
  Run(onDiskRelease);
  // First, so that the sequence can lock her for itself.
  hold.Release();
  Start(completed ? ubereactOnComplete : ubereactOnExit);
}

// Also runs when the hold is interrupted, where no other step of leaving has come before it. The
// static flags are cleared before the test for a disk, so they fall even with an empty selection.
void PuzzleManager::EndInput() {
  active = false;
  InPuzzle = false;
  IsAutoInteracting = false;
  if (!controlledDisk) return;
  controlledDisk->SetControlled(false);
  controlledDisk->spline->NormalMode(false);
}

// Relies on Occupy writing a point's set before it raises the event, so the point that was just
// reached already counts here.
void PuzzleManager::TrackedPointOccupied() {
  if (std::ranges::all_of(trackedPoints, [](const Ref<PuzzleStopPoint>& point) { return point->set; }))
    Complete();
  Run(onPointSet);
}

// Lets go of the disk itself, since with the internal transition EndInput only follows after the
// hand's animation. completed has to be true before Deactivate, or the exit sequence would start
// in place of the completing one.
void PuzzleManager::Complete() {
  active = false;
  if (controlledDisk) {
    controlledDisk->SetControlled(false);
    controlledDisk->spline->NormalMode(false);
  }
  completed = true;
  Deactivate(usedInternalTransition);
}

// --- Input

void PuzzleManager::OnFrame() {
  if (!active) return;
  const bool held = Steering::IsInteractHeld();
  // Can only fall from true to false. It is updated before the test for frozen time, so letting go
  // during a freeze counts as well.
  suspended = suspended && held;
  if (suspended || GameManager::IsTimeFrozen()) return;
  if (autoInteract) {
    // No panel counts as present, because Activate without a position sets none. A panel that is
    // switched off ends the session even while "Interact" is held.
    const bool hasPanel = !currentInteractionPanel || currentInteractionPanel->object->IsActiveInHierarchy();
    if (!held || !hasPanel) Deactivate(usedInternalTransition);
    return;
  }
  if (InputManager::Instance->GetButtonDown(InputNames::back, InputManager::InputType::Gameplay) ||
      Input::Pressed(Key::Escape)) {
    return Deactivate(usedInternalTransition);
  }
  if (!controlledDisk) return;
  // In a manual session, a disk that moves by itself just follows the button, without the track's
  // modes or the control and release actions.
  if (!controlledDisk->IsManual()) {
    controlledDisk->SetControlled(held);
  } else {
    held ? ControlDisk() : ReleaseDisk();
  }
  // With "Interact" held the stick belongs to the pushed disk, so selecting waits until it is up.
  if (!held) UpdateSelection();
}

void PuzzleManager::ControlDisk() {
  // Called in each frame that "Interact" is held; the first test makes the mode and its actions
  // run once per grip. A disk that is still sliding is taken as soon as it rests, if the button is
  // still down.
  if (controlledDisk->Controlled() || !controlledDisk->Rests()) return;
  // Ends the selection's waiting time, so that it does not delay the next selection after this
  // disk is let go.
  highlight.Stop();
  controlledDisk->SetControlled(true);
  controlledDisk->spline->ControlledMode();
  Run(onDiskControl);
}

void PuzzleManager::ReleaseDisk() {
  if (!controlledDisk->Controlled()) return;
  controlledDisk->SetControlled(false);
  controlledDisk->spline->ReleasedMode();
  Run(onDiskRelease);
}

void PuzzleManager::ChangeAutoControlledDisk(Ref<PuzzleDisk> disk) {
  // The old disk is let go before the new one is taken, so passing the selected disk again leaves
  // it controlled.
  if (controlledDisk) controlledDisk->SetControlled(false);
  controlledDisk = disk;
  if (disk) disk->SetControlled(true);
}

// --- Selecting another disk

void PuzzleManager::UpdateSelection() {
  // The running routine is the lock: with a highlightWaitTime of 0.7, a stick held to one side
  // moves the selection on about every 0.7 seconds, not every frame.
  if (highlight.IsRunning()) return;
  // A manual disk that was let go must come to rest before another can be selected. One that moves
  // by itself does not block the change.
  if (controlledDisk->IsManual() && !controlledDisk->Rests()) return;
  Ref<PuzzleDisk> candidate = GetTouchedDisk();
  const Vector2 direction = Steering::Direction();
  // A touched disk wins; the stick is asked only without one.
  if (!candidate && direction != Vector2()) candidate = TryGetDisk(direction);
  if (!candidate) return;
  Run(onDiskHighlight);
  if (controlledDisk->IsManual()) controlledDisk->spline->NormalMode(false);
  if (candidate->IsManual()) candidate->spline->HighlightMode(false);
  controlledDisk = candidate;
  highlight = StartRoutine(HighlightInterval());
}

Routine PuzzleManager::HighlightInterval() { co_await Seconds(highlightWaitTime); }

std::vector<Ref<PuzzleDisk>> PuzzleManager::ControllableDisks() const {
  std::vector<Ref<PuzzleDisk>> disks;
  for (const Ref<PuzzleSpline>& spline : splines) {
    if (spline->disk && spline->disk->HasBehaviour(DiskBehaviour::Controllable))
      disks.push_back(spline->disk);
  }
  return disks;
}

Ref<PuzzleDisk> PuzzleManager::GetTouchedDisk() const {
  for (const Touch& touch : Input::Touches()) {
    if (touch.phase != Touch::Phase::Began) continue;
    const Camera& camera = *CameraInGame::Instance->cameraRef;
    for (const Ref<PuzzleDisk>& disk : ControllableDisks()) {
      if (disk == controlledDisk) continue;
      // The touch is projected at the disk's own distance from the camera along z, so that the
      // world point lies in the disk's plane when tested against its collider.
      const float depth = std::abs(camera.transform->Position().z - disk->transform->Position().z);
      if (disk->GetComponent<Collider2D>()->Contains(camera.ScreenToWorld(Vector3(touch.position, depth))))
        return disk;
    }
  }
  return nullptr;
}

Ref<PuzzleDisk> PuzzleManager::TryGetDisk(Vector2 direction) const {
  // Half the range lies on either side of the stick: 90 degrees give cos 45, about 0.707, so for a
  // direction of length 1 a disk must lie less than 45 degrees off it.
  const float leastDot = std::cos(controlledDisk->changeDiskAngleRange / 2 * degreesToRadians);
  Ref<PuzzleDisk> nearest;
  float leastDistance = INFINITY;
  for (const Ref<PuzzleDisk>& disk : ControllableDisks()) {
    if (disk == controlledDisk) continue;
    const Vector3 way = disk->transform->Position() - controlledDisk->transform->Position();
    // Of the disks within the angle the nearest wins, however well another one lines up; at equal
    // distance the earlier track's disk stays.
    if (Dot(Vector2(way.Normalized()), direction) <= leastDot || way.Length() >= leastDistance) continue;
    nearest = disk;
    leastDistance = way.Length();
  }
  return nearest;
}

// --- What the disks tell

void PuzzleManager::ListenTo(PuzzleDisk& disk) {
  disk.states.onPoint.ReachedPointHandler.Add(this, &PuzzleManager::DiskReachedPoint);
  disk.states.onPoint.ExitPointHandler.Add(this, &PuzzleManager::DiskLeftPoint);
  disk.states.collision.EnterCollisionHandler.Add(this, [this](PuzzleDisk&) { Run(onDiskImpact); });
  disk.states.collision.ExitCollisionHandler.Add(this, [this](PuzzleDisk&) { Run(onDiskImpactEnd); });
}

void PuzzleManager::DiskReachedPoint(PuzzleDisk& disk) {
  if (std::ranges::count(trackedPoints, disk.LastReachedPoint) == 0) Run(onDiskReachedNonTrackedPoint);
  if (onDiskMoveStop) Log::Info("Disk move stop", this);
  Run(onDiskMoveStop);
}

void PuzzleManager::DiskLeftPoint(PuzzleDisk& disk) {
  if (onDiskMoveStart) Log::Info("Disk move start", this);
  Run(onDiskMoveStart);
  Run(disk.moveSettings.onMoveStart);
}

void PuzzleManager::PlaySpeedSound(float shareOfTopSpeed) {
  if (!rtpc) return;
  // The share is scaled to the sound parameter's range: half the top speed gives 50.
  rtpc->w_rtpc.rtpcValue = shareOfTopSpeed * 100;
  rtpc->Activate();
}

}  // namespace VesperinYsra::Puzzle
