/*
 * Turns a block around four ports and previews where power would then go. Steering in OnFrame or a
 * call to RotateDiverter ends in RotateTo, which moves the blocked flags at once; Turn then
 * animates the indicator, and EndTurn refreshes the preview and tells ReachedPort. These steps
 * share ports, in the order left, top, right, down, and blockedPorts, so FindBlockedPorts must run
 * before them. The preview lives in blinkingPorts, and rotating keeps a second turn out until the
 * first has ended.
 */
#include "game/circuits/elements/CircuitElement_Diverter.h"

#include <algorithm>

#include "engine/input/Input.h"
#include "engine/object/TypeTable.h"
#include "engine/physics/Collider2D.h"
#include "engine/scene/ContentCheck.h"
#include "game/circuits/CircuitManager.h"
#include "game/circuits/elements/CircuitElement_Conditioner.h"
#include "game/core/Clocks.h"
#include "game/core/GameManager.h"
#include "game/core/saves/SceneRestore.h"
#include "game/rendering/sprites/SpriteAnimaHint.h"
#include "game/scripting/EventAction.h"
#include "game/services/input/Steering.h"

namespace VesperinYsra {

RECORD(CircuitElement_Diverter::CircuitElementDiverterPort) { FIELD(port); }

COMPONENT(CircuitElement_Diverter, AnimaCircuitElementTarget) {
  FIELD(port1);
  FIELD(port2);
  FIELD(port3);
  FIELD(port4);
  FIELD(internalPortPipes);
  FIELD(blockIndicator);
  FIELD(rotationTime);
  FIELD(rotationCurve);
  FIELD(actionsOnPowerOn);
  FIELD(actionsOnPowerOff);
  FIELD(moveStartEvent);
  FIELD(moveEndEvent);
  FIELD(flickerInterval);
  FIELD(flickerGradient);
  FIELD(flickerStrength);
  FIELD(exposureOverLifetime);
  STATE(CurrentRotation);
  STATE(controlled);
  STATE(rotating);
  STATE(isFlickering);
}

namespace {

using Port = AnimaCircuitElementPort;
using PortType = Port::CircuitElementPortType;
using Side = CircuitElement_Diverter::DiverterRotation;

constexpr int sides = 4;
constexpr float degreesPerSide = 90;

Side SideOf(const Port& port) { return Side(int(port.portPosition) - 1); }
// Adding sides keeps the sum from going negative: Left by -1 is (0 - 1 + 4) % 4 = 3, Down. Steps
// below -4 would break that.
Side Clockwise(Side side, int steps) { return Side((int(side) + steps + sides) % sides); }

/// Clockwise from one port to another: -1, 1, or 2 either way.
int StepsBetween(const Port& from, const Port& to) {
  // A difference of 3 is one step the other way round: from left to down, 4 - 1 = 3 becomes -3 / 3
  // = -1, and back, -3 becomes 1.
  const int steps = int(to.portPosition) - int(from.portPosition);
  return std::abs(steps) == sides - 1 ? -steps / (sides - 1) : steps;
}

bool Lists(const std::vector<Ref<Port>>& ports, const Ref<Port>& port) {
  return std::find(ports.begin(), ports.end(), port) != ports.end();
}

/// Power reaches its wire from this end or from the other.
bool KeepsPipesFull(const Port& port) {
  if (!port.blocked) {
    const Ref<AnimaCircuitElement> element = port.ParentElement();
    const auto gate = element.As<CircuitElement_Conditioner>();
    if (!(gate && gate->PipesCanHighlight(nullptr)) && element->IsConnectedToPowerSource()) return true;
  }
  const Ref<AnimaCircuitElement> other = port.connectedElement;
  if (!other) return false;
  // A gate takes power in through its input and gives none back there, so it cannot fill this
  // wire.
  if (other.As<CircuitElement_Conditioner>() && port.connectedPort->portType == PortType::Input) return false;
  return other->IsConnectedToPowerSource() && !port.connectedPort->blocked;
}

const ContentRule<CircuitElement_Diverter> isComplete([](const CircuitElement_Diverter& self,
                                                         ContentReport& report) {
  if (!self.port1.port || !self.port2.port || !self.port3.port || !self.port4.port || !self.blockIndicator) {
    report.Add("it needs four ports and a blockIndicator");
  } else if (!self.port1.blocked() && !self.port2.blocked() && !self.port3.blocked() &&
             !self.port4.blocked()) {
    report.Add("none of its ports is blocked, so it cannot be turned");
  }
});

}  // namespace

void CircuitElement_Diverter::OnCreated() {
  AnimaCircuitElementTarget::OnCreated();
  boxCollider = GetComponent<BoxCollider2D>();
  FindBlockedPorts();
}

void CircuitElement_Diverter::FindBlockedPorts() {
  // OnCreated and both RotateDiverter calls come here; a second run would list the blocked ports
  // twice.
  if (!ports.empty()) return;
  ports = {port1.port, port2.port, port3.port, port4.port};
  for (const Ref<Port>& port : ports) {
    if (port->blocked) blockedPorts.push_back(port);
  }
  if (blockedPorts.empty()) return;
  // Local space, so that a diverter placed turned still points right. An angle of 0 points up and
  // positive ones go anticlockwise: a port on the right, at (1, 0), gives atan2(-1, 0) = -90.
  const Vector2 up = transform->ToLocal(blockedPorts.front()->transform->Position());
  PointIndicator(std::atan2(-up.x, up.y) * radiansToDegrees);
  CurrentRotation = SideOf(*blockedPorts.front());
}

void CircuitElement_Diverter::OnFirstFrame() {
  AnimaCircuitElementTarget::OnFirstFrame();
  if (Zuvi::Instance)
    Zuvi::Instance->AnimaVisionStarted.Add(this, [this](Zuvi&) { originallyBlockedPorts = blockedPorts; });
}

void CircuitElement_Diverter::OnDisabled() {
  AnimaCircuitElementTarget::OnDisabled();
  if (!rotating || IsDestroyed()) return;
  // The blocked ports have moved already, so the turn is finished at once, not undone. The routine
  // is stopped first, or it would end the turn a second time.
  rotate.Stop();
  EndTurn();
}

// --- Power

bool CircuitElement_Diverter::Powered() const {
  return std::ranges::any_of(ports, [](const Ref<Port>& port) { return port->powered; });
}

void CircuitElement_Diverter::UpdatePorts(bool forceUpdateActions) {
  StopFlickering();
  AnimaCircuitElementTarget::UpdatePorts(forceUpdateActions);
  FillInternalPipes();
  const bool powered = Powered();
  // Actions run only on a change, whatever forceUpdateActions says. previouslyPowered starts
  // false, so a first update without power runs none.
  if (powered != std::exchange(previouslyPowered, powered))
    ActivateAllGameActions(powered ? actionsOnPowerOn : actionsOnPowerOff);
}

// --- Steering

void CircuitElement_Diverter::TransferStarted(Zuvi& zuvi) {
  AnimaCircuitElementTarget::TransferStarted(zuvi);
  if (!isLocked) {
    DisperseOutline(true);
    controlled = true;
    blinkingPorts = PortsToHighlight();
  }
  if (!circuitManager) return;
  // Taken out and added again, so that it stands in the list once, and last.
  std::erase(circuitManager->changedCircuitElements, Ref<AnimaCircuitElement>(this));
  circuitManager->changedCircuitElements.push_back(this);
}

void CircuitElement_Diverter::TransferStopped(Zuvi& zuvi) {
  AnimaCircuitElementTarget::TransferStopped(zuvi);
  // A running turn keeps its preview; EndTurn then finds controlled false and leaves the pipes lit
  // without flicker.
  if (!rotating) {
    StopFlickering();
    ShowPower();
    blinkingPorts.clear();
  }
  controlled = false;
  // Compares the ports, not the angle: with left and right blocked, half a turn blocks the same
  // two, and the diverter counts as unchanged.
  const bool isAsBefore = std::ranges::all_of(
      blockedPorts, [this](const Ref<Port>& port) { return Lists(originallyBlockedPorts, port); });
  if (isAsBefore && circuitManager)
    std::erase(circuitManager->changedCircuitElements, Ref<AnimaCircuitElement>(this));
}

void CircuitElement_Diverter::AnimaVisionStopped(Zuvi& zuvi) {
  AnimaCircuitElementTarget::AnimaVisionStopped(zuvi);
  StopFlickering();
}

void CircuitElement_Diverter::OnFrame() {
  if (!controlled || rotating || blockedPorts.empty() || GameManager::IsTimeFrozen()) return;
  if (InputManager::Instance->IsUsingTouchInput()) {
    // A finger gives no direction here: it asks for the next side in use, and again after each
    // turn while it stays down.
    if (!Input::Touches().empty()) RotateDiverter(NextUsedSide(), false);
    return;
  }
  // Holding the stick one way turns once, as the port it points to is then the blocked one, which
  // RotateTo refuses.
  const Vector2 direction = Steering::Direction();
  if (std::abs(direction.x) > controlInputThreshold || std::abs(direction.y) > controlInputThreshold)
    RotateDiverter(direction, false);
}

Side CircuitElement_Diverter::NextUsedSide() const {
  Side next = Clockwise(CurrentRotation, 1);
  // ports is indexed by side: with top blocked and right unused, this goes from 2 to 3, down. If
  // no other side is in use it comes back to the current one, and nothing turns.
  while (next != CurrentRotation && ports[size_t(next)]->portType == PortType::Unused)
    next = Clockwise(next, 1);
  return next;
}

// --- A turn

Side CircuitElement_Diverter::RotationToSave() const {
  return rotating ? SideOf(*blockedPorts.front()) : CurrentRotation;
}

void CircuitElement_Diverter::RotateDiverter(Side rotation, bool forceUpdateCircuit) {
  FindBlockedPorts();
  const auto port = std::ranges::find(ports, rotation, [](const Ref<Port>& each) { return SideOf(*each); });
  if (port != ports.end()) RotateTo(*port, forceUpdateCircuit);
}

void CircuitElement_Diverter::RotateDiverter(Vector2 direction, bool forceUpdateCircuit) {
  FindBlockedPorts();
  RotateTo(ClosestPort(direction), forceUpdateCircuit);
}

void CircuitElement_Diverter::RotateTo(const Ref<Port>& port, bool forceUpdateCircuit) {
  // The new turn is dropped, but its wish for a circuit update is kept for the running one.
  if (rotating) updatesCircuitAfterTurn |= forceUpdateCircuit;
  if (rotating || blockedPorts.empty()) return;
  const Ref<Port> reference = blockedPorts.front();
  if (port == reference || port->portType == PortType::Unused) return;

  rotating = true;
  updatesCircuitAfterTurn = forceUpdateCircuit;
  blockedPorts = GetPortsToBlock(*reference, *port);
  const float startAngle = blockIndicator->LocalAngles().z;
  // Angles grow anticlockwise and steps clockwise, hence the minus: from left at 90 to down, -1
  // step, the target is 90 + 90 = 180. It is not wrapped, so the tween takes the short way.
  targetAngle = startAngle - degreesPerSide * float(StepsBetween(*reference, *port));
  if (!IsActiveAndEnabled() || SceneRestore::IsSettingMachines()) return EndTurn();
  Restart(rotate, Turn(startAngle));
}

Ref<Port> CircuitElement_Diverter::ClosestPort(Vector2 direction) const {
  // The largest dot product means the smallest angle. Unused ports take part too, so a push
  // towards one does nothing instead of choosing a neighbour.
  return *std::ranges::max_element(ports, {}, [&](const Ref<Port>& port) {
    return Dot(Vector2(port->transform->Position() - transform->Position()).Normalized(), direction);
  });
}

CircuitElement_Diverter::Ports CircuitElement_Diverter::GetPortsToBlock(const Port& reference,
                                                                        const Port& closest) {
  const int steps = StepsBetween(reference, closest);
  Ports turned;
  // turned keeps the order of blockedPorts, so its first entry is the port turned to, as the
  // indicator needs.
  for (const Ref<Port>& blocked : blockedPorts) {
    const Side side = Clockwise(SideOf(*blocked), steps);
    const auto found = std::ranges::find(ports, side, [](const Ref<Port>& port) { return SideOf(*port); });
    if (found != ports.end()) turned.push_back(*found);
  }
  // Clears first, then sets: with left and top blocked, one step gives top and right, and clearing
  // top after setting it would leave it open.
  for (const Ref<Port>& port : blockedPorts) port->blocked = false;
  for (const Ref<Port>& port : turned) port->blocked = true;
  return turned;
}

Routine CircuitElement_Diverter::Turn(float startAngle) {
  if (moveStartEvent) moveStartEvent->Activate();
  co_await Tween(rotationTime, FrozenUnscaledClock(), [&](float progress) {
    PointIndicator(Lerp(startAngle, targetAngle, rotationCurve.At(progress)));
  });
  // rotating is still true here, so this event cannot start another turn.
  if (moveEndEvent) moveEndEvent->Activate();
  EndTurn();
}

void CircuitElement_Diverter::EndTurn() {
  PointIndicator(targetAngle);
  CurrentRotation = SideOf(*blockedPorts.front());
  UpdatePreview();
  rotating = false;
  if (updatesCircuitAfterTurn) UpdateCircuit();
  // Comes last, so that listeners find the new rotation, and rotating false, and can start another
  // turn.
  ReachedPort(*this);
}

void CircuitElement_Diverter::PointIndicator(float angle) {
  blockIndicator->SetLocalRotation(Quaternion::OfTurn(angle));
}

// --- The preview

CircuitElement_Diverter::Ports CircuitElement_Diverter::PortsToHighlight() {
  return circuitManager ? circuitManager->GetAllPortsToHighlight(*this) : Ports();
}

void CircuitElement_Diverter::UpdatePreview() {
  StopFlickering();
  // Kept apart until HidePower has dealt with the ports of the old preview, which it finds in
  // blinkingPorts.
  Ports highlighted = PortsToHighlight();
  if (highlighted.empty()) ShowPower();
  HidePower();
  blinkingPorts = std::move(highlighted);
  if (blinkingPorts.empty()) return;
  ShowPower();  // an empty pipe is dark, however it flickers
  if (controlled && IsActiveAndEnabled()) {
    isFlickering = true;
    flicker = StartRoutine(Flicker());
  } else {
    blinkingPorts.clear();
  }
}

void CircuitElement_Diverter::ShowPower() {
  for (const Ref<Port>& port : blinkingPorts) port->TurnAnimaPipesOn();
  FillInternalPipes();
}

void CircuitElement_Diverter::HidePower() {
  for (const Ref<Port>& port : blinkingPorts) {
    // Pipes that real power fills stay full; only those lit by the preview go dark.
    if (!KeepsPipesFull(*port)) port->TurnAnimaPipesOff();
  }
}

void CircuitElement_Diverter::FillInternalPipes() {
  for (const Ref<SpriteAnimaFlickerPipe>& pipe : internalPortPipes) {
    if (!pipe) continue;
    pipe->fillAmount = Powered() ? 1 : 0;
    pipe->UpdateMaterialPropertyBlock(false);
  }
}

// Runs until StopFlickering ends it. Unscaled time keeps the pulse at its pace when the game
// slows, and progress restarts at 0, dropping what goes beyond 1.
Routine CircuitElement_Diverter::Flicker() {
  for (float progress = 0;; progress += Progress(Time::UnscaledDelta(), flickerInterval)) {
    if (progress >= 1) progress = 0;
    const Color color = flickerGradient.At(progress);
    const float exposure = exposureOverLifetime.At(progress) * flickerStrength;
    for (const Ref<Port>& port : blinkingPorts) {
      for (const Ref<SpriteAnimaFlickerPipe>& pipe : port->pipes) {
        if (pipe) pipe->UpdateFlickerBlockValues(color, exposure, true);
      }
    }
    co_await NextFrame();
  }
}

void CircuitElement_Diverter::StopFlickering() {
  isFlickering = false;
  flicker.Stop();
}

}  // namespace VesperinYsra
