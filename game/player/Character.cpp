#include "game/player/Character.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/render/SpriteRenderer.h"
#include "game/common/Physics2DExtensions.h"
#include "game/common/YsraAnimator.h"
#include "game/player/CharacterSoundManager.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

COMPONENT(Character, Component) {
  FIELD(showGizmos);
  FIELD(isClone);
  FIELD(defaultBodycollider);
  FIELD(autoMoveWalkThreshold);
  FIELD(automovementFallThreshold);
  FIELD(groundGravityScale);
  FIELD(inheritPosition);
  FIELD(doingAction);
  FIELD(groundCheck);
  FIELD(groundCheckGrounded);
  FIELD(groundCheckInAir);
  FIELD(groundCheckRadius);
  FIELD(groundLayers);
  FIELD(grabCheck);
  FIELD(grabRadius);
  FIELD(obstacleCheckUpperTop);
  FIELD(obstacleCheckUpperBottom);
  FIELD(obstacleCheckLowerTop);
  FIELD(obstacleCheckLowerBottom);
  FIELD(obstacleLayers);
  FIELD(underEdgeCheckUpper);
  FIELD(underEdgeCheckLower);
  OPERATION(SetMovementStateAni);
  OPERATION(SetMovementStateDebug);
  OPERATION(AnimationDone);
  OPERATION(StopVibration);
  STATE(movementState);
  STATE(facingRight);
  STATE(grounded);
  STATE(AutoMovement);
}

void Character::OnCreated() {
  spriteRenderer = GetComponent<SpriteRenderer>();
  characterAnimator = GetComponent<Animator>();
  bodyCollider = defaultBodycollider;
  legsCollider = GetComponent<CircleCollider2D>();
  if (Ref<SceneObject> sounds = object->Find("CharacterSoundManager")) {
    soundManager = sounds->GetComponent<CharacterSoundManager>();
  }
  const float feet = legsCollider->Bounds().min.y;
  characterHeight = std::abs(bodyCollider->Bounds().max.y - feet);
  characterGroundOffset = std::abs(transform->Position().y - feet);
  rigidBody2D = GetComponent<Rigidbody2D>();
}

void Character::SetAutoMovement(bool on) {
  autoMovement = on;
  if (characterAnimator) characterAnimator->SetBool(YsraAnimator::automovement, on);
}

void Character::SetMovementStateAni(int state) {
  SetMovementState(CharacterMovementState(state));
  Log::Error("SetMovementState called from animation. Consider removing", this);
}

void Character::SetMovementStateDebug(CharacterMovementState state) {
  Log::Info("An animation asks for " + ValueTypeOf<CharacterMovementState>().NameOf(int64_t(state)), this);
  SetMovementState(state);
}

void Character::StopVibration() {
  if (InputManager::Instance) InputManager::Instance->StopVibration();
}

LayerMask Character::CreateLayerMask(const LayerNames& names) {
  LayerMask mask;
  for (const std::string& name : names) mask.bits |= LayerMask::Of(name).bits;
  return mask;
}

const std::vector<Ref<Collider2D>>& Character::Matches(int found, const Tags& tags) {
  foundLayers.clear();
  std::span hits(layerHits.data(), size_t(found));
  Physics2DExtensions::FilerOutIgnoredCollisionsNonAlloc(hits, legsCollider);
  for (const Ref<Collider2D>& hit : hits) {
    if (hit && std::find(tags.begin(), tags.end(), hit->object->Tag()) != tags.end())
      foundLayers.push_back(hit);
  }
  return foundLayers;
}

const std::vector<Ref<Collider2D>>& Character::CheckForEnvironmentLayers(Vector2 upper, Vector2 lower,
                                                                         const Tags& tags,
                                                                         const LayerNames& layers) {
  return Matches(Physics2D::OverlapAreaNonAlloc(upper, lower, layerHits, CreateLayerMask(layers)), tags);
}

Ref<Collider2D> Character::CheckForEnvironmentLayer(Vector2 upper, Vector2 lower, const Tags& tags,
                                                    const LayerNames& layers) {
  const auto& found = CheckForEnvironmentLayers(upper, lower, tags, layers);
  return found.empty() ? nullptr : found.front();
}

Ref<Collider2D> Character::CheckForEnvironmentLayer(Vector2 upper, Vector2 lower, const Tags& tags) {
  return CheckForEnvironmentLayer(upper, lower, tags, environmentLayers);
}

Ref<Collider2D> Character::CheckForEnvironmentLayer(Vector2 position, float radius, const Tags& tags,
                                                    const LayerNames& layers) {
  const auto& found =
      Matches(Physics2D::OverlapCircleNonAlloc(position, radius, layerHits, CreateLayerMask(layers)), tags);
  return found.empty() ? nullptr : found.front();
}

Ref<Collider2D> Character::CheckForEnvironmentLayer(Vector2 position, float radius, const Tags& tags) {
  return CheckForEnvironmentLayer(position, radius, tags, environmentLayers);
}

}  // namespace VesperinYsra
