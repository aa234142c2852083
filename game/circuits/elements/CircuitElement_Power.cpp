/*
 * Toggles a single port that acts as a power source. The Zuvi's transfer drives it: on completion
 * the port is switched, then the circuit is updated, then the last actions run. The anima vision
 * sprites are filled on the first frame to match the starting power.
 */
#include "game/circuits/elements/CircuitElement_Power.h"

#include "engine/object/TypeTable.h"
#include "game/rendering/sprites/SpriteAnimaHint.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

COMPONENT(CircuitElement_Power, AnimaCircuitElementTarget) {
  FIELD(actionsOnTransferStart);
  FIELD(actionsOnTransferStopped);
  FIELD(actionsOnTransferCompleted);
  FIELD(actionsOnInstillable);
  FIELD(actionsOnDistillable);
  FIELD(actionsOnInstillCompleted);
  FIELD(actionsOnDistillCompleted);
  FIELD(port);
}

void CircuitElement_Power::OnCreated() {
  AnimaCircuitElementTarget::OnCreated();
  ports = {port};
  port->isPowerSource = true;
}

void CircuitElement_Power::OnFirstFrame() {
  AnimaCircuitElementTarget::OnFirstFrame();
  GameAction::ActivateAllGameActions(Powered() ? actionsOnDistillable : actionsOnInstillable);
  for (const Ref<SpriteAnimaFlickerPipe>& sprite : animaVisionSprites) {
    if (!sprite) continue;
    sprite->fillAmount = Powered() ? 1 : 0;
    sprite->UpdateMaterialPropertyBlock(false);
  }
}

void CircuitElement_Power::PowerOn() {
  port->PowerOn(false);
  GameAction::ActivateAllGameActions(actionsOnInstillCompleted);
}

void CircuitElement_Power::PowerOff() {
  port->PowerOff(false);
  GameAction::ActivateAllGameActions(actionsOnDistillCompleted);
}

Zuvi::ZuviTargetState CircuitElement_Power::GetZuviTargetState() const {
  if (isLocked) return Zuvi::ZuviTargetState::Locked;
  // Names what the next transfer would do: a full source can be distilled, an empty one instilled.
  return Powered() ? Zuvi::ZuviTargetState::DistillableWindUp : Zuvi::ZuviTargetState::InstillableWindUp;
}

void CircuitElement_Power::TransferStarted(Zuvi& zuvi) {
  AnimaCircuitElementTarget::TransferStarted(zuvi);
  // The Zuvi tells a locked source of the start too, so the lock is asked here.
  if (!isLocked) GameAction::ActivateAllGameActions(actionsOnTransferStart);
}

void CircuitElement_Power::TransferStopped(Zuvi& zuvi) {
  AnimaCircuitElementTarget::TransferStopped(zuvi);
  GameAction::ActivateAllGameActions(actionsOnTransferStopped);
}

void CircuitElement_Power::TransferCompleted(Zuvi& zuvi) {
  AnimaCircuitElementTarget::TransferCompleted(zuvi);
  // The instill or distill actions run inside these calls, before the circuit has followed;
  // actionsOnTransferCompleted waits until it has been updated.
  if (Powered()) {
    PowerOff();
  } else {
    PowerOn();
  }
  UpdateCircuit();
  GameAction::ActivateAllGameActions(actionsOnTransferCompleted);
}

}  // namespace VesperinYsra
