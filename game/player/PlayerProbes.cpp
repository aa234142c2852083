// What surrounds her: walls, ledges above, usable things.

#include <algorithm>

#include "engine/animation/Animator.h"
#include "game/common/InputNames.h"
#include "game/common/Physics2DExtensions.h"
#include "game/common/YsraAnimator.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/states/IPlayerState.h"
#include "game/scripting/Interactable.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

namespace {

const Character::Tags grabableTags{"GrabableLeft", "GrabableRight", "Fence", "DezHand"};
const Character::LayerNames grabableLayers{"InteractableTrigger", "EnvironmentalLayer", "InteractableArea",
                                           "Trigger"};
// In units of z. A clone at depth 2 can use a thing at 2.05, but not one at 2.2.
constexpr float cloneReachInDepth = 0.1f;

// Without an input manager nothing counts as blocked.
bool InteractIsBlocked() {
  return InputManager::Instance &&
         InputManager::Instance->CheckForBlockedInput(InputManager::BlockedInput::Interact);
}

}  // namespace

// Looks into two areas, one upper and one lower, each spanned by a pair of marker transforms. The
// first hit left in each is kept in a field, and the other wall tests read those fields, so they
// are as fresh as the last call of this.
void PlayerBehaviour::CheckForObstacleHits() {
  auto firstBetween = [this](const Transform& top, const Transform& bottom) -> Ref<Collider2D> {
    const int found =
        Physics2D::OverlapAreaNonAlloc(top.Position(), bottom.Position(), tempObstacleHits, obstacleLayers);
    // Only the first found entries belong to this query; the rest of the shared buffer may still
    // hold older hits.
    std::span hits(tempObstacleHits.data(), size_t(found));
    Physics2DExtensions::FilerOutIgnoredCollisionsNonAlloc(hits, legsCollider);
    for (const Ref<Collider2D>& hit : hits) {
      if (hit) return hit;
    }
    return nullptr;
  };
  obstacleHitUpper = firstBetween(*obstacleCheckUpperTop, *obstacleCheckUpperBottom);
  obstacleHitLower = firstBetween(*obstacleCheckLowerTop, *obstacleCheckLowerBottom);
  // Follows the upper area alone and counts triggers as well, unlike TouchingObstacle.
  characterAnimator->SetBool(YsraAnimator::touchingObstacle, bool(obstacleHitUpper));
}

// Solid colliders in either area count; triggers do not.
bool PlayerBehaviour::TouchingObstacle() const {
  return (obstacleHitUpper && !obstacleHitUpper->isTrigger) ||
         (obstacleHitLower && !obstacleHitLower->isTrigger);
}

// Asks the upper area alone, and leaves out two layers besides triggers. The mask is built at the
// first call and kept.
bool PlayerBehaviour::TouchingHittableObstacle() const {
  static const LayerMask notHittable = LayerMask::Of({"IgnoreWallHit", "InteractableArea"});
  return obstacleHitUpper && !obstacleHitUpper->isTrigger &&
         !notHittable.Contains(obstacleHitUpper->object->Layer());
}

// Picks the ledge whose centre is nearest to her own height, above or below. With her at 2 and
// centres at 3.5 and 2.8 the distances are 1.5 and 0.8, so the second is taken. Equal distances
// keep the first found, and without a ledge the result is null.
Ref<Collider2D> PlayerBehaviour::CheckIfUnderGrabable() {
  const float height = transform->Position().y;
  Ref<Collider2D> nearest;
  float least = INFINITY;
  for (const Ref<Collider2D>& ledge : CheckForEnvironmentLayers(
           underEdgeCheckUpper->Position(), underEdgeCheckLower->Position(), grabableTags, grabableLayers)) {
    const float distance = std::abs(ledge->Bounds().Center().y - height);
    if (distance >= least) continue;
    nearest = ledge;
    least = distance;
  }
  return nearest;
}

/// Flying into a wall high above the ground, she drops down it.
void PlayerBehaviour::CheckForInAirObstacleHit() {
  // Needs the result of CheckForObstacleHits. Without sideways speed she is not flying into
  // anything, and once the fall animation plays it must not be started over again.
  if (grounded || !obstacleHitUpper || rigidBody2D->velocity.x == 0 ||
      GetPlayerDistanceToGround() <= wallHitMinGroundDistance ||
      characterAnimator->GetState().Is(YsraAnimator::fall)) {
    return;
  }
  EnablePhysics();
  SetMovementState(CharacterMovementState::Falling);
  characterAnimator->Play(YsraAnimator::fall);
}

