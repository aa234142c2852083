// How the camera carries out one waypoint of a scripted shot: a routine for each action, side by side. When
// another shot takes over, a routine may outlive its own: so it works on a copy of the waypoint, or ends with it.

#include "engine/base/Log.h"
#include "engine/render/Camera.h"
#include "engine/render/effects/DepthOfField.h"
#include "game/camera/scripted/EventAction_CameraWaypointSystem.h"
#include "game/camera/zones/CameraZone.h"
#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

using Sequence = EventAction_CameraWaypointSystem;
using Waypoint = Sequence::CameraWaypoint;
using enum CameraAction;

static float Eased(float progress, bool smoothing, const Curve& curve) {
  return smoothing ? SmoothStep(0, 1, curve.At(progress)) : progress;
}

/// Whom a move heads for instead of its waypoint, or none.
static Ref<Transform> MovingGoal(const Waypoint& waypoint) {
  if (waypoint.eventData.moveToYsra) return PlayerBehaviour::Instance->transform;
  return waypoint.HasAction(Follow) ? waypoint.eventData.followTarget : nullptr;
}

void CameraInGame::ActivateWaypoint(Sequence& system) {
  const Waypoint& waypoint = *system.targetWaypoint;
  if (!doingAction) {  // what the waypoint set off has given it back, as a zone does that is switched off
    StopAllCameraAssignments();
    DoAction();
  }
  actions2Perform = None;
  dof_automove = true;  // a shot that was taken over may have held the focus
  if (waypoint.HasAction(CameraAction::Cut)) {
    StartRoutine(Cut(system));
    return;
  }
  // All are pending before the first begins, so that Hold waits for each. KeepAlive is a part of Hold.
  actions2Perform |= waypoint.cameraActions & ~(Return | Hold | KeepAlive);
  if (waypoint.HasAction(Hold) && !waypoint.HasAction(Condition)) {
    actions2Perform |= waypoint.cameraActions & (Hold | KeepAlive);
  }
  using Creator = Routine (CameraInGame::*)(Ref<Sequence>);
  static constexpr std::pair<CameraAction, Creator> creators[] = {
      {Move, &CameraInGame::Move2Waypoint},
      {Rotate, &CameraInGame::Rotate2Waypoint},
      {CameraAction::Zoom, &CameraInGame::Zoom2Waypoint},
      {Follow, &CameraInGame::FollowWaypointTarget},
      {DOF, &CameraInGame::Dof2Waypoint},
      {Hold, &CameraInGame::Hold2Waypoint},
      {Condition, &CameraInGame::Condition2Waypoint},
      {FOV, &CameraInGame::FOV2Waypoint}};
  for (const auto& [action, create] : creators) {
    if (HasAny(actions2Perform, action)) StartWaypointAction(action, (this->*create)(system));
  }
}

void CameraInGame::StartWaypointAction(CameraAction action, Routine routine) {
  Restart(waypointRoutines[action], Perform(action, std::move(routine)));
}

// The flag is also cleared when the routine fails: the shot goes on.
Routine CameraInGame::Perform(CameraAction action, Routine routine) {
  co_await std::move(routine);
  actions2Perform &= ~action;
}

void CameraInGame::ResetAllWaypointActions() {
  for (auto& [action, routine] : waypointRoutines) routine.Stop();
  actions2Perform = None;
  dof_automove = true;
}

// --- The actions

Routine CameraInGame::Move2Waypoint(Ref<Sequence> system) {
  const Waypoint& waypoint = *system->targetWaypoint;
  const Sequence::CameraWaypointEventData& data = waypoint.eventData;
  const Waypoint* previous = system->GetPrevious(waypoint);
  const Vector3 start = transform->Position();
  Vector2 goal = system->GetCurrentWaypointWorldPosition(waypoint);
  for (float elapsed = 0, progress = 0; progress < 1;) {
    co_await (data.updateAtEndOfFrame ? EndOfFrame() : NextFrame());
    if (!system) co_return;
    elapsed += Time::Delta();
    progress = Progress(elapsed, waypoint.actionTime);
    const float part = Eased(progress, data.moveSmoothing, data.moveSmoothCurve);
    if (const Ref<Transform> moving = MovingGoal(waypoint)) goal = moving->Position();
    if (data.moveType == CameraMoveType::Curved && previous) {
      transform->SetPosition(Vector2(system->GetPointOnCurve(*previous, waypoint, part)));
    } else {
      transform->SetPosition(Lerp(Vector2(start), goal, part));
    }
    if (!waypoint.useLimits) continue;
    const Ref<CameraZone_Bounds> zone = currentCameraZone.As<CameraZone_Bounds>();
    if (waypoint.updateLimits && zone) zone->UpdateCameraBounds();
    AdjustCameraToBorders();
  }
}

Routine CameraInGame::Rotate2Waypoint(Ref<Sequence> system) {
  const Waypoint waypoint = *system->targetWaypoint;
  const Sequence::CameraWaypointEventData& data = waypoint.eventData;
  const Quaternion start = transform->Rotation(), end = Quaternion::OfAngles(data.rotationEulerAngles);
  const auto turn = [&](float progress) {
    transform->SetRotation(
        BlendRotation(start, end, Eased(progress, data.rotationSmoothing, data.rotationSmoothCurve)));
  };
  co_await EndOfFrame();
  co_await Tween(waypoint.actionTime, turn, TweenWait::EndOfFrame);
  transform->SetRotation(end);
}

