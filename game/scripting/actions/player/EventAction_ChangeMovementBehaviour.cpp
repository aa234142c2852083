#include "game/scripting/actions/player/EventAction_ChangeMovementBehaviour.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "game/common/YsraAnimator.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/modifiers/AnimationSetModifiers.h"
#include "game/player/modifiers/PlayerStateModifier_DressUpBehaviour.h"
#include "game/player/modifiers/PlayerStateModifier_LostPiecesBehaviour.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/player/states/PlayerStateJumping.h"

namespace VesperinYsra {

namespace {

using Action = EventAction_ChangeMovementBehaviour;

const AnimatorName windMovement = YsraAnimator::Parameter("WindMovement");
const AnimatorName windWalkRight = YsraAnimator::State("Ysra_wind_walk_right");
const AnimatorName windWalkLeft = YsraAnimator::State("Ysra_wind_walk_left");
const AnimatorName windIdleRight = YsraAnimator::State("Ysra_wind_idle_right");
const AnimatorName windIdleLeft = YsraAnimator::State("Ysra_wind_idle_left");

}  // namespace

COMPONENT(EventAction_ChangeMovementBehaviour, EventAction) {
  FIELD(movementBehaviour);
  FIELD(firstTimeDressUp);
  FIELD(movementAssignBehaviour);
  FIELD(overrideZuviStatus);
  FIELD(zuviStatus);
  FIELD(useTrigger);
  FIELD(useNonDefaultPlayer);
  FIELD(targetPlayer);
  FIELD(blockedMovements);
  FIELD(blockedInput);
  FIELD(ignoreHorizontalAxis);
  FIELD(blockHorizontalAxis);
  FIELD(blockHorizontalAxisPositive);
  FIELD(reverseHorizontalAxisPositive);
  FIELD(blockHorizontalAxisNegative);
  FIELD(reverseHorizontalAxisNegative);
  FIELD(ignoreVerticalAxis);
  FIELD(blockVerticalAxis);
  FIELD(blockVerticalAxisPositive);
  FIELD(reverseVerticalAxisPositive);
  FIELD(blockVerticalAxisNegative);
  FIELD(reverseVerticalAxisNegative);
  FIELD(boxCollider);
}

void Action::ActivationTime() {
  ActivateBehaviour(movementBehaviour);
  ActionCompleted();
}

void Action::OnTriggerEnter(Collider2D&, Collider2D& other) {
  if (IsPlayersLegs(other)) ActivateBehaviour(movementBehaviour);
}

void Action::OnTriggerExit(Collider2D&, Collider2D& other) {
  if (IsPlayersLegs(other)) ActivateBehaviour(MovementBehaviour::Default);
}

void Action::AssignTargetPlayer() {
  if (!useNonDefaultPlayer || !targetPlayer) targetPlayer = PlayerBehaviour::Instance;
}

bool Action::IsPlayersLegs(const Collider2D& collider) {
  AssignTargetPlayer();
  return targetPlayer && targetPlayer->legsCollider.Get() == &collider;
}

void Action::ActivateBehaviour(MovementBehaviour behaviour) {
  AssignTargetPlayer();
  if (!targetPlayer || targetPlayer->IsDestroyed()) return;
  if (behaviour == MovementBehaviour::CustomMovement) {
    ApplyCustomMovement();
  } else {
    ResetAllMovementBehaviours();
    ActivateModifier(behaviour);
  }
  if (overrideZuviStatus && PlayerBehaviour::Instance)
    PlayerBehaviour::Instance->zuviState->zuviStatus = zuviStatus;
}

void Action::ResetAllMovementBehaviours() {
  PlayerBehaviour& player = *targetPlayer;
  player.characterAnimator->SetBool(windMovement, false);
  player.groundState->lookAnimationEnabled = true;
  if (InputManager::Instance) InputManager::Instance->blockedInputsFromEA.clear();
  player.ResetHorizontalAxis();
  player.ResetVerticalAxis();
  player.groundState->SetCanRun(true);
  player.groundState->canSprint = true;
  const Ref<PlayerStateModifier> modifiers[] = {
      player.lostPiecesBehaviour, player.weakBehaviour, player.dressUpBehaviour, player.explorativeBehaviour,
      movementBehaviour == MovementBehaviour::TramMovement ? nullptr : player.tramBehaviour};
  for (const Ref<PlayerStateModifier>& modifier : modifiers) {
    if (modifier) modifier->Deactivate();
  }
  // In a tram mode that stays, no movement state would ever end a jump.
  player.jumpingState->SetJumpLocked(player.tramBehaviour && player.tramBehaviour->isActive);
}

void Action::ActivateModifier(MovementBehaviour behaviour) {
  PlayerBehaviour& player = *targetPlayer;
  switch (behaviour) {
    case MovementBehaviour::WindMovement:
      return StartWind();
    case MovementBehaviour::LostPiecesMovement:
      return player.lostPiecesBehaviour->Activate();
    case MovementBehaviour::WeakMovement:
      return player.weakBehaviour->Activate();
    case MovementBehaviour::ExplorativeMovement:
      return player.explorativeBehaviour->Activate();
    case MovementBehaviour::TramMovement:
      return player.tramBehaviour->Activate();
    case MovementBehaviour::DressUpMovement:
      player.dressUpBehaviour->Activate();
      player.dressUpBehaviour->HasActivatedTutorial = !firstTimeDressUp;
      return;
    case MovementBehaviour::Default:
    case MovementBehaviour::CustomMovement:
      return;
  }
}

void Action::StartWind() {
  using State = Character::CharacterMovementState;
  PlayerBehaviour& player = *targetPlayer;
  const State state = player.movementState;
  const bool moves = state == State::Running || state == State::Sprinting || state == State::Walking;
  // In the air, on a ladder or at a lever her animation goes on; the parameter brings the wind afterwards.
  if (moves) {
    player.characterAnimator->Play(player.facingRight ? windWalkRight : windWalkLeft);
  } else if (state == State::Idle) {
    player.characterAnimator->Play(player.facingRight ? windIdleRight : windIdleLeft);
  }
  player.groundState->lookAnimationEnabled = false;
  player.characterAnimator->SetBool(windMovement, true);
}

void Action::ApplyCustomMovement() {
  if (movementAssignBehaviour == MovementAssignBehaviour::Override) ResetAllMovementBehaviours();
  ApplyBlockedInput();
  PlayerBehaviour& player = *targetPlayer;
  const bool allowed = movementAssignBehaviour == MovementAssignBehaviour::Unlock;
  for (const BlockedMovement movement : blockedMovements) {
    if (movement == BlockedMovement::Run) player.groundState->SetCanRun(allowed);
    if (movement == BlockedMovement::Sprint) player.groundState->canSprint = allowed;
    if (movement == BlockedMovement::Jump) player.jumpingState->SetJumpLocked(!allowed);
  }
  if (!ignoreHorizontalAxis) {
    ApplyToDirection(player.axisXModifierPositive, blockHorizontalAxis || blockHorizontalAxisPositive,
                     reverseHorizontalAxisPositive);
    ApplyToDirection(player.axisXModifierNegative, blockHorizontalAxis || blockHorizontalAxisNegative,
                     reverseHorizontalAxisNegative);
  }
  if (!ignoreVerticalAxis) {
    ApplyToDirection(player.axisYModifierPositive, blockVerticalAxis || blockVerticalAxisPositive,
                     reverseVerticalAxisPositive);
    ApplyToDirection(player.axisYModifierNegative, blockVerticalAxis || blockVerticalAxisNegative,
                     reverseVerticalAxisNegative);
  }
}

void Action::ApplyBlockedInput() const {
  if (!InputManager::Instance) return;
  std::vector<InputManager::BlockedInput>& blocked = InputManager::Instance->blockedInputsFromEA;
  if (movementAssignBehaviour == MovementAssignBehaviour::Override) {
    blocked = blockedInput;
    return;
  }
  for (const InputManager::BlockedInput input : blockedInput) {
    const auto entry = std::ranges::find(blocked, input);
    if (movementAssignBehaviour == MovementAssignBehaviour::Unlock) {
      if (entry != blocked.end()) blocked.erase(entry);
    } else if (entry == blocked.end()) {
      blocked.push_back(input);
    }
  }
}

void Action::ApplyToDirection(float& factor, bool block, bool reverse) const {
  if (!block && !reverse) return;
  factor = movementAssignBehaviour == MovementAssignBehaviour::Unlock ? 1 : block ? 0 : -1;
}

}  // namespace VesperinYsra
