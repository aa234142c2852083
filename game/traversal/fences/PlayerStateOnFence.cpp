/*
 * Takes the player from the ground or the air onto a fence, then over it or into a hang on one of
 * its faces. The entry points store fenceArea before the state changes, since StartState makes her
 * a child of it. Clips go through MoveOver, which places her at the end point after the clip, and
 * hangs go through StartHanging, whose loop reads input until she climbs, looks away or drops. The
 * routines share fenceArea, onMovingPlatform and pushHasCarriedOver, and ResetState stops them
 * all.
 */
#include "game/traversal/fences/PlayerStateOnFence.h"

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "game/common/InputNames.h"
#include "game/common/YsraAnimator.h"
#include "game/core/GameManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/states/PlayerStateJumping.h"
#include "game/traversal/fences/FenceArea.h"
#include "game/world/platforms/Platform_PressurePlate.h"

namespace VesperinYsra {

COMPONENT(PlayerStateOnFence, TraversalState) {
  FIELD(fenceClimbCameraTransitionSpeed);
  FIELD(balconyStandingOffset);
  FIELD(balconyHangingOffset);
  FIELD(balconyHangingEndPosOffsetX);
  FIELD(fenceStandingEndPosOffset);
  FIELD(lookoutInputThreshold);
  FIELD(pullUpInputThreshold);
  STATE(fenceArea);
  STATE(onMovingPlatform);
}

namespace {

const AnimatorName standToStand = YsraAnimator::State("Ysra_fence_stand_stand");
const AnimatorName jumpToStand = YsraAnimator::State("Ysra_fence_jump_stand");
const AnimatorName standToHang = YsraAnimator::State("Ysra_fence_stand_hang");
const AnimatorName hangToStand = YsraAnimator::State("Ysra_fence_hang_stand");
const AnimatorName hangToHang = YsraAnimator::State("Ysra_fence_hang_hang");
const AnimatorName grab = YsraAnimator::State("Ysra_fence_grab");
const AnimatorName swingGrab = YsraAnimator::State("Ysra_fence_fall_grab");
const AnimatorName turnGrab = YsraAnimator::State("Ysra_fence_fall_turn_grab");
/// The part of the way from the hang to her feet after which she is there.
constexpr float overTheTop = 0.7f;
constexpr float hangToFloorSearch = 2;  ///< so far above the hang she looks for the floor behind the fence

}  // namespace

void PlayerStateOnFence::StartState() {
  player->DisablePhysics();
  player->SetFlip(false);
  player->SetParent(fenceArea->transform);
  // Decides whether the camera gets a temporary target and whether a hang takes its depth from the
  // fence.
  onMovingPlatform = bool(fenceArea->GetComponentInParent<Platform_PressurePlate>());
  Attach(fenceArea);
}

void PlayerStateOnFence::ResetState() {
  Detach();
  StopAllRoutines();
  ReturnCamera();
  player->EnablePhysics();
  player->UnParent();
  onMovingPlatform = pushHasCarriedOver = false;
}

bool PlayerStateOnFence::IsMarkerGone() const {
  // The base test comes first, so fenceArea is read when that test has not already reported the
  // marker gone.
  return TraversalState::IsMarkerGone() || !fenceArea->boxCollider;
}

// --- Places

Vector3 PlayerStateOnFence::GetFenceHangingPosition(Ref<Collider2D> fenceAreaHit, bool flipped) const {
  const Rect box = fenceAreaHit->Bounds();
  // Flipping swaps the face. Facing right at a box from x 4 to 5 with an offset of -0.075, she
  // hangs at 4.075, or flipped at 4.925. With the top at 3 and a y offset of -2.3, her height is
  // 0.7.
  const bool faceRight = player->facingRight != flipped;
  return {NearSide(box, faceRight) + (faceRight ? -balconyHangingOffset.x : balconyHangingOffset.x),
          box.max.y + balconyHangingOffset.y,
          onMovingPlatform ? fenceAreaHit->transform->Position().z : Position().z};
}

void PlayerStateOnFence::PlaceAtStandingPoint(Ref<Collider2D> hit) {
  const Rect box = hit->Bounds();
  Place(NearSide(box, player->facingRight) + Facing() * balconyStandingOffset.x,
        box.max.y + balconyStandingOffset.y);
}

float PlayerStateOnFence::Beyond(Ref<Collider2D> hit, float offset) const {
  // Asking for the near side of the opposite direction gives the far one: for a box from 4 to 5
  // and an offset of 0.1, facing right yields 5.1 and facing left 3.9.
  return NearSide(hit->Bounds(), !player->facingRight) + Facing() * offset;
}

Routine PlayerStateOnFence::MoveOver(AnimatorName clip, Vector3 start, std::function<Vector3()> end,
                                     float playFrom) {
  // On a moving platform the end would drift away from a fixed camera target, so none is made.
  if (!onMovingPlatform) CreateTempCameraTarget(start, end(), fenceClimbCameraTransitionSpeed);
  co_await player->PlayAnimation(clip, playFrom);
  Place(end());
  ReturnCamera();
}

Routine PlayerStateOnFence::MoveToOtherFace(AnimatorName clip, Ref<Collider2D> hit, Vector3 start) {
  const auto end = [=, this] { return GetFenceHangingPosition(hit, true); };
  co_await MoveOver(clip, start, end);
  // The flip waits until MoveOver has placed her, because the end point depends on facingRight.
  // Afterwards the unflipped position that the hang uses is the same spot: facing right, flipped,
  // equals facing left, not flipped.
  player->FlipCharacter();
  StartHanging(hit, start);
}

// --- Getting on

void PlayerStateOnFence::GetOn(Ref<Collider2D> hit) {
  player->SetMovementState(State::OnFence);
  player->currentlyGrabbedCollider = hit;
}

void PlayerStateOnFence::StartFenceClimb(Ref<BoxCollider2D> fenceAreaHit, bool hanging) {
  if (fenceAreaHit) StartRoutine(FenceClimb(fenceAreaHit, hanging));
}

Routine PlayerStateOnFence::FenceClimb(Ref<Collider2D> hit, bool hanging) {
  // Set before GetOn changes the state, as StartState needs it.
  fenceArea = hit->GetComponent<FenceArea>();
  GetOn(hit);
  const Vector3 start = Position();
  if (!hanging) {
    co_await FenceStandToStand(hit, false);
  } else if (fenceArea->CanHangOn(start.x < hit->Bounds().Center().x)) {
    Place(GetFenceHangingPosition(hit, false));
    StartHanging(hit, start);
  } else {
    co_await FenceFromStandToHang(hit, start);
  }
}

Routine PlayerStateOnFence::FenceFromStandToHang(Ref<Collider2D> hit, Vector3 start) {
  PlaceAtStandingPoint(hit);
  co_await MoveToOtherFace(standToHang, hit, start);
}

void PlayerStateOnFence::FromAirToFence(Ref<Collider2D> fenceAreaHit, bool grabbedSide) {
  fenceArea = fenceAreaHit->GetComponent<FenceArea>();
  StartRoutine(fenceArea->hanging ? FenceFromAirToHang(fenceAreaHit, grabbedSide)
                                  : FenceStandToStand(fenceAreaHit, true));
}

Routine PlayerStateOnFence::FenceFromAirToHang(Ref<Collider2D> hit, bool grabbedSide) {
  GetOn(hit);
  const Vector3 start = Position();
  const bool nearFaceIsLeft = player->facingRight;
  // Catching the side leads to a hang on the near face if the fence allows it. Otherwise she goes
  // over to the far face, or, if that is not allowed either, onto the floor behind.
  if (grabbedSide && fenceArea->CanHangOn(nearFaceIsLeft)) {
    const auto end = [=, this] { return GetFenceHangingPosition(hit, false); };
    Place(end());
    co_await MoveOver(fenceArea->allowSwingGrab ? swingGrab : pullUpToLook, start, end);
    StartHanging(hit, start);
    co_return;
  }
  PlaceAtStandingPoint(hit);
  if (fenceArea->CanHangOn(!nearFaceIsLeft)) {
    co_await MoveToOtherFace(turnGrab, hit, start);
  } else {
    // Reached when she landed on a fence that allows just the near face. She is already up, so the
    // clip starts at 0.7.
    StartRoutine(FenceFromHangingToStand(hit, start, overTheTop));
  }
}

Routine PlayerStateOnFence::FenceStandToStand(Ref<Collider2D> hit, bool fromAir) {
  // FromAirToFence comes here without GetOn, so the state is set here as well.
  player->SetMovementState(State::OnFence);
  const Vector3 start = Position();
  Place(NearSide(hit->Bounds(), player->facingRight), hit->Bounds().max.y + fenceStandingEndPosOffset.y);
  RequestSound(Sound::GrabLedge_Grab);
  const auto end = [=, this] {
    return Vector3{Beyond(hit, fenceStandingEndPosOffset.x), Position().y, Position().z};
  };
  co_await MoveOver(fromAir ? jumpToStand : standToStand, start, end);
  // Comes last because ResetState stops all routines, this one included.
  player->SetMovementState(State::Idle);
}

// --- Hanging

void PlayerStateOnFence::StartHanging(Ref<Collider2D> hit, Vector3 start) {
  Restart(fenceHangingMovement, FenceHangingState(hit, start));
}

Routine PlayerStateOnFence::FenceHangingState(Ref<Collider2D> hit, Vector3 start) {
  if (onMovingPlatform) Place(GetFenceHangingPosition(hit, false));
  // Reads and clears the flag in one go, so that one reach affects one hang.
  co_await Play(std::exchange(player->jumpingState->reachedForGrabable, false) ? pullUpToLook : grab);
  Show(lookPose);
  co_await NextFrame();
  while (true) {
    // Repeated each frame so that she stays at the fence when it moves.
    if (player->transform->Parent()) Place(GetFenceHangingPosition(hit, false));
    while (player->PlayerLocked() || GameManager::IsTimeFrozen()) co_await NextFrame();
    const bool pushesUp = player->moveValueY > pullUpInputThreshold;
    // A held push of 1 that carried her to the other face is ignored there. Once it falls to the
    // threshold or below, the flag clears and the next push climbs again.
    if (!pushesUp) pushHasCarriedOver = false;
    if (pushesUp && !pushHasCarriedOver) {
      const bool hangsBehind = fenceArea->hangingType == FenceArea::FenceAreaHangingType::Both;
      StartRoutine(hangsBehind ? FenceFromHangingToHanging(hit, start)
                               : FenceFromHangingToStand(hit, start, 0));
      // The climb now places her, so this loop has to end or both would move her.
      co_return;
    }
    if (!player->jumpingState->jumpLocked && PushesAway(lookoutInputThreshold)) {
      co_await LookAwayFromWall(lookoutInputThreshold);
    }
    if (Pressed(InputNames::jump)) {
      // Drops the hanging offset so that she falls from the edge of the box itself. Leaving the
      // state is what ends the loop.
      Place(NearSide(hit->Bounds(), player->facingRight), Position().y);
      Show(YsraAnimator::fall);
      player->SetMovementState(State::Falling);
    }
    co_await NextFrame();
  }
}

Routine PlayerStateOnFence::FenceFromHangingToStand(Ref<Collider2D> hit, Vector3 start,
                                                    float playAnimationFrom) {
  const auto end = [=, this] {
    // MoveOver asks for this twice but moves her after the second time, so the 2 is added once:
    // from a hang at 0.7 she is put at 2.7 and then snapped to the ground.
    return Vector3{Beyond(hit, balconyHangingEndPosOffsetX), Position().y + hangToFloorSearch, Position().z};
  };
  co_await MoveOver(hangToStand, start, end, playAnimationFrom);
  player->SnapPlayerToGround(true, true);
  player->currentlyGrabbedCollider = nullptr;
  player->characterAnimator->SetTrigger(YsraAnimator::toIdle);
  player->SetMovementState(State::Idle);
}

Routine PlayerStateOnFence::FenceFromHangingToHanging(Ref<Collider2D> hit, Vector3 start) {
  // Set before the move, since the next hang checks it while the push may still be held.
  pushHasCarriedOver = true;
  co_await MoveToOtherFace(hangToHang, hit, start);
}

}  // namespace VesperinYsra
