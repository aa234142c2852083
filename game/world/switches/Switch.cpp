#include "game/world/switches/Switch.h"

#include "engine/animation/AnimatorNeeds.h"
#include "engine/object/TypeTable.h"
#include "game/common/InputNames.h"
#include "game/scripting/EventAction.h"
#include "game/world/PlayerMoves.h"

namespace VesperinYsra {

COMPONENT(Switch, HeldActuator) {
  FIELD(playerFacingLeftPosition);
  FIELD(playerFacingRightPosition);
  FIELD(switchBase);
  FIELD(switchAnimator);
  FIELD(switchIsUp);
  FIELD(downIsPowered);
  FIELD(actionsOnGrabbed);
  FIELD(actionsOnReleased);
  FIELD(actionsOnPulledUp);
  FIELD(triggerWhenReceivingPower);
  FIELD(actionsOnPulledDown);
  FIELD(triggerWhenLosingPower);
  FIELD(poweredOffActionsOnPulledUp);
  FIELD(poweredOffActionsOnPulledDown);
  FIELD(connectedSwitches);
  OPERATION(SimulateActivateSwitch);
  OPERATION(SimulateDeactiateSwitch);
  STATE(IsOn);
}

namespace {

AnimatorNeeds<Switch> handle(&Switch::switchAnimator);
const AnimatorName isUp = handle.Parameter("IsUp");
const AnimatorName interrupt = handle.Parameter("Interrupt");
const AnimatorName letGo = YsraAnimator::Parameter("SwitchInterrupt");

/// What belongs to one position of the handle.
struct Position {
  AnimatorName set, pull;                ///< triggers of the handle that lead there
  AnimatorName grab, undoGrab, holding;  ///< her states there …
  AnimatorName pullStart, pullEnd;       ///< … and on the way there
};
const Position top{handle.Parameter("SetUp"),
                   handle.Parameter("PullUp"),
                   YsraAnimator::State("Ysra_switch_top_trans_in"),
                   YsraAnimator::State("Ysra_switch_top_trans_out"),
                   YsraAnimator::State("Ysra_switch_top_idle"),
                   YsraAnimator::State("Ysra_switch_pull_up_start"),
                   YsraAnimator::State("Ysra_switch_pull_up_end")};
const Position bottom{handle.Parameter("SetDown"),
                      handle.Parameter("PullDown"),
                      YsraAnimator::State("Ysra_switch_bottom_trans_in"),
                      YsraAnimator::State("Ysra_switch_bottom_trans_out"),
                      YsraAnimator::State("Ysra_switch_bottom_idle"),
                      YsraAnimator::State("Ysra_switch_pull_down_start"),
                      YsraAnimator::State("Ysra_switch_pull_down_end")};

const Position& At(bool up) { return up ? top : bottom; }

}  // namespace

void Switch::OnFirstFrame() {
  disableColliderOnActive = false;
  ShowPosition();
  AnnounceState(IsOn());
}

void Switch::ShowPosition() {
  switchAnimator->ResetAllTriggers();
  switchAnimator->SetTrigger(At(switchIsUp).set);
  switchAnimator->SetBool(isUp, switchIsUp);
}

void Switch::ShowPull(bool up) {
  switchAnimator->ResetTrigger(At(!up).pull);
  switchAnimator->SetTrigger(At(up).pull);
}

// --- Changing position

void Switch::SetOn(bool on) {
  if (IsOn() == on) return;
  TurnHandle();
  FollowHandle();
}

void Switch::TurnHandle() {
  switchIsUp = !switchIsUp;
  switchAnimator->SetBool(isUp, switchIsUp);
}

void Switch::FollowHandle() {
  if (!ActuatorIsPowered) return;
  if (ActuatorIsPowered()) {
    AnnounceState(IsOn());
  } else {
    activated = IsOn();
  }
  if (!DeferStateActions()) RunActionsOfState();
}

void Switch::RunActionsOfState() {
  if (ActuatorIsPowered()) {
    GameAction::ActivateAllGameActions(IsOn() ? actionsOnPulledDown : actionsOnPulledUp);
  } else {
    GameAction::ActivateAllGameActions(IsOn() ? poweredOffActionsOnPulledDown : poweredOffActionsOnPulledUp);
  }
}

void Switch::UpdateSwitchState(bool IsUp) {
  const std::vector<Ref<Switch>> others = connectedSwitches;
  const bool turns = switchIsUp != IsUp;
  // All handles first: what one of them starts may save the game.
  if (turns) TurnHandle();
  for (const Ref<Switch>& other : others) {
    if (other) other->TurnHandle();
  }
  if (turns) FollowHandle();
  for (const Ref<Switch>& other : others) {
    if (!other) continue;
    other->FollowHandle();
    other->ShowPull(other->switchIsUp);
  }
}

void Switch::SimulateActivateSwitch() {
  if (IsOn()) return;
  ShowPull(!downIsPowered);
  UpdateSwitchState(!downIsPowered);
}

void Switch::SimulateDeactiateSwitch() {
  if (!IsOn()) return;
  ShowPull(downIsPowered);
  UpdateSwitchState(downIsPowered);
  if (movingToPosition) {
    InterruptMovingToPosition();
  } else if (grabbing) {
    InterruptGrabbing();
  } else if (playerInPosition) {
    InterruptInPosition();
  }
}

void Switch::Put(bool on) {
  SetOn(on);
  ShowPosition();
}

void Switch::ReceivedPower() {
  if (activated && triggerWhenReceivingPower && !DeferPowerActions()) {
    GameAction::ActivateAllGameActions(actionsOnPulledDown);
  }
}

void Switch::LostPower() {
  if (activated && triggerWhenLosingPower && !DeferPowerActions()) {
    GameAction::ActivateAllGameActions(actionsOnPulledUp);
  }
}

// --- Operated by the player

void Switch::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  if (hold.IsHeld()) return;
  TakePlayer(caller, disableColliderOnActive);
  caller->characterAnimator->ResetTrigger(letGo);
  switchAnimator->ResetTrigger(interrupt);
  isFinishingMove = false;
  atFacingRight = caller->transform->Position().x < switchBase->Position().x;
  WalkToHandle((atFacingRight ? playerFacingRightPosition : playerFacingLeftPosition)->Position());
}

