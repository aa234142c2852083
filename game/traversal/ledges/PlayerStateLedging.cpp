#include "game/traversal/ledges/PlayerStateLedging.h"

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "game/common/InputNames.h"
#include "game/common/YsraAnimator.h"
#include "game/core/GameManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/edges/EdgeArea.h"
#include "game/traversal/ladders/ClimbArea.h"
#include "game/traversal/ladders/PlayerStateClimbing.h"
#include "game/traversal/tunnels/PlayerStateCrawling.h"
#include "game/world/grid/GridPlatform.h"
#include "game/world/platforms/Platform_PressurePlate.h"

namespace VesperinYsra {

COMPONENT(PlayerStateLedging, TraversalState) {
  FIELD(animationPullUpYOffset);
  FIELD(animationPullDownYOffset);
  FIELD(animationPullDownXOffset);
  FIELD(animationHangingYOffset);
  FIELD(animationHangingXOffset);
  FIELD(pullUpEndPosOffsetX);
  FIELD(pullUpCameraTransitionTime);
  FIELD(ledgeClimbYOffset);
  FIELD(ledgeClimbXOffset);
  FIELD(ledgeClimbCameraTransitionTime);
  FIELD(pullDownInputThreshold);
  FIELD(pullUpInputThreshold);
  FIELD(lookoutInputThreshold);
  FIELD(snapToGrabbableTime);
  FIELD(attachToGrabbableVelXSwingThreshold);
  STATE(currentGrabable);
  STATE(pulledUpToLook);
}

namespace {

const AnimatorName grabInAir = YsraAnimator::State("Ysra_jump_ledge_grab_side");
const AnimatorName grabWithSwing = YsraAnimator::State("Ysra_jump_ledge_swing");
const AnimatorName grabWithoutJump = YsraAnimator::State("Ysra_ledge_grab_side_down");
const AnimatorName hang = YsraAnimator::State("Ysra_jump_ledge_idle_side");
const AnimatorName pullUp = YsraAnimator::State("Ysra_jump_ledge_pullup_side");
const AnimatorName pullUpWithoutWall = YsraAnimator::State("Ysra_jump_ledge_pullup_side_nowall");
const AnimatorName crawlTurnToWall = YsraAnimator::State("Ysra_crawl_pulldown1");
const AnimatorName crawlPullDown = YsraAnimator::State("Ysra_crawl_pulldown2");
const AnimatorName crawlPullUp = YsraAnimator::State("Ysra_crawl_pullup1");
const AnimatorName crawlAwayFromEdge = YsraAnimator::State("Ysra_crawl_pullup2");
const AnimatorName smallClimb = YsraAnimator::State("Ysra_climb_ledge");
const AnimatorName smallClimbFromAir = YsraAnimator::State("Ysra_climb_ledge_jump");
const AnimatorName pullDownTrigger = YsraAnimator::Parameter("PullDown");

float Towards(bool right, float offset) { return right ? offset : -offset; }

bool Travels(Ref<Platform_PressurePlate> platform) {
  return platform.As<Platform_Moving>() || dynamic_cast<NPC::Platform::GridPlatform*>(platform.Get());
}

}  // namespace

void PlayerStateLedging::ResetState() {
  Detach();
  hangingMovement.Stop();
  player->UnParent();
  player->EnablePhysics();
  pulledUpToLook = false;
}

void PlayerStateLedging::Abandoned() {
  player->UnParent();
  player->crawlingState->transitioningToState = false;
  player->climbingState->StopAllRoutines();  // a ladder runs its pull-down itself
}

void PlayerStateLedging::BeginMovement(Ref<BoxCollider2D> area, bool faceRight) {
  currentGrabable = area;
  currentFaceRight = faceRight;
  player->SetMovementState(State::MovementTransition);
  player->DisablePhysics();
  AttachToArea(area);
}

void PlayerStateLedging::CheckForMovingPlatform(Ref<BoxCollider2D> grabable) {
  const Ref<Platform_PressurePlate> platform = grabable->GetComponentInParent<Platform_PressurePlate>();
  if (player->currentPlatform && player->currentPlatform != platform)
    player->currentPlatform->OnPlatformExit(player);
  const bool isNew = !player->currentPlatform && Travels(platform);
  if (isNew) player->currentPlatform = platform;
  if (Travels(player->currentPlatform)) player->SetParent(player->currentPlatform->transform);
  if (isNew && platform.As<Platform_Moving>()) {
    player->SetCurrentGround(platform->OwnCollider2D);
    platform->OnPlatformEnter(player);
  }
}

// --- Hanging

Vector3 PlayerStateLedging::HangPoint() const {
  const Rect box = currentGrabable->Bounds();
  return {NearSide(box, currentFaceRight) + Towards(currentFaceRight, animationHangingXOffset),
          box.max.y - player->characterHeight + animationHangingYOffset,
          currentGrabable->transform->Position().z};
}

bool PlayerStateLedging::HasWall() const {
  const Ref<EdgeArea> edge = currentGrabable->GetComponent<EdgeArea>();
  return !edge || edge->hasWall;
}

bool PlayerStateLedging::StartAttachingToGrabable(Ref<BoxCollider2D> edgeAreaCollider, bool fromAir) {
  if (!edgeAreaCollider) return false;
  const bool facesIt =
      edgeAreaCollider->object->HasTag(player->facingRight ? "GrabableLeft" : "GrabableRight");
  if (!facesIt || (edgeAreaCollider->Bounds().Center().x - Position().x) * Facing() <= 0) return false;
  StartRoutine(AttachToGrabable(edgeAreaCollider, player->facingRight, fromAir));
  return true;
}

Routine PlayerStateLedging::AttachToGrabable(Ref<BoxCollider2D> edgeAreaCollider, bool faceRight,
                                             bool fromAir) {
  const Vector2 velocity = player->rigidBody2D->velocity;  // switching physics off takes it away
  BeginMovement(edgeAreaCollider, faceRight);
  CheckForMovingPlatform(edgeAreaCollider);
  if (fromAir && velocity.y > 0) {
    const Vector3 away = Position() - HangPoint();
    co_await Tween(snapToGrabbableTime, [&](float progress) { Place(HangPoint() + away * (1 - progress)); });
  }
  Place(HangPoint());
  Restart(hangingMovement, Hanging(fromAir, velocity));
}

Routine PlayerStateLedging::Hanging(bool fromAir, Vector2 velocity) {
  RequestSound(Sound::GrabLedge_Grab);
  const bool swings = !HasWall() && std::abs(velocity.x) >= attachToGrabbableVelXSwingThreshold;
  co_await Play(!fromAir ? grabWithoutJump : swings ? grabWithSwing : grabInAir);
  player->SetMovementState(State::Hanging);
  player->currentlyGrabbedCollider = currentGrabable;

  while (player->movementState == State::Hanging) {
    while (player->PlayerMovementLocked() || GameManager::IsTimeFrozen()) co_await NextFrame();
    if (player->moveValueY > pullUpInputThreshold) {
      const Ref<EdgeArea> edge = currentGrabable->GetComponent<EdgeArea>();
      player->currentlyGrabbedCollider = nullptr;
      StartPullingUp(currentGrabable, currentFaceRight, edge ? edge->GetToMovementState() : State::Idle);
      co_return;
    }
    if (HasWall() && PushesAway(lookoutInputThreshold)) {
      if (!pulledUpToLook) co_await Play(pullUpToLook);
      pulledUpToLook = true;
      co_await LookAwayFromWall(lookoutInputThreshold);
    }
    if (Pressed(InputNames::jump)) FallOffEdge();
    co_await NextFrame();
  }
}

void PlayerStateLedging::FallOffEdge() {
  if (!WatchMarker()) return;
  Place(NearSide(currentGrabable->Bounds(), player->facingRight), Position().y);
  Detach();
  player->EnablePhysics();
  Show(YsraAnimator::fall);
  player->SetMovementState(State::Falling);
  if (player->currentPlatform) player->currentPlatform->OnPlatformExit(player);
  player->ResetGravity();
  StopAllRoutines();
}

// --- Down over the edge

void PlayerStateLedging::StartPullingDown(bool faceRight, Ref<BoxCollider2D> pullDownArea,
                                          State toMovementState, State fromMovementState) {
  StartRoutine(PullDown(faceRight, pullDownArea, toMovementState, fromMovementState));
}

Routine PlayerStateLedging::PullDown(bool faceRight, Ref<BoxCollider2D> area, State toMovementState,
                                     State fromMovementState) {
  if (fromMovementState == State::Idle) {
    const float edge = faceRight ? area->Bounds().min.x : area->Bounds().max.x;
    const Ref<ClimbArea> ladder =
        toMovementState == State::Climbing ? area->GetComponentInParent<ClimbArea>() : nullptr;
    const auto goesOn = [=, this] {
      return area && (ladder ? !player->climbingState->CheckForClimbInterruption(ladder, true)
                             : player->moveValueY <= -pullDownInputThreshold);
    };
    if (!co_await WalkWhile(edge, true, goesOn) || !area) co_return;
  }
  BeginMovement(area, faceRight);
  if (!WatchMarker()) co_return;
  CheckForMovingPlatform(area);
  RequestSound(Sound::GrabLedge_Grab_Let_Go);

  if (fromMovementState == State::Crawling && player->facingRight != faceRight)
    co_await Play(crawlTurnToWall);
  if (fromMovementState == State::Crawling || fromMovementState == State::Idle) {
    Face(faceRight);
    Place(NearSide(area->Bounds(), faceRight) + Towards(faceRight, animationPullDownXOffset),
          Position().y + animationPullDownYOffset);
    // A trigger waits for the end of a blend, and meanwhile she would be seen walking below the edge.
    if (player->characterAnimator->IsInTransition()) Show(YsraAnimator::idleAlert);
    co_await (fromMovementState == State::Idle ? player->PlayAnimation(pullDownTrigger, true)
                                               : Play(crawlPullDown));
  }

  Detach();
  player->EnablePhysics();
  if (toMovementState == State::Climbing) {
    player->climbingState->ClimbOnFromEdge(area->GetComponentInParent<ClimbArea>());
  } else if (toMovementState == State::Hanging) {
    Show(hang);
    StartRoutine(AttachToGrabable(area, faceRight, false));
  }
}

// --- Up onto it

void PlayerStateLedging::StartPullingUp(Ref<BoxCollider2D> grabable, bool faceRight, State toMovementState) {
  StopAllRoutines();
  StartRoutine(PullUp(grabable, faceRight, toMovementState));
}

Vector3 PlayerStateLedging::GetPullUpEndPosition(Ref<BoxCollider2D> grabable, bool faceRight) const {
  const Rect box = grabable->Bounds();
  return {InnerSide(box, faceRight) + Towards(faceRight, pullUpEndPosOffsetX), box.max.y, Position().z};
}

Routine PlayerStateLedging::PullUp(Ref<BoxCollider2D> grabable, bool faceRight, State toMovementState) {
  BeginMovement(grabable, faceRight);
  if (Travels(player->currentPlatform)) player->SetParent(player->currentPlatform->transform);
  const Vector3 start = Position();
  Place(HangPoint() + Vector3{0, animationPullUpYOffset, 0});
  CreateTempCameraTarget(start, GetPullUpEndPosition(grabable, faceRight), pullUpCameraTransitionTime);
  RequestSound(Sound::GrabLedge_Grab_Get_Up);
  if (toMovementState == State::Crawling) {
    co_await PullUpToCrawl();
  } else if (toMovementState == State::Idle) {
    co_await Play(HasWall() ? pullUp : pullUpWithoutWall);
    FinishPullUp();
  }
  ReturnCamera();
}

Routine PlayerStateLedging::PullUpToCrawl() {
  player->crawlingState->transitioningToState = true;
  co_await Play(crawlPullUp);
  Detach();
  Place(GetPullUpEndPosition(currentGrabable, currentFaceRight));
  player->EnablePhysics();
  player->crawlingState->StartCrawlingFromLedge(currentGrabable);
  co_await Play(crawlAwayFromEdge);
  player->crawlingState->transitioningToState = false;
}

void PlayerStateLedging::CutCrawlPullUp() {
  StopAllRoutines();
  ReturnCamera();
  player->crawlingState->transitioningToState = false;
}

void PlayerStateLedging::FinishPullUp() {
  Detach();
  ReturnCamera();
  Place(GetPullUpEndPosition(currentGrabable, currentFaceRight));
  player->EnablePhysics();
  player->SetMovementState(State::Idle);
  if (!player->currentPlatform) return;
  player->UnParent();
  player->currentPlatform->OnPlatformEnter(player);
}

// --- Up a low wall

void PlayerStateLedging::StartLedgeClimb(Ref<BoxCollider2D> smallClimbArea) {
  if (smallClimbArea) StartRoutine(LedgeClimb(smallClimbArea, false));
}

void PlayerStateLedging::LandedOnLedge(Ref<BoxCollider2D> smallClimbArea) {
  StartRoutine(LedgeClimb(smallClimbArea, true));
}

Routine PlayerStateLedging::LedgeClimb(Ref<BoxCollider2D> area, bool fromAir) {
  const bool faceRight = player->facingRight;
  BeginMovement(area, faceRight);
  player->SetFlip(false);
  const Vector3 start = Position();
  const Rect box = area->Bounds();
  Place(NearSide(box, faceRight) + Towards(faceRight, ledgeClimbXOffset), box.max.y + ledgeClimbYOffset);
  RequestSound(Sound::GrabLedge_Grab);
  endPosition = {InnerSide(box, faceRight), box.max.y - player->characterGroundOffset, start.z};
  CreateTempCameraTarget(start, endPosition, ledgeClimbCameraTransitionTime);
  co_await Play(fromAir ? smallClimbFromAir : smallClimb);
  FinishLedgeClimb();
}

void PlayerStateLedging::FinishLedgeClimb() {
  Detach();
  ReturnCamera();
  Place(endPosition);
  player->EnablePhysics();
  player->ResetGravity();
  player->SetMovementState(State::Idle);
}

// --- Early ends

void PlayerStateLedging::CutLedgeClimbMovement() {
  if (!IsAttached()) return;
  StopAllRoutines();
  StartRoutine(FinishInNextFrame(&PlayerStateLedging::FinishLedgeClimb));
}

void PlayerStateLedging::CutLedgePullUpMovement() {
  if (!IsAttached()) return;
  StopAllRoutines();
  StartRoutine(FinishInNextFrame(&PlayerStateLedging::FinishPullUp));
}

Routine PlayerStateLedging::FinishInNextFrame(void (PlayerStateLedging::*finish)()) {
  co_await NextFrame();
  (this->*finish)();
}

}  // namespace VesperinYsra