// Gathers the usable things in reach, nearest first and one for each button. The list is what
// CheckForPlayerInteraction later acts on; currentInteractableHit is the one for the Interact
// button, which is also shown to the player.
void PlayerBehaviour::FindInteractionPoints() {
  const int found =
      Physics2D::OverlapAreaNonAlloc(upperInteractionPoint->Position(), lowerInteractionPoint->Position(),
                                     tempInteractableObjectHits, interactionLayers);
  std::span hits(tempInteractableObjectHits.data(), size_t(found));
  Physics2DExtensions::FilerOutIgnoredCollisionsNonAlloc(hits, legsCollider);
  // Where several are in reach, she means what she stands in front of.
  const auto distance = [x = transform->Position().x](const Ref<Collider2D>& hit) {
    // Empty entries are put at the end, behind everything real.
    if (!hit) return INFINITY;
    const Rect bounds = hit->Bounds();
    // Sideways distance to the edge of the bounds, 0 while she stands within them. For bounds from
    // 6 to 8, x = 5 gives 1, x = 7 gives 0 and x = 9 gives 1.
    return std::max({0.0f, bounds.min.x - x, x - bounds.max.x});
  };
  // An insertion sort in place: each hit is rotated into the sorted part before it. Distances 2,
  // 0, 1 become 0, 2, 1 and then 0, 1, 2. Equal distances keep their order.
  for (auto hit = hits.begin(); hit != hits.end(); ++hit)
    std::rotate(std::ranges::upper_bound(hits.begin(), hit, distance(*hit), {}, distance), hit, hit + 1);
  interactableHits.clear();
  currentInteractableHit = nullptr;
  for (const Ref<Collider2D>& hit : hits) {
    Ref<Interactable> usable = hit ? hit->object->GetComponent<Interactable>() : nullptr;
    if (!usable) continue;
    // The hits are sorted, so the first thing for a button is the nearest, and later ones with the
    // same button are dropped.
    const bool buttonIsTaken =
        std::any_of(interactableHits.begin(), interactableHits.end(),
                    [&](const auto& other) { return other->interactionButton == usable->interactionButton; });
    if (buttonIsTaken) continue;
    interactableHits.push_back(usable);
    if (usable->interactionButton == Interactable::InteractionButton::Interact)
      currentInteractableHit = usable;
  }
  if (InInteractableState()) {
    if (previousInteractableHit && previousInteractableHit != currentInteractableHit) {
      previousInteractableHit->StopIndication();
    }
    // InInteractableState has already tested that currentInteractableHit is set.
    currentInteractableHit->Indicate();
  } else if (previousInteractableHit) {
    previousInteractableHit->StopIndication();
  }
  // Remembered even when it was not indicated, so that the next call can take back an indication
  // that no longer holds.
  previousInteractableHit = currentInteractableHit;
}

// Decides whether the sign is shown, not whether the thing can be used; CheckForPlayerInteraction
// has its own conditions.
bool PlayerBehaviour::InInteractableState() const {
  return currentInteractableHit && currentState && currentState->ShowsInteraction() && !PlayerLocked() &&
         !InteractIsBlocked() && canInteract;
}

bool PlayerBehaviour::CheckForPlayerInteraction() {
  // Without a movement state she may use things only while IgnoreStateAssignment is on.
  if (currentState ? !currentState->AllowsInteraction() : !IgnoreStateAssignment) return false;
  if (!StateUpdateAllowed() || InteractIsBlocked() || !canInteract) return false;
  // The list runs from near to far and the first thing that answers ends the search, so one call
  // activates at most one.
  for (const Ref<Interactable>& usable : interactableHits) {
    // The list is as old as the last physics step: what left the scene meanwhile is skipped.
    if (!usable || !usable->object->IsActiveInHierarchy()) continue;
    const bool usesInteract = usable->interactionButton == Interactable::InteractionButton::Interact;
    if (IgnoreStateAssignment && !usesInteract) continue;  // no movement state would take her up or down
    // The thing's own button check comes first; for things on the Interact button, HasPressed is a
    // second way in.
    if (!usable->CheckInputButtonDown() && !(usesInteract && HasPressed(InputNames::interact))) continue;
    if (isClone && std::abs(usable->transform->Position().z - transform->Position().z) > cloneReachInDepth)
      continue;
    usable->Activate(this);
    return true;
  }
  return false;
}

}  // namespace VesperinYsra