void Switch::PlayerArrived() {
  hold.BeginTransition();
  playerInPosition = true;
  Restart(operation, GrabHandle());
}

Routine Switch::GrabHandle() {
  co_await TurnPlayer(ActivatingPlayer(), atFacingRight);
  co_await Grab(At(switchIsUp).grab, At(switchIsUp).undoGrab);
  GameAction::ActivateAllGameActions(actionsOnGrabbed);
  if (!playerInPosition) co_return;
  co_await ActivatingPlayer()->PlayAnimation(At(switchIsUp).holding, 0.0f);
  canMoveHandle = true;
}

void Switch::FollowStick() {
  if (canMoveHandle && StickDirection(InputNames::vertical) == (switchIsUp ? -1 : 1)) {
    Restart(operation, MoveHandle(!switchIsUp));
  }
}

Routine Switch::MoveHandle(bool up) {
  const Ref<PlayerBehaviour> player = ActivatingPlayer();
  canMoveHandle = false;
  ShowPull(up);
  if (!co_await player->PlayAnimation(At(up).pullStart, 0.0f)) co_return InterruptInPosition();
  isFinishingMove = true;
  UpdateSwitchState(up);
  if (hold.IsHeld()) co_await player->PlayAnimation(At(up).pullEnd, 0.0f);
  isFinishingMove = false;
  if (!playerInPosition) co_return;
  co_await player->PlayAnimation(At(up).holding, 0.0f);
  canMoveHandle = true;
}

void Switch::InterruptInPosition() {
  playerInPosition = canMoveHandle = false;
  if (!isFinishingMove) operation.Stop();
  operation = StartRoutine(ReleaseHandle(isFinishingMove ? operation : RoutineHandle()));
}

Routine Switch::ReleaseHandle(RoutineHandle lastMove) {
  if (lastMove.IsRunning()) co_await lastMove;
  switchAnimator->SetTrigger(interrupt);
  ActivatingPlayer()->SetFlip(false);
  co_await ActivatingPlayer()->PlayAnimation(letGo, false);
  hold.Release();
  GameAction::ActivateAllGameActions(actionsOnReleased);
  ActionCompleted();
}

void Switch::PlayerWasLost() {
  StopAllRoutines();
  if (switchAnimator) switchAnimator->SetTrigger(interrupt);
}

}  // namespace VesperinYsra
