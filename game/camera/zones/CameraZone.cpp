/*
 * Hands the in-game camera the framing of a region. A bounds zone gives it a rectangle to stay in
 * and is entered by a blend, a timed move or a cut; a static zone holds it at one place until it
 * is deactivated or disabled. Each way in starts with SetUp, which stops the camera's running
 * assignments and registers the zone as the current one, and only then passes on the new values.
 * The activations without a time first ask whether the camera is free; those with a time do not,
 * so their callers must know that it is.
 */
#include "game/camera/zones/CameraZone.h"

#include <algorithm>

#include "engine/object/TypeTable.h"
#include "engine/render/Camera.h"
#include "engine/scene/ContentCheck.h"
#include "game/camera/CameraInGame.h"
#include "game/camera/scripted/EventAction_CameraWaypointSystem.h"
#include "game/camera/zones/CameraZoneTrigger.h"
#include "game/core/levels/LevelArea.h"
#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

RECORD(CameraZone::AspectSpecificValues) {
  FIELD(aspect);
  FIELD(zoomZ);
}

COMPONENT(CameraZone, Component) {
  FIELD(aspectSpecificValues);
  FIELD(transitionTime);
  FIELD(transitionCurve);
  FIELD(cameraZoneManager);
  OPERATION(DeactivateZone);
}

COMPONENT(CameraZone_Bounds, CameraZone) {
  FIELD(usePositionTransition);
  FIELD(snap);
  FIELD(forceWithinBounds);
  FIELD(transitionToPlayer);
  FIELD(useTransitionFollowSpeed);
  FIELD(transitionXFollowSpeed);
  FIELD(transitionYFollowSpeed);
  FIELD(transitionZFollowSpeed);
  FIELD(sizeX);
  FIELD(sizeY);
  FIELD(zoomZ);
  FIELD(useRelativeZPosition);
  FIELD(fieldOfView);
  FIELD(rotation);
  FIELD(xScreenOffset);
  FIELD(yScreenOffset);
  FIELD(playerXMargin);
  FIELD(playerYMargin);
  FIELD(playerXFollowSpeed);
  FIELD(playerYFollowSpeed);
  FIELD(playerZFollowSpeed);
  FIELD(setDepthOfField);
  FIELD(focalSize);
  FIELD(aperture);
  FIELD(xBorderDamperThreshold);
  FIELD(yBorderDamperThreshold);
  FIELD(boundsColor);
  FIELD(cameraKeepAliveState);
  FIELD(playerMovementAnticipationState);
}

COMPONENT(CameraZone_Static, CameraZone) {
  FIELD(snap);
  FIELD(zoomZ);
  FIELD(fieldOfView);
  FIELD(rotation);
  FIELD(setDepthOfField);
  FIELD(focalSize);
  FIELD(aperture);
  FIELD(transitionOutOfZone);
  FIELD(useKeepAlive);
  FIELD(cameraKeepAliveState);
  STATE(zoneActivated);
}

COMPONENT(CameraZone_DynamicZoom_Target, Component) {
  FIELD(xScreenOffset);
  FIELD(yScreenOffset);
  FIELD(zoomZ);
  FIELD(fieldOfView);
  FIELD(rotation);
  FIELD(focalSize);
  FIELD(aperture);
}

// Zero is accepted, but a negative size would put minBounds beyond maxBounds in MeasureBounds.
static const ContentRule<CameraZone_Bounds> hasSize(+[](const CameraZone_Bounds& self,
                                                        ContentReport& report) {
  if (self.sizeX < 0) report.Add("a zone cannot be less than nothing wide", "sizeX");
  if (self.sizeY < 0) report.Add("a zone cannot be less than nothing high", "sizeY");
});

// --- Common

void CameraZone::OnEnabled() {
  // An unset curve would leave the transitions nothing to run along, so it becomes an ease from 0
  // to 1.
  if (transitionCurve.keys.empty()) transitionCurve = Curve::EaseInOut(0, 0, 1, 1);
}

