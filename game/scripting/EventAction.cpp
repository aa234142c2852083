#include "game/scripting/EventAction.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/scripting/ActionChain.h"

namespace VesperinYsra {

COMPONENT(EventAction, GameAction) {
  FIELD(inUse);
  FIELD(startAfter);
  FIELD(timeScaleIndependantActivation);
  FIELD(cancelTimerOnDisable);
  FIELD(oneShot);
  OPERATION(ActivateThroughAnimation);
  OPERATION(CancelEventAction);
  OPERATION(CancelAllEventActions);
  OPERATION(Deactivate);
  STATE(used);
}

void EventAction::Activate(Ref<PlayerBehaviour>) {
  const ActivationLink link(*this);
  if (!link.mayStart || !object->IsActiveInHierarchy()) return;
  if (!used) GameAction::Activate();
  if (used || !inUse) {
    if (!IsUnderWay()) ActionChain::Cut(*this);  // otherwise an earlier start leads on
    return;
  }
  // Before the work: its completion may save the game, or lead back here.
  if (oneShot) used = true;
  isRunning = true;
  if (startAfter > 0) {
    isDelayed = true;
    StartRoutine(DelayedActivation());
    return;
  }
  Begin();
}

void EventAction::Begin() {
  isRunning = true;
  isDelayed = false;
  const bool wasBeginning = std::exchange(isBeginning, true);
  try {
    ActivationTime();
  } catch (const std::exception& error) {
    // It ends alone: what its starter starts next may be what gives the player back. Nothing follows from it,
    // but who waits for its end, perhaps with her hand on a panel, goes on.
    Log::Error(std::string("ActivationTime ended early: ") + error.what(), this);
    EndWithoutFollowers();
  }
  isBeginning = wasBeginning;
}

Routine EventAction::DelayedActivation() {
  co_await Seconds(startAfter, timeScaleIndependantActivation ? Time::RealClock() : Time::ScaledClock());
  Begin();
}

Routine EventAction::EndIfFailed(Routine work) {
  const bool isDone = co_await std::move(work);
  if (!isDone && isRunning) EndWithoutFollowers();
}

void EventAction::CancelEventAction() {
  if (cancelTimerOnDisable) StopRoutine("DelayedActivation");
  StopAllRoutines();
  CancelCalls();
  if (AwaitsMachine()) {
    WatchMachine();
    ActionChain::Cut(*this);  // what follows may have been switched off with it
  } else {
    GiveUp();
  }
}

void EventAction::ActionCompleted() {
  StopRunning();
  // The rest of the chain may have been switched off meanwhile.
  const auto isOff = [](const Ref<GameAction>& next) {
    return !next || !next->object->IsActiveInHierarchy();
  };
  if (std::ranges::all_of(activateWhenCompleted, isOff)) {
    for (const Ref<GameAction>& next : activateWhenCompleted) {
      if (!next) continue;
      for (const Ref<GameAction>& beside : next->GetComponents<GameAction>()) ActionChain::Cut(*beside);
    }
  }
  GameAction::ActionCompleted();
}

void EventAction::GiveUp() {
  if (isRunning && !isBeginning) EndUnfinished();
}

void EventAction::EndUnfinished() {
  StopRunning();
  ActionChain::Cut(*this);
}

void EventAction::EndWithoutFollowers() {
  EndUnfinished();
  ActionIsDone(*this);
}

bool EventAction::EndsWithout(const RefBase& thing) {
  const bool isDestroyed = thing.Number() != 0 && thing == RefBase();
  if (isDestroyed) EndWithoutFollowers();
  return isDestroyed;
}

void EventAction::StopRunning() {
  isRunning = isDelayed = false;
  if (AwaitsMachine()) AwaitMachine(nullptr);
}

// --- Machines

void EventAction::AwaitMachine(const Ref<Component>& awaited) {
  if (machine) machine->BecameDisabled.RemoveAll(this);
  machine = awaited;
  CancelCalls(&EventAction::CheckMachine);
  if (!machine) return;
  WatchMachine();
  machine->BecameDisabled.Add(this, &EventAction::MachineIsOff);
  if (!machine->IsActiveAndEnabled()) MachineIsOff();
}

// Not a routine: that would end when this is switched off.
void EventAction::WatchMachine() { CallRepeatedly(0, 0, &EventAction::CheckMachine); }

void EventAction::CheckMachine() {
  if (!machine) ActionCompleted();
}

// It may stay off.
void EventAction::MachineIsOff() { ActionChain::Cut(*this); }

bool EventAction::IsUnderWay() const {
  if (!isRunning) return false;
  return AwaitsMachine() ? !machine || machine->IsActiveAndEnabled() : object->IsActiveInHierarchy();
}

void EventAction::CancelAllEventActions() {
  for (Ref<EventAction> action : GetComponents<EventAction>()) action->CancelEventAction();
}

void EventAction::Serialize(SerializedDataContainer& container) {
  GameAction::Serialize(container);
  // Before its delay is over it has done nothing.
  const bool isUsedUp = container.Serialize(used && !isDelayed);
  if (container.Reading()) used = isUsedUp;
}

}  // namespace VesperinYsra
