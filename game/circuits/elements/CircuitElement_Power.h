#pragma once

#include "game/circuits/elements/AnimaCircuitElementTarget.h"

namespace VesperinYsra {

/// Where the anima of a circuit comes from. The Zuvi empties and fills it.
class CircuitElement_Power : public AnimaCircuitElementTarget {
 public:
  Ref<EventAction> actionsOnTransferStart, actionsOnTransferStopped, actionsOnTransferCompleted;
  Ref<EventAction> actionsOnInstillable, actionsOnDistillable;  ///< once, by what it begins with
  Ref<EventAction> actionsOnInstillCompleted, actionsOnDistillCompleted;
  Ref<Port> port;

  /// Without the rest of the circuit, which the caller updates.
  void PowerOn();
  void PowerOff();

  bool Powered() const override { return port->powered; }
  Zuvi::ZuviTargetState GetZuviTargetState() const override;
  void TransferStarted(Zuvi& zuvi) override;
  void TransferStopped(Zuvi& zuvi) override;
  void TransferCompleted(Zuvi& zuvi) override;

  void OnCreated() override;
  void OnFirstFrame() override;
};

}  // namespace VesperinYsra
