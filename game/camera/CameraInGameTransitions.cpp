#include "engine/render/Camera.h"
#include "engine/render/effects/DepthOfField.h"
#include "game/camera/CameraInGame.h"

// How its values change over time.

namespace VesperinYsra {

void CameraInGame::Blend(RoutineHandle& kind, float time, std::function<void(float progress)> apply) {
  Restart(kind, Tween(time, std::move(apply)));
}

Quaternion CameraInGame::BlendRotation(const Quaternion& from, const Quaternion& to, float progress) {
  const float side = from.x * to.x + from.y * to.y + from.z * to.z + from.w * to.w < 0 ? -1.0f : 1.0f;
  const auto blend = [&](float a, float b) { return Lerp(a, b * side, progress); };
  return Quaternion{blend(from.x, to.x), blend(from.y, to.y), blend(from.z, to.z), blend(from.w, to.w)}
      .Normalized();
}

// --- Follow speeds

void CameraInGame::AssignTempFollowSpeed(float tempXFollowSpeed, float tempYFollowSpeed,
                                         float tempZFollowSpeed) {
  xFollowSpeed = tempXFollowSpeed;
  yFollowSpeed = tempYFollowSpeed;
  zFollowSpeed = tempZFollowSpeed;
  if (useBorderDamping) ApplyBorderDamping(CameraPositionWithoutKeepAlive(), cameraDirection);
  tempFollowSpeedAssigned = true;
}

void CameraInGame::AssignFollowSpeedSmoothly(float newXFollowSpeed, float newYFollowSpeed, float time) {
  AssignFollowSpeedSmoothly(newXFollowSpeed, newYFollowSpeed, zFollowSpeed, time);
}

void CameraInGame::AssignFollowSpeedSmoothly(float newXFollowSpeed, float newYFollowSpeed,
                                             float newZFollowSpeed, float time) {
  StopAssignFollowSpeedSmoothly();
  tempFollowSpeedAssigned = false;
  StartFollowSpeedBlend({newXFollowSpeed, newYFollowSpeed, newZFollowSpeed}, time);
}

void CameraInGame::StartFollowSpeedBlend(Vector3 newSpeeds, float time) {
  const Vector3 start{xFollowSpeed, yFollowSpeed, zFollowSpeed};
  Blend(followSpeedAssign, time, [=, this](float progress) {
    const Vector3 speeds = Lerp(start, newSpeeds, progress);
    xFollowSpeed = speeds.x;
    yFollowSpeed = speeds.y;
    zFollowSpeed = speeds.z;
  });
}

void CameraInGame::StopAssignFollowSpeedSmoothly() {
  followSpeedReset.Stop();
  followSpeedAssign.Stop();
}

void CameraInGame::ResetFollowSpeedSmoothly(float time) {
  StopAssignFollowSpeedSmoothly();
  tempFollowSpeedAssigned = false;
  followSpeedReset = StartRoutine(ResetFollowSpeed(time));
}

Routine CameraInGame::ResetFollowSpeed(float time) {
  StartFollowSpeedBlend({originalXFollowSpeed, originalYFollowSpeed, originalZFollowSpeed}, time);
  if (co_await followSpeedAssign) tempFollowSpeedAssigned = false;
}

void CameraInGame::StopResetFollowSpeedSmoothly() {
  followSpeedReset.Stop();
  tempFollowSpeedAssigned = false;
}

void CameraInGame::SetTransitionFollowSpeed(float xSpeed, float ySpeed, float zSpeed) {
  xTransitionFollowSpeed = xSpeed;
  yTransitionFollowSpeed = ySpeed;
  zTransitionFollowSpeed = zSpeed;
}

// --- From zone to zone

void CameraInGame::AssignCameraZoneValues(float yOffset, float xOffset, float newXMargin, float newYMargin,
                                          float newXFollowSpeed, float newYFollowSpeed,
                                          float newZFollowSpeed) {
  StopMoveToTarget();
  StopMovementActicipationChangers();
  xScreenOffset = xOffset;
  yScreenOffset = yOffset;
  xMargin = newXMargin;
  yMargin = newYMargin;
  if (!tempFollowSpeedAssigned) {
    xFollowSpeed = adjustedXFollowSpeed = newXFollowSpeed;
    yFollowSpeed = adjustedYFollowSpeed = newYFollowSpeed;
    zFollowSpeed = newZFollowSpeed;
  }
  originalXFollowSpeed = newXFollowSpeed;
  originalYFollowSpeed = newYFollowSpeed;
  originalZFollowSpeed = newZFollowSpeed;
}

void CameraInGame::AssignCameraValuesBetweenZones(float zValue, float newyOffset, float newxOffset,
                                                  bool resetFollowSpeed, float newxFollowSpeed,
                                                  float newyFollowSpeed, float newzFollowSpeed,
                                                  float newFieldOfView, float time, Curve curve) {
  StopMoveToTarget();
  Restart(currentAssignCameraValuesBetweenZones,
          BlendIntoZone(zValue, {newxOffset, newyOffset}, resetFollowSpeed,
                        {newxFollowSpeed, newyFollowSpeed, newzFollowSpeed}, newFieldOfView, time, curve));
}

Routine CameraInGame::BlendIntoZone(float zValue, Vector2 newOffsets, bool resetFollowSpeed,
                                    Vector3 newSpeeds, float newFieldOfView, float time, Curve curve) {
  const float startFieldOfView = cameraRef->fieldOfView;
  const Vector3 startSpeeds =
      resetFollowSpeed ? Vector3{} : Vector3{xFollowSpeed, yFollowSpeed, zFollowSpeed};
  originalXFollowSpeed = newSpeeds.x;
  originalYFollowSpeed = newSpeeds.y;
  originalZFollowSpeed = newSpeeds.z;
  StopMovementActicipationChangers();
  const Vector2 startOffsets{adjustedXOffset, adjustedYOffset};
  xScreenOffset = newOffsets.x;
  yScreenOffset = newOffsets.y;
  const Vector2 view = GetCameraViewSizeRelativeToCameraZone(zValue, newFieldOfView);
  const Vector2 endOffsets{view.x * newOffsets.x, view.y * newOffsets.y};
  if (!TransitioningToPlayer) ApplyPlayerMovementAnticipationOffset(view, true);
  transitionStart = CameraPositionWithoutKeepAlive();
  transitionStartProgress = transitionProgress = 0;
  const float startDepth = transitionStart.z;

  co_await Tween(time, [&](float progress) {
    const float eased = curve.At(progress);
    cameraRef->fieldOfView = Lerp(startFieldOfView, newFieldOfView, eased);
    if (!UseRelativeZPosition) SetZ(Lerp(startDepth, zValue, eased));
    if (!tempFollowSpeedAssigned) {
      const Vector3 speeds = Lerp(startSpeeds, newSpeeds, eased);
      xFollowSpeed = speeds.x;
      yFollowSpeed = speeds.y;
      zFollowSpeed = speeds.z;
    }
    if (TransitioningToPlayer) {
      // The place itself is taken late in the frame, when the player has moved.
      const Vector2 offsets = Lerp(startOffsets, endOffsets, progress);
      adjustedXOffset = offsets.x;
      adjustedYOffset = offsets.y;
      transitionProgress = progress;
    }
  });
  TransitioningToPlayer = false;
  UseTransitionFollowSpeed = false;
  ApplyPlayerMovementAnticipationOffset(view, true);
}

void CameraInGame::StopAssignCameraValuesBetweenZones(bool resetValues) {
  currentAssignCameraValuesBetweenZones.Stop();
  if (!resetValues) return;
  TransitioningToPlayer = false;
  UseTransitionFollowSpeed = false;
}

void CameraInGame::ResetAdjustedOffsets() {
  ResetAdjustedOffsets(transform->Position().z, cameraRef->fieldOfView);
}

void CameraInGame::ResetAdjustedOffsets(float zValue, float fieldOfView) {
  const Vector2 view = GetCameraViewSizeRelativeToCameraZone(zValue, fieldOfView);
  adjustedXOffset = view.x * xScreenOffset;
  adjustedYOffset = view.y * yScreenOffset;
}

// --- Moves and zooms

RoutineHandle CameraInGame::MoveToTarget(Vector3 targetPos, float time, bool useLimits, Curve curve) {
  StopMoveToTarget();
  return moveCameraTransition = StartRoutine(MoveToPosition(targetPos, time, useLimits, curve));
}

Routine CameraInGame::MoveToPosition(Vector3 targetPos, float time, bool useLimits, Curve curve) {
  autoMovement = true;
  const Vector3 start = transform->Position();
  if (useLimits) {
    transform->SetPosition(targetPos);
    AdjustCameraToBorders();
    targetPos = transform->Position();
    transform->SetPosition(start);
  }
  co_await Tween(time,
                 [&](float progress) { transform->SetPosition(Lerp(start, targetPos, curve.At(progress))); });
  followShare = 0;
  autoMovement = false;  // whoever hears of it may begin the next move
  ArrivedAtTarget(*this);
}

void CameraInGame::StopMoveToTarget() {
  if (autoMovement) followShare = 0;
  moveCameraTransition.Stop();
  autoMovement = false;
}

void CameraInGame::SnapCameraToPosition(Vector3 position, bool useOffset, bool useBorders) {
  if (useOffset) position += {xScreenOffset, yScreenOffset};
  transform->SetPosition(position);
  if (useBorders) AdjustCameraToBorders();
}

void CameraInGame::SetZ(float newZValue) {
  transform->SetPosition({transform->Position().x, transform->Position().y, newZValue});
}

void CameraInGame::StartZoomingToTarget(float targetZoom, float newXOffset, float newYOffset, float time) {
  StopMoveToTarget();
  StopSetRelativeZPositionSmoothly();
  moveCameraTransition = StartRoutine(Zoom(targetZoom, {newXOffset, newYOffset}, time));
}

Routine CameraInGame::Zoom(float targetZoom, Vector2 newOffsets, float time) {
  const float startDepth = transform->Position().z;
  const Vector2 startOffsets{xScreenOffset, yScreenOffset};
  co_await Tween(
      time,
      [&](float progress) {
        xScreenOffset = SmoothStep(startOffsets.x, newOffsets.x, progress);
        yScreenOffset = SmoothStep(startOffsets.y, newOffsets.y, progress);
        SetZ(SmoothStep(startDepth, targetZoom, progress));
        // Else the follow would take it back to the distance of the zone.
        if (UseRelativeZPosition && target)
          relativeZpositionValue = target->Position().z - transform->Position().z;
      },
      TweenWait::EndOfFrame);
}

void CameraInGame::MoveTempTargetToPosition(Ref<Transform> tempTarget, Vector3 newPosition, float time) {
  SetTarget(tempTarget);
  const Vector3 start = tempTarget->Position();
  Blend(tempTargetMovement, time, [=](float progress) {
    if (tempTarget) tempTarget->SetPosition(Lerp(start, newPosition, SmoothStep(0, 1, progress)));
  });
}

// --- Rotation, field of view, focus, distance

void CameraInGame::RotateCamera(Vector3 newRotationAngles, float time, const Curve&) {
  const Quaternion start = transform->Rotation(), end = Quaternion::OfAngles(newRotationAngles);
  Blend(currentRotateCamera, time,
        [=, this](float progress) { transform->SetRotation(BlendRotation(start, end, progress)); });
}

void CameraInGame::AssignFieldOfViewSmoothly(float newFieldOfView, float time, Curve curve) {
  const float start = cameraRef->fieldOfView;
  Blend(currentAssignFieldOfViewSmoothly, time, [=, this](float progress) {
    cameraRef->fieldOfView = SmoothStep(start, newFieldOfView, curve.At(progress));
  });
}

void CameraInGame::AssignDepthOfFieldValues(float focalSize, float aperture) {
  if (!dof) return;
  dof->focalSize = focalSize;
  dof->aperture = aperture;
}

void CameraInGame::AssignDepthOfFieldSmoothly(float newFocalSize, float newAperture, float time,
                                              Curve curve) {
  if (!dof) return;
  const float startSize = dof->focalSize, startAperture = dof->aperture;
  Blend(currentAssignDepthOfFieldSmoothly, time, [=, this](float progress) {
    const float eased = curve.At(progress);
    AssignDepthOfFieldValues(SmoothStep(startSize, newFocalSize, eased),
                             SmoothStep(startAperture, newAperture, eased));
  });
}

void CameraInGame::SetRelativeZPosition(float zoomZ, float zoneZ) {
  relativeZpositionValue = std::abs(zoneZ - zoomZ);
  UseRelativeZPosition = true;
}

void CameraInGame::SetRelativeZPositionSmoothly(float zoomZ, float zoneZ, float time, Curve curve) {
  // It begins with the distance that it has, so that nothing moves at once.
  if (!UseRelativeZPosition && target)
    relativeZpositionValue = std::abs(target->Position().z - transform->Position().z);
  UseRelativeZPosition = true;
  const float start = relativeZpositionValue, end = std::abs(zoneZ - zoomZ);
  Blend(relativeZPositionSetter, time,
        [=, this](float progress) { relativeZpositionValue = Lerp(start, end, curve.At(progress)); });
}

void CameraInGame::StopAllCameraAssignments() {
  StopAssignCameraValuesBetweenZones(true);
  StopAssignDepthOfFieldSmoothly();
  StopAssignFieldOfViewSmoothly();
  StopAssignFollowSpeedSmoothly();
  StopMovementActicipationChangers();
  StopMoveToTarget();
  tempFollowSpeedAssigned = false;
  StopRotateCamera();
  StopSetRelativeZPositionSmoothly();
}

}  // namespace VesperinYsra
