#include "game/scripting/EventAction.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"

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
  if (!link.mayStart || !object->IsActiveInHierarchy() || used) return;
  GameAction::Activate();
  if (!inUse) return;
  // Before the work: its completion may save the game, or lead back here.
  if (oneShot) used = true;
  if (startAfter > 0) {
    StartRoutine(DelayedActivation());
    return;
  }
  Begin();
}

void EventAction::Begin() {
  try {
    ActivationTime();
  } catch (const std::exception& error) {
    // It ends alone: what its starter starts next may be what gives the player back. Nothing follows from it,
    // but who waits for its end, perhaps with her hand on a panel, goes on.
    Log::Error(std::string("ActivationTime ended early: ") + error.what(), this);
    ActionIsDone(*this);
  }
}

Routine EventAction::DelayedActivation() {
  co_await Seconds(startAfter, timeScaleIndependantActivation ? Time::RealClock() : Time::ScaledClock());
  Begin();
}

void EventAction::CancelEventAction() {
  if (cancelTimerOnDisable) StopRoutine("DelayedActivation");
  StopAllRoutines();
  CancelCalls();
}

void EventAction::CancelAllEventActions() {
  for (Ref<EventAction> action : GetComponents<EventAction>()) action->CancelEventAction();
}

void EventAction::Serialize(SerializedDataContainer& container) {
  GameAction::Serialize(container);
  container.Serialize(used);
}

}  // namespace VesperinYsra
