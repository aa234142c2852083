#include "game/camera/scripted/EventAction_CameraWaypointSystem.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/camera/zones/CameraZone.h"
#include "game/camera/zones/CameraZoneTrigger.h"
#include "game/common/Helper.h"
#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

RECORD(EventAction_CameraWaypointSystem::AspectSpecificPosition) {
  FIELD(aspect);
  FIELD(position);
}

RECORD(EventAction_CameraWaypointSystem::AspectSpecificZoom) {
  FIELD(aspect);
  FIELD(zoomAmount);
}

RECORD(EventAction_CameraWaypointSystem::BezierTangent) {
  FIELD(localPosition);
  FIELD(type);
}

RECORD(EventAction_CameraWaypointSystem::CameraWaypointEventData) {
  FIELD(onActivateGameActions);
  FIELD(updateAtEndOfFrame);
  FIELD(moveType);
  FIELD(moveToYsra);
  FIELD(moveSmoothing);
  FIELD(moveSmoothCurve);
  FIELD(zoomAmount);
  FIELD(aspectSpecificZoomAmounts);
  FIELD(zoomSmoothing);
  FIELD(zoomSmoothCurve);
  FIELD(holdTime);
  FIELD(rotationEulerAngles);
  FIELD(rotationSmoothing);
  FIELD(rotationSmoothCurve);
  FIELD(conditionMet);
  FIELD(condition);
  FIELD(waitForOtherActions);
  FIELD(followTarget);
  FIELD(fixedFollow);
  FIELD(followOffset);
  FIELD(FOVtarget);
  FIELD(DOFfocal);
  FIELD(DOFaperture);
  FIELD(DOFzoffset);
  FIELD(DOFchangeTarget);
  FIELD(DOFnewTarget);
  FIELD(cameraKeepAliveState);
}

RECORD(EventAction_CameraWaypointSystem::CameraWaypoint) {
  FIELD(name);
  FIELD(muted);
  FIELD(editorShown);
  FIELD(cameraActions);
  FIELD(bezierType);
  FIELD(localPosition);
  FIELD(aspectSpecificPositions);
  FIELD(tangentIN);
  FIELD(tangentOUT);
  FIELD(actionTime);
  FIELD(useLimits);
  FIELD(updateLimits);
  FIELD(eventData);
}

COMPONENT(EventAction_CameraWaypointSystem, EventAction) {
  FIELD(waypoints);
  FIELD(startIndex);
  STATE(inAction);
  STATE(currentWaypointIndex);
}

using Sequence = EventAction_CameraWaypointSystem;

static const ContentRule<Sequence> canBePlayed(+[](const Sequence& self, ContentReport& report) {
  if (!report.IsInScene()) return;
  if (size_t(self.startIndex) >= self.waypoints.size()) report.Add("there is no such waypoint", "startIndex");
  for (const Sequence::CameraWaypoint& waypoint : self.waypoints) {
    const Sequence::CameraWaypointEventData& data = waypoint.eventData;
    const auto need = [&](CameraAction action, bool isThere, const std::string& what) {
      if (waypoint.HasAction(action) && !isThere)
        report.Add("\"" + waypoint.name + "\" needs " + what, "waypoints");
    };
    need(CameraAction::Zoom, data.GetCurrentZoomAmount() < 0, "a zoomAmount below 0");
    const auto needCurve = [&](CameraAction action, bool isSmooth, const Curve& curve,
                               const std::string& field) {
      need(action, !isSmooth || curve.At(0) < 1 || waypoint.HasAction(CameraAction::Cut),
           "a " + field + ", such as linear 0:0 1:1, or the camera jumps");
    };
    needCurve(CameraAction::Move, data.moveSmoothing, data.moveSmoothCurve, "moveSmoothCurve");
    needCurve(CameraAction::Zoom, data.zoomSmoothing, data.zoomSmoothCurve, "zoomSmoothCurve");
    needCurve(CameraAction::Rotate, data.rotationSmoothing, data.rotationSmoothCurve, "rotationSmoothCurve");
    need(CameraAction::Follow, bool(data.followTarget), "a followTarget");
    need(CameraAction::Condition, bool(data.condition), "a condition");
    need(CameraAction::DOF, !data.DOFchangeTarget || data.DOFnewTarget, "a DOFnewTarget");
  }
});

