#include "game/npc/lostpieces/LostPieceStates.h"

#include "engine/animation/AnimatorNeeds.h"
#include "engine/math/Random.h"
#include "engine/render/SpriteRenderer.h"
#include "game/npc/lostpieces/LostPiece.h"
#include "game/npc/lostpieces/LostPieceLight.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/modifiers/PlayerStateModifier_LostPiecesBehaviour.h"
#include "game/scripting/GameAction.h"
#include "game/services/sound/Physics2DListener.h"

namespace VesperinYsra {

namespace {

using State = LostPieceStateType;

constexpr float calmSound = 0, huntingSound = 0.5f, clingingSound = 1;
constexpr float flattestHop = 3, steepestHop = 5;  ///< up, for each unit forward
constexpr float diagonalAngle = 45;
constexpr float wallProbeLength = 0.1f;

AnimatorNeeds<LostPiece> needs;
const AnimatorName attackTrigger = needs.Parameter("Attack");
const AnimatorName failAttackTrigger = needs.Parameter("FailAttack");
const AnimatorName successTrigger = needs.Parameter("SuccesAttack");
const AnimatorName recoilTrigger = needs.Parameter("Recoil");
const AnimatorName exitLightTrigger = needs.Parameter("ExitLight");

}  // namespace

RECORD(RandomFloat) {
  FIELD(value);
  FIELD(generateRandomValue);
  FIELD(minValue);
  FIELD(maxValue);
}

RECORD(LostPieceBaseState) {
  FIELD(actionsOnEnterState);
  FIELD(actionsOnExitState);
}

RECORD(LostPieceIdle, LostPieceBaseState) {
  FIELD(rotationSpeed);
  FIELD(rotationDirection);
}

RECORD(LostPieceChase, LostPieceBaseState) {
  FIELD(speed);
  FIELD(jumpForce);
  FIELD(forceMode);
  FIELD(rotationSpeed);
}

RECORD(LostPieceAttack, LostPieceBaseState) {
  FIELD(hitboxListener);
  FIELD(attackRange);
  FIELD(attackForce);
  FIELD(forceMode);
  FIELD(attackAngle);
  FIELD(generateAttackAngleRandomValue);
  FIELD(attackAngleMinValue);
  FIELD(attackAngleMaxValue);
  FIELD(rotationSpeed);
}

RECORD(LostPieceLeechPlayer, LostPieceBaseState) { FIELD(leechRespawnHeight); }

RECORD(LostPieceExitLight, LostPieceBaseState) {
  FIELD(speed);
  FIELD(bounceOffLightForce);
  FIELD(bounceForceMode);
  FIELD(jumpForce);
  FIELD(jumpForceMode);
  FIELD(rotationSpeed);
  FIELD(light);
}

void RandomFloat::GenerateValue() {
  if (generateRandomValue) value = Random::Range(minValue, maxValue);
}

// --- Idle

void LostPieceIdle::Enter() {
  rotationSpeed.GenerateValue();
  Npc->SetSoundState(calmSound);
}

void LostPieceIdle::OnFrame() {
  Npc->Spin(rotationSpeed.value, rotationDirection);
  const Ref<LostPieceTarget> target = Npc->FindClosestTarget();
  if (!target) return;
  Npc->animaSense.Target = target;
  Npc->SetActiveState(State::Chase);
}

void LostPieceIdle::OnPhysicsStep() {
  if (!Npc->TouchingGround) return;
  Npc->body->velocity = {};
  Npc->body->freeze = {true, true, true};
}

void LostPieceIdle::Exit() { Npc->body->freeze = {.rotation = true}; }

// --- Chase

void LostPieceChase::Enter() {
  for (RandomFloat* number : {&speed, &jumpForce, &rotationSpeed}) number->GenerateValue();
  Npc->SetSoundState(huntingSound);
}

void LostPieceChase::OnFrame() { Npc->Spin(rotationSpeed.value); }

void LostPieceChase::OnPhysicsStep() {
  if (!Npc->IsGrounded) return;
  const Ref<LostPieceTarget> target = Npc->FindClosestTarget();
  if (!target) return Npc->SetActiveState(State::Idle);
  Npc->animaSense.Target = target;
  const Vector2 way = Npc->WayTo(*target);
  if (way.y > Npc->capsule->size.y) {
    Npc->body->velocity = {};
    Npc->Push({Sign(way.x), Random::Range(flattestHop, steepestHop)}, jumpForce.value, forceMode);
  } else if (way.Length() <= Npc->attackState.attackRange.value) {
    Npc->SetActiveState(State::Attack);
  } else {
    Npc->RollToward(target->transform->Position().x, speed.value);
  }
}

void LostPieceChase::OnCollisionEnter(const Collision2D& collision) {
  if (Npc->isInCage && Npc->HitsWallInAir(collision)) Npc->PlaySound(LostPieceSounds::hitCage);
}

// --- Attack

void LostPieceAttack::OnCreated() {
  if (hitboxListener)
    hitboxListener->OnTriggerEntered.Add(Npc, [this](Collider2D& other) { HitboxEntered(other); });
}

void LostPieceAttack::Enter() {
  Npc->animator->SetTrigger(attackTrigger);
  for (RandomFloat* number : {&attackRange, &attackForce, &rotationSpeed}) number->GenerateValue();
  if (generateAttackAngleRandomValue) attackAngle = Random::Range(attackAngleMinValue, attackAngleMaxValue);
  const Ref<LostPieceTarget> target = Npc->animaSense.Target;
  Npc->Push({target ? Sign(Npc->WayTo(*target).x) : 1, attackAngle / diagonalAngle}, attackForce.value,
            forceMode);
  Npc->PlaySound(LostPieceSounds::attackJump);
  const AudioSwarmBehaviour swarm = Npc->audioSwarmBehaviour;
  if (swarm == AudioSwarmBehaviour::Intro || swarm == AudioSwarmBehaviour::Generic) {
    Npc->PlaySound(LostPieceSounds::swarmAttack);
  }
}

void LostPieceAttack::OnFrame() { Npc->Spin(rotationSpeed.value); }

void LostPieceAttack::OnPhysicsStep() {
  if (!Npc->IsGrounded) return;
  Npc->body->velocity = {};
  Npc->SetActiveState(State::Idle);
  Npc->animator->SetTrigger(failAttackTrigger);
}

void LostPieceAttack::OnCollisionStay(const Collision2D& collision) {
  if (!Npc->HitsWallInAir(collision) || collision.points.empty()) return;
  Npc->animator->SetTrigger(recoilTrigger);
  Npc->body->velocity = {};
  Npc->Push(Npc->body->Position() - collision.points.front().point, attackForce.value, ForceMode::Steady);
}

void LostPieceAttack::HitboxEntered(const Collider2D& other) {
  const Ref<LostPieceTarget> target = Npc->animaSense.Target;
  const auto modifier = LostPiece::PlayerModifier();
  if (Npc->ActiveState != State::Attack || !target || !modifier || other.object != target->object) return;
  const PlayerBehaviour& player = *modifier->player;
  if (&other != player.legsCollider.Get() && &other != player.bodyCollider.Get()) return;
  if (modifier->IsInsideLight() || !target->HasAnima()) return;
  Npc->SetActiveState(State::Leech);
  Npc->animator->SetTrigger(successTrigger);
}

// --- Leech

void LostPieceLeechPlayer::Enter() {
  const auto modifier = LostPiece::PlayerModifier();
  host = modifier ? modifier->PlayerLostPieceTarget() : nullptr;
  if (!host) return;
  offset = host->transform->Position() - Npc->transform->Position();
  if (Npc->spriteRenderer) Npc->spriteRenderer->SetEnabled(false);
  Npc->SetSoundState(clingingSound);
  host->AddLeecher(Npc);
}

void LostPieceLeechPlayer::OnFrame() {
  if (!host || !host->HasAnima()) Npc->SetActiveState(State::Idle);
}

void LostPieceLeechPlayer::OnPhysicsStep() {
  if (host) Npc->body->MoveTo(host->transform->Position() - offset);
}

void LostPieceLeechPlayer::Exit() {
  Npc->body->velocity = {};
  Npc->TouchingGround = false;  // or Idle would freeze it in the air
  if (Npc->spriteRenderer) Npc->spriteRenderer->SetEnabled(true);
  const Ref<LostPieceTarget> left = std::exchange(host, nullptr);
  if (!left || left->IsDestroyed()) return;
  Npc->body->SetPosition(Vector2(left->transform->Position()) + Vector2(0, leechRespawnHeight));
  left->RemoveLeecher(Npc);
}

// --- ExitLight

void LostPieceExitLight::Enter() {
  for (RandomFloat* number : {&speed, &bounceOffLightForce, &jumpForce, &rotationSpeed})
    number->GenerateValue();
  Hop(light ? CalculateTarget() : Npc->moveSign, bounceOffLightForce.value, bounceForceMode);
  Npc->SetMoveSign(xTargetPosition);
}

void LostPieceExitLight::OnFrame() { Npc->Spin(rotationSpeed.value); }

void LostPieceExitLight::OnPhysicsStep() {
  if (!doFixedUpdate || !Npc->IsGrounded) return;
  const float side = light ? CalculateTarget() : 0;
  if (!light || Npc->ReachedTarget(xTargetPosition) || Npc->BypassedTarget(xTargetPosition)) {
    Npc->body->velocity = {};
    Npc->SetActiveState(State::Idle);
  } else if (light->jumpToExit) {
    return Hop(side, jumpForce.value, jumpForceMode);
  } else {
    Npc->RollToward(xTargetPosition, speed.value);
  }
  Npc->animator->SetTrigger(recoilTrigger);
}

float LostPieceExitLight::CalculateTarget() {
  const float x = Npc->transform->Position().x;
  const float left = light->LeftExitPointWorld().x, right = light->RightExitPointWorld().x;
  if (light->exitToSpecificPoint) {
    xTargetPosition = light->exitToRight ? right : left;
  } else if (const float away = IsWallBeside(1) ? -1 : IsWallBeside(-1) ? 1 : 0; away != 0) {
    xTargetPosition = away > 0 ? right : left;
    return away;
  } else {
    xTargetPosition = std::abs(left - x) < std::abs(right - x) ? left : right;
  }
  return Sign(xTargetPosition - x);
}

bool LostPieceExitLight::IsWallBeside(float side) const {
  const RaycastHit2D hit = Npc->Probe(side * Npc->capsule->size.x / 2, {side, 0}, wallProbeLength);
  return hit && hit.collider->object->HasTag(LostPiece::wallTag);
}

void LostPieceExitLight::Hop(float side, float force, ForceMode mode) {
  Npc->body->velocity = {};
  Npc->Push({side, 1}, force, mode);
  Npc->animator->SetTrigger(exitLightTrigger);
  Npc->StartRoutine(WaitOneFrame());
}

Routine LostPieceExitLight::WaitOneFrame() {
  doFixedUpdate = false;
  co_await NextPhysicsStep();
  co_await NextPhysicsStep();
  doFixedUpdate = true;
}

}  // namespace VesperinYsra
