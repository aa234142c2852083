/*
 * Directs the camera through shots in a coroutine or through a chain of timed calls. The first
 * action borrows the waypoints of a sequence: activation stops whichever action of its kind is
 * playing, starts the sequence, and a routine then plays the chosen indices in turn. A shared
 * reference tells who plays now, and the routine gives up when it no longer names its own action.
 * The second action keeps no routine: each zone it activates schedules the next step, by a delay
 * or by the completion of another object. Both reset their index at the end and on cancelling, so
 * a later activation starts from the first entry.
 */
#include "game/scripting/actions/camera/CameraSequenceActions.h"

#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/camera/scripted/EventAction_CameraWaypointSystem.h"
#include "game/camera/zones/CameraZone.h"
#include "game/camera/zones/CameraZoneTrigger.h"
#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

COMPONENT(EventAction_CameraWaypointActivateIndexed, EventAction) {
  FIELD(system);
  FIELD(waypointIndeces);
  FIELD(exitSequenceOnStart);
  FIELD(exitSequenceOnComplete);
  STATE(currentIndex);
}

RECORD(EventAction_CameraZoneWaypointSystem::CameraZoneWaypoint) {
  FIELD(name);
  FIELD(cameraZone);
  FIELD(cameraZoneTrigger);
  FIELD(cameraTarget);
  FIELD(actionsOnActivation);
  FIELD(duration);
  FIELD(wait);
  FIELD(waitUntilCompleted);
}

COMPONENT(EventAction_CameraZoneWaypointSystem, EventAction) {
  FIELD(cameraZoneWaypoints);
  FIELD(finalTransitionTime);
  STATE(currentZoneIndex);
}

static const ContentRule<EventAction_CameraWaypointActivateIndexed> waypointsExist(
    +[](const EventAction_CameraWaypointActivateIndexed& self, ContentReport& report) {
      for (const int index : self.waypointIndeces) {
        // The cast turns a negative index into a huge number, so one comparison covers both ends:
        // with three waypoints, 3 and -1 are both reported. Without a system there is nothing to
        // compare with.
        if (self.system && size_t(index) >= self.system->waypoints.size()) {
          report.Add("there is no waypoint " + std::to_string(index), "waypointIndeces");
        }
      }
    });

// --- Chosen waypoints

void EventAction_CameraWaypointActivateIndexed::ActivationTime() {
  // Giving the camera back plays nothing, and neither does an empty list; both complete here, so
  // front() below has an element.
  if (exitSequenceOnStart && system->inAction) system->CancelEventAction();
  if (exitSequenceOnStart || waypointIndeces.empty()) return ActionCompleted();
  // The one that plays may be this very action, activated again. StopPlaying clears the shared
  // reference, so the new assignment has to come after it.
  if (currentWaypointAction) currentWaypointAction->StopPlaying();
  currentWaypointAction = this;
  system->StartSequence(waypointIndeces.front());
  StartRoutine(PlayWaypoints());
}

// Runs while the sequence is in action. With indices 2, 0 it plays waypoint 2, waits for it, then
// plays waypoint 0. However the loop ends, the lines after it reset the state and complete the
// action; only the co_return skips them, because the shared state then belongs to another action
// or is already cleared.
Routine EventAction_CameraWaypointActivateIndexed::PlayWaypoints() {
  for (; system->inAction && currentIndex < int(waypointIndeces.size()); ++currentIndex) {
    auto* waypoint = &system->waypoints.at(size_t(waypointIndeces[size_t(currentIndex)]));
    // StartWaypoint reads its waypoint from here, so this is set first.
    system->targetWaypoint = waypoint;
    waypoint->TriggerGameActions();
    if (currentWaypointAction.Get() != this) co_return;  // one of them took over, or cancelled this
    // The waypoint's own actions may also have ended the sequence, hence the second look at
    // inAction.
    if (system->inAction) StartWaypoint();
    if (!co_await system->WaitForWaypoint(waypoint)) break;
  }
  currentIndex = 0;
  currentWaypointAction = nullptr;
  if (exitSequenceOnComplete && system) system->EndSequence(system->startIndex);
  ActionCompleted();
}

// A waypoint that leads to Ysra while the camera has a zone is left to that zone, which cuts or
// moves within actionTime. Otherwise the camera plays the waypoint itself.
void EventAction_CameraWaypointActivateIndexed::StartWaypoint() {
  CameraInGame& camera = *CameraInGame::Instance;
  const auto& waypoint = *system->targetWaypoint;
  const Ref<CameraZone> zone = camera.currentCameraZone;
  if (!waypoint.eventData.moveToYsra || !zone) return camera.ActivateWaypoint(*system);
  if (!waypoint.HasAction(CameraAction::Cut)) return zone->MoveCameraToZone(waypoint.actionTime);
  zone->CutCameraToZone();
  // After a cut the depth of field is reset, unless the waypoint has a DOF action of its own.
  if (!waypoint.HasAction(CameraAction::DOF)) camera.ResetDOFTracker(true);
}

