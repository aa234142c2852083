#include "engine/animation/Animator.h"
#include "game/common/YsraAnimator.h"
#include "game/core/Clocks.h"
#include "game/npc/characters/StaticNPC.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"
#include "game/services/achievements/AnalyticsManager.h"
#include "game/services/input/InputManager.h"
#include "game/zuvi/device/Zuvi.h"
#include "game/zuvi/device/ZuviSounds.h"
#include "game/zuvi/targets/IZuviTarget.h"
#include "game/zuvi/view/ZuviView.h"

// Distilling, instilling and control. Targets and hooks run designers' actions, any of which may end the use
// of the Zuvi: a step that follows such a call asks `transferIsOpen` before it moves anima.

namespace VesperinYsra {

namespace {
const AnimatorName targetAngle = YsraAnimator::Parameter("ZuviTargetAngle");
constexpr float transferVibration = 0.1f, holdingVibration = 0.02f;

void Run(const Ref<EventAction>& hook) { GameAction::ActivateAllGameActions(hook); }

/// A machine or a script has emptied what she distills, or filled what she instills.
bool HasNothingToMove(const IZuviTarget& target, bool distills) {
  using enum Zuvi::ZuviTargetState;
  const Zuvi::ZuviTargetState can = target.GetZuviTargetState();
  return distills ? can == Instillable || can == InstillableWindUp
                  : can == Distillable || can == DistillableWindUp;
}
}  // namespace

// --- The request

void Zuvi::StartTransfer(IZuviTarget& target) {
  if (transferIsOpen) return;
  FinishScriptedChange();
  using enum ZuviTargetState;
  const ZuviTargetState can = target.GetZuviTargetState();
  if (can == Locked) return target.TransferStarted(*this);
  const bool distills = can == Distillable || can == DistillableWindUp;
  if (distills && animaAmount == AnimaAmount::Full) return Run(actionsOnZuviFull);
  if (!distills && animaAmount == AnimaAmount::Empty) return Run(actionsOnNotEnoughAnima);

  zuviTarget = target;
  transferIsOpen = true;
  followsWindUp = can == DistillableWindUp || can == InstillableWindUp;
  if (can == Controllable) {
    StartControl(target);
  } else if (followsWindUp) {
    ZuviWindUp(target);
  } else {
    StartImmediateTransfer(target, distills);
  }
  StopSound(ZuviSounds::hoverLoop);
  PlaySound(ZuviSounds::select);
}

void Zuvi::StartImmediateTransfer(IZuviTarget& target, bool distills) {
  SetState(distills ? ZuviState::Distilling : ZuviState::Instilling);
  StopAnimaVision(false);
  if (transferIsOpen) target.TransferStarted(*this);
  if (!transferIsOpen) return;
  SetAnimaAmount(distills ? AnimaAmount::Full : AnimaAmount::Empty, target.GetTransferTime());
  if (!distills) {
    const auto person = target.TargetComponent().GetComponent<StaticNPC>();
    person && person->useReviveEffect ? StartAnimaParticleShooterOffsetScreen() : StartAnimaParticleShooter();
  }
  InputManager::Instance->Vibrate(transferVibration);
  Run(distills ? actionsOnDistillStart : actionsOnInstillStart);
}

void Zuvi::StartControl(IZuviTarget& target) {
  SetState(ZuviState::Controlling);
  ControlStarted(*this);
  if (!transferIsOpen) return;
  InputManager::Instance->Vibrate(holdingVibration);
  PlayControlSoundLoop();
  target.TransferStarted(*this);
  Run(actionsOnControlStart);
}

void Zuvi::PlayControlSoundLoop() { PlaySound(ZuviSounds::startControlLoop); }
void Zuvi::StopControlSoundLoop() { PlaySound(ZuviSounds::stopControlLoop); }

// --- Winding up

void Zuvi::ZuviWindUp(IZuviTarget& target) {
  InputManager::Instance->Vibrate(holdingVibration);
  currentZuviWindUp = StartRoutine(WindUp(target));
  Run(actionsOnWindUpStart);
}

Routine Zuvi::WindUp(Ref<IZuviTarget> target) {
  SetState(ZuviState::WindingUp);
  StartScaleAnimaTransferRing(*target);
  co_await WaitForSecondsFrozenUnscaled(target->GetTransferTime());
  if (!target) co_return;
  StopAnimaVision(false);
  if (!transferIsOpen) co_return;

  const ZuviTargetState can = target->GetZuviTargetState();
  const bool distills = can == ZuviTargetState::DistillableWindUp;
  // A target that was filled or emptied meanwhile has nothing to give or no room left.
  const bool amountFits = animaAmount == (distills ? AnimaAmount::Empty : AnimaAmount::Full);
  if ((distills || can == ZuviTargetState::InstillableWindUp) && amountFits) {
    SetState(distills ? ZuviState::Distilling : ZuviState::Instilling);
    SetAnimaAmount(distills ? AnimaAmount::Full : AnimaAmount::Empty, afterWindUpFillTime);
    Run(distills ? actionsAfterWindUpDistill : actionsAfterWindUpInstill);
  }
  if (!transferIsOpen) co_return;
  InputManager::Instance->Vibrate(transferVibration);
  target->TransferStarted(*this);
}

void Zuvi::StopCurrentZuviWindUp() {
  currentZuviWindUp.Stop();
  StopScaleAnimaTransferRing();
  Run(actionsOnWindUpInterrupt);
}

// --- The amount changes

void Zuvi::SetAnimaAmount(AnimaAmount targetAmount, float transferTime) {
  // A script may hurry a transfer, but one the other way would add a spark or lose it.
  if (IsTransferring() && targetAmount == animaAmount) InterruptTransfer(zuviTarget, true);
  currentAnimaTransfer.Stop();
  arrivingAmount.reset();
  if (!IsTransferring()) arrivingAmount = targetAmount;
  pauseTransfer = false;
  if (zuviTarget) {
    const bool wasOpen = transferIsOpen;
    TurnTo(zuviTarget->GetTransferPoint().Position().x);
    CalculateHeightAngle();
    TransferStartedEvent(int(targetAmount));
    if (wasOpen && !transferIsOpen) return;
  }
  ShowAmount(targetAmount, transferTime);
  StartAnimaParticleShooter();
  currentAnimaTransfer = StartRoutine(ChangeAmount(targetAmount, transferTime));
}

void Zuvi::TurnTo(float x) {
  PlayerBehaviour& player = *PlayerBehaviour::Instance;
  const float way = x - player.transform->Position().x;
  if (player.facingRight ? way < 0 : way > 0) player.FlipCharacter();
}

void Zuvi::CalculateHeightAngle() {
  if (!zuviTarget) return;
  const Vector2 way = zuviTarget->GetTransferPoint().Position() - zuviPosition->Position();
  PlayerBehaviour::Instance->characterAnimator->SetFloat(targetAngle, way.Normalized().y);
}

Routine Zuvi::ChangeAmount(AnimaAmount targetAmount, float transferTime) {
  for (float progress = 0; progress < 1;) {
    if (!pauseTransfer) progress += Progress(Time::Delta(), transferTime);
    co_await NextFrame();
  }
  if (IsTransferring()) {
    if (!zuviTarget || HasNothingToMove(*zuviTarget, state == ZuviState::Distilling)) co_return;
    arrivingAmount = targetAmount;
    CompleteTransfer(*zuviTarget);
    InputManager::Instance->StopVibration();
  }
  StoreAmount(targetAmount);
}

void Zuvi::StoreAmount(AnimaAmount amount) {
  animaAmount = amount;
  arrivingAmount.reset();
  AnimaTransferComplete(*this);
  Run(amount == AnimaAmount::Full ? actionsOnZuviBecameFull : actionsOnZuviBecameEmpty);
}

void Zuvi::FinishScriptedChange() {
  if (!arrivingAmount || IsTransferring()) return;
  currentAnimaTransfer.Stop();
  StoreAmount(*arrivingAmount);
}

// --- The end

void Zuvi::CompleteTransfer(IZuviTarget& target) {
  transferIsOpen = false;
  const std::string& name = target.TargetComponent().object->name;
  const ZuviTargetState can = target.GetZuviTargetState();
  if (can == ZuviTargetState::Distillable) {
    Run(actionsOnDistillCompleted);
    AnalyticsManager::SendEvent("DistilledHollowkin", "Name", name);
  } else if (can == ZuviTargetState::Instillable) {
    Run(actionsOnInstillCompleted);
    SpawnReviveEffect(target);
    AnalyticsManager::SendEvent("RevivedHollowkin", "Name", name);
  }
  target.TransferCompleted(*this);
  StopAnimaParticleShooterOffScreen();
  StopAnimaParticleShooter();
  zuviTarget = nullptr;
  EndUse(false);
  if (const Ref<ZuviView> view = View()) view->MoveZuviOut(currentZuviStayTime, false);
  Run(actionsOnTransferCompletion);
}

void Zuvi::StopTransfer(IZuviTarget& target) {
  if (!(IsTransferring() && followsWindUp)) InterruptTransfer(target, true);
}

void Zuvi::InterruptTransfer(Ref<IZuviTarget> target, bool endsUse) {
  if (!std::exchange(transferIsOpen, false)) return;
  // By the Zuvi's own state: a script may have changed that of the target meanwhile.
  if (IsTransferring()) {
    const bool distilled = state == ZuviState::Distilling;
    currentAnimaTransfer.Stop();
    if (endsUse) EndUse(false);
    UpdateAnimaGraphics();
    TransferStoppedEvent();
    Run(distilled ? actionsOnDistillStopped : actionsOnInstillStopped);
  } else if (state == ZuviState::Controlling) {
    SetState(ZuviState::Scanning);
    ControlStopped(*this);
    StopControlSoundLoop();
    Run(actionsOnControlExit);
  } else {
    SetState(ZuviState::Scanning);
    StopCurrentZuviWindUp();
    // After a wind-up that led to no transfer there is nothing left to choose from.
    if (endsUse && !InAnimaVision) EndUse(false);
  }
  InputManager::Instance->StopVibration();
  if (target) target->TransferStopped(*this);
  StopAnimaParticleShooterOffScreen();
  StopAnimaParticleShooter();
}

bool Zuvi::IsUseBroken() const {
  return (transferIsOpen && !zuviTarget) || (IsTransferring() && !currentAnimaTransfer.IsRunning()) ||
         (!InAnimaVision && (state == ZuviState::Scanning || state == ZuviState::Controlling));
}

}  // namespace VesperinYsra