// The first entry for the current aspect ratio wins; without one, the general zoom applies.
float CameraZone::ZoomOfThisScreen(float otherwise) const {
  if (aspectSpecificValues.empty()) return otherwise;
  const auto own = std::ranges::find(aspectSpecificValues, GraphicsManager::GetAspectRatio(),
                                     &AspectSpecificValues::aspect);
  return own == aspectSpecificValues.end() ? otherwise : own->zoomZ;
}

// Null when there is no LevelArea above the component or it has no colliders parent; KeepDistance
// then goes without a relative distance.
Ref<Transform> CameraZone::FindCollidersOfArea(const Component& component) {
  const Ref<LevelArea> area = component.GetComponentInParent<LevelArea>();
  const Ref<SceneObject> colliders = area ? area->collidersParent() : nullptr;
  return colliders ? &colliders->GetTransform() : nullptr;
}

// Tells how far a tilted view drifts sideways on its way from the target's z to the reference z.
// From z -10 to 0, a turn of 30 degrees about the y axis shifts it by 10 times sin 30, which is 5;
// without rotation the result is zero.
Vector2 CameraZone::GetRotationDifference(float referenceZValue, Vector3 targetPosition, Vector3 rotation) {
  return Quaternion::OfAngles(rotation) * Vector3{0, 0, referenceZValue - targetPosition.z};
}

// --- Inside a rectangle

void CameraZone_Bounds::OnCreated() { CurrentZoomZ = zoomZ; }

void CameraZone_Bounds::OnFirstFrame() {
  // Replaces the value from OnCreated, which knew only the general zoom. The aspect ratio is read
  // this once.
  CurrentZoomZ = ZoomOfThisScreen(zoomZ);
  leveAreaCollidersPosition = FindCollidersOfArea(*this);
  if (const CameraInGame* camera = CameraInGame::Instance.Get()) {
    camera->FillInStateNames(&playerMovementAnticipationState, &cameraKeepAliveState);
  }
}

void CameraZone_Bounds::ActivateZone() {
  const CameraInGame* camera = CameraInGame::Instance.Get();
  if (!camera || camera->InAction()) return;
  // A static zone calls DoAction when it takes hold, so its action must not keep the next bounds
  // zone out; other actions do.
  if (camera->doingAction && !camera->currentCameraZone.As<CameraZone_Static>()) return;
  ActivateZone(transitionTime);
}

void CameraZone_Bounds::ActivateZone(float time) {
  // A level begins with a picture within its first zone, also at a checkpoint beside the border.
  if (CameraInGame::Instance->LevelBegins()) return CutCameraToZone();
  // Without usePositionTransition, snap has no say and the blend uses transitionTime instead of
  // the time passed in.
  if (!usePositionTransition) {
    BlendIn();
  } else if (snap) {
    CutCameraToZone();
  } else {
    MoveCameraToZone(time);
  }
}

// A zone centred on (10, 4) and sized 20 by 8 reaches from (0, 0) to (20, 8). SetUp measures again
// at each entry, so a zone that was moved is taken where it is then.
void CameraZone_Bounds::MeasureBounds() {
  const Vector2 middle = transform->Position(), half{sizeX / 2, sizeY / 2};
  minBounds = middle - half;
  maxBounds = middle + half;
}

// Renews the limits without the rest of SetUp. It does not ask whether this zone is the current
// one, so it should be called only while it is.
void CameraZone_Bounds::UpdateCameraBounds() {
  MeasureBounds();
  CameraInGame::Instance->SetNewLimitsBorders(minBounds, maxBounds, false);
}

