/*
 * Connects scripts to the Zuvi of the player and to its view on the screen, which are separate
 * objects and have to be changed separately. The two anima vision actions share UseZuvi, which
 * goes through the player's Zuvi state.
 */
#include "game/scripting/actions/zuvi/ZuviActions.h"

#include "engine/object/TypeTable.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/states/PlayerStateZuvi.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/zuvi/view/ZuviView.h"

namespace VesperinYsra {

COMPONENT(EventAction_EnableDisableZuvi, EventAction) {
  FIELD(enable);
  FIELD(updateUI);
}

COMPONENT(EventAction_SetZuviState, EventAction) {
  FIELD(isAlert);
  FIELD(animaAmount);
}

COMPONENT(EventAction_ZuviCheck, EventAction) {
  FIELD(zuviFullActions);
  FIELD(zuviEmptyActions);
}

COMPONENT(EventAction_StartStopAnimaVision, EventAction) { FIELD(activateAnimaVision); }
COMPONENT(EventAction_StopAnimaVision, EventAction) { FIELD(startAnimaVision); }

void EventAction_EnableDisableZuvi::ActivationTime() {
  PlayerBehaviour::Instance->zuvi->active = enable;
  // The device itself is already switched at this point; only the view is left as it was.
  if (!updateUI) return;
  ZuviView& view = *GraphicsManager::Instance->zuviView;
  enable ? view.EnableZuvi() : view.DisableZuvi();
}

void EventAction_SetZuviState::ActivationTime() {
  ZuviView& view = *GraphicsManager::Instance->zuviView;
  isAlert ? view.EnterAlertMode() : view.ExitAlertMode();
  Zuvi& zuvi = *PlayerBehaviour::Instance->zuvi;
  // Every amount other than Full empties it.
  animaAmount == Zuvi::AnimaAmount::Full ? zuvi.FillZuvi() : zuvi.EmptyZuvi();
  ActionCompleted();
}

void EventAction_ZuviCheck::ActivationTime() {
  // Without a player neither way is taken, and the action does not complete.
  if (!PlayerBehaviour::Instance) return;
  const bool isFull = PlayerBehaviour::Instance->zuvi->animaAmount == Zuvi::AnimaAmount::Full;
  // The entries are started one by one, so that an empty one is logged with the name of this
  // object and the others still start. An empty list just completes.
  for (const Ref<GameAction>& action : isFull ? zuviFullActions : zuviEmptyActions) {
    if (action) {
      ActivateAllGameActions(action);
    } else {
      Log::Error((isFull ? "Full action is null in + " : "Empty action is null in ") + object->name, this);
    }
  }
  ActionCompleted();
}

static void UseZuvi(bool on) {
  PlayerStateZuvi& state = *PlayerBehaviour::Instance->zuviState;
  on ? state.StartUsingZuvi() : state.StopUsingZuvi(false);
}

void EventAction_StartStopAnimaVision::ActivationTime() {
  const PlayerBehaviour& player = *PlayerBehaviour::Instance;
  // Read from the player's current state. If the Zuvi is in use and activateAnimaVision is true,
  // the two agree, nothing is started twice, and the action still completes.
  const bool isInUse = player.currentState == player.zuviState;
  if (isInUse != activateAnimaVision) UseZuvi(activateAnimaVision);
  ActionCompleted();
}

void EventAction_StopAnimaVision::ActivationTime() {
  // No look at the current state here. Despite the name of the class, startAnimaVision set to true
  // begins the use.
  UseZuvi(startAnimaVision);
  ActionCompleted();
}

}  // namespace VesperinYsra
