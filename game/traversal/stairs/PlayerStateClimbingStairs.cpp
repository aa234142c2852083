#include "game/traversal/stairs/PlayerStateClimbingStairs.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "game/common/InputNames.h"
#include "game/common/YsraAnimator.h"
#include "game/core/GameManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/player/states/PlayerStateZuvi.h"
#include "game/rendering/sorting/RuntimeSpriteSorter.h"
#include "game/scripting/EventAction.h"
#include "game/services/achievements/AchievementManager.h"
#include "game/services/input/InputManager.h"
#include "game/traversal/Markers.h"
#include "game/traversal/bridges/Bridge.h"
#include "game/traversal/stairs/VerticalStairs.h"
#include "game/world/platforms/Platform_PressurePlate.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

COMPONENT(PlayerStateClimbingStairs, TraversalState) {
  FIELD(initialZValue);
  FIELD(stepsOffsetY);
  FIELD(initialStepOffsetY);
  FIELD(stepHeight);
  FIELD(stairMovementInputThreshold);
  FIELD(stairMovementInputThresholdMobile);
  FIELD(upperStepIndexThreshold);
  FIELD(lowerStepIndexThreshold);
  STATE(goingUp);
  STATE(currentStairs);
  STATE(currentStepIndex);
  STATE(endingStairsMovement);
}

namespace {

/// The clips of one direction on one kind of flight.
struct DirectionClips {
  AnimatorName enter, stepRight, stepLeft, stop, stand, start;
  AnimatorName standAtEnd, leaveEnd;  ///< of the end that it leads to
};

DirectionClips ClipsNamed(const char* enter, const char* stepRight, const char* stepLeft, const char* stop,
                          const char* stand, const char* start, const char* standAtEnd,
                          const char* leaveEnd) {
  using YsraAnimator::State;
  return {State(enter), State(stepRight), State(stepLeft),   State(stop),
          State(stand), State(start),     State(standAtEnd), State(leaveEnd)};
}

const DirectionClips upFromBehind =
    ClipsNamed("Ysra_stairs_back_up_start", "Ysra_stairs_back_up_right", "Ysra_stairs_back_up_left",
               "Ysra_stairs_back_up_stopmove", "Ysra_stairs_back_up_idle", "Ysra_stairs_back_up_startmove",
               "Ysra_stairs_back_end_idle", "Ysra_stairs_back_up_end");
const DirectionClips downFromFront =
    ClipsNamed("Ysra_stairs_front_down_start", "Ysra_stairs_front_down_right", "Ysra_stairs_front_down_left",
               "Ysra_stairs_front_down_stopmove", "Ysra_stairs_front_down_idle",
               "Ysra_stairs_front_down_startmove", "Ysra_talk_front", "Ysra_stairs_front_down_end");
const DirectionClips upFromFront =
    ClipsNamed("Ysra_stairs_front_up_start", "Ysra_stairs_front_up_right", "Ysra_stairs_front_up_left",
               "Ysra_stairs_front_up_stopmove", "Ysra_stairs_front_up_idle", "Ysra_stairs_front_up_startmove",
               "Ysra_talk_front", "Ysra_stairs_front_down_end");
const DirectionClips downFromBehind =
    ClipsNamed("Ysra_stairs_back_down_start", "Ysra_stairs_back_down_right", "Ysra_stairs_back_down_left",
               "Ysra_stairs_back_down_stopmove", "Ysra_stairs_back_down_idle",
               "Ysra_stairs_back_down_startmove", "Ysra_stairs_back_end_idle", "Ysra_stairs_back_down_end");

const DirectionClips& ClipsOf(const VerticalStairs& stairs, bool up) {
  if (stairs.climbOppositeSide) return up ? upFromFront : downFromBehind;
  return up ? upFromBehind : downFromFront;
}

constexpr int fewestStepsForLastOne = 4;  ///< a shorter flight ends without the last step down

InputEmulation::ActionRef PressOf(std::string_view action) {
  using Action = InputEmulation::Action;
  return std::make_shared<Action>(Action::InputType::Press, std::string(action), 0, 1);
}

}  // namespace

void PlayerStateClimbingStairs::OnCreated() {
  emulatedJumpInput = PressOf(InputNames::jump);
  emulatedInteractInput = PressOf(InputNames::interact);
}

