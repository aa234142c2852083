#include "game/scripting/Interactable.h"

#include "engine/object/TypeTable.h"
#include "engine/physics/Collider2D.h"
#include "engine/physics/Rigidbody2D.h"
#include "engine/scene/Scene.h"
#include "game/common/InputNames.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/ActionChain.h"
#include "game/scripting/EventAction.h"
#include "game/services/input/InputManager.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/world/IndicatorAction.h"

namespace VesperinYsra {

COMPONENT(Interactable, GameAction) {
  FIELD(triggerColor);
  FIELD(isTrigger);
  FIELD(useAnyPlayer);
  FIELD(useNonDefaultPlayer);
  FIELD(activatingPlayer);
  FIELD(interactionButton);
  FIELD(showInteractionSign);
  FIELD(overrideShowInteractionSignMobile);
  FIELD(interactionType);
  FIELD(indicatorOffset);
  FIELD(activationTarget);
  FIELD(forceGroundForTrigger);
  FIELD(breakForceOnForceGround);
  FIELD(cancelForceGroundOnExit);
  FIELD(setCompletedOnInteraction);
  FIELD(oneShot);
  FIELD(triggerEventActionsWhenTriggered);
  FIELD(disableColliderOnActive);
  OPERATION(CancelForceGround);
  OPERATION(Deactivate);
  STATE(used);
  STATE(objectIsActive);
  STATE(indicating);
}

void Interactable::OnCreated() {
  boxCollider = GetComponent<BoxCollider2D>();
  // It was used before its object first woke up.
  if (used) Destroy(Ref<Component>(boxCollider));
  if (!useNonDefaultPlayer) activatingPlayer = PlayerBehaviour::Instance;
}

Ref<PlayerBehaviour> Interactable::ActivatingPlayer() {
  if (!activatingPlayer) activatingPlayer = PlayerBehaviour::Instance;
  return activatingPlayer;
}

// --- Use

void Interactable::Activate(Ref<PlayerBehaviour> caller) {
  const ActivationLink link(*this);
  if (!link.mayStart || objectIsActive) return;
  if (used) return ActionChain::Cut(*this);
  ActionIsActivated(*this);
  if (!caller) caller = PlayerBehaviour::Instance;
  if (useAnyPlayer) activatingPlayer = caller;
  if (caller == ActivatingPlayer()) StartActivation(caller);
}

void Interactable::StartActivation(Ref<PlayerBehaviour>) {
  if (oneShot) Deactivate();
  GameAction::ActivateAllGameActions(triggerEventActionsWhenTriggered);
  if (setCompletedOnInteraction) ActionCompleted();
  InteractableTriggered(*this);
}

void Interactable::Deactivate() {
  used = true;
  object->SetTag("NoCollider");
  Destroy(Ref<Component>(boxCollider));
}

void Interactable::ObjectIsActive(bool disableCollider) {
  objectIsActive = true;
  if (disableCollider && boxCollider) boxCollider->SetEnabled(false);
}

void Interactable::ObjectIsInactive(bool enableCollider) {
  objectIsActive = false;
  if (enableCollider && boxCollider) boxCollider->SetEnabled(true);
}

void Interactable::ActionCompleted() {
  ObjectIsInactive(disableColliderOnActive);
  GameAction::ActionCompleted();
}

bool Interactable::EverCompletes() const { return setCompletedOnInteraction; }

GameFlow::GameActions Interactable::AlsoStarts() const { return {triggerEventActionsWhenTriggered}; }

void Interactable::Serialize(SerializedDataContainer& container) {
  GameAction::Serialize(container);
  container.Serialize(used);
  if (container.Reading() && used) Deactivate();
}

// --- Walking in

void Interactable::OnTriggerEnter(Collider2D&, Collider2D& other) {
  if (objectIsActive || !isTrigger || used || !other.object->HasTag(activationTarget)) return;
  Ref<PlayerBehaviour> user = PlayerBehaviour::Instance;
  if (activationTarget == "Player") {
    user = other.GetComponent<PlayerBehaviour>();
    if (!user || user->legsCollider.Get() != &other) return;
    if (useAnyPlayer) {
      activatingPlayer = user;
    } else if (user != ActivatingPlayer()) {
      return;
    }
  }
  CancelForceGround();
  if (forceGroundForTrigger && other.object->HasTag("Player") && user &&
      user->currentState != user->groundState) {
    currentReturnPlayerToGround = StartRoutine(ReturnPlayerToGround(user));
  } else {
    StartActivation(user);
  }
}

void Interactable::OnTriggerExit(Collider2D&, Collider2D& other) {
  const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
  if (used || !isTrigger || !other.object->HasTag(activationTarget)) return;
  if (object->GetScene()->isUnloading) return;  // the box goes, not the player
  if (activationTarget == "Player" && (!player || player->legsCollider.Get() != &other)) return;
  StartActivationOnExit(player);
  if (cancelForceGroundOnExit ||
      (player && player->movementState == Character::CharacterMovementState::ClimbingStairs)) {
    CancelForceGround();
  }
}

void Interactable::CancelForceGround() { currentReturnPlayerToGround.Stop(); }

Routine Interactable::ReturnPlayerToGround(Ref<PlayerBehaviour> currentActivatingPlayer) {
  while (currentActivatingPlayer &&
         currentActivatingPlayer->currentState != currentActivatingPlayer->groundState) {
    if (breakForceOnForceGround) currentActivatingPlayer->rigidBody2D->velocity.x = 0;
    co_await NextPhysicsStep();
  }
  // Meanwhile she may have gone, or a script may have used it.
  if (currentActivatingPlayer && !used && !objectIsActive) StartActivation(currentActivatingPlayer);
}

// --- The sign and the buttons

void Interactable::Indicate() {
  if (!(showInteractionSign || overrideShowInteractionSignMobile) || indicating || used || objectIsActive ||
      !IsEnabled() || isTrigger) {
    return;
  }
  indicating = true;
  const GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (overlay && overlay->indicatorAction) overlay->indicatorAction->Show(*this, interactionType);
}

void Interactable::StopIndication() {
  const GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (overlay && overlay->indicatorAction) overlay->indicatorAction->Hide(false);
  indicating = false;
}

static constexpr auto gameplay = InputManager::InputType::Gameplay;

/// How far the stick is pushed aside, and the way that uses the object.
static Vector2 StickPush(const InputManager& input, Interactable::InteractionButton button) {
  const float upwards = input.GetAxis(InputNames::vertical, gameplay);
  return {std::abs(input.GetAxis(InputNames::horizontal, gameplay)),
          button == Interactable::InteractionButton::VerticalUp ? upwards : -upwards};
}

bool Interactable::CheckInputButtonDown() const {
  const InputManager* input = InputManager::Instance.Get();
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!input || !player) return false;
  if (interactionButton == InteractionButton::Interact)
    return input->GetButtonDown(InputNames::interact, gameplay);
  const Vector2 push = StickPush(*input, interactionButton);
  return !PointsSideways(*player, push) && push.y > player->currentInteractableInputThreshold;
}

bool Interactable::CheckInputButtonUp() const {
  const InputManager* input = InputManager::Instance.Get();
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!input || !player) return false;
  if (interactionButton == InteractionButton::Interact)
    return !input->GetButton(InputNames::interact, gameplay);
  const Vector2 push = StickPush(*input, interactionButton);
  return PointsSideways(*player, push) || push.y < player->currentInteractableInputThreshold;
}

bool Interactable::PointsSideways(const PlayerBehaviour& player, Vector2 push) const {
  const bool leadsUp = interactionButton == InteractionButton::VerticalUp;
  return push.x > player.mobileXThresholdForY && !(leadsUp && PlayerBehaviour::IsUpOrDown(push));
}

}  // namespace VesperinYsra
