/*
 * Ends a circuit and, in the controllable kind, moves a machine. Power at portIn switches the
 * target on and off through the port's events, while the Zuvi's transfer sets controlled. While
 * that is set, OnFrame reads the stick, feeds the animator and moves the main part, then the
 * children; otherwise it moves the parts back until they rest, unless autoMovement is set.
 */
#include "game/circuits/elements/CircuitElement_Receiver.h"

#include "engine/animation/Animator.h"
#include "engine/input/Input.h"
#include "engine/object/TypeTable.h"
#include "engine/render/Screen.h"
#include "engine/scene/ContentCheck.h"
#include "game/core/GameManager.h"
#include "game/services/input/Steering.h"

namespace VesperinYsra {

using Controllable = CircuitElement_Receiver_Controllable;

COMPONENT(CircuitElement_Receiver, AnimaCircuitElementTarget) {
  FIELD(portIn);
  STATE(controlled);
}

COMPONENT(CircuitElement_Receiver_Controllable, CircuitElement_Receiver) {
  FIELD(inputDeadZone);
  FIELD(mainConnectedObject);
  FIELD(moveValueY);
  FIELD(moveValueX);
  FIELD(actionPressed);
  FIELD(hasChildren);
  FIELD(childConnectedObjects);
  STATE(autoMovement);
  STATE(CurrentIndex);
  STATE(IsAtRest);
}

static const ContentRule<CircuitElement_Receiver> hasPort([](const CircuitElement_Receiver& self,
                                                             ContentReport& report) {
  if (!self.portIn) report.Add("it needs a portIn");
});

void CircuitElement_Receiver::OnCreated() {
  AnimaCircuitElementTarget::OnCreated();
  ports = {portIn};
  portIn->PoweredOn.Add(this, [this](Port&) { ActivateTarget(); });
  portIn->PoweredOff.Add(this, [this](Port&) { DeactivateTarget(); });
}

void CircuitElement_Receiver::TransferStarted(Zuvi& zuvi) {
  AnimaCircuitElementTarget::TransferStarted(zuvi);
  // The Zuvi only tells a locked target, and never ends that transfer.
  controlled = !isLocked;
}

void CircuitElement_Receiver::TransferStopped(Zuvi& zuvi) {
  AnimaCircuitElementTarget::TransferStopped(zuvi);
  controlled = false;
}

// --- The controllable one

/// Anima vision shows no joystick: the finger that holds the machine is dragged instead.
static Vector2 ReadStick() {
  constexpr float fullDrag = 0.1f;  // of the screen's height
  const Zuvi* zuvi = InputManager::Instance->IsUsingTouchInput() ? Zuvi::Instance.Get() : nullptr;
  const std::optional<Touch> finger = zuvi ? zuvi->FindHoldingFinger() : std::nullopt;
  if (!finger) return Steering::Stick();
  // A tenth of the height is a full push: on a screen 1080 high, 54 pixels give 0.5 and 108 give
  // 1. Longer drags keep their direction and are cut to length 1.
  const Vector2 drag = (finger->position - finger->start) / (fullDrag * float(Screen::Height()));
  return drag.Length() > 1 ? drag.Normalized() : drag;
}

void Controllable::OnCreated() {
  CircuitElement_Receiver::OnCreated();
  mainConnectedObject.LayOutRow(*transform);
  for (Obsolete::ConnectedObject& child : childConnectedObjects) child.LayOutRow(*transform);
}

void Controllable::OnFirstFrame() {
  CircuitElement_Receiver::OnFirstFrame();
  animator = GetComponent<Animator>();
  // Asked once, so that Animate sets only parameters that exist. Without an animator they count as
  // missing.
  for (const std::string& name : {moveValueY, moveValueX, actionPressed})
    parametersDic[name] = animator && animator->HasParameter(name);
  mainConnectedObject.CalculateGlobalTime();
}

void Controllable::OnEnabled() {
  // On the first enabling animator is still null, as OnFirstFrame finds it; -1 means that no state
  // has been stored.
  if (animator && currentAnimatorState != -1) animator->Play(AnimatorName(currentAnimatorState));
}

void Controllable::OnDisabled() {
  if (animator) currentAnimatorState = animator->GetState().pathHash;
}

void Controllable::OnFrame() {
  if (GameManager::IsTimeFrozen()) return;  // the stick moves through a menu
  // Asked before autoMovement, so a held machine follows the stick even while that is set.
  if (controlled) {
    const Vector2 stick = ReadStick();
    // The animator gets the stick as it is, before the dead zone is cut.
    if (animator) Animate(stick);
    const auto outsideDeadZone = [this](float axis) { return std::abs(axis) < inputDeadZone ? 0 : axis; };
    // Beyond the dead zone only the direction counts: with 0.65, a stick at (0.7, 0.3) becomes
    // (0.7, 0) and then (1, 0), the same as a full push.
    UpdateMovement(Vector2(outsideDeadZone(stick.x), outsideDeadZone(stick.y)).Normalized());
  } else if (!autoMovement) {
    UpdateReturningMovement();
  }
}

void Controllable::Animate(Vector2 stick) {
  if (parametersDic[moveValueY]) animator->SetFloat(moveValueY, stick.y);
  if (parametersDic[moveValueX]) animator->SetFloat(moveValueX, stick.x);
  if (parametersDic[actionPressed] && InputManager::Instance->GetButtonDown(
                                          InputNames::controllInteract, InputManager::InputType::Gameplay)) {
    animator->SetTrigger(actionPressed);
  }
}

void Controllable::UpdateMovement(Vector2 direction) {
  // Without a main object the children get no movement from here either.
  if (!mainConnectedObject.obj) return;
  // The main part goes first, since UpdateChildren reads its mayGoOn and its direction.
  mainConnectedObject.UpdateMovementBehaviour(direction, false);
  if (hasChildren) UpdateChildren(direction, false);
}

void Controllable::UpdateChildren(Vector2 direction, bool forceMovement) {
  const float dot = mainConnectedObject.GetDirectionDot(direction, forceMovement);
  for (Obsolete::ConnectedObject& child : childConnectedObjects) {
    Vector2 own = direction;
    if (!child.followInput || forceMovement) {
      // Not asked anew: a main part that has just come to a block would leave the last bit of their step undone.
      if (!mainConnectedObject.mayGoOn) {
        own = {};
      } else if (dot != 0) {
        // Only the sign of dot counts: a child whose row runs along (0, 1) gets (0, -1) for a dot
        // of -0.3. At 0 the direction passes unchanged.
        own = child.RowDirection() * Sign(dot);
      }
    }
    child.UpdateMovementBehaviour(own, forceMovement);
  }
}

void Controllable::UpdateReturningMovement() {
  if (!mainConnectedObject.IsAtRest()) UpdateMovement({});
  if (!hasChildren) return;
  // Parts can come to rest at different times, so a child is still brought back after the main one
  // has stopped.
  for (Obsolete::ConnectedObject& child : childConnectedObjects) {
    if (!child.IsAtRest()) child.UpdateMovementBehaviour({}, false);
  }
}

bool Controllable::HasChild(int index) const {
  // hasChildren switches the list off even when it is filled. Negative indices fail here, before
  // the callers cast to size_t.
  return hasChildren && index >= 0 && index < int(childConnectedObjects.size());
}

void Controllable::BlockPositionIndex(int childObjectIndex, int positionIndex) {
  if (HasChild(childObjectIndex))
    childConnectedObjects[size_t(childObjectIndex)].BlockPositionIndex(positionIndex);
}

void Controllable::UnblockPositionIndex(int childObjectIndex, int positionIndex) {
  if (HasChild(childObjectIndex))
    childConnectedObjects[size_t(childObjectIndex)].UnblockPositionIndex(positionIndex);
}

}  // namespace VesperinYsra