void PlayerStateClimbingStairs::StartStairsMovement(Ref<VerticalStairs> verticalStairs, bool upperTrigger,
                                                    bool ignoreInitialMovement) {
  player->SetFlip(false);
  currentStairs = verticalStairs;
  player->SetMovementState(State::ClimbingStairs);
  player->DisablePhysics();  // a bridge that she has just left has switched it on
  endingStairsMovement = false;
  ExitPlatform();
  if (WatchMarker()) StartRoutine(StairMovement(upperTrigger, ignoreInitialMovement));
}

void PlayerStateClimbingStairs::StartState() {
  player->FreezeXPosition();
  Attach(currentStairs);
  if (!currentStairs) return;
  CalculateSteps();
  AssignCameraSpeeds(currentStairs->cameraFollowSpeedX, currentStairs->cameraFollowSpeedY,
                     currentStairs->cameraFollowSpeedZ);
  currentStairs->StartedClimbing(player);
}

void PlayerStateClimbingStairs::ResetState() {
  Detach();
  StopAllRoutines();
  ResetCameraSpeeds();
  endingStairsMovement = false;
  player->EnablePhysics();
  const Ref<RuntimeSpriteSorter> sorter = player->GetComponent<RuntimeSpriteSorter>();
  if (sorter && (!currentStairs || currentStairs->snapSorting)) sorter->isEnabled = true;
  if (currentStairs) {
    currentStairs->ResetVariables();
    currentStairs->StopStairMovement();
  }
  currentStairs = nullptr;
  stepPoints.clear();
}

bool PlayerStateClimbingStairs::AllowsInteraction() const {
  return InputManager::Instance && InputManager::Instance->ContainsEmulatedInput(emulatedInteractInput);
}

// --- Her place, and what the stick asks for

void PlayerStateClimbingStairs::CalculateSteps() { stepPoints = currentStairs->StepsFor(*this); }

void PlayerStateClimbingStairs::SetStairsPosition() {
  Place(Position().x, stepPoints.at(size_t(std::clamp(currentStepIndex, 0, Count() - 1))).y);
  CalculateZPosition();
}

void PlayerStateClimbingStairs::CalculateZPosition() {
  const VerticalStairs& stairs = *currentStairs;
  if (!stairs.useZTarget) return;
  const Vector3 place = Position();
  const float down =
      Markers::PartOfWay(stepPoints.front().y, stairs.lowerTrigger->transform->Position().y, place.y);
  Place({place.x, place.y, Lerp(stairs.upperZTarget, stairs.lowerZTarget, down)});
}

void PlayerStateClimbingStairs::GoToStep(int index) {
  currentStepIndex = index;
  SetStairsPosition();
}

void PlayerStateClimbingStairs::SnapToNearestStep() { GoToStep(NearestOf(stepPoints)); }

void PlayerStateClimbingStairs::StairsMovement() {
  const PlayerStateGrounded& ground = *player->groundState;
  if (std::abs(player->moveValueY) <= InputThreshold() && !ground.mobileWalkEnabled) return;
  const float way = player->moveValueY * ground.moveTransitionMaxVelocityX * Time::PhysicsStep();
  player->rigidBody2D->MoveTo(player->rigidBody2D->Position() + Vector2{0, way});
}

float PlayerStateClimbingStairs::InputThreshold() const {
  return UsesTouch() ? stairMovementInputThresholdMobile : stairMovementInputThreshold;
}

bool PlayerStateClimbingStairs::GoingUp() const {
  return !player->PlayerLocked() && PushesVertically(1, InputThreshold(), goingUp);
}

bool PlayerStateClimbingStairs::GoingDown() const {
  return !player->PlayerLocked() && PushesVertically(-1, InputThreshold(), !goingUp);
}

// --- On the flight

Routine PlayerStateClimbingStairs::StairMovement(bool startUpper, bool ignoreInitialMovement) {
  co_await Enter(startUpper, ignoreInitialMovement);
  rightLeg = currentStairs->climbOppositeSide;
  wantsUp = goingUp = !startUpper;
  for (bool initialStepUp = goingUp;; initialStepUp = false) {
    SetStairsPosition();
    if (GoingDown() && !initialStepUp) {
      co_await StepDown();
    } else if (GoingUp() || initialStepUp) {
      co_await StepUp();
    } else {
      co_await StandOnStep();
    }
    if (goingUp != wantsUp) (wantsUp ? ChangedDirectionUp : ChangedDirectionDown)();
    goingUp = wantsUp;
    co_await NextFrame();
  }
}

