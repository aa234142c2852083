/*
 * Moves the player along the line between a bridge's two ends while physics is off for her.
 * StartWalkingOnBridge stores the line and the bridge and switches the state; each
 * FixedUpdateState then tests for an open end, moves her by input and reports the percentage to
 * the bridge. At an end, ReachEnd runs the bridge's actions and passes her on to connected stairs
 * or back to idle. ResetState undoes the camera, shadow and physics changes and also covers
 * leaving the bridge midway.
 */
#include "game/traversal/bridges/PlayerStateOnBridge.h"

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "game/common/YsraAnimator.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/traversal/Markers.h"
#include "game/traversal/bridges/Bridge.h"
#include "game/traversal/stairs/PlayerStateClimbingStairs.h"
#include "game/traversal/stairs/VerticalStairs.h"

namespace VesperinYsra {

COMPONENT(PlayerStateOnBridge, TraversalState) {
  FIELD(walkInputThreshold);
  FIELD(walkInputThresholdMobile);
  FIELD(shadowOpacityAfterwards);
  STATE(facingFront);
  STATE(currentBridge);
}

namespace {

const AnimatorName standFacingFront = YsraAnimator::State("Ysra_run_front_idle");
const AnimatorName standFacingBack = YsraAnimator::State("Ysra_run_back_idle");
const AnimatorName bridgeState = YsraAnimator::Parameter("BridgeState");
constexpr float shadowOpacity = 0.7f, shadowFadeTime = 0.5f;

}  // namespace

void PlayerStateOnBridge::StartWalkingOnBridge(Vector3 front, Vector3 back, bool towardsFront,
                                               Ref<Bridge> bridge, float movementSpeed) {
  // StartState reads currentBridge, so these fields are filled before the movement state changes.
  frontPosition = front;
  backPosition = back;
  facingFront = towardsFront;
  currentBridge = bridge;
  player->SetMovementState(State::OnBridge);
  player->DisablePhysics();
  Show(facingFront ? standFacingFront : standFacingBack);
  Place(facingFront ? backPosition : frontPosition);
  currentMovementSpeed = movementSpeed;
}

void PlayerStateOnBridge::StartState() {
  Attach(currentBridge);
  if (!currentBridge) return;
  AssignCameraSpeeds(currentBridge->cameraFollowSpeedX, currentBridge->cameraFollowSpeedY,
                     currentBridge->cameraFollowSpeedZ);
  player->SetShadowValues(shadowOpacity, shadowFadeTime);
}

void PlayerStateOnBridge::ResetState() {
  Detach();
  player->EnablePhysics();
  // The bridge is told before the reference is cleared. After ReachEnd this repeats
  // StoppedWalkingOnBridge, which just sets the same values again.
  if (currentBridge) {
    currentBridge->StoppedWalkingOnBridge();
    currentBridge->ResetVariables();
  }
  currentBridge = nullptr;
  ShowDirection(BridgeState::Idle);
  ResetCameraSpeeds();
  player->SetShadowValues(shadowOpacityAfterwards, shadowFadeTime);
}

float PlayerStateOnBridge::InputThreshold() const {
  return UsesTouch() ? walkInputThresholdMobile : walkInputThreshold;
}

// --- Walking

void PlayerStateOnBridge::OnPhysicsStep() {
  // While she is locked the state gets no steps, and she would run on the spot.
  if (WatchMarker() && player->PlayerMovementLocked()) ShowDirection(BridgeState::Idle);
}

void PlayerStateOnBridge::FixedUpdateState() {
  if (!WatchMarker()) return;
  // Tested before moving, so an end she reaches in one step is handled in the next. She starts at
  // the end behind her, which does not count while she faces away from it.
  if (IsAtOpenEnd()) return ReachEnd();
  OnBridgeMovement();
  const float percentage = Markers::PartOfWay(frontPosition.z, backPosition.z, Position().z) * 100;
  if (!player->isClone) currentBridge->TriggerActions(facingFront, percentage);
}

PlayerStateOnBridge::BridgeState PlayerStateOnBridge::WantedDirection() const {
  // The thresholds are inclusive: at 0.5, an input of 0.5 walks to the back and -0.5 to the front.
  // Below that, mobileWalkEnabled keeps her going the way she faces.
  if (player->moveValueY >= InputThreshold()) return BridgeState::Back;
  if (player->moveValueY <= -InputThreshold()) return BridgeState::Front;
  if (!player->groundState->mobileWalkEnabled) return BridgeState::Idle;
  return facingFront ? BridgeState::Front : BridgeState::Back;
}

void PlayerStateOnBridge::ShowDirection(BridgeState direction) {
  player->characterAnimator->SetInt(bridgeState, int(direction));
}

void PlayerStateOnBridge::OnBridgeMovement() {
  const BridgeState direction = WantedDirection();
  ShowDirection(direction);
  if (direction == BridgeState::Idle) return;
  facingFront = direction == BridgeState::Front;
  // The enum value gives the sign: 1 follows the line from front to back, -1 goes against it. A
  // speed of 50 with a step of 0.02 seconds makes 1 unit.
  const float way = float(direction) * currentMovementSpeed * Time::PhysicsStep();
  const Vector3 next = Position() + (backPosition - frontPosition).Normalized() * way;
  // Keeps her on the line by comparing z, which requires the back to have the greater z. With the
  // back at z 10, a step from 9.5 to 10.5 puts her exactly on backPosition.
  Place(next.z >= backPosition.z ? backPosition : next.z <= frontPosition.z ? frontPosition : next);
}

// --- Its ends

bool PlayerStateOnBridge::IsAtOpenEnd() const {
  // An end whose trigger is inactive does not count, and the clamp in OnBridgeMovement then holds
  // her there.
  const bool isThere = facingFront ? Position().z <= frontPosition.z : Position().z >= backPosition.z;
  return isThere && (facingFront ? currentBridge->frontTrigger : currentBridge->backTrigger)
                        ->object->IsActiveInHierarchy();
}

void PlayerStateOnBridge::ReachEnd() {
  // Kept in a local because the end actions may take her out of this state, and ResetState clears
  // currentBridge.
  const Ref<Bridge> bridge = currentBridge;
  Place(facingFront ? frontPosition : backPosition);
  bridge->StoppedWalkingOnBridge();
  if (!player->isClone) facingFront ? bridge->ActivateFrontActions() : bridge->ActivateBackActions();
  // If the actions have already moved her elsewhere, neither the stairs nor the idle routine may
  // take her over.
  if (!IsAttached()) return;
  const Ref<VerticalStairs> stairs = facingFront ? bridge->frontConnectedStairs : bridge->backConnectedStairs;
  if (stairs && stairs->IsActiveAndEnabled()) {
    player->climbingStairsState->StartStairsMovement(stairs, facingFront, true);
  } else {
    StartRoutine(StopWalkingOnBridge());
  }
}

Routine PlayerStateOnBridge::StopWalkingOnBridge() {
  player->EnablePhysics();
  Show(YsraAnimator::idleAlert);
  // She passes through the transition state for the rest of the frame before she becomes idle.
  player->SetMovementState(State::MovementTransition);
  co_await EndOfFrame();
  player->SetMovementState(State::Idle);
}

}  // namespace VesperinYsra