// Must come before anything the caller starts, since stopping the assignments later would end the
// new ones too. It also measures the bounds, which ClampedCameraPosition and the limits rely on.
void CameraZone_Bounds::SetUp(CameraInGame& camera) {
  camera.StopAllCameraAssignments();
  MeasureBounds();
  camera.SetNewPlayerMovementAnticipationState(playerMovementAnticipationState);
  camera.SetNewCameraKeepAliveState(cameraKeepAliveState);
  camera.SetBorderDampingThresholds(xBorderDamperThreshold, yBorderDamperThreshold);
  camera.moveToDefaultOffsetTime = transitionTime;
  camera.SetCurrentCameraZone(this);
  camera.ZoneIsApplied(this);
}

void CameraZone_Bounds::KeepDistance(CameraInGame& camera, bool smoothly) {
  if (!useRelativeZPosition || !leveAreaCollidersPosition) {
    // Switched off explicitly, as the zone before may have left it on.
    camera.UseRelativeZPosition = false;
    return;
  }
  const float plane = leveAreaCollidersPosition->Position().z;
  if (smoothly) {
    camera.SetRelativeZPositionSmoothly(CurrentZoomZ, plane, transitionTime, transitionCurve);
  } else {
    camera.SetRelativeZPosition(CurrentZoomZ, plane);
  }
}

// Enters without working out an end place: the camera goes on following under the new limits while
// the other values blend over.
void CameraZone_Bounds::BlendIn() {
  CameraInGame& camera = *CameraInGame::Instance;
  SetUp(camera);
  // Read before the new limits are set and the flag is cleared, because it describes the state the
  // camera arrives in.
  const bool resetFollowSpeed = camera.forceResetFollowSpeed || camera.clampingX || camera.clampingY;
  camera.SetNewLimitsBorders(minBounds, maxBounds, forceWithinBounds);
  camera.forceResetFollowSpeed = false;
  camera.TransitioningToPlayer = transitionToPlayer;
  // transitionToPlayer takes precedence: when it is set, the zone's transition speeds are not
  // used.
  camera.UseTransitionFollowSpeed = !transitionToPlayer && useTransitionFollowSpeed;
  if (camera.UseTransitionFollowSpeed) {
    camera.SetTransitionFollowSpeed(transitionXFollowSpeed, transitionYFollowSpeed, transitionZFollowSpeed);
  }
  KeepDistance(camera, !transitionToPlayer);
  camera.RotateCamera(rotation, transitionTime, transitionCurve);
  if (setDepthOfField)
    camera.AssignDepthOfFieldSmoothly(focalSize, aperture, transitionTime, transitionCurve);
  camera.AssignCameraValuesBetweenZones(CurrentZoomZ, yScreenOffset, xScreenOffset, resetFollowSpeed,
                                        playerXFollowSpeed, playerYFollowSpeed, playerZFollowSpeed,
                                        fieldOfView, transitionTime, transitionCurve);
}

// Finds the camera place for a target so that the view stays inside the zone, and also stores the
// offsets in the camera. Needs fresh bounds. With a zone from -20 to 20, a view 16 wide and no
// offset or tilt, the centre may go from -12 to 12, so a target at 18 gives 12.
Vector3 CameraZone_Bounds::ClampedCameraPosition(CameraInGame& camera, Vector3 targetPosition) {
  const Vector2 size = camera.GetCameraViewSizeRelativeToCameraZone(CurrentZoomZ, fieldOfView);
  camera.adjustedXOffset = size.x * xScreenOffset;
  camera.adjustedYOffset = size.y * yScreenOffset;
  const Vector3 place{targetPosition.x + camera.adjustedXOffset, targetPosition.y + camera.adjustedYOffset,
                      CurrentZoomZ};
  // Taken off both limits, so that what a rotated camera sees at the zone's depth is kept inside,
  // not the point straight ahead of it.
  const Vector2 tilt = GetRotationDifference(transform->Position().z, place, rotation);
  const Vector2 low = minBounds + size / 2 - tilt, high = maxBounds - size / 2 - tilt;
  // The upper limit is tested first, which matters when the view is higher than the zone. With a
  // zone 6 high around 0 and a view of 10, low is 2 and high is -2; a place at 0 becomes -2, where
  // the view's top meets the zone's.
  const float y = place.y > high.y ? high.y : place.y < low.y ? low.y : place.y;
  return {Clamp(place.x, low.x, high.x), y, CurrentZoomZ};
}

