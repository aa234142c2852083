#include "game/scripting/actions/player/PlayerControlActions.h"

#include <stdexcept>

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "game/common/YsraAnimator.h"
#include "game/npc/characters/DezController.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/Wings.h"
#include "game/player/animation/IdleStateBehaviour.h"
#include "game/player/modifiers/PlayerStateModifier_DressUpBehaviour.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/player/states/PlayerStateJumping.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/traversal/ladders/PlayerStateClimbing.h"

namespace VesperinYsra {

COMPONENT(EventAction_EnableDisableCharacterMovement, EventAction) {
  FIELD(character);
  FIELD(enableControl);
  FIELD(faceSpecificDirection);
  FIELD(faceRight);
  FIELD(showVignette);
}
COMPONENT(EventAction_EnableDisablePlayer, EventAction) { FIELD(playerEnableDisableAction); }
COMPONENT(EventAction_EnableDisableSpecialMovement, EventAction) {
  FIELD(movement);
  FIELD(enableMovement);
}
COMPONENT(EventAction_EnableDisableConstrainedMode, EventAction) { FIELD(enableMode); }
COMPONENT(EventAction_GiveTakeWings, EventAction) { FIELD(wingsPossessionState); }
COMPONENT(EventAction_MakePlayerKinematic, EventAction) { FIELD(isKinematic); }
COMPONENT(EventAction_StopPlayerState, EventAction) { FIELD(action); }
COMPONENT(EventAction_ActivateDeactivatePlayerAction, EventAction) {
  FIELD(action);
  FIELD(activate);
}
COMPONENT(EventAction_DressUpCheck, EventAction) {
  FIELD(isDisguisedEventAction);
  FIELD(notDisguisedEventAction);
}
COMPONENT(EventAction_ChangeIdleWaitScheme, EventAction) { FIELD(idleWaitScheme); }

namespace {

const AnimatorName windMovement = YsraAnimator::Parameter("WindMovement");

PlayerBehaviour& Player() { return *PlayerBehaviour::Instance; }

}  // namespace

void EventAction_EnableDisableCharacterMovement::ActivationTime() {
  if (character == Character::Ysra) {
    SwitchYsra();
  } else if (character == Character::Dez) {
    DezController::Instance->SetMovementLocked(!enableControl);
    if (!enableControl) DezController::Instance->lockedBy = this;
  } else {
    throw std::out_of_range("character is neither Ysra nor Dez");
  }
  ActionCompleted();
}

void EventAction_EnableDisableCharacterMovement::SwitchYsra() {
  if (enableControl) {
    if (GraphicsManager::Instance) GraphicsManager::Instance->HideVignette(false);
    Player().UnlockMovement();
    return;
  }
  Player().LockMovement(showVignette, this);
  if (faceSpecificDirection && Player().facingRight != faceRight) Player().FlipCharacter();
}

void EventAction_EnableDisablePlayer::ActivationTime() {
  if (playerEnableDisableAction == EnumUtil::EnableDisableAction::Enable) {
    Player().ShowPlayer();
    EndUnfinished();
  } else {
    Player().HidePlayer(this);
  }
}

void EventAction_EnableDisableSpecialMovement::ActivationTime() {
  if (movement == SpecialMovement::WindMovement) {
    Player().characterAnimator->SetBool(windMovement, enableMovement);
  } else {
    Player().groundState->SetCanRun(enableMovement);
  }
  ActionCompleted();
}

void EventAction_GiveTakeWings::ActivationTime() {
  if (wingsPossessionState == WingsPossessionState::Give) {
    Player().wings->GiveWings();
  } else {
    Player().wings->TakeWings();
  }
  ActionCompleted();
}

void EventAction_MakePlayerKinematic::ActivationTime() {
  Player().rigidBody2D->bodyType = isKinematic ? BodyType::Kinematic : BodyType::Dynamic;
  ActionCompleted();
}

void EventAction_StopPlayerState::ActivationTime() {
  if (Player().currentState == Player().climbingState) Player().climbingState->StopClimbingAndFall();
}

void EventAction_ActivateDeactivatePlayerAction::ActivationTime() {
  if (action == CharacterAction::Jump) Player().jumpingState->SetJumpLocked(!activate);
  if (action == CharacterAction::Sprint) Player().groundState->canSprint = activate;
  ActionCompleted();
}

void EventAction_DressUpCheck::ActivationTime() {
  const bool isDisguised = Player().dressUpBehaviour && Player().dressUpBehaviour->isActive;
  if (const Ref<EventAction> chosen = isDisguised ? isDisguisedEventAction : notDisguisedEventAction)
    chosen->Activate();
  ActionCompleted();
}

Ref<IdleStateBehaviour> EventAction_ChangeIdleWaitScheme::IdleBehaviour() {
  return PlayerBehaviour::Instance ? Player().characterAnimator->GetBehaviour<IdleStateBehaviour>() : nullptr;
}

void EventAction_ChangeIdleWaitScheme::OnFirstFrame() {
  const Ref<IdleStateBehaviour> idle = IdleBehaviour();
  if (!idle || !idleWaitScheme.empty() || idle->idleWaitSchemes.empty()) return;
  idle->ChangeCurrentIdleScheme(idle->idleWaitSchemes.front().schemeName);
}

void EventAction_ChangeIdleWaitScheme::ActivationTime() {
  if (const Ref<IdleStateBehaviour> idle = IdleBehaviour()) idle->ChangeCurrentIdleScheme(idleWaitScheme);
  ActionCompleted();
}

}  // namespace VesperinYsra
