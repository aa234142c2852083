/*
 * Ties the player to a marker in the level and frees her when that tie breaks. After Attach,
 * WatchMarker runs in each physics step and frame: it abandons the movement when another state has
 * taken her, and calls LetGo when the marker is gone. Both lead through Abandon, which detaches
 * her, stops this state's routines and returns the camera before the derived state undoes its own
 * setup. The remaining methods are moves, measures and input tests from which derived states build
 * their routines.
 */
#include "game/traversal/TraversalState.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/animation/Figure.h"
#include "engine/object/TypeTable.h"
#include "game/camera/CameraInGame.h"
#include "game/common/YsraAnimator.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/player/states/PlayerStateInAir.h"
#include "game/traversal/ladders/ClimbArea.h"

namespace VesperinYsra {

COMPONENT(TraversalState, IPlayerState) { STATE(IsAttached); }

const AnimatorName TraversalState::pullUpToLook = YsraAnimator::State("Ysra_fence_hang_trans");
const AnimatorName TraversalState::lookPose = YsraAnimator::State("Ysra_fence_hang_idle");

namespace {

const AnimatorName lookout = YsraAnimator::State("Ysra_ledge_jumpoff_lookout");
const AnimatorName lookoutIdle = YsraAnimator::State("Ysra_ledge_jumpoff_lookout_idle");
const AnimatorName lookoutReversed = YsraAnimator::State("Ysra_fence_lookout_reversed");
constexpr float cameraSpeedResetTime = 1;

}  // namespace

// --- The marker

void TraversalState::Attach(Ref<Component> newMarker) {
  // The old marker's event has to go first, or it would still unparent her later. A null marker
  // counts as attached too, until the default IsMarkerGone reports it at the next watch.
  Detach();
  marker = newMarker;
  isAttached = true;
  if (marker) marker->BecameDisabled.Add(this, &TraversalState::LeaveCarrier);
}

void TraversalState::Detach() {
  isAttached = false;
  if (marker) marker->BecameDisabled.RemoveAll(this);
}

void TraversalState::LeaveCarrier() {
  if (player && !player->IsDestroyed()) player->UnParent();
}

void TraversalState::AttachToArea(Ref<Collider2D> area) {
  const Ref<Component> ladder = area->GetComponentInParent<ClimbArea>();
  Attach(ladder ? ladder : Ref<Component>(area));
}

bool TraversalState::IsMarkerGone() const { return !marker || !marker->IsActiveAndEnabled(); }

bool TraversalState::WatchMarker() {
  if (!isAttached) return false;
  // During a movement transition another state may be the current one without this state losing
  // her.
  if (player->currentState.Get() != this && player->movementState != State::MovementTransition) {
    Abandon();  // somebody gave her another state in the middle of a movement
    if (player->currentState == player->groundState || player->currentState.As<PlayerStateInAir>()) {
      player->EnablePhysics();
    }
  } else if (IsMarkerGone()) {
    LetGo();
  }
  return isAttached;
}

void TraversalState::Abandon() {
  Detach();
  StopAllRoutines();
  ReturnCamera();
  Abandoned();
}

void TraversalState::LetGo() {
  if (!isAttached) return;
  for (const Ref<TraversalState>& state : player->GetComponentsInChildren<TraversalState>()) {
    if (state->isAttached)
      state->Abandon();  // a ladder shares her with the state that takes her over its top
  }
  // The order matters: the pose is read before Show replaces it, and the ground is looked for
  // where the body now is, which then decides between standing and falling.
  MoveBodyToFigure();
  player->EnablePhysics();
  player->ResetGravity();
  player->rigidBody2D->freeze = PlayerBehaviour::rotationOnly;
  player->CheckForGround(true, true);
  Show(player->grounded ? YsraAnimator::idleAlert : YsraAnimator::fall);
  player->SetMovementState(player->grounded ? State::Idle : State::Falling);
}

/// Many clips show her far from her body, which may even be inside a floor meanwhile.
void TraversalState::MoveBodyToFigure() {
  const Ref<Figure> figure = player->spriteRenderer.As<Figure>();
  if (!figure) return;
  // Hips count forwards, hence Facing: 0.4 moves her by -0.4 when she faces left. For the height
  // the lower foot decides: feet at 0.3 and 0.5 raise her by 0.3, while one at -0.2 gives 0, so
  // this never pushes her down.
  const Pose& pose = figure->CurrentPose();
  MoveBy({Facing() * pose[Pose::HipsX], std::max(std::min(pose[Pose::FootRY], pose[Pose::FootLY]), 0.0f)});
}

// The first attached state already abandons the others within LetGo; for those the call then
// returns at once.
void TraversalState::LetGoOfAll(PlayerBehaviour& player) {
  for (const Ref<TraversalState>& state : player.GetComponentsInChildren<TraversalState>()) state->LetGo();
}

// --- Moving her

RoutineHandle TraversalState::WalkWhile(float targetX, bool targetIsEdge, std::function<bool()> goesOn) {
  const Vector3 place = Position();
  const RoutineHandle walk =
      player->WalkTo({targetX, place.y, place.z}, {.canRun = player->groundState->canRun,
                                                   .walkThreshold = player->autoMoveWalkThreshold,
                                                   .targetIsEdge = targetIsEdge});
  StartRoutine(StopWalkUnless(walk, std::move(goesOn)));
  return walk;
}

// Runs beside the walk and asks once per physics step. The condition is put only while
// AutoMovement holds, so no other movement is stopped by it.
Routine TraversalState::StopWalkUnless(RoutineHandle walk, std::function<bool()> goesOn) {
  while (walk.IsRunning()) {
    if (player->AutoMovement() && !goesOn()) player->StopAutomovement();
    co_await NextPhysicsStep();
  }
}

Routine TraversalState::Play(AnimatorName state) { return player->PlayAnimation(state, 0.0f); }

void TraversalState::Show(AnimatorName state) { player->characterAnimator->Play(state); }

void TraversalState::RequestSound(Sound sound) {
  if (player->soundManager) player->soundManager->PlaySingleSound(sound);
}

void TraversalState::Face(bool right) {
  // Needed even when she already faces the right way, or a pending turn would turn her away
  // afterwards.
  player->SetFlip(false);
  if (player->facingRight != right) player->FlipCharacter();
}

Vector3 TraversalState::Position() const { return player->transform->Position(); }

void TraversalState::Place(Vector3 position) { player->transform->SetPosition(position); }

void TraversalState::Place(float x, float y) { Place(Vector3{x, y, Position().z}); }

void TraversalState::MoveBy(Vector2 offset) { Place(Position() + Vector3{offset.x, offset.y, 0}); }

Routine TraversalState::LookAwayFromWall(float threshold) {
  // Each clip is awaited, so even a short push shows the whole lean out and back.
  co_await Play(lookout);
  co_await Play(lookoutIdle);
  while (PushesAway(threshold)) co_await NextFrame();
  co_await Play(lookoutReversed);
  Show(lookPose);
}

// --- The camera

void TraversalState::ReturnCamera() {
  // A movement transition leaves the camera without any target in its first frame.
  if (tempCameraTarget || (CameraInGame::Instance && !CameraInGame::Instance->target))
    DestroyTempCameraTarget();
}

void TraversalState::AssignCameraSpeeds(float x, float y, float z) {
  if (player->isClone || !CameraInGame::Instance) return;
  CameraInGame::Instance->StopAssignFollowSpeedSmoothly();
  CameraInGame::Instance->AssignTempFollowSpeed(x, y, z);
}

void TraversalState::ResetCameraSpeeds() {
  if (player->isClone || !CameraInGame::Instance) return;
  CameraInGame::Instance->ResetFollowSpeedSmoothly(cameraSpeedResetTime);
}

// --- Measures and input

float TraversalState::Facing() const { return player->facingRight ? 1 : -1; }

// For a box from 2 to 4 and a radius of 0.3 this gives 1.7 when she faces right and 4.3 when she
// faces left; InnerSide gives 2.3 and 3.7.
float TraversalState::NearSide(const Rect& box, bool faceRight) const {
  const float radius = player->legsCollider->WorldRadius();
  return faceRight ? box.min.x - radius : box.max.x + radius;
}

float TraversalState::InnerSide(const Rect& box, bool faceRight) const {
  const float radius = player->legsCollider->WorldRadius();
  return faceRight ? box.min.x + radius : box.max.x - radius;
}

bool TraversalState::PushesAway(float threshold) const { return player->moveValueX * Facing() < -threshold; }

bool TraversalState::PushesVertically(float direction, float threshold, bool isLastDirection) const {
  const float push = player->moveValueY * direction;
  // With a threshold of 0.5 and direction -1, a stick at -0.7 gives a push of 0.7 and counts. In
  // mobile walk the last direction also holds at a push of -0.3, and ends only when the stick goes
  // against it by the threshold.
  return push > threshold || (isLastDirection && push > -threshold && player->groundState->mobileWalkEnabled);
}

// Depth is left out of the distance. Since 0 is also the result for no points, the caller has to
// rule that out before using it as an index.
int TraversalState::NearestOf(std::span<const Vector3> points) const {
  const Vector2 body = Position();
  const auto distance = [body](Vector3 point) { return Distance(Vector2(point), body); };
  return int(std::ranges::min_element(points, {}, distance) - points.begin());
}

}  // namespace VesperinYsra
