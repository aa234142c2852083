#include "game/scripting/MoveAction.h"

#include <map>

#include "engine/object/TypeTable.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SceneRestore.h"

namespace VesperinYsra {

COMPONENT(MoveAction, EventAction) {}

/// By the number of the thing and the class of the action: the latest one that begins again.
static Global<std::map<std::pair<uint64_t, const TypeInfo*>, Ref<MoveAction>>> restoredMoves;

void MoveAction::Activate(Ref<PlayerBehaviour> caller) {
  // Not what leads back to itself: a platform that goes to and fro goes on.
  const bool isRestored = MovesThings() && SceneRestore::IsResumingStory() && !isBeginning;
  const bool starts = object->IsActiveInHierarchy() && inUse && !(used && (isRunning || !isRestored));
  if (!isRestored || !starts) {
    if (starts) {
      hasMovedSince = MovesThings();
      // The game moves the thing on by itself: what still waits to begin again is out of date.
      const auto latest = restoredMoves.find({MovedThing().Number(), type});
      if (latest != restoredMoves.end()) {
        if (latest->second == this && isDelayed) StopAllRoutines();
        restoredMoves.erase(latest);
      }
    }
    const bool wasInPlace = std::exchange(hasMovedThings, false);
    EventAction::Activate(caller);
    hasMovedThings = wasInPlace;
    return;
  }
  const ActivationLink link(*this);
  const bool isOnLoad = SceneRestore::IsStartingOnLoad();
  if (!link.mayStart || (isOnLoad && isDelayed)) return;  // the story has started it already
  if (!used) GameAction::Activate();
  PutInPlace();  // of its runs only the last begins again
  isRepeated = used;
  if (oneShot) used = true;
  if (!isOnLoad && !(hasMovedSince && SceneRestore::IsAtCheckpoint())) return BeginInPlace();
  hasMovedSince = isRunning = isDelayed = true;
  StartRoutine(BeginWithPicture());
}

void MoveAction::BeginInPlace() {
  const bool wasInPlace = std::exchange(hasMovedThings, true);
  Begin();
  hasMovedThings = wasInPlace;
}

void MoveAction::PutInPlace() {
  if (!isDelayed || !MovesThings()) return;
  StopAllRoutines();
  BeginInPlace();
}

void MoveAction::PutInPlaceBelow(const SceneObject& parent) {
  if (!SceneRestore::IsResumingStory()) return;
  for (const Ref<MoveAction>& action : parent.GetComponentsInChildren<MoveAction>()) action->PutInPlace();
}

Routine MoveAction::BeginWithPicture() {
  // Moves of one thing begin again one after the other.
  const std::pair key(MovedThing().Number(), type);
  Ref<MoveAction> earlier = std::exchange(restoredMoves[key], this);
  if (earlier == this) earlier = nullptr;
  co_await Until(
      [earlier] { return !SceneLoadingManager::IsLoadingOrFading && !(earlier && earlier->IsOnItsWay()); });
  co_await Seconds(startAfter, timeScaleIndependantActivation ? Time::RealClock() : Time::ScaledClock());
  restoredMoves.contains(key) ? Begin() : EndUnfinished();
}

void MoveAction::ActionCompleted() {
  std::exchange(isRepeated, false) ? EndWithoutFollowers() : EventAction::ActionCompleted();
}

void MoveAction::Serialize(SerializedDataContainer& container) {
  if (!MovesThings()) return EventAction::Serialize(container);
  const bool isUsedUp = container.Serialize(used && (isRepeated || !IsUnderWay()));
  if (container.Reading()) used = isUsedUp;
  container.Serialize(hasMovedSince);
}

}  // namespace VesperinYsra