Routine PlayerStateClimbingStairs::Enter(bool startUpper, bool ignoreInitialMovement) {
  const bool opposite = currentStairs->climbOppositeSide;
  if (ignoreInitialMovement) {
    SnapToNearestStep();
  } else {
    GoToStep(!startUpper ? Count() - 1 : opposite ? 0 : 1);
    co_await Play(ClipsOf(*currentStairs, !startUpper).enter);
  }
  if (!startUpper) {
    ChangedDirectionUp();
    co_return;
  }
  GoToStep(std::max(currentStepIndex, 1));
  const DirectionClips& down = ClipsOf(*currentStairs, false);
  co_await Play(opposite ? down.stepLeft : down.stepRight);
  GoToStep(currentStepIndex + 1);
  ChangedDirectionDown();
}

Routine PlayerStateClimbingStairs::PlayStep(bool up) {
  const DirectionClips& clips = ClipsOf(*currentStairs, up);
  return Play(rightLeg ? clips.stepRight : clips.stepLeft);
}

Routine PlayerStateClimbingStairs::Step(bool up) {
  wantsUp = up;
  RequestSound(up ? Sound::GoingUpTheStairs : Sound::GoingDownTheStairs);
  currentStepIndex += up ? -1 : 1;
  if (!PassStep(up)) co_return;
  (up ? StartGoingUp : StartGoingDown)();
  co_await PlayStep(up);
  rightLeg = !rightLeg;
  if (AchievementManager::Instance) AchievementManager::Instance->RegisterStairStep();
}

bool PlayerStateClimbingStairs::PassStep(bool up) {
  if (up) {
    currentStairs->TriggerActionsOnReachedStepUp(currentStepIndex);
  } else {
    currentStairs->TriggerActionsOnReachedStepDown(currentStepIndex);
  }
  return WatchMarker();
}

Routine PlayerStateClimbingStairs::StepDown() {
  const bool turned = goingUp;
  if (turned) GoToStep(currentStepIndex + 1);
  co_await Step(false);
  if (currentStepIndex < Count() - 1) co_return;
  SetStairsPosition();
  const bool isDown = Count() < fewestStepsForLastOne || (turned && currentStepIndex != Count() - 1);
  if (!isDown) co_await PlayStep(false);
  ArriveAtEnd(false);
}

Routine PlayerStateClimbingStairs::StepUp() {
  if (!goingUp) GoToStep(currentStepIndex - 1);
  co_await Step(true);
  if (currentStepIndex > 0) co_return;
  SetStairsPosition();
  if (PassStep(true)) ArriveAtEnd(true);
}

Routine PlayerStateClimbingStairs::StandOnStep() {
  StartIdle();
  co_await Play(ClipsOf(*currentStairs, wantsUp).stop);
  Show(ClipsOf(*currentStairs, wantsUp).stand);
  while (!GoingUp() && !GoingDown()) co_await NextFrame();

  wantsUp = !GoingDown();
  if (wantsUp != goingUp) {
    GoToStep(currentStepIndex + (wantsUp ? -1 : 1));
    if (wantsUp ? currentStepIndex <= 0 : currentStepIndex >= Count() - 1) {
      if (!PassStep(wantsUp)) co_return;
      if (!wantsUp && currentStepIndex < Count()) co_await PlayStep(false);
      ArriveAtEnd(wantsUp);
      co_return;
    }
  }
  co_await Play(ClipsOf(*currentStairs, wantsUp).start);
  rightLeg = wantsUp != currentStairs->climbOppositeSide;
}

void PlayerStateClimbingStairs::ArriveAtEnd(bool top) {
  StopAllRoutines();
  StartRoutine(ReachedStairEnd(top));
}

// --- At its ends

Ref<VerticalStairsTrigger> PlayerStateClimbingStairs::End(bool top) const {
  return top ? currentStairs->upperTrigger : currentStairs->lowerTrigger;
}

