#include "game/world/lifts/Elevator.h"

#include "engine/animation/Animator.h"
#include "engine/scene/ContentCheck.h"
#include "game/camera/CameraInGame.h"
#include "game/scripting/EventAction.h"
#include "game/world/PlayerMoves.h"

namespace VesperinYsra {

COMPONENT(Elevator, Interactable) {
  FIELD(speed);
  FIELD(useTransition);
  FIELD(elevatorAnimator);
  FIELD(openDoorsAnimationName);
  FIELD(closeDoorsAnimationName);
  FIELD(doors);
  FIELD(playerZOffsetIntoElevator);
  FIELD(actionsOnEnter);
  FIELD(actionsOnExit);
  FIELD(actionsOnStartMoving);
  FIELD(actionsOnStopMoving);
  FIELD(faceRightAfterGoIn);
  FIELD(faceRightAfterGoOut);
  FIELD(targetPosition);
  FIELD(targetMarker);
  FIELD(movementPaused);
  OPERATION(UnPauseElevator);
  OPERATION(AttachPlayerToElevator);
  OPERATION(DetachPlayerFromElevator);
  STATE(IsMoving);
  STATE(IsAtTarget);
}
COMPONENT(LiftMover, Interactable) { FIELD(lift); }

static const ContentRule<LiftMover> callsALift([](const LiftMover&, ContentReport& report) {
  report.Need("lift");
});

namespace {

const AnimatorName turnInwards = YsraAnimator::State("Ysra_inwards_turn");
const AnimatorName walkIn = YsraAnimator::State("Ysra_elevator_run_back");
const AnimatorName turnOutwards = YsraAnimator::State("Ysra_outwards_turn");
const AnimatorName ride = YsraAnimator::State("Ysra_elevator_idle");
const AnimatorName walkOut = YsraAnimator::State("Ysra_elevator_run_front");
const AnimatorName stop = YsraAnimator::State("Ysra_elevator_run_front_stopmove");
const AnimatorName turnSideways = YsraAnimator::State("Ysra_trial_turn");

void CenterCamera() {
  if (CameraInGame::Instance) CameraInGame::Instance->ResetAdjustedOffsets();
}

}  // namespace

void Elevator::OnCreated() {
  Interactable::OnCreated();
  startPosition = transform->Position();
  if (targetMarker) targetPosition = targetMarker->Position();
}

// --- The move

void Elevator::StartActivation(Ref<PlayerBehaviour> caller) {
  if (isMoving || hold.IsHeld()) return;
  Interactable::StartActivation(caller);
  if (isMoving) return;  // its own actions have sent it off
  StartRoutine(useTransition ? WalkIn() : MoveElevator(false));
}

void Elevator::Indicate() {
  if (!isMoving) {
    Interactable::Indicate();
  } else if (indicating) {
    StopIndication();
  }
}

Routine Elevator::WalkIn() {
  hold.Take(*this, ActivatingPlayer());
  hold.Lock();
  if (co_await hold.WalkTo(transform->Position())) co_await MoveElevator(true);
}

// When she is taken away meanwhile, it finishes without her.
Routine Elevator::MoveElevator(bool withPlayer) {
  isMoving = true;
  if (withPlayer) {
    AttachPlayerToElevator();
    co_await ElevatorTransition(true);
  }
  move = {isAtTarget ? targetPosition : startPosition, isAtTarget ? startPosition : targetPosition};
  isBetweenStops = true;
  GameAction::ActivateAllGameActions(actionsOnStartMoving);
  co_await move.Run(transform, speed, &movementPaused);
  ReachStop();
  if (withPlayer) {
    if (hold.IsHeld()) co_await ElevatorTransition(false);
    DetachPlayerFromElevator();
  }
  FinishMove();
}

void Elevator::ReachStop() {
  transform->SetPosition(move.to);
  isBetweenStops = false;
  isAtTarget = !isAtTarget;
  GameAction::ActivateAllGameActions(actionsOnStopMoving);
}

void Elevator::PutAtOtherStop() {
  GameAction::ActivateAllGameActions(actionsOnStartMoving);
  move.to = isAtTarget ? startPosition : targetPosition;
  ReachStop();
}

void Elevator::FinishMove() {
  ElevatorArrived(*this);
  isMoving = false;
}

// It is never left between its stops, and those who wait for it go on.
void Elevator::OnDisabled() {
  StopAllRoutines();
  if (!isMoving || IsDestroyed()) return;
  if (!hold.IsHeld()) LeavePlayerBehind(*transform);  // in a cabin she goes with it
  if (isBetweenStops) ReachStop();
  hold.Interrupt();
  FinishMove();
}

void Elevator::PauseElevator(float yPosition) {
  movementPaused = true;
  transform->SetPosition(Vector2{transform->Position().x, yPosition});
  const float rise = move.to.y - move.from.y;
  move.progress = rise == 0 ? 0 : Clamp01((yPosition - move.from.y) / rise);
}

// --- The player

void Elevator::AttachPlayerToElevator() {
  if (!hold.IsHeld()) hold.Take(*this, ActivatingPlayer());
  hold.BeginTransition();
  hold.SetParent(transform);
  hold.DisablePhysics();
  hold.OnInterrupted([this] { steps.Stop(); });
}

Routine Elevator::ElevatorTransition(bool goingIn) {
  CenterCamera();
  if (!elevatorAnimator) co_return;
  const Ref<PlayerBehaviour> player = ActivatingPlayer();
  if (goingIn) player->characterAnimator->SetTrigger(YsraAnimator::toIdle);
  GameAction::ActivateAllGameActions(goingIn ? actionsOnEnter : actionsOnExit);
  co_await PlayToEnd(elevatorAnimator, openDoorsAnimationName);
  if (hold.IsHeld()) co_await Restart(steps, goingIn ? StepIn(player) : StepOut(player));
  co_await PlayToEnd(elevatorAnimator, closeDoorsAnimationName);
}

Routine Elevator::StepIn(Ref<PlayerBehaviour> player) {
  co_await TurnPlayer(player, faceRightAfterGoIn);
  SetPlayerDepth(*player, doors->Position().z + playerZOffsetIntoElevator);
  co_await PlayInOrder(player, {turnInwards, walkIn, turnOutwards});
  player->characterAnimator->Play(ride);
}

Routine Elevator::StepOut(Ref<PlayerBehaviour> player) {
  co_await PlayInOrder(player, {walkOut, stop});
  SetPlayerDepth(*player, doors->Position().z - playerZOffsetIntoElevator);
  player->characterAnimator->Play(turnSideways);
  if (player->facingRight != faceRightAfterGoOut) player->SetFlip(true);
}

// --- The call button

void LiftMover::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  if (!lift || !lift->IsActiveAndEnabled()) return;  // it does not come
  lift->ElevatorArrived.Add(this, &LiftMover::Lift_LiftArrived);
  ObjectIsActive(true);
}

void LiftMover::Lift_LiftArrived(Elevator& elevator) {
  elevator.ElevatorArrived.Remove(this, &LiftMover::Lift_LiftArrived);
  ObjectIsInactive(true);
}

}  // namespace VesperinYsra
