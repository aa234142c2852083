#pragma once

#include "game/circuits/elements/CircuitElement_Diverter.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

class ButtonActuator;
class CircuitElement_Power;
class Lever;
class Lever_3State;
class Switch;
class Switch_3State;
class ZuviCylinder;

/// Moves machines without the player: one of each kind, as far as their slots are enabled. It never completes.
class EventAction_ObjectManipulator : public EventAction {
 public:
  struct ObjectManipulator {
    bool isEnabled = false;
  };
  struct PowerManipulator : ObjectManipulator {
    Ref<CircuitElement_Power> powerElement;
    bool setPowered = false;
    void Activate() const;
  };
  struct LeverManipulator : ObjectManipulator {
    Ref<Lever> leverElement;
    bool activateActuator = false;
    bool setInstantly = false;
    float secondsToHold = 0;              ///< of a hold lever …
    Ref<GameAction> interruptOnComplete;  ///< … which springs back earlier when this completes
    void Activate() const;
  };
  struct Lever3Manipulator : ObjectManipulator {
    Ref<Lever_3State> leverElement;
    bool moveRight = false;
    float secondsToHold = 0;
    Ref<GameAction> interruptOnComplete;
    void Activate() const;
  };
  struct ButtonManipulator : ObjectManipulator {
    Ref<ButtonActuator> buttonElement;
    bool setOn = false;
    void Activate() const;
  };
  struct Switch2Manipulator : ObjectManipulator {
    Ref<Switch> switchElement;
    bool activateActuator = false;
    void Activate() const;
  };
  struct Switch3Manipulator : ObjectManipulator {
    Ref<Switch_3State> switchElement;
    bool moveUp = false;
    float secondsToHold = 0;
    void Activate() const;
  };
  struct CylinderManipulator : ObjectManipulator {
    Ref<ZuviCylinder> cylinder;
    bool shouldHaveAnima = false;
    void Activate() const;
  };
  struct DiverterManipulator : ObjectManipulator {
    Ref<CircuitElement_Diverter> diverter;
    CircuitElement_Diverter::DiverterRotation diverterRotation =
        CircuitElement_Diverter::DiverterRotation::Left;
    void Activate() const;
  };

  PowerManipulator power;
  LeverManipulator lever;
  Lever3Manipulator lever3;
  ButtonManipulator button;
  Switch2Manipulator switch2;
  Switch3Manipulator switch3;
  CylinderManipulator cylinder;
  DiverterManipulator diverter;

  bool EverCompletes() const override { return false; }

 protected:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
