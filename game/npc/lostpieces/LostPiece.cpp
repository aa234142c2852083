#include "game/npc/lostpieces/LostPiece.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/render/SpriteRenderer.h"
#include "game/core/GameManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/modifiers/PlayerStateModifier_LostPiecesBehaviour.h"
#include "game/scripting/GameAction.h"
#include "game/services/sound/AudioProperties.h"

namespace VesperinYsra {

namespace {
constexpr float groundRayLength = 0.6f;  ///< in heights of its capsule
constexpr Vector2 down{0, -1};
constexpr const char* stateParameter = "rtpc_lp_state";
}  // namespace

RECORD(LostPieceAnimaSense) { FIELD(circleCollider); }

COMPONENT(LostPiece, Component) {
  FIELD(animaSense);
  FIELD(spriteRenderer);
  FIELD(pointReachTreshold);
  FIELD(environmentLayers);
  FIELD(targets);
  FIELD(ActiveState);
  FIELD(printDebugMessages);
  FIELD(moveSign);
  FIELD(idleState);
  FIELD(chaseState);
  FIELD(attackState);
  FIELD(leechPlayerState);
  FIELD(exitLightState);
  FIELD(audioSwarmBehaviour);
  FIELD(isInCage);
  STATE(IsGrounded);
}

void LostPiece::OnCreated() {
  body = GetComponent<Rigidbody2D>();
  capsule = GetComponent<CapsuleCollider2D>();
  animator = GetComponent<Animator>();
  audioProperties = GetComponent<AudioProperties>();
  for (int state = 0; state <= int(LostPieceStateType::ExitLight); ++state) {
    StateOf(LostPieceStateType(state)).Npc = this;
    StateOf(LostPieceStateType(state)).OnCreated();
  }
}

void LostPiece::OnFirstFrame() {
  constexpr std::array<const char*, 4> loops{nullptr, LostPieceSounds::swarmIntro,
                                             LostPieceSounds::swarmGeneric, LostPieceSounds::swarmCage};
  if (const char* loop = loops.at(size_t(audioSwarmBehaviour))) PlaySound(loop);
  EnterCurrent();
}

void LostPiece::OnDisabled() {
  // Its flight waits for a routine, which ends here.
  if (ActiveState == LostPieceStateType::ExitLight) ActiveState = LostPieceStateType::Idle;
  // Switched off, destroyed or unloaded while it clings, it would hold her down for ever.
  if (ActiveState != LostPieceStateType::Leech) return;
  ActiveState = LostPieceStateType::Idle;
  leechPlayerState.Exit();
}

void LostPiece::OnDestroyed() {
  using namespace LostPieceSounds;
  if (!audioProperties) return;
  for (const char* event : {hitGround, attackJump, swarmAttack, hitLight, scared, swarmGeneric, swarmIntro,
                            swarmCage, hitCage, swarmCrawl}) {
    audioProperties->SendActionEvent(event, Sound::Action::Stop);
  }
}

// --- States

LostPieceBaseState& LostPiece::StateOf(LostPieceStateType state) {
  const std::array<LostPieceBaseState*, 5> states{&idleState, &chaseState, &attackState, &leechPlayerState,
                                                  &exitLightState};
  return *states.at(size_t(state));
}

void LostPiece::SetActiveState(LostPieceStateType newState) {
  if (newState == ActiveState) return;
  LostPieceBaseState& left = Current();
  left.Exit();
  GameAction::ActivateAllGameActions(left.actionsOnExitState);
  ActiveState = newState;
  EnterCurrent();
  if (printDebugMessages) {
    Log::Info("LP: Entered state: " + ValueTypeOf<LostPieceStateType>().NameOf(int64_t(newState)), this);
  }
}

void LostPiece::EnterCurrent() {
  LostPieceBaseState& entered = Current();
  entered.Enter();
  GameAction::ActivateAllGameActions(entered.actionsOnEnterState);
}

// --- Senses

Ref<PlayerStateModifier_LostPiecesBehaviour> LostPiece::PlayerModifier() {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  return player ? player->lostPiecesBehaviour : nullptr;
}

Ref<LostPieceTarget> LostPiece::FindClosestTarget() const {
  const auto isSensed = [&](const Ref<LostPieceTarget>& target) {
    return target && target->HasAnima() && WayTo(*target).Length() <= animaSense.radius();
  };
  // She is looked up each time, for she may appear after this piece.
  if (const auto modifier = PlayerModifier(); modifier && isSensed(modifier->PlayerLostPieceTarget())) {
    return modifier->PlayerLostPieceTarget();
  }
  Ref<LostPieceTarget> closest;
  for (const Ref<LostPieceTarget>& target : targets) {
    if (isSensed(target) && (!closest || WayTo(*target).Length() < WayTo(*closest).Length()))
      closest = target;
  }
  return closest;
}

void LostPiece::OnPhysicsStep() {
  SenseGround();
  Current().OnPhysicsStep();
  if (IsGrounded && !WasPreviouslyGrounded && !isInCage) PlaySound(LostPieceSounds::hitGround);
}

void LostPiece::SenseGround() {
  const float halfWidth = capsule->size.x / 2;
  const RaycastHit2D left = Probe(-halfWidth, down, INFINITY), right = Probe(halfWidth, down, INFINITY);
  MoveDirection = (left && right ? (right.point - left.point).Normalized() : Vector2(1, 0)) * moveSign;
  WasPreviouslyGrounded = IsGrounded;
  IsGrounded = TouchingGround && body->velocity.y <= 0 && Probe(0, down, capsule->size.y * groundRayLength);
}

RaycastHit2D LostPiece::Probe(float offsetX, Vector2 direction, float length) const {
  const Vector2 origin = body->Position() + Vector2(offsetX, 0);
  const RaycastHit2D nearest = Physics2D::Raycast(origin, direction, length, environmentLayers);
  if (!nearest || !nearest.collider->isTrigger) return nearest;
  for (const RaycastHit2D& hit : Physics2D::RaycastAll(origin, direction, length, environmentLayers)) {
    if (!hit.collider->isTrigger) return hit;
  }
  return {};
}

bool LostPiece::IsEnvironment(const Collider2D& collider) const {
  return environmentLayers.Contains(collider.object->Layer());
}

bool LostPiece::HitsWallInAir(const Collision2D& collision) const {
  return !IsGrounded && IsEnvironment(collision.other) && collision.other.object->HasTag(wallTag);
}

void LostPiece::OnCollisionStay(const Collision2D& collision) {
  const auto facesUp = [](const ContactPoint2D& contact) { return contact.normal.y > 0; };
  if (IsEnvironment(collision.other) && std::ranges::any_of(collision.points, facesUp)) TouchingGround = true;
  Current().OnCollisionStay(collision);
}

void LostPiece::OnCollisionExit(const Collision2D& collision) {
  if (IsEnvironment(collision.other)) TouchingGround = false;
}

// --- Moving and sounding

void LostPiece::RollToward(float targetX, float speed) {
  SetMoveSign(targetX);
  body->MoveTo(body->Position() + MoveDirection * (Time::PhysicsStep() * speed));
}

void LostPiece::Push(Vector2 direction, float force, ForceMode mode) {
  const bool isScaled = GameManager::Instance && Time::PhysicsStep() > 0;
  const float compensation =
      isScaled ? GameManager::Instance->originalFixedDeltaTime / Time::PhysicsStep() : 1;
  body->AddForce(direction.Normalized() * (force * compensation), mode);
}

void LostPiece::Spin(float degreesPerSecond) {
  Spin(degreesPerSecond,
       MoveDirection.x >= 0 ? RotationDirection::Clockwise : RotationDirection::CounterClockwise);
}

void LostPiece::Spin(float degreesPerSecond, RotationDirection direction) {
  if (!spriteRenderer) return;
  const float degrees =
      degreesPerSecond * Time::Delta() * (direction == RotationDirection::Clockwise ? -1 : 1);
  Transform& sprite = *spriteRenderer->transform;
  sprite.SetLocalAngles(sprite.LocalAngles() + Vector3{0, 0, degrees});
}

void LostPiece::PlaySound(const char* event) {
  if (audioProperties) audioProperties->SendEvent(event);
}

void LostPiece::SetSoundState(float value) {
  if (audioProperties) audioProperties->SetRTPC(stateParameter, value);
}

}  // namespace VesperinYsra
