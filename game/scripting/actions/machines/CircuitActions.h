#pragma once

#include "game/circuits/elements/CircuitElement_Diverter.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

/// Goes one of two ways, by whether an element has power.
class EventAction_CircuitCheck : public EventAction {
 public:
  Ref<AnimaCircuitElement> circuitElement;
  std::vector<Ref<GameAction>> poweredOnActions, poweredOffActions;

  bool EverCompletes() const override { return bool(circuitElement); }

 protected:
  void ActivationTime() override;
  GameFlow::GameActions AlsoStarts() const override {
    return GameFlow::Joined(poweredOnActions, poweredOffActions);
  }
};

/// Makes any port a source, or ends that. The port of a real source only loses its power.
class EventAction_Circuit_PowerOnOffCircuitElement : public EventAction {
 public:
  enum class CircuitElementPortState { ON = 0, OFF = 1 };
  CircuitElementPortState circuitElementPortState = CircuitElementPortState::OFF;
  Ref<AnimaCircuitElementPort> circuitElementPort;

 protected:
  void ActivationTime() override;
};

/// Completes when the turn has ended and the power has followed. A turn that runs already takes its place.
class EventAction_Circuit_TurnDiverter : public EventAction {
 public:
  Ref<CircuitElement_Diverter> diverter;
  CircuitElement_Diverter::DiverterRotation diverterRotation =
      CircuitElement_Diverter::DiverterRotation::Left;

 protected:
  void ActivationTime() override;

 private:
  void Diverter_ReachedPort(CircuitElement_Diverter& turned);
};

/// The Zuvi can do nothing with a locked element.
class EventAction_LockUnlockCircuitElement : public EventAction {
 public:
  Ref<AnimaCircuitElementTarget> circuitElement;
  bool setLocked = true;

 protected:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
