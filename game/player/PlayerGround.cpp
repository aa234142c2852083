// What she stands on.

#include <algorithm>
#include <cmath>

#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "game/common/Physics2DExtensions.h"
#include "game/common/YsraAnimator.h"
#include "game/core/levels/LevelArea.h"
#include "game/core/levels/LevelAreaManager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/MasterSaveData.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/player/states/PlayerStateInAir.h"
#include "game/player/states/PlayerStateZuvi.h"
#include "game/rendering/shading/GlobalShadeTracker.h"
#include "game/traversal/stairs/PlayerStateOnSideStairs.h"
#include "game/world/platforms/Platform_PressurePlate.h"

namespace VesperinYsra {

namespace {

constexpr float steepestGround = 45;  ///< degrees that movement follows
constexpr float sameHeight = 0.01f;
constexpr Vector2 down{0, -1};

}  // namespace

/// Hits stay in raycastHits, without what the legs do not touch.
int PlayerBehaviour::CastOnGround(Vector2 origin, Vector2 direction, float length) {
  // Casts through this method share raycastHits, so the hits of one must be read before the next.
  // The count returned is the one before filtering: callers test each hit and skip those the
  // filter has emptied.
  const int found = Physics2D::RaycastNonAlloc(origin, direction, raycastHits, length, groundLayers);
  std::span hits(raycastHits.data(), size_t(found));
  Physics2DExtensions::FilterOutIgnoredCollisionsNonAlloc(hits, legsCollider);
  return found;
}

// Finds the ground at her feet, then its slope. The overlap circle gathers candidates,
// CheckForCollidedGround picks one, and a cast from the legs turns the normal found there into
// directionVector. previousGrounded is taken first, because the landing test near the end needs
// the value from before this call. With forceCheck the result is stored whatever state she is in.
void PlayerBehaviour::CheckForGround(bool filterOutCollision, bool forceCheck) {
  previousGrounded = grounded;
  foundGrounds.clear();
  const float depth = transform->Position().z;
  const int found = Physics2D::OverlapCircleNonAlloc(groundCheck->Position(), groundCheckRadius,
                                                     foundGroundColliders, groundLayers);
  std::span candidates(foundGroundColliders.data(), size_t(found));
  auto distance = [depth](const Ref<Collider2D>& c) { return std::abs(c->transform->Position().z - depth); };
  // A clone keeps just the collider nearest to its own depth, without the filter.
  // CheckForCollidedGround then returns that lone candidate as it is.
  if (isClone) {
    auto nearest = std::min_element(candidates.begin(), candidates.end(),
                                    [&](const auto& a, const auto& b) { return distance(a) < distance(b); });
    if (nearest != candidates.end()) foundGrounds.push_back(*nearest);
  } else {
    if (filterOutCollision) Physics2DExtensions::FilerOutIgnoredCollisionsNonAlloc(candidates, legsCollider);
    for (const Ref<Collider2D>& candidate : candidates) {
      if (candidate) foundGrounds.push_back(candidate);
    }
  }
  const Vector2 legs = legsCollider->Bounds().Center();
  const float legsRadius = legsCollider->WorldRadius();
  if (foundGrounds.empty() && currentPlatform) {  // it may have moved away between two steps
    const int hits = CastOnGround(legs, down, legsRadius + 0.1f);
    for (int i = 0; i < hits; ++i) {
      if (raycastHits[size_t(i)]) foundGrounds.push_back(raycastHits[size_t(i)].collider);
    }
  }
  const Ref<Collider2D> ground = CheckForCollidedGround(foundGrounds);

  const bool bodyStands = (rigidBody2D->simulated && rigidBody2D->IsDynamic()) || currentPlatform;
  // When this does not hold, grounded and currentGround keep their values from the call before,
  // even if the circle has found something else.
  if (forceCheck ||
      (!groundState->runningInAir && movementState != CharacterMovementState::OnBridge && bodyStands)) {
    grounded = bool(ground);
    if (ground) {
      SetCurrentGround(ground);
      TakeDepthOf(*ground);
    } else {
      currentGround = nullptr;
    }
  }
  if (ground && !touchedGroundAfterAwake && !isClone) FirstGround(*ground);

  const Vector2 facing{facingRight ? 1.0f : -1.0f, 0};
  if (currentGround) {
    Vector2 direction = down;
    // directionVector still holds the result of the last call. As its length is 1, a y of 0.1
    // means a climb of about 6 degrees.
    if (directionVector.y > 0.1f) {  // going up, she looks ahead
      const float lean = (facingRight ? groundPredictionAngle : -groundPredictionAngle) * degreesToRadians;
      direction = {std::sin(lean), -std::cos(lean)};
    }
    const int hits = CastOnGround(legs, direction, legsRadius + 1);
    auto hit =
        std::find_if(raycastHits.begin(), raycastHits.begin() + hits, [](const auto& h) { return bool(h); });
    // If the cast finds nothing usable while she has ground, the last hit stays and she goes on
    // along that slope.
    if (hit != raycastHits.begin() + hits) groundNormalCheckHit = *hit;
    directionVector =
        groundNormalCheckHit
            ? GetDirectionVector(groundNormalCheckHit.normal, facing, steepestGround).Normalized()
            : facing;
  } else {
    directionVector = facing;
    groundNormalCheckHit = {};
  }

  // A locked player's air state does not run, so she lands here.
  const bool landsLocked = PlayerLocked() && !previousGrounded && currentState.As<PlayerStateInAir>();
  if (ground && (!assignedStateAfterAwake || landsLocked)) {
    // This must run before ResetTopPosition, which clears the height. With a top at y 12 and her
    // position at y 9, the animator gets 3.
    if (topPositionAssigned)
      characterAnimator->SetFloat(YsraAnimator::landingHeight, topPosition.y - transform->Position().y);
    SetMovementState(CharacterMovementState::Idle);
    ResetTopPosition();
    assignedStateAfterAwake = true;
  }
  characterAnimator->SetBool(YsraAnimator::ground, grounded);
}

/// Writes the depth alone, which leaves the body's movement as it is.
void PlayerBehaviour::TakeDepthOf(const Collider2D& ground) {
  // The gap is measured in the world but added to the local depth, which needs parents that do not
  // scale or turn that axis. Ground at 3 and her at 1 give 2, so a local depth of 0.5 becomes 2.5.
  const float way = ground.transform->Position().z - transform->Position().z;
  if (way == 0) return;
  const Vector3 local = transform->LocalPosition();
  transform->SetLocalPosition({local.x, local.y, local.z + way});
}

// Initializes the level area she first stands in. The flag keeps its callers from doing this
// twice, and it is set even if no area was found.
void PlayerBehaviour::FirstGround(const Collider2D& ground) {
  auto areas = ground.GetComponentInParent<LevelAreaManager>();
  if (!areas) areas = LevelAreaManager::Find(ground.object->GetScene()->name);
  auto area = ground.GetComponentInParent<LevelArea>();
  if (areas && area) areas->Initialize(area);
  touchedGroundAfterAwake = true;
  GlobalShadeTracker::SnapNormalWorldTo(transform->Position());
}

void PlayerBehaviour::CheckForGroundOnAwake() {
  const Ref<SceneLoadingManager> loader = SceneLoadingManager::Instance;
  if (ActiveLevelArea || (loader && loader->IsCheckpointRequested())) {
    touchedGroundAfterAwake = true;  // the checkpoint puts her in her place
    return;
  }
  const int hits = CastOnGround(groundCheck->Position(), down, groundCheckRayLength);
  std::vector<Ref<Collider2D>> candidates;
  for (int i = 0; i < hits; ++i) {
    if (raycastHits[size_t(i)]) candidates.push_back(raycastHits[size_t(i)].collider);
  }
  Ref<Collider2D> ground = CheckForCollidedGround(candidates);
  if (!ground || touchedGroundAfterAwake) return;
  FirstGround(*ground);
  TakeDepthOf(*ground);
}

// Picks the ground, and sorts the caller's list by distance in depth on the way. Stairs and
// pressure plates win over nearer plain ground, even as triggers; after them comes the nearest
// collider that is no trigger. Several candidates that are all plain triggers give null, while a
// lone candidate is returned without these tests.
Ref<Collider2D> PlayerBehaviour::CheckForCollidedGround(std::vector<Ref<Collider2D>>& candidates) const {
  if (candidates.empty()) return nullptr;
  if (candidates.size() == 1) return candidates.front();
  const float depth = transform->Position().z;
  auto isNearer = [depth](const Ref<Collider2D>& a, const Ref<Collider2D>& b) {
    return std::abs(a->transform->Position().z - depth) < std::abs(b->transform->Position().z - depth);
  };
  for (auto next = candidates.begin() + 1; next != candidates.end();
       ++next) {  // few, and equal ones keep their order
    // What lies before next is already sorted. With distances 1, 4, 2 and next at the 2,
    // upper_bound points to the 4, and the rotation gives 1, 2, 4.
    std::rotate(std::upper_bound(candidates.begin(), next, *next, isNearer), next, next + 1);
  }
  for (const Ref<Collider2D>& candidate : candidates) {
    if (candidate->object->Layer() == onSideStairsState->stairLayer ||
        candidate->object->GetComponent<Platform_PressurePlate>()) {
      return candidate;
    }
  }
  for (const Ref<Collider2D>& candidate : candidates) {
    if (!candidate->isTrigger) return candidate;
  }
  return nullptr;
}

void PlayerBehaviour::SetCurrentGround(Ref<Collider2D> ground) {
  currentGround = ground;
  if (!ground) {
    CurrentGroundPlatform = nullptr;
  } else if (ground != LastGround) {
    CurrentGroundPlatform = ground->object->GetComponent<Platform_PressurePlate>();
    LastGround = ground;
  }
}

// Compares the platform she belongs on with currentPlatform and reports a change. During automatic
// movement, transitions, climbing stairs and hanging nothing is compared, so she neither enters
// nor leaves one here.
void PlayerBehaviour::CheckForPlatform() {
  if (AutoMovement() || !currentState || movementState == CharacterMovementState::MovementTransition ||
      movementState == CharacterMovementState::ClimbingStairs ||
      movementState == CharacterMovementState::Hanging) {
    return;
  }
  Ref<Platform_PressurePlate> platform;
  if (currentState == groundState || currentState == zuviState) {
    platform = CurrentGroundPlatform;
  } else if (currentPlatform && !currentPlatform->exitOnJump && currentState.As<PlayerStateInAir>()) {
    // A jump from a platform without exitOnJump does not leave it while its collider is within 2
    // units below the legs' circle. Beyond that platform stays null, and she exits.
    const int hits = CastOnGround(legsCollider->Bounds().Center(), down, legsCollider->WorldRadius() + 2);
    for (int i = 0; i < hits; ++i) {
      if (raycastHits[size_t(i)] && raycastHits[size_t(i)].collider == currentPlatform->OwnCollider2D) {
        platform = currentPlatform;
      }
    }
  }
  if (platform == currentPlatform) return;
  // The old platform hears of the exit while currentPlatform still names it, and before the new
  // one hears of her.
  if (currentPlatform) currentPlatform->OnPlatformExit(this);
  if (platform) {
    currentPlatform = platform;
    platform->OnPlatformEnter(this);
  }
}

// Turns targetDirection so that it runs along ground with this normal. A normal of (0.5, 0.87)
// leans 30 degrees to the right, on a slope that falls to the right: the angle becomes -30, and
// (1, 0) turns into (0.87, -0.5), downhill. With a maxAngle of 45, a slope of 60 degrees is
// followed as if it had 45.
Vector2 PlayerBehaviour::GetDirectionVector(Vector2 normal, Vector2 targetDirection, float maxAngle) {
  float angle = std::min(Angle({0, 1}, normal), maxAngle) * degreesToRadians;
  if (normal.x >= 0) angle = -angle;
  const float c = std::cos(angle), s = std::sin(angle);
  return {targetDirection.x * c - targetDirection.y * s, targetDirection.x * s + targetDirection.y * c};
}

float PlayerBehaviour::GetPlayerDistanceToGround() {
  const Vector2 position = transform->Position();
  const RaycastHit2D hit = Physics2DExtensions::FilterOutIgnoredCollision(
      Physics2D::Raycast(position, down, 100, groundLayers), legsCollider);
  return hit ? std::abs(hit.point.y - position.y) : -INFINITY;
}

Vector2 PlayerBehaviour::GetPlayerDirection() const {
  return (rigidBody2D->Position() - previousPosition).Normalized();
}

void PlayerBehaviour::SnapPlayerToGround(bool snapZ, bool filterOutIgnoredCollision) {
  // Starting 1 above the lowest point of the legs with a length of 2, the ray finds floors up to 1
  // above or below it, also when she has sunk in.
  const Vector2 origin = legsCollider->Bounds().min + Vector2{0, 1};
  const int found = Physics2D::RaycastNonAlloc(origin, down, raycastHits, 2, groundLayers);
  std::span hits(raycastHits.data(), size_t(found));
  if (filterOutIgnoredCollision) Physics2DExtensions::FilterOutIgnoredCollisionsNonAlloc(hits, legsCollider);
  const Vector3 position = transform->Position();
  const auto depthOf = [](const RaycastHit2D& hit) { return hit.collider->transform->Position().z; };
  RaycastHit2D ground;
  for (const RaycastHit2D& hit : hits) {
    if (!hit) continue;
    // Of floors at one height, before and behind a door, the one at her depth counts.
    const bool isNearer = ground && hit.distance - ground.distance < sameHeight &&
                          std::abs(depthOf(hit) - position.z) < std::abs(depthOf(ground) - position.z);
    // The first hit is taken, and replaced by another only at the same height. Distances of 1.000
    // and 1.005 differ by less than sameHeight, so the depth nearer to hers decides; after 1.000,
    // a hit at 1.2 is passed over whatever its depth.
    if (!ground || isNearer) ground = hit;
  }
  if (ground) transform->SetPosition({position.x, ground.point.y, snapZ ? depthOf(ground) : position.z});
}

Vector3 PlayerBehaviour::SnapPointToPlayerHeight(Vector3 point) const {
  const RaycastHit2D hit = Physics2D::Raycast(point, down, 10, LayerMask::Of("Default"));
  return hit ? Vector3{point.x, hit.point.y - characterGroundOffset, point.z} : point;
}

void PlayerBehaviour::AssignTopPosition() {
  topPosition = transform->Position();
  topPositionAssigned = true;
  fellOutOfLevel = false;
}

// Reports once for each top, since AssignTopPosition clears fellOutOfLevel. From a top at y 20 it
// reports once she is at y -80 or lower. The x in the message is that of the top, not where she is
// now.
void PlayerBehaviour::ReportFallOutOfLevel() {
  constexpr float deepestFall = 100;
  if (isClone || fellOutOfLevel || !topPositionAssigned ||
      topPosition.y - transform->Position().y < deepestFall)
    return;
  fellOutOfLevel = true;
  Log::Error("Ysra fell out of the level at x " + std::to_string(std::lround(topPosition.x)), this);
}

void PlayerBehaviour::ResetTopPosition() {
  topPosition = {};
  topPositionAssigned = false;
}

/// Resting on an edge in mid-air she would stay there for ever: she slides off.
void PlayerBehaviour::OnCollisionStay(const Collision2D& collision) {
  const bool isFalling = movementState == CharacterMovementState::Falling ||
                         (movementState == CharacterMovementState::Jumping && !grounded);
  if (!isFalling || Ref<Collider2D>(collision.own) != legsCollider || collision.points.empty() ||
      rigidBody2D->velocity != Vector2{}) {
    return;
  }
  rigidBody2D->freeze = rotationOnly;
  // She slides away from the contact: with the centre at x 4.0 and the contact at 4.2, the
  // sideways speed is -0.5. Once she moves, the velocity test above ends this.
  const bool liesLeft = legsCollider->Bounds().Center().x < collision.points.front().point.x;
  rigidBody2D->velocity = {liesLeft ? -0.5f : 0.5f, groundGravityScale * Physics2D::Gravity().y};
}

}  // namespace VesperinYsra
