#pragma once

#include <vector>

#include "engine/ui/WiredCall.h"
#include "game/scripting/EventAction.h"

// Actions that do nothing in the world themselves, but start, stop, choose and await others.

namespace VesperinYsra {

class CallbackTrigger;
class Interactable;

/// Done at once: for what hangs on its completion.
class EventAction_SelfComplete : public EventAction {
 protected:
  void ActivationTime() override { ActionCompleted(); }
};

/// Calls operations of any objects, wired like the clicks of a button.
class EventAction_InvokeEventList : public EventAction {
 public:
  std::vector<WiredCall> eventToActivate;

 protected:
  void ActivationTime() override;
};

/// Done when its scene begins.
class EventAction_OnSceneLoad : public EventAction {
 public:
  bool onlyInsideActiveScene = false;
  void OnFirstFrame() override;
};

/// Stops what another action waits for or does.
class EventAction_CancelEventAction : public EventAction {
 public:
  Ref<EventAction> eventActionToCancel;
  bool cancelAll = false;  ///< all actions on that object

 protected:
  void ActivationTime() override;
};

/// As if Ysra had used it.
class EventAction_ActivateInteractable : public EventAction {
 public:
  Ref<Interactable> interactable;

 protected:
  void ActivationTime() override;
  GameFlow::GameActions AlsoStarts() const override;
};

/// Starts one of its actions, whichever.
class EventAction_ActivateRandomEA : public EventAction {
 public:
  std::vector<Ref<EventAction>> eventActions;

 protected:
  void ActivationTime() override;
  GameFlow::GameActions AlsoStarts() const override { return {eventActions.begin(), eventActions.end()}; }
};

/// Starts the next of its actions each time, and is done with the last one.
class EventAction_IncrementalActionTrigger : public EventAction {
 public:
  std::vector<Ref<GameAction>> actionsTriggeredInOrder;
  bool loopActions = true;  ///< otherwise the last one starts again and again
  int actionCounter = 0;

  void OnDisabled() override;

 protected:
  void ActivationTime() override;
  GameFlow::GameActions AlsoStarts() const override { return actionsTriggeredInOrder; }
};

/// Done when others were done in their order. A wrong one begins it anew.
class EventAction_ActionOrderListener : public EventAction {
 public:
  std::vector<Ref<GameAction>> actionsToActivateInOrder;
  std::vector<Ref<GameAction>> actionsRemaining;  ///< wrong at any time
  Ref<GameAction> actionsOnFailed;
  int currentIndex = -1;
  bool active = false;

  void OnDisabled() override;

 protected:
  void ActivationTime() override;

 private:
  void Ga_ActionIsDone(GameAction& gameAction);
  void WrongActionDone(GameAction& gameAction);
  void UnSubscribeFromActions();
};

/// Done, once, when there is somebody in every one of its places.
class EventAction_InsideTriggerListener : public EventAction {
 public:
  std::vector<Ref<CallbackTrigger>> triggers;
  Ref<EventAction> activateAction;
  std::vector<Ref<CallbackTrigger>> activatedTriggers;

  void OnFirstFrame() override;
  void ActionCompleted() override;

 private:
  GameFlow::GameActions AlsoStarts() const override { return {activateAction}; }
  void Ct_TriggerEnterExpanded(Collider2D& collider, CallbackTrigger& callbackTrigger);
  void Ct_TriggerExitExpanded(Collider2D& collider, CallbackTrigger& callbackTrigger);
};

}  // namespace VesperinYsra
