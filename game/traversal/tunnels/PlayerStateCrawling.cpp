/*
 * Moves the player through low passages and decides how a crawl ends: standing up at the entrance,
 * falling, or pulling herself down to a ladder or ledge. CrawlMovement is a routine that turns and
 * moves her once per physics step, while FixedUpdateState checks for the ends. Both hold back
 * turns or checks while transitioningToState is set. StartState and ResetState are a pair: the
 * body collider is off between them, and ResetState also drops the entrance and stops the
 * routines.
 */
#include "game/traversal/tunnels/PlayerStateCrawling.h"

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "game/common/Physics2DExtensions.h"
#include "game/common/YsraAnimator.h"
#include "game/core/GameManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/edges/EdgeArea.h"
#include "game/traversal/ladders/ClimbArea.h"
#include "game/traversal/ledges/PlayerStateLedging.h"
#include "game/traversal/tunnels/InteractableCrawlTrigger.h"

namespace VesperinYsra {

COMPONENT(PlayerStateCrawling, TraversalState) {
  FIELD(transitionToPullDown);
  FIELD(turnOffsetX);
  FIELD(crawlInputThreshold);
  STATE(transitioningToState);
  STATE(currentCrawlTrigger);
}

namespace {

const AnimatorName crawlTrigger = YsraAnimator::Parameter("Crawl");
const AnimatorName crawlEnd = YsraAnimator::State("Ysra_crawl_end");
const AnimatorName crawlTurn = YsraAnimator::State("Ysra_crawl_turn");
const AnimatorName crawlIdle = YsraAnimator::State("Ysra_crawl_idle");

bool LeadsIntoCrawl(Ref<EdgeArea> edge) { return edge && edge->toMovement == EdgeArea::ToMovement::Crawl; }

}  // namespace

void PlayerStateCrawling::StartCrawling(Ref<InteractableCrawlTrigger> entrance) {
  player->SetMovementState(State::Crawling);
  Attach(entrance);
  player->SetFlip(false);
  player->characterAnimator->SetTrigger(crawlTrigger);
  player->rigidBody2D->freeze = PlayerBehaviour::rotationOnly;
  // Remembered so that HasLeftEntrance can tell when she comes back out. It is set after the
  // change of state because ResetState clears it.
  currentCrawlTrigger = entrance;
}

// She hangs on to the roof above her if there is one, otherwise to the ledge she came from. No
// entrance is recorded, so HasLeftEntrance answers no for such a crawl.
void PlayerStateCrawling::StartCrawlingFromLedge(Ref<Collider2D> ledge) {
  player->SetMovementState(State::Crawling);
  const Ref<Collider2D> roof = Roof();
  Attach(roof ? roof : ledge);
}

void PlayerStateCrawling::StopCrawling() {
  player->SetMovementState(State::Idle);
  Show(crawlEnd);
}

void PlayerStateCrawling::StartState() {
  StartRoutine(CrawlMovement());
  // Her upright body would not fit under the roof. ResetState must enable it again.
  player->defaultBodycollider->SetEnabled(false);
  player->rigidBody2D->freeze = PlayerBehaviour::rotationOnly;
}

void PlayerStateCrawling::ResetState() {
  Detach();
  StopAllRoutines();
  player->defaultBodycollider->SetEnabled(true);
  currentCrawlTrigger = nullptr;
}

// --- Crawling

bool PlayerStateCrawling::IsAtDestination() const {
  // Positive while the goal lies ahead of her, negative once it is behind. With a turnOffsetX of
  // 0.5, a goal 0.3 behind counts as reached, while one 0.8 behind does not and makes WantsToTurn
  // true. The two limits meet, so she does not turn back and forth around a goal.
  const float way = (destination - Position().x) * Facing();
  return way <= 0 && way >= -turnOffsetX;
}

Routine PlayerStateCrawling::CrawlToDestination() {
  WalkProgress progress;
  while (player->movementState == State::Crawling && !IsAtDestination()) {
    // Progress is not measured while she must wait, or a pause would look like an obstacle.
    if (!MustWait() && progress.IsBlocked(std::abs(destination - Position().x))) {
      player->StopAutomovement();
      co_return;
    }
    co_await NextPhysicsStep();
  }
  // Another state may have taken over during the walk; its animation must not be replaced by the
  // crawling idle.
  if (player->movementState != State::Crawling) co_return;
  player->characterAnimator->SetFloat(YsraAnimator::moveValueX, 0);
  Show(crawlIdle);
}

// Frozen time and a paused automatic movement stop her in any case. A movement lock stops only her
// own crawling: a scripted walk goes on under it.
bool PlayerStateCrawling::MustWait() const {
  return GameManager::IsTimeFrozen() || player->autoMovementPaused ||
         (player->PlayerMovementLocked() && !player->AutoMovement());
}

// A scripted walk turns her toward its goal; otherwise her input does, once it pushes away far
// enough.
bool PlayerStateCrawling::WantsToTurn() const {
  if (player->AutoMovement()) return (destination - Position().x) * Facing() < -turnOffsetX;
  return PushesAway(crawlInputThreshold);
}

Routine PlayerStateCrawling::CrawlMovement() {
  while (true) {
    while (MustWait()) co_await NextPhysicsStep();
    // The turn is awaited, so she does not move forward until its animation is over.
    if (!transitioningToState && WantsToTurn()) co_await CrawlTurn();
    if (player->AutoMovement()) {
      player->characterAnimator->SetFloat(YsraAnimator::moveValueX, 1);
      if (!player->grounded) FallDown();
    }
    Rigidbody2D& body = *player->rigidBody2D;
    // With no speed her x is frozen as well, so she cannot slide or be pushed along.
    body.freeze = player->animatedSpeed > 0 ? PlayerBehaviour::rotationOnly : PlayerBehaviour::xAndRotation;
    // Speed times step length: 1.5 at steps of 0.02 s moves her 0.03.
    body.MoveTo(body.Position() + player->directionVector * (Time::PhysicsStep() * player->animatedSpeed));
    co_await NextPhysicsStep();
  }
}

// The order matters: the flip waits for the animation to finish, and the shift comes after it so
// that Facing gives the new direction.
Routine PlayerStateCrawling::CrawlTurn() {
  co_await Play(crawlTurn);
  player->FlipCharacter();
  MoveBy({Facing() * turnOffsetX, 0});
  Show(crawlIdle);
}

void PlayerStateCrawling::FallDown() {
  player->SetMovementState(State::Falling);
  Show(YsraAnimator::fall);
}

// Losing the ground comes before everything else, even during a transition. The entrance is tried
// next, then ladders, then edges, so at most one of these ends is taken in a step.
void PlayerStateCrawling::FixedUpdateState() {
  if (!player->grounded) return FallDown();
  player->ResetVelocity();
  if (transitioningToState) return;
  if (HasLeftEntrance()) {
    StopCrawling();
  } else if (!CheckForClimbTransition()) {
    CheckForEdgeTransition();
  }
}

// --- The ends of a passage

Ref<Collider2D> PlayerStateCrawling::Roof() const {
  // Measures with the upright body's bounds: an obstacle inside them means that she has no room to
  // stand.
  const Rect body = player->defaultBodycollider->Bounds();
  return Physics2DExtensions::FilterOutIgnoredCollision(
      Physics2D::OverlapArea(body.min, body.max, player->obstacleLayers), player->legsCollider);
}

Ref<Collider2D> PlayerStateCrawling::UnderHer(LayerMask layers) const {
  return Physics2DExtensions::FilterOutIgnoredCollision(
      Physics2D::OverlapCircle(player->groundCheck->Position(), player->groundCheckRadius, layers),
      player->legsCollider);
}

bool PlayerStateCrawling::HasLeftEntrance() const {
  // While she faces into the passage she is still going in, so passing the box must not end the
  // crawl.
  if (!currentCrawlTrigger || !currentCrawlTrigger->boxCollider || currentCrawlTrigger->IsFacedBy(*player))
    return false;
  const float clear = NearSide(currentCrawlTrigger->boxCollider->Bounds(), !player->facingRight);
  return (Position().x - clear) * Facing() > 0;
}

// With the right end at x 10 and a transitionToPullDown of 0.6, she is close from 9.4 on. There is
// no limit beyond the end.
bool PlayerStateCrawling::IsCloseToEnd(const Rect& box, bool rightEnd) const {
  return rightEnd ? Position().x >= box.max.x - transitionToPullDown
                  : Position().x <= box.min.x + transitionToPullDown;
}

void PlayerStateCrawling::PullDown(bool faceRight, Ref<BoxCollider2D> area, State toMovementState) {
  const Rect box = area->Bounds();
  // Puts her at a fixed distance from the end she faces, so the pull down starts from the same
  // place however far she had crawled within the range.
  Place(player->facingRight ? box.max.x - transitionToPullDown : box.min.x + transitionToPullDown,
        Position().y);
  player->ledgingState->StartPullingDown(faceRight, area, toMovementState, State::Crawling);
}

// True means that a climb trigger lies under her, not that a pull down has begun. FixedUpdateState
// then leaves out the edge check for this step.
bool PlayerStateCrawling::CheckForClimbTransition() {
  static const LayerMask triggers = LayerMask::Of("InteractableTrigger");
  const Ref<Collider2D> hit = UnderHer(triggers);
  if (!hit || !hit->GetComponent<InteractableClimbTrigger>()) return false;
  ActivateClimbTransition(hit);
  return true;
}

void PlayerStateCrawling::ActivateClimbTransition(Ref<Collider2D> climbTriggerHit) {
  if (transitioningToState) return player->ledgingState->CutCrawlPullUp();
  const Ref<ClimbArea> ladder = climbTriggerHit->GetComponentInParent<ClimbArea>();
  // Both must hold: the ladder's upper end leads into a crawl, and she is near the end opposite to
  // the way the ladder faces.
  if (LeadsIntoCrawl(ladder->upperClimbTrigger->GetComponent<EdgeArea>()) &&
      IsCloseToEnd(climbTriggerHit->Bounds(), !ladder->faceRight)) {
    PullDown(ladder->faceRight, ladder->climbArea, State::Climbing);
  }
}

bool PlayerStateCrawling::CheckForEdgeTransition() {
  static const LayerMask areas = LayerMask::Of("InteractableArea");
  const Ref<Collider2D> hit = UnderHer(areas);
  const Ref<EdgeArea> edge = hit ? hit->GetComponent<EdgeArea>() : nullptr;
  if (!LeadsIntoCrawl(edge) || !edge->CheckIfSnapped()) return false;
  const bool isRight = edge->IsRight();
  // She has to crawl toward the open end; backing up to it does not count.
  if (player->facingRight != isRight || !IsCloseToEnd(edge->boxCollider->Bounds(), isRight)) return false;
  // She turns around on the way down: at a right edge she ends up hanging with her face to the
  // left.
  PullDown(!isRight, edge->boxCollider, State::Hanging);
  return true;
}

}  // namespace VesperinYsra