void CameraZone_Bounds::AssignValues(CameraInGame& camera) {
  // The offsets go in with y before x, while the margins and speeds go x first; the compiler would
  // not notice a swap.
  camera.AssignCameraZoneValues(yScreenOffset, xScreenOffset, playerXMargin, playerYMargin,
                                playerXFollowSpeed, playerYFollowSpeed, playerZFollowSpeed);
}

void CameraZone_Bounds::MoveCameraToZone(float time) {
  MoveCameraToZone(time, PlayerBehaviour::Instance->transform->Position());
}

// Works out the end place first and then moves there in the given time, together with field of
// view, rotation and depth of field. The limits are passed with true, whatever forceWithinBounds
// says.
void CameraZone_Bounds::MoveCameraToZone(float time, Vector3 targetPosition) {
  CameraInGame& camera = *CameraInGame::Instance;
  SetUp(camera);
  KeepDistance(camera, false);
  camera.ResetKeepAliveTime();
  const Vector3 place = ClampedCameraPosition(camera, targetPosition);
  camera.SetNewLimitsBorders(minBounds, maxBounds, true);
  camera.AssignFieldOfViewSmoothly(fieldOfView, time, transitionCurve);
  AssignValues(camera);
  if (setDepthOfField) camera.AssignDepthOfFieldSmoothly(focalSize, aperture, time, transitionCurve);
  camera.MoveToTarget(place, time, false, transitionCurve);
  camera.RotateCamera(rotation, time, transitionCurve);
}

void CameraZone_Bounds::CutCameraToZone() {
  CutCameraToZone(PlayerBehaviour::Instance->transform->Position());
}

// Takes the same steps as MoveCameraToZone, but writes the values straight into the camera. SetUp
// has to run before, or an assignment still under way could overwrite them.
void CameraZone_Bounds::CutCameraToZone(Vector3 targetPosition) {
  CameraInGame& camera = *CameraInGame::Instance;
  SetUp(camera);
  KeepDistance(camera, false);
  camera.ResetKeepAliveTime();
  const Vector3 place = ClampedCameraPosition(camera, targetPosition);
  camera.SetNewLimitsBorders(minBounds, maxBounds, true);
  camera.cameraRef->fieldOfView = fieldOfView;
  if (setDepthOfField) camera.AssignDepthOfFieldValues(focalSize, aperture);
  camera.transform->SetPosition(place);
  camera.transform->SetAngles(rotation);
  AssignValues(camera);
  camera.ResetAdjustedOffsets();
}

// --- Held before an object

void CameraZone_Static::OnCreated() { CurrentZoomZ = zoomZ; }

void CameraZone_Static::OnFirstFrame() {
  CurrentZoomZ = ZoomOfThisScreen(zoomZ);
  if (const CameraInGame* camera = CameraInGame::Instance.Get()) {
    // A static zone has no anticipation state, hence the null.
    camera->FillInStateNames(nullptr, &cameraKeepAliveState);
  }
}

void CameraZone_Static::ActivateZone() {
  const CameraInGame* camera = CameraInGame::Instance.Get();
  // Stricter than a bounds zone: while another static zone's action lasts, this one does not take
  // over.
  if (camera && !camera->doingAction && !camera->InAction()) ActivateZone(transitionTime);
}

void CameraZone_Static::ActivateZone(float time) {
  CameraInGame& camera = *CameraInGame::Instance;
  // Must be read before the camera is moved, as DeactivateZone may return it there.
  oldCameraPos = camera.transform->Position();
  camera.ResetKeepAliveTime();
  if (snap) {
    CutCameraToZone();
  } else {
    MoveCameraToZone(time);
  }
}

