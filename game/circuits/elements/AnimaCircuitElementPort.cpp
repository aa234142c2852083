#include "game/circuits/elements/AnimaCircuitElementPort.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/circuits/elements/AnimaCircuitElement.h"
#include "game/core/levels/LevelArea.h"
#include "game/core/saves/SceneRestore.h"
#include "game/rendering/sprites/SpriteAnimaHint.h"

namespace VesperinYsra {

COMPONENT(AnimaCircuitElementPort, Component) {
  FIELD(isPowerSource);
  FIELD(powered);
  FIELD(blocked);
  FIELD(portType);
  FIELD(portPosition);
  FIELD(connectedElement);
  FIELD(connectedPort);
  FIELD(connectedPortPosition);
  FIELD(actionsOnPowerOn);
  FIELD(extraActionsOnPowerOn);
  FIELD(enableObjectsOnPowerOn);
  FIELD(disableObjectsOnPowerOn);
  FIELD(actionsOnPowerOff);
  FIELD(extraActionsOnPowerOff);
  FIELD(enableObjectsOnPowerOff);
  FIELD(disableObjectsOnPowerOff);
  FIELD(pipes);
}

void AnimaCircuitElementPort::OnCreated() {
  FindAnimaPipes();
  for (const Ref<SpriteAnimaFlickerPipe>& pipe : pipes) {
    if (pipe) pipe->isFlickering = false;
  }
  TurnAnimaPipesOff();
  if (!powered) HideFollowersOfPower();
  if (!connectedPort) return;
  if (!connectedElement) connectedElement = connectedPort->ParentElement();
  if (connectedPort->connectedPort) return;
  connectedPort->connectedPort = this;
  connectedPort->connectedElement = ParentElement();
}

Ref<AnimaCircuitElement> AnimaCircuitElementPort::ParentElement() const {
  const Transform* parent = transform->Parent();
  return parent ? parent->object->GetComponent<AnimaCircuitElement>() : nullptr;
}

// --- Power

bool AnimaCircuitElementPort::PowerOn(bool forceUpdateActions) {
  if (switchingOn) return false;
  TurnAnimaPipesOn();
  return Switch(true, forceUpdateActions);
}

bool AnimaCircuitElementPort::PowerOff(bool forceUpdateActions) {
  if (switchingOff) return false;
  if (!PartnerFeedsWire()) TurnAnimaPipesOff();
  return Switch(false, forceUpdateActions);
}

void AnimaCircuitElementPort::BecomePowerSource() {
  isPowerSource = true;
  PowerOn(false);
  ParentElement()->UpdateCircuit();
}

bool AnimaCircuitElementPort::Switch(bool on, bool forceUpdateActions) {
  const bool changes = powered != on && portType != CircuitElementPortType::Unused;
  if (!changes && !forceUpdateActions) return false;
  // The actions run before the flag changes. One of them can ask for the same again.
  bool& switching = on ? switchingOn : switchingOff;
  switching = true;
  try {
    RunFollowers(on);
  } catch (...) {
    switching = false;
    throw;
  }
  switching = false;
  if (!changes) return false;
  powered = on;
  (on ? PoweredOn : PoweredOff)(*this);
  return true;
}

void AnimaCircuitElementPort::RunFollowers(bool on) {
  // While machines are restored, power can come and go several times. Only the outcome counts.
  if (SceneRestore::IsSettingMachines()) {
    SceneRestore::WhenMachinesAreSet(*this, [this, wasPowered = powered] {
      if (powered != wasPowered) SwitchObjects(powered);
    });
    return SceneRestore::DeferOnce(*this, [this, wasPowered = powered] {
      if (powered != wasPowered) RunActions(powered);
    });
  }
  SwitchObjects(on);
  RunActions(on);
}

void AnimaCircuitElementPort::SwitchObjects(bool on) {
  for (const Ref<SceneObject>& enabled : std::vector(on ? enableObjectsOnPowerOn : enableObjectsOnPowerOff)) {
    if (!enabled) continue;
    enabled->SetActive(true);
    LevelArea::RecoverCollisionStateForObject(*enabled);
  }
  for (const Ref<SceneObject>& disabled :
       std::vector(on ? disableObjectsOnPowerOn : disableObjectsOnPowerOff)) {
    if (disabled) disabled->SetActive(false);
  }
}

void AnimaCircuitElementPort::RunActions(bool on) {
  GameAction::ActivateAllGameActions(on ? actionsOnPowerOn : actionsOnPowerOff);
  for (const Ref<GameAction>& action : std::vector(on ? extraActionsOnPowerOn : extraActionsOnPowerOff)) {
    if (action) {
      GameAction::ActivateAllGameActions(action);
    } else {
      const Ref<AnimaCircuitElement> element = ParentElement();
      Log::Error(std::string("Action is null in extraActionsOnPower") + (on ? "On" : "Off") + " in " +
                     (element ? element->object->name : "") + ", port Port" +
                     std::to_string(int(portPosition)),
                 this);
    }
  }
}

/// What comes and goes with the power is not there without it, whatever the scene says.
void AnimaCircuitElementPort::HideFollowersOfPower() {
  for (const Ref<SceneObject>& follower : enableObjectsOnPowerOn) {
    if (follower && std::ranges::count(disableObjectsOnPowerOff, follower)) follower->SetActive(false);
  }
}

// --- The look of the wire

bool AnimaCircuitElementPort::PartnerFeedsWire() const {
  if (isPowerSource || !connectedPort || connectedPort->blocked) return false;
  // A gate can be fed by another of its inputs.
  if (connectedPort->portType == CircuitElementPortType::Input) return false;
  const Ref<AnimaCircuitElement> partner = connectedPort->ParentElement();
  return partner && partner->IsConnectedToPowerSource();
}

void AnimaCircuitElementPort::FindAnimaPipes() {
  for (const Ref<SpriteAnimaFlickerPipe>& pipe : GetComponentsInChildren<SpriteAnimaFlickerPipe>(true)) {
    if (std::find(pipes.begin(), pipes.end(), pipe) == pipes.end()) pipes.push_back(pipe);
  }
}

void AnimaCircuitElementPort::FillPipes(float amount) {
  if (pipes.empty()) FindAnimaPipes();
  for (const Ref<SpriteAnimaFlickerPipe>& pipe : pipes) {
    if (!pipe) continue;
    pipe->fillAmount = amount;
    pipe->isFlickering = false;
    pipe->UpdateMaterialPropertyBlock(true);
    pipe->UpdateFlickerBlockValues();
  }
}

void AnimaCircuitElementPort::StopFlicker() {
  for (const Ref<SpriteAnimaFlickerPipe>& pipe : pipes) {
    if (pipe) pipe->TriggerEventAction(SpriteEventAction::StopFlicker);
  }
}

}  // namespace VesperinYsra