Routine PlayerStateClimbingStairs::ReachedStairEnd(bool top) {
  const Ref<Bridge> bridge = End(top)->connectedBridge;
  if (bridge && bridge->IsActiveAndEnabled()) {
    bridge->SetActivatingPlayer(player);
    top ? bridge->ArrivedAtFront(*player) : bridge->ArrivedAtBack(*player);
    co_return;
  }
  StartIdle();
  endingStairsMovement = true;
  endingOnTop = top;
  top ? currentStairs->SnapAtTop() : currentStairs->SnapAtBottom();
  Show(ClipsOf(*currentStairs, top).standAtEnd);
  EnterPlatform();
  if (!WatchMarker()) co_return;
  co_await (End(top)->object->IsActiveSelf() ? WaitAtOpenEnd(top) : WaitAtClosedEnd(top));
}

bool PlayerStateClimbingStairs::IsHeldAtEnd() const {
  return GameManager::IsTimeFrozen() || player->PlayerMovementLocked();
}

Routine PlayerStateClimbingStairs::WaitAtOpenEnd(bool top) {
  const bool faceRight = currentStairs->faceRightOnExit;
  for (float waited = 0; waited < currentStairs->stairEndWaitTime;) {
    while (IsHeldAtEnd()) co_await NextFrame();
    waited += Time::Delta();
    if (player->zuvi && player->zuvi->active && Pressed(InputNames::zuvi)) {
      co_await EndTransition(top, faceRight);
      // The Zuvi may refuse, and then she stands.
      player->SetMovementState(State::Idle);
      if (!IsHeldAtEnd()) player->zuviState->StartUsingZuvi();
      co_return;
    }
    if (Pressed(InputNames::jump)) {
      co_await EndTransition(top, faceRight);
      if (!IsHeldAtEnd()) InputManager::Instance->RegisterEmulatedInput(emulatedJumpInput);
      player->SetMovementState(State::Idle);
      co_return;
    }
    if (Pressed(InputNames::interact)) {
      co_await EndTransition(top, faceRight);
      if (!IsHeldAtEnd()) InputManager::Instance->RegisterEmulatedInput(emulatedInteractInput);
      player->characterAnimator->SetTrigger(YsraAnimator::toIdle);
      player->SetMovementState(State::Idle);
      player->DelayFrame = false;  // the press lasts for this frame only
      co_return;
    }
    if (std::abs(player->moveValueX) > player->groundState->walkThreshold) {
      co_await WalkOff(top, player->moveValueX > 0);
      co_return;
    }
    if (TurnsBack(top)) {
      co_await ClimbBack(top);
      co_return;
    }
    co_await NextFrame();
  }
  co_await WalkOff(top, faceRight);
}

Routine PlayerStateClimbingStairs::WaitAtClosedEnd(bool top) {
  while (!End(top)->object->IsActiveSelf() || IsHeldAtEnd()) {
    if (!IsHeldAtEnd() && TurnsBack(top)) {
      co_await ClimbBack(top);
      co_return;
    }
    co_await NextFrame();
  }
  co_await WalkOff(top, currentStairs->faceRightOnExit);
}

bool PlayerStateClimbingStairs::TurnsBack(bool top) const {
  return PushesVertically(top ? -1 : 1, InputThreshold(), false);
}

Routine PlayerStateClimbingStairs::ClimbBack(bool top) {
  co_await Play(ClipsOf(*currentStairs, top).leaveEnd);
  StartStairsMovement(currentStairs, top, false);
}

Routine PlayerStateClimbingStairs::WalkOff(bool top, bool faceRight) {
  currentStairs->StopReverbInterpolation();
  co_await EndTransition(top, faceRight);
  player->SetMovementState(State::Idle);
}

Routine PlayerStateClimbingStairs::EndTransition(bool top, bool faceRight) {
  endingStairsMovement = false;
  Face(faceRight);
  co_await Play(ClipsOf(*currentStairs, top).leaveEnd);
  GameAction::ActivateAllGameActions(top ? End(top)->activateWhenReachedTop
                                         : End(top)->activateWhenReachedBottom);
  player->DelayFrame = true;
}

void PlayerStateClimbingStairs::EnterPlatform() {
  player->CheckForGround(true, true);
  const Ref<Collider2D> ground = player->CurrentGround();
  const Ref<Platform_PressurePlate> plate = ground ? ground->GetComponent<Platform_PressurePlate>() : nullptr;
  if (plate) plate->OnPlatformEnter(player);
}

void PlayerStateClimbingStairs::ExitPlatform() {
  if (player->currentPlatform) player->currentPlatform->OnPlatformExit(player);
}

}  // namespace VesperinYsra
