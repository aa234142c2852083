#include "game/traversal/rails/PlayerStateOnRail.h"

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "game/common/InputNames.h"
#include "game/common/Physics2DExtensions.h"
#include "game/common/YsraAnimator.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/services/input/InputManager.h"
#include "game/traversal/Markers.h"
#include "game/traversal/rails/InteractableLedgeAreaTrigger.h"

namespace VesperinYsra {

COMPONENT(PlayerStateOnRail, TraversalState) {
  FIELD(animationOffsetPullUpX);
  FIELD(animationOffsetPullUpY);
  FIELD(animationOffsetPullDownY);
  FIELD(animationEndPositionOffsetPullUpX);
  FIELD(endPositionPullDownOffsetY);
  STATE(currentLedgeAreaTrigger);
  STATE(playerStopperHit);
}

namespace {

const AnimatorName pullUp = YsraAnimator::State("Ysra_jump_ledge_pullup_back");
const AnimatorName pullDown = YsraAnimator::State("Ysra_ledge_pulldown_back");
const AnimatorName grabTrigger = YsraAnimator::Parameter("GrabLedge");
const AnimatorName fallTrigger = YsraAnimator::Parameter("Fall");
constexpr float pullUpInputThreshold = 0.8f;
constexpr float stopperInputThreshold = 0.5f;
constexpr Freeze alongRail{false, true, true}, atRest{true, true, true};

}  // namespace

void PlayerStateOnRail::AttachToLedge(Ref<BoxCollider2D> ledge) {
  if (currentLedgeAreaTrigger && currentLedgeAreaTrigger->object == ledge->object) return;
  currentLedgeAreaTrigger = ledge->GetComponent<InteractableLedgeAreaTrigger>();
  player->SetMovementState(State::OnLedge);
  Attach(ledge);
  // After the change of state: one in the air gives her gravity back when it is left.
  player->rigidBody2D->gravityScale = 0;
  player->rigidBody2D->freeze.y = true;
  player->ResetVelocity();
  player->characterAnimator->SetTrigger(grabTrigger);
  Place(Position().x, ledge->Bounds().min.y - player->characterHeight);
  currentLedgeAreaTrigger->EnableDisableEdges(true);
  RequestSound(Sound::GrabLedge_Grab);
  wasPushingUp = false;
}

void PlayerStateOnRail::Abandoned() {
  if (currentLedgeAreaTrigger) currentLedgeAreaTrigger->EnableDisableEdges(false);
  player->rigidBody2D->freeze.y = false;
  player->ResetGravity();
}

// --- Hanging

void PlayerStateOnRail::FixedUpdateState() {
  if (!WatchMarker()) return;
  static const LayerMask stoppers = LayerMask::Of("PlayerStopper");
  playerStopperHit = Physics2DExtensions::FilterOutIgnoredCollision(
      Physics2D::OverlapArea(player->obstacleCheckUpperTop->Position(),
                             player->obstacleCheckUpperBottom->Position(), stoppers),
      player->legsCollider);
  OnLedgeMovement();

  // With the edges off, nothing keeps her from going on beyond its end.
  const Rect rail = Markers::BoundsOf(*currentLedgeAreaTrigger);
  if (Position().x < NearSide(rail, true) || Position().x > NearSide(rail, false)) Drop();
}

void PlayerStateOnRail::OnLedgeMovement() {
  if (PushesAway(0)) player->FlipCharacter();
  Rigidbody2D& body = *player->rigidBody2D;
  if (std::abs(player->moveValueX) <= player->groundState->walkThreshold) {
    body.freeze = atRest;
    return;
  }
  const float way = playerStopperHit ? 0 : Facing() * player->animatedSpeed * Time::PhysicsStep();
  body.MoveTo(body.Position() + Vector2{way, 0});
  body.freeze = alongRail;
}

void PlayerStateOnRail::UpdateState() {
  if (!WatchMarker() || !InputManager::Instance) return;
  const bool pushesUp = InputManager::Instance->GetAxis(
                            InputNames::vertical, InputManager::InputType::Gameplay) > pullUpInputThreshold;
  const bool isNewPush = !std::exchange(wasPushingUp, pushesUp);
  if (pushesUp) {
    currentLedgeAreaTrigger->EnableDisableEdges(false);
    if (isNewPush) currentLedgeAreaTrigger->StartActivation(player);
  } else if (Pressed(InputNames::jump)) {
    currentLedgeAreaTrigger->EnableDisableEdges(false);
    if (!PushesAgainstStopper()) Drop();
  }
}

bool PlayerStateOnRail::PushesAgainstStopper() const {
  if (!playerStopperHit) return false;
  const float way = playerStopperHit->transform->Position().x - Position().x;
  return std::abs(player->moveValueX) > stopperInputThreshold && player->moveValueX * way > 0;
}

void PlayerStateOnRail::Drop() {
  Detach();
  currentLedgeAreaTrigger->EnableDisableEdges(false);
  player->SetMovementState(State::Falling);
  player->characterAnimator->SetTrigger(fallTrigger);
  player->rigidBody2D->freeze = PlayerBehaviour::rotationOnly;
  player->ResetGravity();
}

// --- Up and down

void PlayerStateOnRail::StartPullingUpFromLedge(Ref<BoxCollider2D> ledge) {
  StartRoutine(PullUpLedge(ledge));
}

Routine PlayerStateOnRail::PullUpLedge(Ref<BoxCollider2D> ledge) {
  player->SetMovementState(State::MovementTransition);
  player->DisablePhysics();
  AttachToArea(ledge);
  const Vector3 place = Position();
  const float top = ledge->Bounds().max.y;
  const Vector3 start{place.x + Facing() * animationOffsetPullUpX,
                      top - player->characterHeight + animationOffsetPullUpY, place.z};
  const Vector3 end{place.x + Facing() * animationEndPositionOffsetPullUpX,
                    top - player->characterGroundOffset, place.z};
  RequestSound(Sound::Ladder_EndMvm_Up);
  co_await DoMovementTransition(pullUp, start, end);
  Detach();
  player->rigidBody2D->freeze = PlayerBehaviour::rotationOnly;
  player->SetMovementState(State::Idle);
  player->EnablePhysics();
  player->ResetGravity();
}

void PlayerStateOnRail::StartPullingDownToLedge(Ref<BoxCollider2D> ledge) {
  StartRoutine(PullDownAndHang(ledge));
}

Routine PlayerStateOnRail::PullDownAndHang(Ref<BoxCollider2D> ledge) {
  player->SetMovementState(State::MovementTransition);
  player->SetFlip(false);
  co_await PullDownLedge(ledge);
  player->EnablePhysics();
  ResetCurrentLedgeAreaTrigger();
  AttachToLedge(ledge);
}

Routine PlayerStateOnRail::PullDownLedge(Ref<BoxCollider2D> ledge) {
  player->DisablePhysics();
  AttachToArea(ledge);
  const Vector3 place = Position();
  const Rect rail = ledge->Bounds();
  // It answers a step before its ends, where she would hang beside it and fall.
  const Vector3 end{std::clamp(place.x, InnerSide(rail, true), InnerSide(rail, false)),
                    rail.max.y - player->characterHeight + endPositionPullDownOffsetY, place.z};
  RequestSound(Sound::Ladder_InitMvm_Down);
  co_await DoMovementTransition(pullDown, place + Vector3{0, animationOffsetPullDownY, 0}, end);
  Detach();
}

}  // namespace VesperinYsra
