#include "game/zuvi/device/Zuvi.h"

#include "engine/animation/Animator.h"
#include "engine/animation/Figure.h"
#include "engine/input/Input.h"
#include "engine/object/TypeTable.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider2D.h"
#include "engine/ui/RectTransform.h"
#include "game/common/InputNames.h"
#include "game/common/YsraAnimator.h"
#include "game/core/GameManager.h"
#include "game/core/saves/GameSettings.h"
#include "game/debug/menu/DebugManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/states/PlayerStateZuvi.h"
#include "game/scripting/EventAction.h"
#include "game/services/input/InputManager.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/services/sound/SoundManager.h"
#include "game/zuvi/device/ZuviTimeManager.h"
#include "game/zuvi/effects/AnimaParticle.h"
#include "game/zuvi/targets/IZuviTarget.h"
#include "game/zuvi/view/ZuviView.h"

namespace VesperinYsra {

COMPONENT(Zuvi, Component) {
  FIELD(active);
  FIELD(animaAmount);
  FIELD(zuviTargetLayers);
  FIELD(zuviPosition);
  FIELD(zuviRange);
  FIELD(animaVisionTimeScale);
  FIELD(animaVistionTimeScaleTransitionTime);
  FIELD(zuviTargetFinder);
  FIELD(initialZuviTargetFinderMoveTime);
  FIELD(zuviTargetFinderSpeedAxis);
  FIELD(zuviTargetFinderSpeedMouse);
  FIELD(zuviTargetFinderSnapTime);
  FIELD(zuviTargetFinderSnapCurve);
  FIELD(zuviTargetFinderSnapTolerance);
  FIELD(zuviTargetFinderMinSnappingDistance);
  FIELD(zuviTargetFinderWithinRangeDistance);
  FIELD(sonarTime);
  FIELD(delayedHollowkinTransferTime);
  FIELD(displayOnHoverTime);
  FIELD(afterWindUpFillTime);
  FIELD(restoreAnimaFillTime);
  FIELD(zuviStayTimeMobile);
  FIELD(animaGradualParticle);
  FIELD(gradualParticleFlyTime);
  FIELD(gradualShootInterval);
  FIELD(animaGradualReviveParticle);
  FIELD(reviveParticles);
  FIELD(gradualOffScreenShootInterval);
  FIELD(maxGradualReviveParticlesOnScreen);
  FIELD(animaRing);
  FIELD(hollowkinReviveEffect);
  FIELD(actionsOnAnimaVisionEnter);
  FIELD(actionsOnAnimaVisionExitManual);
  FIELD(actionsOnAnimaVisionExitAuto);
  FIELD(actionsOnHoverEnterInteractable);
  FIELD(actionsOnHoverEnterNonInteractable);
  FIELD(actionsOnHoverExit);
  FIELD(actionsOnInstillStart);
  FIELD(actionsOnDistillStart);
  FIELD(actionsOnInstillStopped);
  FIELD(actionsOnDistillStopped);
  FIELD(actionsOnInstillCompleted);
  FIELD(actionsOnDistillCompleted);
  FIELD(actionsOnWindUpStart);
  FIELD(actionsOnWindUpInterrupt);
  FIELD(actionsAfterWindUpInstill);
  FIELD(actionsAfterWindUpDistill);
  FIELD(actionsOnTransferCompletion);
  FIELD(actionsOnZuviBecameFull);
  FIELD(actionsOnZuviBecameEmpty);
  FIELD(actionsOnControlStart);
  FIELD(actionsOnControlExit);
  FIELD(actionsOnZuviFull);
  FIELD(actionsOnNotEnoughAnima);
  OPERATION(FillZuvi);
  OPERATION(EmptyZuvi);
  OPERATION(Activate);
  OPERATION(TransferStartedEvent);
  OPERATION(TransferStoppedEvent);
  OPERATION(TransferCompletedEvent);
  OPERATION(FireEventsAtEndOfAnimaVisionTransitions);
  OPERATION(MoveZuviTargetFinderBackToZuvi);
  OPERATION(CalculateHeightAngle);
  OPERATION(PlayControlSoundLoop);
  OPERATION(StopControlSoundLoop);
  STATE(state);
  STATE(InAnimaVision);
  STATE(IsTransitioning);
  STATE(zuviTarget);
  STATE(AnimaParticleAmount);
}

namespace {
constexpr float scriptedChangeTime = 0.2f;  // seconds
}  // namespace

// --- Life

void Zuvi::OnCreated() {
  TimeManager = GetComponent<ZuviTimeManager>();
  const Ref<PlayerBehaviour> owner = GetComponentInParent<PlayerBehaviour>();
  wearer = GetComponentInParent<Figure>();
  if (!Instance && !(owner && owner->isClone)) Instance = this;
}

void Zuvi::OnFirstFrame() {
  if (animaRing) animaRing->SetLocalScale({});
  if (zuviTargetFinder) ReturnFinder();
  pauseTransfer = false;
  UpdateAnimaGraphics();
  currentZuviStayTime = zuviStayTimeMobile;
  if (GameManager::Instance) GameManager::Instance->OnHardLoadReset.Add(this, &Zuvi::EndUseIfInUse);
}

void Zuvi::OnFrame() {
  if (wearer) wearer->isPlain = !active;
  if (Instance != this || !InputManager::Instance) return;
  if (GameManager::IsTimeFrozen()) return ParkVibration();
  ResumeVibration();
  DebugKeys();
  if (IsUseBroken()) {
    arrivingAmount.reset();
    return EndUse(false);
  }

  if (InputManager::Instance->IsUsingTouchInput()) {
    ShowFinderCursor(false);
    return UpdateTouch();
  }
  answeredFingers.clear();  // the next ones may have the same numbers
  if (state == ZuviState::Scanning && !UpdateFinder()) return;
  if (zuviTarget && state > ZuviState::Scanning && !IsTransferHeld()) StopTransfer(*zuviTarget);
  if (!InAnimaVision) return;
  if (snappedCollider) zuviTargetFinder->SetPosition(snappedCollider->Bounds().Center());
  if (const Ref<ZuviView> view = View()) view->ChangeZuviTargetFinderPosition(zuviTargetFinder->Position());
}

void Zuvi::OnDeactivated() {
  if (Instance != this) return;
  if (InputManager::Instance) InputManager::Instance->StopVibration();
  // Its routines have ended: nobody else would end this change, or let time run again.
  animaAmount = AmountToSave();
  arrivingAmount.reset();
  if (postExit && !InAnimaVision && !IsDestroyed()) FinishExit();
  if (!InAnimaVision && !IsTransitioning) return;
  if (!IsDestroyed()) return InAnimaVision ? StopAnimaVision(false) : ScaleTime(1, 0);
  InAnimaVision = false;
  ShowFinderCursor(false);
  if (!GameManager::IsTimeFrozen()) GameManager::SetTimeScale(1);
}

void Zuvi::DebugKeys() {
  if (!DebugManager::InDebugMode()) return;
  if (Input::Pressed(Key::V)) FillZuvi();
  if (Input::Pressed(Key::C)) EmptyZuvi();
}

// --- State

void Zuvi::SetState(ZuviState newState) {
  state = newState;
  if (const PlayerBehaviour* player = PlayerBehaviour::Instance.Get())
    player->characterAnimator->SetInt(YsraAnimator::zuviState, int(newState));
}

void Zuvi::FillZuvi() { SetAnimaAmount(AnimaAmount::Full, scriptedChangeTime); }
void Zuvi::EmptyZuvi() { SetAnimaAmount(AnimaAmount::Empty, scriptedChangeTime); }

void Zuvi::TransferStartedEvent(int targetAmount) {
  AnimaUpdateStarted(*this, float(animaAmount), targetAmount);
}

void Zuvi::EndUse(bool manuallyTriggered) {
  const PlayerBehaviour& player = *PlayerBehaviour::Instance;
  using enum Character::CharacterMovementState;
  const auto now = player.movementState;
  if (now == ZuviDefault || now == ZuviDistilling || now == ZuviInstilling || now == ZuviControlling)
    return player.zuviState->StopUsingZuvi(manuallyTriggered);

  // A transfer can outlast her movement state. Whatever has her by now keeps her.
  StopAnimaVision(manuallyTriggered);
  Stop();
}

void Zuvi::EndUseIfInUse() {
  if (state != ZuviState::Default) EndUse(false);
}

// --- The view, sound and input

Ref<ZuviView> Zuvi::View() const {
  return Instance == this && GraphicsManager::Instance ? GraphicsManager::Instance->zuviView : nullptr;
}

void Zuvi::UpdateAnimaGraphics() { ShowAmount(animaAmount, restoreAnimaFillTime); }

void Zuvi::ShowAmount(AnimaAmount amount, float seconds) {
  const Ref<ZuviView> view = View();
  if (view) amount == AnimaAmount::Full ? view->FillZuvi(seconds) : view->EmptyZuvi(seconds);
}

void Zuvi::ShowFinderCursor(bool shown) {
  if (const Ref<ZuviView> view = View()) view->zuviTargetFinder->object->SetActive(shown);
}

void Zuvi::PlaySound(const char* event) {
  if (SoundManager::Instance) SoundManager::Instance->PlayPlayerEvent(event);
}

void Zuvi::StopSound(const char* event) {
  if (SoundManager::Instance) SoundManager::Instance->SendActionOnPlayerEvent(event, Sound::Action::Stop);
}

bool Zuvi::IsTransferHeld() {
  return InputManager::Instance->GetButton(InputNames::instillDistill, InputManager::InputType::Gameplay);
}

void Zuvi::ParkVibration() {
  InputManager& input = *InputManager::Instance;
  const float level = input.GetVibrationValue();
  if (level <= 0) return;
  input.StopVibration();
  savedVibrationValue = level;
}

void Zuvi::ResumeVibration() {
  const float level = std::exchange(savedVibrationValue, 0.0f);
  if (level > 0 && IsTransferring()) InputManager::Instance->Vibrate(level);
}

}  // namespace VesperinYsra