void CameraZone_Static::SetUp(CameraInGame& camera) {
  camera.StopAllCameraAssignments();
  camera.SetCurrentCameraZone(this);
  camera.ZoneIsApplied(this);
  if (useKeepAlive) camera.SetNewCameraKeepAliveState(cameraKeepAliveState);
  // Only x and y come from the object; its own z is replaced by the zoom.
  newCameraPos = Vector3(Vector2(transform->Position()), CurrentZoomZ);
  // Begins the action that keeps the camera here. Its counterpart is ActionDone in DeactivateZone
  // or OnDisabled.
  camera.DoAction();
}

void CameraZone_Static::MoveCameraToZone(float time) {
  CameraInGame& camera = *CameraInGame::Instance;
  SetUp(camera);
  zoneActivated = false;  // it may be on its way back from a scripted shot
  camera.MoveToTarget(newCameraPos, time, false, transitionCurve);
  camera.AssignFieldOfViewSmoothly(fieldOfView, time, transitionCurve);
  camera.RotateCamera(rotation, time, transitionCurve);
  if (setDepthOfField) camera.AssignDepthOfFieldSmoothly(focalSize, aperture, time, transitionCurve);
  // The keep-alive may start only on arrival; earlier, OnLateFrame would put the camera at the
  // goal in the middle of the move.
  CallLater(time, &CameraZone_Static::SetZoneActivated);
}

void CameraZone_Static::CutCameraToZone() {
  CameraInGame& camera = *CameraInGame::Instance;
  SetUp(camera);
  camera.transform->SetPosition(newCameraPos);
  camera.transform->SetAngles(rotation);
  camera.cameraRef->fieldOfView = fieldOfView;
  if (setDepthOfField) camera.AssignDepthOfFieldValues(focalSize, aperture);
  zoneActivated = true;
}

void CameraZone_Static::OnLateFrame() {
  CameraInGame* camera = CameraInGame::Instance.Get();
  if (!camera || camera->InAction() || EventAction_CameraWaypointSystem::AnyHasCamera()) return;
  if (zoneActivated && useKeepAlive) {
    // The offsets are applied to the fixed place and not to the camera's current one, so they do
    // not add up from frame to frame.
    camera->transform->SetPosition(camera->ApplyKeepAliveOffsets(newCameraPos));
  }
}

void CameraZone_Static::OnDisabled() {
  // The camera outlives the level, and must not wait for its triggers.
  CancelCalls(&CameraZone_Static::SetZoneActivated);
  zoneActivated = false;
  CameraInGame* camera = CameraInGame::Instance.Get();
  // The action is ended only if this zone is still the current one; otherwise it would release a
  // camera that another zone now holds.
  if (camera && camera->currentCameraZone.Get() == this && !camera->InAction()) camera->ActionDone();
}

void CameraZone_Static::DeactivateZone() {
  // A zone left during its move in would otherwise be marked as activated afterwards, and pull the
  // camera back.
  CancelCalls(&CameraZone_Static::SetZoneActivated);
  zoneActivated = false;
  CameraInGame* camera = CameraInGame::Instance.Get();
  if (!camera) return;
  if (!camera->InAction()) {
    camera->ActionDone();
    // Only the position is restored; rotation, field of view and depth of field stay as the zone
    // set them until something else assigns them.
    if (transitionOutOfZone) {
      if (snap) {
        camera->transform->SetPosition(oldCameraPos);
      } else {
        camera->MoveToTarget(oldCameraPos, transitionTime, false);
      }
    }
  }
  // Set even while the camera is in action. The next BlendIn reads it, passes it on as
  // resetFollowSpeed and clears it.
  camera->forceResetFollowSpeed = true;
}

}  // namespace VesperinYsra