Routine CameraInGame::Zoom2Waypoint(Ref<Sequence> system) {
  const Waypoint waypoint = *system->targetWaypoint;
  const Sequence::CameraWaypointEventData& data = waypoint.eventData;
  const float start = transform->Position().z, end = data.GetCurrentZoomAmount();
  const auto zoom = [&](float progress) {
    SetZ(Lerp(start, end, Eased(progress, data.zoomSmoothing, data.zoomSmoothCurve)));
  };
  co_await EndOfFrame();
  co_await Tween(waypoint.actionTime, zoom, TweenWait::EndOfFrame);
  SetZ(end);
}

Routine CameraInGame::FollowWaypointTarget(Ref<Sequence> system) {
  const Waypoint& waypoint = *system->targetWaypoint;
  const Sequence::CameraWaypointEventData& data = waypoint.eventData;
  SetTarget(data.followTarget);
  fixedFollow = data.fixedFollow;
  otherTargetScreenOffsets = data.followOffset;
  co_await Seconds(data.holdTime);
  if (system && waypoint.HasAction(Condition))
    co_await Until([&] { return !system || data.conditionMet || !data.condition; });
  if (system) Log::Info("WP: " + waypoint.name + " unset follow", this);
}

Routine CameraInGame::Dof2Waypoint(Ref<Sequence> system) {
  const Waypoint waypoint = *system->targetWaypoint;
  const Sequence::CameraWaypointEventData& data = waypoint.eventData;
  const float startSize = dof ? dof->focalSize : 0, startAperture = dof ? dof->aperture : 0;
  const Vector3 start = DOFTracker->Position();
  const Vector3 end = data.DOFchangeTarget ? data.DOFnewTarget->Position() : start;
  if (data.DOFchangeTarget) dof_automove = false;
  co_await Tween(waypoint.actionTime, [&](float progress) {
    if (data.DOFchangeTarget) {
      DOFTracker->SetPosition(Lerp(start, end, progress));
    } else {
      dof_zOffset = Lerp(start.z, data.DOFzoffset, progress);
    }
    AssignDepthOfFieldValues(Lerp(startSize, data.DOFfocal, progress),
                             Lerp(startAperture, data.DOFaperture, progress));
  });
  if (!data.DOFchangeTarget) co_return;
  dof_automove = true;
  dof_target = data.DOFnewTarget;
}

Routine CameraInGame::Hold2Waypoint(Ref<Sequence> system) {
  const float holdTime = system->targetWaypoint->eventData.holdTime;
  co_await Until([this] { return (actions2Perform & ~(Hold | KeepAlive)) == None; });
  if (HasAny(actions2Perform, KeepAlive)) StartWaypointAction(KeepAlive, KeepAlive2Waypoint(holdTime));
  co_await Seconds(holdTime);
}

Routine CameraInGame::KeepAlive2Waypoint(float time) {
  ResetKeepAliveTime();
  const Vector3 anchor = transform->Position();
  for (float elapsed = 0, progress = 0; progress < 1;) {
    co_await EndOfFrame();
    elapsed += Time::Delta();
    progress = Progress(elapsed, time);
    transform->SetPosition(ApplyKeepAliveOffsets(anchor));
  }
}

Routine CameraInGame::Condition2Waypoint(Ref<Sequence> system) {
  const Sequence::CameraWaypointEventData& data = system->targetWaypoint->eventData;
  co_await Until([&] { return !system || data.conditionMet || !data.condition; });
}

Routine CameraInGame::FOV2Waypoint(Ref<Sequence> system) {
  const Waypoint waypoint = *system->targetWaypoint;
  const float start = cameraRef->fieldOfView;
  co_await Tween(waypoint.actionTime, [&](float progress) {
    cameraRef->fieldOfView = Lerp(start, waypoint.eventData.FOVtarget, progress);
  });
}

Routine CameraInGame::Cut(Ref<Sequence> system) {
  const Waypoint& waypoint = *system->targetWaypoint;
  const Sequence::CameraWaypointEventData& data = waypoint.eventData;
  if (waypoint.HasAction(Move)) {
    const Ref<Transform> moving = MovingGoal(waypoint);
    transform->SetPosition(
        Vector2(moving ? moving->Position() : system->GetCurrentWaypointWorldPosition(waypoint)));
  }
  if (waypoint.HasAction(Rotate)) transform->SetAngles(data.rotationEulerAngles);
  if (waypoint.HasAction(CameraAction::Zoom)) SetZ(data.GetCurrentZoomAmount());
  if (waypoint.HasAction(DOF)) {
    dof_automove = false;
    DOFTracker->SetPosition(data.DOFchangeTarget ? data.DOFnewTarget->Position()
                                                 : Vector3(Vector2(DOFTracker->Position()), data.DOFzoffset));
    AssignDepthOfFieldValues(data.DOFfocal, data.DOFaperture);
  }
  if (waypoint.HasAction(FOV)) cameraRef->fieldOfView = data.FOVtarget;
  if (waypoint.HasAction(Hold)) {
    actions2Perform |= waypoint.cameraActions & (Hold | KeepAlive);
    StartWaypointAction(Hold, Hold2Waypoint(system));
    if (!co_await waypointRoutines[Hold]) co_return;
  }
  dof_automove = true;
}

}  // namespace VesperinYsra
