#include "engine/animation/Animator.h"
#include "engine/physics/Collider2D.h"
#include "engine/physics/Physics2D.h"
#include "engine/render/Camera.h"
#include "game/camera/CameraInGame.h"
#include "game/core/Clocks.h"
#include "game/core/GameManager.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/Wings.h"
#include "game/scripting/EventAction.h"
#include "game/services/achievements/AnalyticsManager.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/world/IndicatorAction.h"
#include "game/zuvi/device/Zuvi.h"
#include "game/zuvi/device/ZuviSounds.h"
#include "game/zuvi/targets/IZuviTarget.h"
#include "game/zuvi/view/ZuviView.h"

// Entering and leaving anima vision, and the change of time's speed that goes with it.

namespace VesperinYsra {

static Ref<PlayingDialogEvent> CurrentDialog() {
  return DialogManager::Instance ? DialogManager::Instance->CurrentDialog : nullptr;
}

void Zuvi::ShowAnimaVision() {
  if (InAnimaVision) return;
  FinishScriptedChange();  // or a spark that a gate has just taken could still be spent while time stands still
  AnimaVisionStarted(*this);
  if (postExit) postExit->Stop();
  if (const Ref<PlayingDialogEvent> dialog = CurrentDialog()) {
    // The voice may still be paused from the last time, and pauses add up.
    if (postExit) dialog->ResumeVoiceOver();
    dialog->PauseVoiceOver();
  }
  PlaySound(ZuviSounds::enter);
  PlaySound(ZuviSounds::cursorLoop);
  const Vector3 place = transform->Position();
  AnalyticsManager::SendHeatmapEvent("UsedZuvi", place.x, place.y, float(Time::Now()));

  InAnimaVision = true;
  rangeOffset = {};
  ReturnFinder();
  const Ref<ZuviView> view = View();
  if (view) view->ChangeZuviTargetFinderPosition(zuviTargetFinder->Position());
  GameAction::ActivateAllGameActions(actionsOnAnimaVisionEnter);
  UseUnscaledTime(true);
  ScaleTime(animaVisionTimeScale, animaVistionTimeScaleTransitionTime);
  if (view) view->MoveZuviIn(false);
  CalculateScreenPoints();
  SetState(ZuviState::Scanning);
}

void Zuvi::StopAnimaVision(bool manuallyTriggered) {
  if (!InAnimaVision) return;
  zuviScanResult.clear();
  withinRangeTarget = nullptr;
  PlaySound(ZuviSounds::exit);
  StopSound(ZuviSounds::cursorLoop);
  StopSound(ZuviSounds::hoverLoop);
  AnimaVisionStopped(*this);
  ShowFinderCursor(false);
  ReturnFinder();

  InAnimaVision = false;
  GameAction::ActivateAllGameActions(manuallyTriggered ? actionsOnAnimaVisionExitManual
                                                       : actionsOnAnimaVisionExitAuto);
  UseUnscaledTime(false);
  ScaleTime(1, animaVistionTimeScaleTransitionTime);
  if (object->IsActiveInHierarchy()) {
    postExit = StartRoutine(PostExit(animaVistionTimeScaleTransitionTime));
  } else {
    FinishExit();
  }
  lowerLeftScreenPoint = {-INFINITY, -INFINITY};
  upperRightScreenPoint = {INFINITY, INFINITY};
}

Routine Zuvi::PostExit(float transitionTime) {
  co_await Seconds(transitionTime);
  FinishExit();
}

void Zuvi::FinishExit() {
  postExit.reset();
  if (const Ref<PlayingDialogEvent> dialog = CurrentDialog()) dialog->ResumeVoiceOver();
  AnimaVisionPostExit(*this);
}

void Zuvi::UseUnscaledTime(bool on) {
  PlayerBehaviour::Instance->characterAnimator->unscaledTime = on;
  const GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (overlay && overlay->indicatorAction) overlay->indicatorAction->SetAnimatorUpdateMode(on);
}

// --- The end of use

void Zuvi::Stop() {
  snapping.Stop();
  StopDelayedStartTransfer();
  InterruptTransfer(zuviTarget, false);
  StopAnimaParticleShooter();
  if (animaRing) {
    animaRing->object->SetActive(false);
    animaRing->SetParent(zuviPosition.Get());
    animaRing->SetLocalScale({0, 0, animaRing->LocalScale().z});
  }
  pauseTransfer = false;
  if (const Ref<IZuviTarget> target = zuviTarget) {
    target->OnHoverExitForced();
    GameAction::ActivateAllGameActions(actionsOnHoverExit);
  }
  zuviTarget = nullptr;
  StoppedUsingZuvi(*this);
  SetState(ZuviState::Default);

  const Ref<Wings> wings = PlayerBehaviour::Instance->wings;
  const Ref<ZuviView> view = View();
  if (view && !(wings && wings->WingsActivated())) view->MoveZuviOut(currentZuviStayTime, false);
}

bool Zuvi::CanUseZuvi() {
  const PlayerBehaviour& player = *PlayerBehaviour::Instance;
  // A fade takes her buttons away, and would never end while time stands still.
  const bool isFading = GraphicsManager::Instance && GraphicsManager::Instance->IsFadingScreen;
  if (!player.movementLocked && !player.AutoMovement() && !player.playingDialogEventMovementLocked &&
      !isFading)
    return true;
  EndUse(true);
  if (IsTransitioning) {
    StopScaleTime();
    GameManager::SetTimeScale(1);
  }
  return false;
}

// --- Time

void Zuvi::ScaleTime(float targetTimeScale, float time) {
  StopScaleTime();
  if (!object->IsActiveInHierarchy()) {
    if (!GameManager::IsTimeFrozen()) GameManager::SetTimeScale(targetTimeScale);
    return FireEventsAtEndOfAnimaVisionTransitions();
  }
  IsTransitioning = true;
  currentScaleTime = StartRoutine(TransitionTime(targetTimeScale, time));
}

Routine Zuvi::TransitionTime(float targetTimeScale, float time) {
  // One that a script starts in a pause must not let the world run behind the menu.
  co_await Until([] { return !GameManager::IsTimeFrozen(); });
  const float start = GameManager::TimeScale();
  co_await Tween(time, Time::UnscaledClock(), [&](float progress) {
    GameManager::SetTimeScale(Lerp(start, targetTimeScale, SmoothStep(0, 1, progress)));
  });
  IsTransitioning = false;
  currentScaleTime = {};
  if (targetTimeScale == 0) ScanForZuviTargets();
  FireEventsAtEndOfAnimaVisionTransitions();
}

void Zuvi::StopScaleTime() {
  Log::Info("Stop Zuvi Transition", this);
  if (currentScaleTime.IsRunning()) {
    std::exchange(currentScaleTime, {}).Stop();
    FireEventsAtEndOfAnimaVisionTransitions();
  }
  IsTransitioning = false;
}

void Zuvi::SetTimeInstantly() {
  GameManager::SetTimeScale(animaVisionTimeScale);
  if (zuviScanResult.empty()) ScanForZuviTargets();
}

void Zuvi::FireEventsAtEndOfAnimaVisionTransitions() {
  InAnimaVision ? AnimaVisionEntered(*this) : AnimaVisionExited(*this);
}

// --- Targets in the picture

void Zuvi::CalculateScreenPoints() {
  if (!CameraInGame::Instance) return;
  const Camera& camera = *CameraInGame::Instance->cameraRef;
  const float distance = std::abs(transform->Position().z - camera.transform->Position().z);
  lowerLeftScreenPoint = camera.ViewportToWorld({0, 0, distance});
  upperRightScreenPoint = camera.ViewportToWorld({1, 1, distance});
}

void Zuvi::ScanForZuviTargets() {
  zuviScanResult.clear();
  if (!CameraInGame::Instance) return;
  CalculateScreenPoints();
  for (const Ref<Collider2D>& collider :
       Physics2D::OverlapAreaAll(lowerLeftScreenPoint, upperRightScreenPoint, zuviTargetLayers)) {
    const Ref<IZuviTarget> target = collider->GetComponent<IZuviTarget>();
    if (!target || !IZuviTargetExtensions::IsSubscribedToPlayerActiveArea(*target)) continue;
    zuviScanResult.push_back({collider, target});
    target->ShowState(animaAmount);
  }
}

}  // namespace VesperinYsra