// --- Waypoints

/// The first entry for the shape of this screen, or null.
template <class Entry>
static const Entry* ForThisScreen(const std::vector<Entry>& entries) {
  if (entries.empty()) return nullptr;
  const auto found = std::ranges::find(entries, GraphicsManager::GetAspectRatio(), &Entry::aspect);
  return found == entries.end() ? nullptr : &*found;
}

float Sequence::CameraWaypointEventData::GetCurrentZoomAmount() const {
  const AspectSpecificZoom* special = ForThisScreen(aspectSpecificZoomAmounts);
  return special ? special->zoomAmount : zoomAmount;
}

float Sequence::CameraWaypoint::GetMoveTimeScale(float progress) const {
  return eventData.moveSmoothing ? eventData.moveSmoothCurve.At(progress) : 1;
}

float Sequence::CameraWaypoint::GetRotationTimeScale(float progress) const {
  return eventData.rotationSmoothing ? eventData.rotationSmoothCurve.At(progress) : 1;
}

float Sequence::CameraWaypoint::GetZoomTimeScale(float progress) const {
  return eventData.zoomSmoothing ? eventData.zoomSmoothCurve.At(progress) : 1;
}

// --- The path

Vector3 Sequence::GetCurrentWaypointWorldPosition(const CameraWaypoint& waypoint) const {
  const AspectSpecificPosition* special = ForThisScreen(waypoint.aspectSpecificPositions);
  return special ? transform->ToWorld(special->position) : GetWaypointWorldPosition(waypoint);
}

Vector3 Sequence::GetPointOnCurve(const CameraWaypoint& wpStart, const CameraWaypoint& wpEnd,
                                  float pathValue) const {
  return Bezier::GetPoint(
      GetWaypointWorldPosition(wpStart), GetWaypointWorldTangent(wpStart, wpStart.tangentOUT),
      GetWaypointWorldTangent(wpEnd, wpEnd.tangentIN), GetWaypointWorldPosition(wpEnd), pathValue);
}

const Sequence::CameraWaypoint* Sequence::GetPrevious(const CameraWaypoint& waypoint) const {
  return &waypoint == &waypoints.front() ? nullptr : &waypoint - 1;
}

const Sequence::CameraWaypoint* Sequence::GetNext(const CameraWaypoint& waypoint) const {
  return &waypoint == &waypoints.back() ? nullptr : &waypoint + 1;
}

Vector3 Sequence::GetWaypointWorldPosition(const CameraWaypoint& waypoint) const {
  return transform->ToWorld(waypoint.localPosition);
}

void Sequence::SetWaypointLocalPosition(CameraWaypoint& waypoint, Vector3 worldPosition) const {
  waypoint.localPosition = transform->ToLocal(worldPosition);
}

Vector3 Sequence::GetWaypointWorldTangent(const CameraWaypoint& waypoint,
                                          const BezierTangent& tangent) const {
  return transform->ToWorld(waypoint.localPosition + tangent.localPosition);
}

void Sequence::SetWaypointLocalTangent(const CameraWaypoint& waypoint, BezierTangent& tangent,
                                       Vector3 worldPosition) const {
  tangent.localPosition = transform->ToLocal(worldPosition) - waypoint.localPosition;
}

// --- Life

void Sequence::OnEnabled() {
  m_cam = CameraInGame::Instance;
  if (!m_cam) {
    Log::Warning("CameraWaypoint system cannot find CameraInGame object", this);
    return SetEnabled(false);
  }
  for (CameraWaypoint& waypoint : waypoints) {
    CameraWaypointEventData& data = waypoint.eventData;
    if (!waypoint.HasAction(CameraAction::Condition) || !data.condition) continue;
    data.condition->ActionIsDone.Add(this, [&data](GameAction&) { data.conditionMet = true; });
  }
}

void Sequence::OnFirstFrame() {
  for (CameraWaypoint& waypoint : waypoints)
    m_cam->FillInStateNames(nullptr, &waypoint.eventData.cameraKeepAliveState);
}

void Sequence::OnDisabled() {
  EventAction::OnDisabled();
  for (const CameraWaypoint& waypoint : waypoints) {
    if (waypoint.eventData.condition) waypoint.eventData.condition->ActionIsDone.RemoveAll(this);
  }
}

