#pragma once

#include "game/scripting/EventAction.h"
#include "game/zuvi/device/Zuvi.h"

// Scripts that switch, fill and ask the Zuvi itself.

namespace VesperinYsra {

/// Gives her the Zuvi, or takes it away.
class EventAction_EnableDisableZuvi : public EventAction {
 public:
  bool enable = false;
  bool updateUI = true;

  bool EverCompletes() const override { return false; }

 protected:
  void ActivationTime() override;
};

/// Fills or empties it, and sets the alert look of its view.
class EventAction_SetZuviState : public EventAction {
 public:
  bool isAlert = false;
  Zuvi::AnimaAmount animaAmount = Zuvi::AnimaAmount::Empty;

 protected:
  void ActivationTime() override;
};

/// Goes one of two ways, by what it holds.
class EventAction_ZuviCheck : public EventAction {
 public:
  GameFlow::GameActions zuviFullActions, zuviEmptyActions;

 protected:
  void ActivationTime() override;
  GameFlow::GameActions AlsoStarts() const override {
    return GameFlow::Joined(zuviFullActions, zuviEmptyActions);
  }
};

/// Begins or ends the use of the Zuvi, unless it is so already.
class EventAction_StartStopAnimaVision : public EventAction {
 public:
  bool activateAnimaVision = true;

 protected:
  void ActivationTime() override;
};

/// The same, whatever she does at the moment.
class EventAction_StopAnimaVision : public EventAction {
 public:
  bool startAnimaVision = false;

 protected:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
