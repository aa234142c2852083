#pragma once

#include <vector>

#include "game/player/PlayerHold.h"

namespace VesperinYsra {
class EventAction;
class EventAction_Sound_SetRtpc;
class Ubereact;
}  // namespace VesperinYsra

namespace VesperinYsra::Puzzle {

class PuzzleDisk;
class PuzzleSpline;
class PuzzleStopPoint;

/// A panel of disks on tracks, which lie below it. While the player is in it, the stick selects a disk, or
/// with "Interact" held pushes that. It is solved when all tracked points are set.
class PuzzleManager : public Component {
 public:
  static inline Global<bool> InPuzzle;
  static inline Global<bool> IsAutoInteracting;  ///< its disk moves by itself, as long as "Interact" is held

  void Activate(bool autoInteract);
  /// She walks to the panel first, and lays her hand on it.
  void Activate(Ref<Transform> panelPosition, bool autoInteract);
  void Deactivate(bool useInternalTransition);
  void StartTransitionToPuzzle(Ref<Transform> panelPosition, bool autoInteract);
  void StartTransitionFromPuzzle();
  /// Lets go of the selected disk, and takes this one.
  void ChangeAutoControlledDisk(Ref<PuzzleDisk> disk);
  const std::vector<Ref<PuzzleSpline>>& GetSplines() const { return splines; }

  // --- For its disks
  void ListenTo(PuzzleDisk& disk);
  void PlaySpeedSound(float shareOfTopSpeed);

  // --- Set by the scene
  float diskInputDeadzone = 0.1f;  ///< of the stick's share along a segment
  Ref<PuzzleDisk> controlledDisk;  ///< the selected one
  std::vector<Ref<PuzzleStopPoint>> trackedPoints;
  Ref<Ubereact> ubereactOnEnter, ubereactOnComplete;
  Ref<Ubereact> ubereactOnExit;  ///< left unsolved
  Ref<EventAction> onDiskHighlight, onDiskControl, onDiskRelease, onPointSet;
  Ref<EventAction> onDiskImpact, onDiskImpactEnd, onDiskReachedNonTrackedPoint, onDiskMoveStart,
      onDiskMoveStop;
  Ref<EventAction_Sound_SetRtpc> rtpc;  ///< follows the selected disk's speed, 0 to 100
  float highlightWaitTime = 0.7f;       ///< seconds from one selection to the next

  // --- Running values
  bool active = false;  ///< it reads the input
  bool completed = false;

  void OnEnabled() override;
  void OnFirstFrame() override;
  void OnFrame() override;
  void OnDisabled() override;

 private:
  void HoldPlayer(bool autoInteract);
  Routine TransitionToPuzzle(Ref<Transform> panelPosition, bool autoInteract);
  Routine TransitionFromPuzzle();
  void ActivatePuzzle(bool autoInteract);
  void DeactivatePuzzle();
  void EndInput();
  void TrackedPointOccupied();
  void Complete();

  void ControlDisk();
  void ReleaseDisk();
  void UpdateSelection();
  Routine HighlightInterval();
  std::vector<Ref<PuzzleDisk>> ControllableDisks() const;
  Ref<PuzzleDisk> GetTouchedDisk() const;
  Ref<PuzzleDisk> TryGetDisk(Vector2 direction) const;
  void DiskReachedPoint(PuzzleDisk& disk);
  void DiskLeftPoint(PuzzleDisk& disk);

  std::vector<Ref<PuzzleSpline>> splines;
  bool autoInteract = false;
  bool usedInternalTransition = false;
  Ref<Transform> currentInteractionPanel;
  bool suspended = false;  ///< "Interact" is still held from entering
  PlayerHold hold;
  RoutineHandle entering, leaving, highlight;
};

}  // namespace VesperinYsra::Puzzle
