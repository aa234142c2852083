#pragma once

#include "game/circuits/elements/AnimaCircuitElementTarget.h"

namespace VesperinYsra {

/// A junction of four ports whose block the player turns with the Zuvi. While she steers, the pipes that would
/// get power flicker; the power itself follows when anima vision ends.
class CircuitElement_Diverter : public AnimaCircuitElementTarget {
 public:
  enum class DiverterRotation { Left = 0, Top = 1, Right = 2, Down = 3 };
  using DiverterEvent = Event<CircuitElement_Diverter&>;
  struct CircuitElementDiverterPort {
    Ref<Port> port;
    bool& blocked() const { return port->blocked; }
  };

  DiverterEvent ReachedPort;  ///< a turn has ended

  /// Turns the block to the port on that side of the diverter, which may itself be placed turned. Nothing happens
  /// during a turn, nor towards an unused port or the one that is blocked. It takes no time while the diverter is
  /// switched off or being restored.
  void RotateDiverter(DiverterRotation rotation, bool forceUpdateCircuit);
  /// To the port that lies in this direction of the world.
  void RotateDiverter(Vector2 direction, bool forceUpdateCircuit);
  /// The side on which a running turn will end: its ports are blocked for that already.
  DiverterRotation RotationToSave() const;
  /// Reads its ports, once. For those who need it before it was ever switched on.
  void FindBlockedPorts();

  // --- Set by the scene
  CircuitElementDiverterPort port1, port2, port3, port4;  ///< left, top, right, down; one at least is blocked
  std::vector<Ref<SpriteAnimaFlickerPipe>> internalPortPipes;
  Ref<Transform> blockIndicator;  ///< its up side points at the blocked port
  float rotationTime = 1;         ///< seconds
  Curve rotationCurve = Curve::Linear(0, 0, 1, 1);
  Ref<EventAction> actionsOnPowerOn, actionsOnPowerOff;
  Ref<EventAction> moveStartEvent, moveEndEvent;  ///< sounds
  float flickerInterval = 1;                      ///< seconds of a pulse
  Gradient flickerGradient;
  float flickerStrength = 1;
  Curve exposureOverLifetime = Curve::Linear(0, 0, 1, 1);

  // --- Running values
  DiverterRotation CurrentRotation = DiverterRotation::Left;
  bool controlled = false, rotating = false, isFlickering = false;

  bool Powered() const override;
  void UpdatePorts(bool forceUpdateActions) override;
  void TransferStarted(Zuvi& zuvi) override;
  void TransferStopped(Zuvi& zuvi) override;

  void OnCreated() override;
  void OnFirstFrame() override;
  void OnFrame() override;
  void OnDisabled() override;

 protected:
  void AnimaVisionStopped(Zuvi& zuvi) override;

 private:
  using Ports = std::vector<Ref<Port>>;

  DiverterRotation NextUsedSide() const;
  Ref<Port> ClosestPort(Vector2 direction) const;
  void RotateTo(const Ref<Port>& port, bool forceUpdateCircuit);
  Ports GetPortsToBlock(const Port& reference, const Port& closest);
  Routine Turn(float startAngle);
  void EndTurn();
  void PointIndicator(float angle);

  Ports PortsToHighlight();
  void UpdatePreview();
  void ShowPower();
  void HidePower();
  void FillInternalPipes();
  Routine Flicker();
  void StopFlickering();

  Ports blockedPorts;            ///< the indicator points at the first
  Ports originallyBlockedPorts;  ///< when anima vision began
  Ports blinkingPorts;
  bool previouslyPowered = false;
  float targetAngle = 0;  ///< of the running turn
  bool updatesCircuitAfterTurn = false;
  RoutineHandle rotate, flicker;
};

}  // namespace VesperinYsra