// --- Playing

void Sequence::ActivationTime() {
  if (sequence.IsRunning()) m_cam->ResetAllWaypointActions();
  Restart(sequence, StartWapointSystem());
}

void Sequence::StartSequence(int wpIndex) {
  if (latest) latest->inAction = false;  // it plays no more waypoints
  ++sequencesBegun;
  targetWaypoint = &waypoints.at(size_t(wpIndex));
  currentWaypointIndex = wpIndex;
  m_cam->StopAllCameraAssignments();
  m_cam->DoAction();
  inAction = true;
  latest = this;
}

void Sequence::EndSequence(int resetIndex) {
  if (!std::exchange(inAction, false)) return;  // another one has the camera
  currentWaypointIndex = resetIndex;
  targetWaypoint = nullptr;
  const Ref<CameraZone_Static> holdingZone = m_cam->currentCameraZone.As<CameraZone_Static>();
  if (!holdingZone || !holdingZone->IsActiveAndEnabled()) m_cam->ActionDone();
  if (const PlayerBehaviour* player = PlayerBehaviour::Instance.Get()) m_cam->SetTarget(player->transform);
}

void Sequence::CancelEventAction() {
  EventAction::CancelEventAction();
  if (!inAction || !m_cam) return;
  m_cam->ResetAllWaypointActions();
  // The waypoint that hands back will not be played. In a level that goes, its zone may have gone before.
  const Ref<CameraZone> zone = m_cam->currentCameraZone;
  const bool hasZone = zone ? zone->IsActiveAndEnabled() : bool(m_cam->currentDynamicCameraZone);
  if (!targetWaypoint->eventData.moveToYsra && hasZone && PlayerBehaviour::Instance) HandBack({});
  EndSequence(startIndex);
}

GameFlow::GameActions Sequence::AlsoStarts() const {
  GameFlow::GameActions actions;
  for (const CameraWaypoint& waypoint : waypoints)
    actions = GameFlow::Joined(std::move(actions), waypoint.eventData.onActivateGameActions);
  return actions;
}

Routine Sequence::StartWapointSystem() {
  StartSequence(startIndex);
  const int own = sequencesBegun;
  for (int i = startIndex; inAction && own == sequencesBegun && i < int(waypoints.size()); ++i) {
    currentWaypointIndex = i;
    targetWaypoint = &waypoints[size_t(i)];
    if (targetWaypoint->muted) continue;
    if (targetWaypoint->eventData.moveToYsra) {
      HandBack(*targetWaypoint);
    } else {
      co_await ActivateWaypoint(targetWaypoint);
    }
  }
  if (own == sequencesBegun) EndSequence(startIndex);
  ActionCompleted();
}

Routine Sequence::ActivateWaypoint(CameraWaypoint* waypoint) {
  const int own = sequencesBegun;
  waypoint->TriggerGameActions();
  if (!inAction || own != sequencesBegun) co_return;  // one of them ended the sequence
  m_cam->SetNewCameraKeepAliveState(waypoint->eventData.cameraKeepAliveState);
  m_cam->ActivateWaypoint(*this);
  co_await WaitForWaypoint(waypoint);
}

Routine Sequence::WaitForWaypoint(CameraWaypoint* waypoint) {
  co_await Until([camera = m_cam] { return !camera || !camera->InAction(); });
  if (waypoint->HasAction(CameraAction::Condition)) waypoint->eventData.conditionMet = false;
}

void Sequence::HandBack(const CameraWaypoint& waypoint) {
  const bool cuts = waypoint.HasAction(CameraAction::Cut);
  m_cam->ResetDOFTracker(cuts);
  if (const Ref<CameraZone> zone = m_cam->currentCameraZone) {
    cuts ? zone->CutCameraToZone() : zone->MoveCameraToZone(waypoint.actionTime);
  } else if (m_cam->currentDynamicCameraZone) {
    m_cam->currentDynamicCameraZone->ActivateZone();
  } else {
    Log::Error("No camera zone is assigned to the CameraInGame", this);
  }
  waypoint.TriggerGameActions();
}

}  // namespace VesperinYsra
