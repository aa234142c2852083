/*
 * Starts the crawl at the mouth of a passage and ends it when she leaves facing outward.
 * Activation hands over to the player's crawling state, which keeps this trigger as its entrance.
 * Meanwhile OnFrame holds a trigger that is not automatic active, and releases it once the main
 * player neither crawls nor is in a transition.
 */
#include "game/traversal/tunnels/InteractableCrawlTrigger.h"

#include "engine/object/TypeTable.h"
#include "game/player/PlayerBehaviour.h"
#include "game/traversal/tunnels/PlayerStateCrawling.h"

namespace VesperinYsra {

COMPONENT(InteractableCrawlTrigger, Interactable) { FIELD(crawlDirection); }

namespace {

using State = Character::CharacterMovementState;

bool MainPlayerIs(State state) {
  return PlayerBehaviour::Instance && PlayerBehaviour::Instance->movementState == state;
}

}  // namespace

void InteractableCrawlTrigger::OnFirstFrame() {
  forceGroundForTrigger = breakForceOnForceGround = cancelForceGroundOnExit = true;
}

bool InteractableCrawlTrigger::IsFacedBy(const PlayerBehaviour& player) const {
  return player.facingRight == (crawlDirection == CrawlDirection::Right);
}

void InteractableCrawlTrigger::StartActivation(Ref<PlayerBehaviour> caller) {
  // Checked before the base call, so activating it during a crawl has no effect at all.
  if (caller->movementState == State::Crawling) return;
  Interactable::StartActivation(caller);
  // The base activation has already run here; facing away prevents only the crawl.
  if (!IsFacedBy(*caller)) return;
  if (!isTrigger) {
    StopIndication();
    objectIsActive = true;
  }
  caller->crawlingState->StartCrawling(this);
}

void InteractableCrawlTrigger::OnFrame() {
  if (isTrigger) return;
  // The transition counts too, so the trigger is not released between two states.
  if (MainPlayerIs(State::Crawling) || MainPlayerIs(State::MovementTransition)) {
    objectIsActive = true;
  } else if (objectIsActive) {
    ObjectIsInactive(false);
  }
}

void InteractableCrawlTrigger::OnTriggerEnter(Collider2D& own, Collider2D& other) {
  // Entering the box from inside the passage is not passed on as a new activation.
  if (!MainPlayerIs(State::Crawling)) Interactable::OnTriggerEnter(own, other);
}

void InteractableCrawlTrigger::OnTriggerExit(Collider2D& own, Collider2D& other) {
  const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
  // Her other colliders may leave earlier or later; only the legs decide.
  if (!player || player->legsCollider.Get() != &other) return;
  if (cancelForceGroundOnExit) CancelForceGround();
  if (player->movementState != State::Crawling || IsFacedBy(*player)) return;
  // She must leave on the side she faces. Facing left with the center at x 10, she stands up at
  // 9.5 but crawls on at 10.5.
  const float beyondCenter = player->transform->Position().x - own.Bounds().Center().x;
  if (player->facingRight ? beyondCenter > 0 : beyondCenter < 0) player->crawlingState->StopCrawling();
}

}  // namespace VesperinYsra