// Ends this action's playing but leaves the sequence in action, so that a newer action can carry
// on with it. CancelEventAction adds the end of the sequence.
void EventAction_CameraWaypointActivateIndexed::StopPlaying() {
  EventAction::CancelEventAction();
  currentIndex = 0;
  currentWaypointAction = nullptr;
  CameraInGame* camera = CameraInGame::Instance.Get();
  if (camera && system && system->inAction) camera->ResetAllWaypointActions();
}

void EventAction_CameraWaypointActivateIndexed::CancelEventAction() {
  // An action that isn't playing must not take the sequence away from the one that is.
  if (currentWaypointAction.Get() != this) return EventAction::CancelEventAction();
  StopPlaying();
  if (system) system->CancelEventAction();
}

// --- From zone to zone

void EventAction_CameraZoneWaypointSystem::ActivateNextZone() {
  // Clears the timer or subscription that led here, or the one still pending when a second
  // activation came first, so that one step is scheduled at a time.
  StopWaiting();
  const CameraZoneWaypoint& entry = cameraZoneWaypoints.at(size_t(currentZoneIndex));
  // Compares addresses, which works because entry is a reference into the vector and not a copy.
  const bool isLast = &entry == &cameraZoneWaypoints.back();
  CameraInGame::Instance->SetTarget(entry.cameraTarget ? entry.cameraTarget.Get()
                                                       : PlayerBehaviour::Instance->transform);
  // The previous zone is let go before the new one is stored, since both use the same members. An
  // entry with neither zone nor trigger leaves none active.
  DeactivateLastZone();
  if (entry.cameraZone) {
    currentCameraZone = entry.cameraZone;
    isLast ? currentCameraZone->ActivateZone(finalTransitionTime) : currentCameraZone->ActivateZone();
  } else if (entry.cameraZoneTrigger) {
    currentCameraZoneTrigger = entry.cameraZoneTrigger;
    currentCameraZoneTrigger->ActivateZone();
  }
  GameAction::ActivateAllGameActions(entry.actionsOnActivation);

  // With three entries the index goes 0, 1, 2 and back to 0. The last zone stays active after
  // completion, until a later activation replaces it.
  currentZoneIndex = isLast ? 0 : currentZoneIndex + 1;
  if (isLast) {
    CallLater(entry.duration, &EventAction_CameraZoneWaypointSystem::ActionCompleted);
  } else if (entry.wait && entry.waitUntilCompleted) {
    awaited = entry.waitUntilCompleted;
    awaited->ObjectIsCompleted.Add(this, [this](ProgressionEventObject&) { ActivateNextZone(); });
    // A destroyed object never reports completion, so its reference is also polled. Without this
    // the chain would stop there.
    CallRepeatedly(0, 0, &EventAction_CameraZoneWaypointSystem::CheckAwaited);
  } else {
    CallLater(entry.duration, &EventAction_CameraZoneWaypointSystem::ActivateNextZone);
  }
}

GameFlow::GameActions EventAction_CameraZoneWaypointSystem::AlsoStarts() const {
  GameFlow::GameActions actions;
  for (const CameraZoneWaypoint& entry : cameraZoneWaypoints) actions.push_back(entry.actionsOnActivation);
  return actions;
}

// The members are emptied before the zones are told, so a repeated call does nothing.
void EventAction_CameraZoneWaypointSystem::DeactivateLastZone() {
  if (const auto zone = std::exchange(currentCameraZone, nullptr)) zone->DeactivateZone();
  if (const auto trigger = std::exchange(currentCameraZoneTrigger, nullptr)) trigger->DeactivateZone();
}

void EventAction_CameraZoneWaypointSystem::CheckAwaited() {
  if (!awaited) ActivateNextZone();  // it was destroyed
}

// A second activation goes on to the next zone, and must not leave a second timer behind.
void EventAction_CameraZoneWaypointSystem::StopWaiting() {
  CancelCalls(&EventAction_CameraZoneWaypointSystem::ActivateNextZone);
  CancelCalls(&EventAction_CameraZoneWaypointSystem::CheckAwaited);
  if (const auto waited = std::exchange(awaited, nullptr)) waited->ObjectIsCompleted.RemoveAll(this);
}

void EventAction_CameraZoneWaypointSystem::CancelEventAction() {
  EventAction::CancelEventAction();
  StopWaiting();
  // Index 0 means that nothing was begun or that the last zone was reached; in both cases the
  // camera is left as it is.
  if (std::exchange(currentZoneIndex, 0) == 0 || !CameraInGame::Instance || !PlayerBehaviour::Instance)
    return;
  // Half-way: the camera returns to her, and to a zone that she stands in.
  DeactivateLastZone();
  CameraInGame::Instance->SetTarget(PlayerBehaviour::Instance->transform);
  CameraInGame::Instance->SetCurrentCameraZone(nullptr);
}

}  // namespace VesperinYsra
