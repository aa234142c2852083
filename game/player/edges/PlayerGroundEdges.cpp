// What she does at the end of the ground, and how she comes from the ground to ledges, fences and stairs.

#include "engine/animation/Animator.h"
#include "game/common/InputNames.h"
#include "game/common/Physics2DExtensions.h"
#include "game/common/YsraAnimator.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/Wings.h"
#include "game/player/edges/EdgeArea.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/player/states/PlayerStateJumping.h"
#include "game/traversal/fences/FenceArea.h"
#include "game/traversal/fences/PlayerStateOnFence.h"
#include "game/traversal/ledges/PlayerStateLedging.h"
#include "game/traversal/stairs/PlayerStateOnSideStairs.h"
#include "game/world/platforms/Platform_PressurePlate.h"

namespace VesperinYsra {

using State = Character::CharacterMovementState;
using JumpType = PlayerStateJumping::JumpType;

namespace {

const AnimatorName balancingStartState = YsraAnimator::State("Ysra_balancing_start");
const Character::LayerNames smallClimbLayers{"EnvironmentLayer", "InteractableArea"};
const Character::LayerNames fenceClimbLayers{"InteractableArea"};
constexpr float upwardInput = 0.5f;

}  // namespace

// Forgets the area, so that the jump and pull-down checks, which read edgeArea, find nothing until
// an edge is met again.
void PlayerStateGrounded::LeftEdge() {
  edgeArea = nullptr;
  onEdge = false;
}

// Searches around the feet of this state's own player, but filters with the legs collider of the
// global instance if there is one.
Ref<Collider2D> PlayerStateGrounded::CheckForEdgeCollider() {
  static const LayerMask layers = LayerMask::Of({"InteractableArea", "InteractableTrigger"});
  const Ref<PlayerBehaviour> main = PlayerBehaviour::Instance ? PlayerBehaviour::Instance : player;
  return Physics2DExtensions::FilterOutIgnoredCollision(
      Physics2D::OverlapCircle(player->groundCheck->Position(), player->groundCheckRadius, layers),
      main->legsCollider);
}

// Handles two situations: she already balances on an edge, or she may just be arriving at one. The
// first returns early, so a balancing player is not stopped a second time.
void PlayerStateGrounded::CheckForEdgeBehaviour(bool ignoreWings) {
  if (onEdge && edgeArea) {
    if (inEdgeTransition) return;
    // Positive means towards the drop on either side: at a left end a moveValueX of -0.8 becomes
    // 0.8. Values within the walk threshold keep her balancing.
    const float towardsDrop = edgeArea->IsRight() ? player->moveValueX : -player->moveValueX;
    if (towardsDrop < -currentWalkThreshold) {
      player->SetFlip(true);
      onEdge = false;
    } else if (towardsDrop > currentWalkThreshold) {
      EdgeSlip(edgeArea);
    }
    return;
  }
  // While she runs on over the end, a new check could open the jump window again and again, so it
  // waits until the window has closed.
  if (runningInAir || player->Flip()) return;
  const Ref<Collider2D> edgeCollider = CheckForEdgeCollider();
  if (!edgeCollider) {
    LeftEdge();
    return;
  }
  edgeArea = edgeCollider->object->GetComponent<EdgeArea>();
  if (!edgeArea || !edgeArea->CheckIfSnapped()) return;
  const float x = player->transform->Position().x;
  const bool isRight = edgeArea->IsRight();
  // Measured at edgeOffset, not at the box's end: with a right end at 10 and an offset of 0.2, she
  // must be past 9.8 and face the drop.
  const bool isBeyond = isRight ? x > edgeArea->GetEdgeOffsetXValue() : x < edgeArea->GetEdgeOffsetXValue();
  if (player->facingRight != isRight || !isBeyond) return;

  const State state = player->movementState;
  const bool wingsAllowIt = ignoreWings || !player->wings->WingsActivated() || state == State::Idle;
  // Sprinting never stops here, and open wings prevent a stop unless she is idle or the caller
  // ignores them. An idle player is stopped even without hasEdgeStop. Once resetArea is set,
  // idling here makes her slip off instead.
  if (state != State::Sprinting && wingsAllowIt && (edgeArea->hasEdgeStop || state == State::Idle) &&
      !edgeArea->resetArea) {
    onEdge = true;
    edgeStopMovement = StartRoutine(PlayEdgeStop(edgeArea));
  } else if (state == State::Idle && edgeArea->resetArea) {
    EdgeSlip(edgeArea);
  } else if (player->grounded && edgeArea->runInAirJumpWindow > 0 &&
             (state == State::Sprinting || state == State::Running)) {
    OpenJumpWindow(edgeArea->runInAirJumpWindow);
  }
}

// Pins her to the balancing place before the animation starts. inEdgeTransition makes
// CheckForEdgeBehaviour ignore her input until the animation has been waited for.
Routine PlayerStateGrounded::PlayEdgeStop(Ref<EdgeArea> area) {
  player->CancelMoveByOffset();
  player->FreezeXPosition();
  const Vector3 place = player->transform->Position();
  player->transform->SetPosition({area->GetEdgeSnapXValue(), place.y, place.z});
  inEdgeTransition = true;
  co_await player->PlayAnimation(balancingStartState, 0.0f);
  inEdgeTransition = false;
  // The area may have gone during the wait. The flag is set only now, so that the next idle moment
  // at this edge leads to a slip and not to another stop.
  if (area) area->resetArea = true;
  player->SetMovementState(State::Idle);
}

void PlayerStateGrounded::EdgeSlip(Ref<EdgeArea> area) {
  const Rect box = area->boxCollider->Bounds();
  // The radius of the legs puts the target's x fully past the box: an end at 10 and a radius of
  // 0.3 give 10.3.
  const float outward = player->legsCollider->WorldRadius();
  const Vector3 target = area->IsRight() ? Vector3{box.max.x + outward, box.max.y, 0}
                                         : Vector3{box.min.x - outward, box.min.y, 0};
  player->MoveToTarget(target, false, true, 0, true);  // which leaves this state
  StartRoutine(SlippingOfEdge(area));
}

// Watches the automatic movement frame by frame. A jump counts only while her feet still touch an
// edge, and both a jump and a fall stop the movement first, so that it no longer steers her.
Routine PlayerStateGrounded::SlippingOfEdge(Ref<EdgeArea> area) {
  while (player->AutoMovement()) {
    if (CheckForEdgeCollider() && CheckForJump()) {
      player->StopAutomovement();
      JumpOffEdge();
      break;
    }
    if (player->movementState == State::Falling) {
      player->StopAutomovement();
      break;
    }
    co_await NextFrame();
  }
  // On a moving platform the marker's box and the ground itself are off for one second after the
  // slip, however it ended.
  if (area && area->GetComponentInParent<Platform_Moving>()) area->TempDisableArea(1);
}

// Running and walking lead to a forward jump, idling to one straight up; other states do not jump
// at all. Open wings choose the winged version of the same direction.
void PlayerStateGrounded::JumpOffEdge() {
  const State state = player->movementState;
  const bool forward = state == State::Running || state == State::Walking;
  if (!forward && state != State::Idle) return;
  if (player->wings->WingsActivated()) {
    player->jumpingState->WingsJump(forward ? JumpType::JumpWingsForward : JumpType::JumpWingsUp, true);
  } else {
    player->jumpingState->Jump(forward ? JumpType::JumpForward : JumpType::JumpUp, true);
  }
}

// Physics stay off for the length of the window, which keeps her from falling while she can still
// jump. CloseJumpWindow undoes both the physics and the flag.
void PlayerStateGrounded::OpenJumpWindow(float duration) {
  player->DisablePhysics();
  CallLater(duration, &PlayerStateGrounded::CloseJumpWindow);
  runningInAir = true;
}

void PlayerStateGrounded::CloseJumpWindow() {
  player->EnablePhysics();
  runningInAir = false;
}

void PlayerStateGrounded::CancelRunningInAir() {
  // A call left pending would later close a window that was opened after this one.
  CancelCalls(&PlayerStateGrounded::CloseJumpWindow);
  CloseJumpWindow();
}

// Moves the take-off to a fixed point: with an end at 10 and offsets of 0.4 and 0.2, a jump from
// 9.7 or from 9.95 begins at 9.8. The air run ends first, so that physics are on again before she
// is snapped to the ground. LeftEdge comes last because the position is read from edgeArea.
void PlayerStateGrounded::CheckForPerfectJump() {
  if (!edgeArea || !edgeArea->hasPerfectJump || !edgeArea->CheckForPerfectJump()) return;
  if (runningInAir) CancelRunningInAir();
  const Vector3 place = player->transform->Position();
  player->transform->SetPosition({edgeArea->GetEdgeOffsetXValue(), place.y, place.z});
  player->SnapPlayerToGround(false, true);
  LeftEdge();
}

// A kinematic body is not treated as falling. Otherwise the sideways speed is set to a fixed value
// in the direction she faces, and the vertical speed is kept.
bool PlayerStateGrounded::FallOverEdge() {
  if (player->grounded || player->rigidBody2D->IsKinematic()) return false;
  player->characterAnimator->Play(YsraAnimator::runOverEdge);
  player->rigidBody2D->velocity = {player->facingRight ? runEdgeFallVelocityX : -runEdgeFallVelocityX,
                                   player->rigidBody2D->velocity.y};
  player->SetMovementState(State::Falling);
  return true;
}

bool PlayerStateGrounded::CheckForSmallClimb() {
  const Ref<Collider2D> step = player->CheckForEnvironmentLayer(player->obstacleCheckUpperTop->Position(),
                                                                player->obstacleCheckLowerBottom->Position(),
                                                                {"SmallClimb"}, smallClimbLayers);
  // Set before the input is tested, so the animator follows the step's presence even when she does
  // not climb, and is reset when none is near.
  player->characterAnimator->SetBool(YsraAnimator::smallAreaClimbIdle, bool(step));
  if (!step || !(Pressed(InputNames::jump) || player->moveValueY > upwardInput)) return false;
  player->ledgingState->StartLedgeClimb(step.As<BoxCollider2D>());
  return true;
}

// Needs a snapped, grabable edge that allows it, and a downward input that reaches the threshold:
// if that were 0.5, -0.5 would start the climb down and -0.4 would not.
bool PlayerStateGrounded::CheckForPullDown() {
  if (!edgeArea || !edgeArea->canPullDown || edgeArea->areaType != EdgeArea::InterActableAreaType::Grabable ||
      !edgeArea->CheckIfSnapped() || player->moveValueY > -player->ledgingState->pullDownInputThreshold) {
    return false;
  }
  player->ledgingState->StartPullingDown(!edgeArea->IsRight(), edgeArea->boxCollider, State::Hanging,
                                         State::Idle);
  return true;
}

// Works like the small climb, with a jump press or an upward input above 0.5, but the fence's own
// FenceArea decides whether she hangs on it.
bool PlayerStateGrounded::CheckForFenceClimb() {
  const Ref<Collider2D> fence = player->CheckForEnvironmentLayer(player->obstacleCheckUpperTop->Position(),
                                                                 player->obstacleCheckLowerBottom->Position(),
                                                                 {"Fence"}, fenceClimbLayers);
  player->characterAnimator->SetBool(YsraAnimator::fenceClimbIdle, bool(fence));
  if (!fence || !(Pressed(InputNames::jump) || player->moveValueY > upwardInput)) return false;
  player->onFenceState->StartFenceClimb(fence.As<BoxCollider2D>(),
                                        fence->object->GetComponent<FenceArea>()->hanging);
  return true;
}

// No input is needed: finding stairs is enough to start the movement on them, and true tells the
// caller that it has begun.
bool PlayerStateGrounded::CheckForStairs() {
  const Ref<Collider2D> stairs = player->onSideStairsState->CheckIfOnStairs(false);
  player->characterAnimator->SetBool(YsraAnimator::onStairSlope, bool(stairs));
  if (stairs) player->onSideStairsState->StartStairMovement(stairs, false);
  return bool(stairs);
}

}  // namespace VesperinYsra
