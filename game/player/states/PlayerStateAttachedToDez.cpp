#include "game/player/states/PlayerStateAttachedToDez.h"

#include "engine/animation/Animator.h"
#include "game/common/InputNames.h"
#include "game/npc/states/NPCStateHangingGrab.h"
#include "game/player/PlayerBehaviour.h"
#include "game/traversal/TraversalState.h"

namespace VesperinYsra {

namespace {

using MovementState = Character::CharacterMovementState;

const AnimatorName attach = YsraAnimator::State("Ysra_grabbabledez_trans_in");
const AnimatorName hang = YsraAnimator::State("Ysra_grabbabledez_neutral");
const AnimatorName boost = YsraAnimator::State("Ysra_grabbabledez_boost");
const AnimatorName rise = YsraAnimator::State("Ysra_grabbabledez_boost_loop");
const AnimatorName topOfThrow = YsraAnimator::State("Ysra_wingmode_jump_up_trans");

}  // namespace

COMPONENT(PlayerStateAttachedToDez, IPlayerState) {
  FIELD(grabOffset);
  FIELD(boostOffset);
  STATE(IsCarried);
}

void PlayerStateAttachedToDez::AttachToDez(Ref<NPCStateHangingGrab> grabState) {
  TraversalState::LetGoOfAll(*player);
  player->StopAutomovement();
  hold.Take(*grabState, player);
  dezGrabState = grabState;
  isBoosting = false;
  hold.OnEnd([this] {
    StopListeningForDrop();
    player->transform->SetRotation({});  // he turns round by half a turn, she by her scale
  });
  hold.OnInterrupted([this] {
    transition.Stop();
    if (player->movementState == MovementState::AttachedToDez) Fall();
  });
  // From the start: he may let go while she still reaches for him.
  grabState->ActiveGrabPoint->DetachedFromPlatformEvent.Add(this, &PlayerStateAttachedToDez::DropDown);
  Restart(transition, AttachToDezTransition());
}

Routine PlayerStateAttachedToDez::AttachToDezTransition() {
  hold.Face(dezGrabState->npc->FacingRight());
  SetGrabPosition();
  hold.BeginTransition();
  hold.DisablePhysics();
  player->grounded = false;  // she may be caught standing, and without physics nothing feels for the ground
  hold.SetParent(dezGrabState->npc->transform);
  co_await player->PlayAnimation(attach, 0.0f);
  player->characterAnimator->Play(hang);
  player->SetMovementState(MovementState::AttachedToDez);
}

Vector2 PlayerStateAttachedToDez::Mirrored(Vector2 offset) const {
  return {player->facingRight ? offset.x : -offset.x, offset.y};
}

void PlayerStateAttachedToDez::SetGrabPosition() {
  player->transform->SetPosition(Vector2(dezGrabState->npc->transform->Position()) + Mirrored(grabOffset));
}

void PlayerStateAttachedToDez::UpdateState() {
  if (!IsCarried() || !dezGrabState->ActiveGrabPoint->CanPullPlayer()) return;
  if (Pressed(InputNames::interact) || Pressed(InputNames::jump)) Restart(transition, BoostTransition());
}

void PlayerStateAttachedToDez::LateUpdateState() {
  if (IsCarried()) SetGrabPosition();
}

void PlayerStateAttachedToDez::ResetState() {
  if (!isBoosting) hold.Interrupt();
}

Routine PlayerStateAttachedToDez::BoostTransition() {
  isBoosting = true;
  StopListeningForDrop();
  const Vector2 velocity{std::abs(dezGrabState->throwVelocity.x), dezGrabState->throwVelocity.y};
  dezGrabState->OnPullUp();
  hold.BeginTransition();
  co_await player->PlayAnimation(boost, 0.0f);

  player->transform->SetPosition(Vector2(player->transform->Position()) + Mirrored(boostOffset));
  hold.EnablePhysics();
  hold.UnParent();
  hold.HandOver();
  player->characterAnimator->Play(rise);
  player->SetMovementState(MovementState::Falling);
  player->rigidBody2D->velocity = Mirrored(velocity);
  for (co_await NextFrame(); player->rigidBody2D->velocity.y >= 0; co_await NextFrame()) {
    if (player->movementState != MovementState::Falling) co_return;
    if (!player->grounded) continue;
    player->SetMovementState(MovementState::Idle);
    break;
  }
  player->characterAnimator->Play(topOfThrow);
}

void PlayerStateAttachedToDez::DropDown() {
  const Ref<NPCStateHangingGrab> dez = dezGrabState;
  FallFrom(*dez);
  dez->OnDropDown();
}

void PlayerStateAttachedToDez::FallFrom(const NPCStateHangingGrab& grabState) {
  if (!IsCarried() || isBoosting || dezGrabState != &grabState) return;
  transition.Stop();
  hold.EnablePhysics();
  hold.UnParent();
  hold.HandOver();
  Fall();
}

void PlayerStateAttachedToDez::Fall() {
  player->characterAnimator->Play(YsraAnimator::fall);
  player->SetMovementState(MovementState::Falling);
}

void PlayerStateAttachedToDez::StopListeningForDrop() {
  if (!dezGrabState) return;
  for (auto& grabPoint : dezGrabState->grabPoints) grabPoint.DetachedFromPlatformEvent.RemoveAll(this);
}

}  // namespace VesperinYsra
