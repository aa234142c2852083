#include "game/scripting/MoveAction.h"

#include <algorithm>
#include <map>
#include <vector>

#include "engine/object/TypeTable.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SceneRestore.h"
#include "game/scripting/ActionChain.h"

namespace VesperinYsra {

COMPONENT(MoveAction, EventAction) {}

/// By the number of the thing and the class of the action: those that begin again, until the last one does.
static Global<std::map<std::pair<uint64_t, const TypeInfo*>, std::vector<Ref<MoveAction>>>> restoredMoves;

void MoveAction::Start(bool isRepetition, Ref<PlayerBehaviour> caller) {
  // Not what leads back to itself: a platform that goes to and fro goes on.
  const bool isRestored = MovesThings() && SceneRestore::IsResumingStory() && !isBeginning;
  const bool starts = object->IsActiveInHierarchy() && inUse && !(used && (isRunning || !isRestored));
  if (starts && isRestored) return Restore(isRepetition);
  if (starts) {
    hasMovedSince = MovesThings();
    isRepeated = isRepetition;
    EndWaiting();
  }
  const bool wasAtOnce = std::exchange(atOnce, false);
  EventAction::Activate(caller);
  atOnce = wasAtOnce;
}

void MoveAction::Restore(bool isRepetition) {
  const ActivationLink link(*this);
  if (!link.mayStart) return;
  if (isDelayed && SceneRestore::IsStartingOnLoad()) return;  // the story has started it already
  if (!used) GameAction::Activate();
  PutInPlace();  // of its runs only the last begins again
  isRepeated = used || isRepetition;
  if (oneShot) used = true;
  if (!hasMovedSince || !SceneRestore::IsAtCheckpoint()) return BeginInPlace();
  isRunning = isDelayed = true;
  StartRoutine(BeginWithPicture());
}

/// The game itself moves the thing on: what still waits to begin again is in its place first. But not when this follows
/// from one of those moves.
void MoveAction::EndWaiting() {
  const auto entry = restoredMoves.find({MovedThing().Number(), type});
  const auto leadsHere = [this](const Ref<MoveAction>& move) {
    return move && move != this && ActionChain::Leads(*move, *this);
  };
  if (entry == restoredMoves.end() || std::ranges::any_of(entry->second, leadsHere)) return;
  const std::vector<Ref<MoveAction>> moves = std::move(entry->second);
  restoredMoves.erase(entry);
  if (isDelayed) StopAllRoutines();
  for (const Ref<MoveAction>& move : moves) {
    if (move && move != this) move->PutInPlace();
  }
}

void MoveAction::BeginInPlace() {
  const bool wasAtOnce = std::exchange(atOnce, true);
  Begin();
  atOnce = wasAtOnce;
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
  std::vector<Ref<MoveAction>>& moves = restoredMoves[key];
  std::erase(moves, Ref<MoveAction>(this));
  const Ref<MoveAction> earlier = moves.empty() ? nullptr : moves.back();
  moves.push_back(this);
  co_await Until(
      [earlier] { return !SceneLoadingManager::IsLoadingOrFading && !(earlier && earlier->IsOnItsWay()); });
  co_await Seconds(startAfter, timeScaleIndependantActivation ? Time::RealClock() : Time::ScaledClock());
  const auto entry = restoredMoves.find(key);
  if (entry != restoredMoves.end() && entry->second.back() == this) restoredMoves.erase(entry);
  Begin();
}

void MoveAction::ActionCompleted() {
  if (!std::exchange(isRepeated, false)) return EventAction::ActionCompleted();
  EndWithoutFollowers();
  if (used) return;
  ProgressionEventObject::ActionCompleted();  // a later step may wait for it
  for (const Ref<GameAction>& next : GameFlow::GameActions(activateWhenCompleted)) RepeatOn(next);
}

void MoveAction::RepeatOn(const Ref<GameAction>& target) {
  if (!target) return;
  for (const Ref<MoveAction>& action : target->GetComponents<MoveAction>()) {
    // A one-shot that is not used up was still moving: what follows it is yet to come.
    if (action->MovesThings() && !action->hiddenInInspector) action->Start(!action->oneShot);
  }
}

void MoveAction::Serialize(SerializedDataContainer& container) {
  if (!MovesThings()) return EventAction::Serialize(container);
  const bool isUsedUp = container.Serialize(used && (isRepeated || !IsUnderWay()));
  if (container.Reading()) used = isUsedUp;
  if (container.Writing() || !container.IsAtEnd()) container.Serialize(hasMovedSince);  // not in older saves
}

}  // namespace VesperinYsra
