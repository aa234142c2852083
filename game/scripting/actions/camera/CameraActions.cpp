#include "game/scripting/actions/camera/CameraActions.h"

#include "engine/animation/Animator.h"
#include "engine/render/effects/DepthOfField.h"
#include "engine/scene/ContentCheck.h"
#include "game/camera/scripted/EventAction_CameraWaypointSystem.h"
#include "game/camera/scripted/InteractionCamera.h"
#include "game/camera/zones/CameraZone.h"

namespace VesperinYsra {

COMPONENT(EventAction_ChangeAnticipationState, EventAction) { FIELD(playerMovementAnticipationState); }
COMPONENT(EventAction_ChangeCameraKeepAliveState, EventAction) { FIELD(cameraKeepAliveState); }
COMPONENT(EventAction_EnableDisableCameraControl, EventAction) { FIELD(enableControl); }
COMPONENT(EventAction_SetCameraDepthMode, EventAction) { FIELD(depthMode); }
COMPONENT(EventAction_ExitInteractionCamera, EventAction) { FIELD(interactionCamera); }

COMPONENT(EventAction_MoveCameraToPosition, EventAction) {
  FIELD(returnToOriginalPos);
  FIELD(returnToOriginalPosAfter);
  FIELD(snapToPosition);
  FIELD(moveTime);
  FIELD(useLimits);
  FIELD(newPosition);
}

COMPONENT(EventAction_ZoomCamera, EventAction) {
  FIELD(targetZoom);
  FIELD(playerYOffset);
  FIELD(playerXOffset);
  FIELD(time);
}

COMPONENT(EventAction_PlayAnimationOnCamera, EventAction) {
  FIELD(triggerName);
  FIELD(useParent);
}

COMPONENT(EventAction_dofAnimation, EventAction) {
  FIELD(dofAnimations);
  FIELD(instant);
  FIELD(focalTargetSize);
  FIELD(focalSizeAnimationTimer);
  FIELD(apertureTarget);
  FIELD(apertureAnimationTimer);
  FIELD(newTarget);
}

COMPONENT(EventAction_ChangePanoramaCamera, EventAction) {
  FIELD(panoramaCamera);
  FIELD(canBeNavigated);
}

// --- For the level checker

static void KeepHerInPicture(ContentReport& report, Vector2 offset, const char* xField, const char* yField) {
  const char* field = std::abs(offset.x) >= 0.5f ? xField : std::abs(offset.y) >= 0.5f ? yField : nullptr;
  if (field)
    report.Add(std::string("she is outside the picture: it needs a ") + field + " nearer to 0", field);
}
static const ContentRule<EventAction_ZoomCamera> zoomShowsHer([](const EventAction_ZoomCamera& self,
                                                                 ContentReport& report) {
  KeepHerInPicture(report, {self.playerXOffset, self.playerYOffset}, "playerXOffset", "playerYOffset");
});
static const ContentRule<CameraZone_DynamicZoom_Target> markerShowsHer(
    [](const CameraZone_DynamicZoom_Target& self, ContentReport& report) {
      KeepHerInPicture(report, {self.xScreenOffset, self.yScreenOffset}, "xScreenOffset", "yScreenOffset");
    });

// --- States and control

void EventAction_ChangeAnticipationState::ActivationTime() {
  CameraInGame::Instance->FillInStateNames(&playerMovementAnticipationState, nullptr);
  CameraInGame::Instance->SetNewPlayerMovementAnticipationState(playerMovementAnticipationState);
  ActionCompleted();
}

void EventAction_ChangeCameraKeepAliveState::ActivationTime() {
  CameraInGame::Instance->FillInStateNames(nullptr, &cameraKeepAliveState);
  CameraInGame::Instance->SetNewCameraKeepAliveState(cameraKeepAliveState);
  ActionCompleted();
}

void EventAction_EnableDisableCameraControl::ActivationTime() {
  enableControl ? CameraInGame::Instance->ActionDone() : CameraInGame::Instance->DoAction();
  ActionCompleted();
}

void EventAction_SetCameraDepthMode::ActivationTime() {
  CameraInGame::Instance->depthTextureMode = depthMode;
  ActionCompleted();
}

// --- To a marker

void EventAction_MoveCameraToPosition::ActivationTime() {
  if (EndsWithout(newPosition)) return GiveCameraBack();
  CameraInGame& camera = *CameraInGame::Instance;
  originalPosition = camera.transform->Position();
  if (returnToOriginalPos)
    CallLater(returnToOriginalPosAfter, &EventAction_MoveCameraToPosition::ReturnToOriginalPos);
  if (snapToPosition) {
    camera.SnapCameraToPosition(newPosition->Position(), false, false);
    return ActionCompleted();
  }
  Restart(move, MoveTo(newPosition->Position(), !returnToOriginalPos));
}

void EventAction_MoveCameraToPosition::ReturnToOriginalPos() {
  if (snapToPosition) {
    CameraInGame::Instance->SnapCameraToPosition(originalPosition, false, false);
    return HandleArrivedAtTarget();
  }
  Restart(move, MoveTo(originalPosition, true));
}

Routine EventAction_MoveCameraToPosition::MoveTo(Vector3 place, bool isLast) {
  latest = this;
  const bool hasArrived = co_await CameraInGame::Instance->MoveToTarget(place, moveTime, useLimits);
  if (isLast || !hasArrived) HandleArrivedAtTarget();
}

void EventAction_MoveCameraToPosition::HandleArrivedAtTarget() {
  CancelCalls(&EventAction_MoveCameraToPosition::ReturnToOriginalPos);
  GiveCameraBack();
  ActionCompleted();
}

void EventAction_MoveCameraToPosition::GiveCameraBack() {
  // A sequence or another move may have taken it.
  const bool isTaken =
      EventAction_CameraWaypointSystem::AnyHasCamera() || (latest && latest != this && latest->IsMoving());
  if (!isTaken && CameraInGame::Instance) CameraInGame::Instance->ActionDone();
}

bool EventAction_MoveCameraToPosition::IsMoving() const {
  return move.IsRunning() || IsCallPending(&EventAction_MoveCameraToPosition::ReturnToOriginalPos);
}

void EventAction_MoveCameraToPosition::CancelEventAction() {
  const bool wasMoving = IsMoving();
  EventAction::CancelEventAction();
  if (wasMoving) GiveCameraBack();
}

// --- Zoom, animation, focus

void EventAction_ZoomCamera::ActivationTime() {
  CameraInGame::Instance->StartZoomingToTarget(targetZoom, playerXOffset, playerYOffset, time);
  CallLater(time, &EventAction_ZoomCamera::ActionCompleted);
}

Routine EventAction_PlayAnimationOnCamera::PlayAnimation() {
  const Transform* camera = CameraInGame::Instance->transform;
  const Ref<Animator> animator = (useParent ? camera->Parent() : camera)->object->GetComponent<Animator>();
  animator->SetTrigger(triggerName);
  co_await EndOfFrame();
  co_await Seconds(animator->GetState().length);
  ActionCompleted();
}

void EventAction_dofAnimation::ActivationTime() {
  CameraInGame& camera = *CameraInGame::Instance;
  const Ref<DepthOfField> effect = camera.GetComponent<DepthOfField>();
  if (!effect) return;
  const auto blendFocalSize = [&](float to) {
    Blend(focalSizeBlend, &DepthOfField::focalSize, to, focalSizeAnimationTimer);
  };
  const auto blendAperture = [&](float to) {
    Blend(apertureBlend, &DepthOfField::aperture, to, apertureAnimationTimer);
  };
  if (HasAny(dofAnimations, DOFAnimations::lerpFocalSize)) blendFocalSize(focalTargetSize);
  if (HasAny(dofAnimations, DOFAnimations::lerpAperture)) blendAperture(apertureTarget);
  if (HasAny(dofAnimations, DOFAnimations::changeTarget)) {
    if (!newTarget) return;
    camera.ChangeDOFTarget(newTarget);
  }
  if (HasAny(dofAnimations, DOFAnimations::lerpInitialSetup)) {
    blendAperture(effect->InitialAperture());
    blendFocalSize(effect->InitialFocalSize());
    camera.ResetDOFTracker(false);
  }
}

void EventAction_dofAnimation::Blend(RoutineHandle& blend, float DepthOfField::*value, float target,
                                     float time) {
  const Ref<DepthOfField> effect = CameraInGame::Instance->GetComponent<DepthOfField>();
  const auto apply = [=, start = (*effect).*value](float progress) {
    (*effect).*value = Lerp(start, target, progress);
  };
  Restart(blend, Tween(instant ? 0 : time, apply, TweenWait::EndOfFrame));
}

// --- Panoramas

void EventAction_ExitInteractionCamera::ActivationTime() {
  interactionCamera->Exit();
  ActionCompleted();
}

void EventAction_ChangePanoramaCamera::ActivationTime() { panoramaCamera->CanBeNavigated = canBeNavigated; }

}  // namespace VesperinYsra
