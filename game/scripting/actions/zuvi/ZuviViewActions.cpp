/*
 * Moves the Zuvi's view and changes its crystal. Showing or hiding the view spans many frames: the
 * action subscribes to the view's arrival events, keeps the wings off meanwhile, and completes on
 * arrival. isWaiting is true while those subscriptions stand, and StopWaiting ends both together.
 */
#include "game/scripting/actions/zuvi/ZuviViewActions.h"

#include "engine/object/TypeTable.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/Wings.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/zuvi/device/Zuvi.h"
#include "game/zuvi/view/ZuviView.h"

namespace VesperinYsra {

COMPONENT(EventAction_ShowHideZuvi, EventAction) {
  FIELD(zuviMovement);
  FIELD(autoMoveOut);
  FIELD(moveOutDelay);
}

COMPONENT(EventAction_LockUnlockZuviView, EventAction) {
  FIELD(lockZuviView);
  FIELD(moveZuviViewOutDelay);
}

COMPONENT(EventAction_ShowHideZuviCrystal, EventAction) { FIELD(showCrystal); }
COMPONENT(EventAction_PlayAnimationOnZuviTargetUI, EventAction) { FIELD(triggerName); }

static ZuviView& View() { return *GraphicsManager::Instance->zuviView; }

static void AllowWings(bool allowed) {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (player && player->wings) allowed ? player->wings->EnableWings() : player->wings->DisableWings();
}

// --- EventAction_ShowHideZuvi

void EventAction_ShowHideZuvi::OnFirstFrame() {
  if (Zuvi::Instance)
    Zuvi::Instance->AnimaVisionStarted.Add(this, &EventAction_ShowHideZuvi::AnimaVisionStarted);
}

void EventAction_ShowHideZuvi::ActivationTime() {
  const bool comesIn = zuviMovement == ZuviMovement::MoveIn;
  const bool moves = comesIn ? View().MoveZuviIn(false) : View().MoveZuviOut(moveOutDelay, true);
  // The view has nothing to do. If an earlier activation is still waiting for its arrival, that
  // wait is left to finish.
  if (!moves && !isWaiting) EndWithoutFollowers();
  if (!moves) return;
  // Drops the subscriptions of an earlier activation, so that one arrival is not handled twice.
  StopWaiting();
  AllowWings(false);
  isWaiting = true;
  if (comesIn) {
    View().ZuviIsIn.Add(this, &EventAction_ShowHideZuvi::ZuviView_ZuviIsIn);
    View().ZuviIsOut.Add(this, [] { AllowWings(true); });  // somebody turned it back on its way
  } else {
    View().ZuviIsOut.Add(this, &EventAction_ShowHideZuvi::ZuviView_ZuviIsOut);
    View().ZuviIsIn.Add(this, [] { AllowWings(true); });
  }
}

void EventAction_ShowHideZuvi::ZuviView_ZuviIsIn() {
  StopWaiting();
  // The delay is spent here, where AnimaVisionStarted can still cancel the call; MoveOut then asks
  // the view for a delay of 0.
  if (autoMoveOut) CallLater(moveOutDelay, &EventAction_ShowHideZuvi::MoveOut);
  ActionCompleted();
}

void EventAction_ShowHideZuvi::ZuviView_ZuviIsOut() {
  StopWaiting();
  ActionCompleted();
}

void EventAction_ShowHideZuvi::StopWaiting() {
  // The flag is cleared even when the overlay is already gone, and a second call does nothing.
  if (!std::exchange(isWaiting, false) || !GraphicsManager::Instance) return;
  View().ZuviIsIn.RemoveAll(this);
  View().ZuviIsOut.RemoveAll(this);
}

void EventAction_ShowHideZuvi::MoveOut() { View().MoveZuviOut(0, true); }

void EventAction_ShowHideZuvi::AnimaVisionStarted(Zuvi&) { CancelCalls(&EventAction_ShowHideZuvi::MoveOut); }

void EventAction_ShowHideZuvi::ActionCompleted() {
  EventAction::ActionCompleted();
  AllowWings(true);
}

void EventAction_ShowHideZuvi::CancelEventAction() {
  // Read first, because StopWaiting clears isWaiting below. Cancelled 2 seconds into a delay of 5,
  // the call to MoveOut is still pending, so this action has to send the view out itself, unless
  // anima vision is on.
  const bool hasShownIt = zuviMovement == ZuviMovement::MoveIn && autoMoveOut &&
                          (isWaiting || IsCallPending(&EventAction_ShowHideZuvi::MoveOut));
  EventAction::CancelEventAction();
  // Once the wait is over, ActionCompleted has already given the wings back.
  if (isWaiting) AllowWings(true);
  StopWaiting();
  const bool isUsed = Zuvi::Instance && Zuvi::Instance->InAnimaVision;  // which sends it out at its end
  if (hasShownIt && !isUsed && GraphicsManager::Instance) View().MoveZuviOut(0, false);
}

// --- The others

void EventAction_LockUnlockZuviView::ActivationTime() {
  // Does not wait for the view to arrive: the action is done at once.
  lockZuviView ? View().MoveZuviIn(true) : View().MoveZuviOut(moveZuviViewOutDelay, true);
  ActionCompleted();
}

void EventAction_ShowHideZuviCrystal::ActivationTime() {
  showCrystal ? View().ShowCrystal() : View().HideCrystal();
  ActionCompleted();
}

}  // namespace VesperinYsra
