/*
 * Handles the triggers, directions and camera changes of a door that is passed in depth. A
 * trigger's Activated event reaches Use, which sets the direction with its offsets and then starts
 * the MoveToDoor routine. The area transition and the camera move both read fromOutside, so it
 * must be set before they run. A door of the kind Both also swaps its two triggers by the player's
 * depth while no passage is under way.
 */
#include "game/world/doors/Door_Front.h"

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/camera/zones/CameraZone.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/actions/scenes/LevelAreaActions.h"
#include "game/world/doors/CallbackTriggerInteractable.h"
#include "game/world/doors/DoorPassage.h"

namespace VesperinYsra {

COMPONENT(Door_Front, Component) {
  FIELD(doorType);
  FIELD(outsideTrigger);
  FIELD(insideTrigger);
  FIELD(doorAnimator);
  FIELD(doorOutsideTargetOffset);
  FIELD(doorOutsideEnterOffset);
  FIELD(doorOutsideEndOffset);
  FIELD(doorOutsideChangeSortingAfter);
  FIELD(snapPlayerToInsideGround);
  FIELD(doorOutsideSortingZOffset);
  FIELD(doorOutsideUseAnimationTime);
  FIELD(doorEnterInsideAnimationTime);
  FIELD(toInsideAreaTransition);
  FIELD(toInsideAreaTransitionDelay);
  FIELD(toInsideCameraMoveDelay);
  FIELD(toInsideCameraMoveTime);
  FIELD(connectedCameraZoneToInside);
  FIELD(doorInsideTargetOffset);
  FIELD(doorInsideEnterOffset);
  FIELD(doorInsideEndOffset);
  FIELD(doorInsideChangeSortingAfter);
  FIELD(snapPlayerToOutsideGround);
  FIELD(doorInsideSortingZOffset);
  FIELD(doorInsideUseAnimationTime);
  FIELD(doorEnterOutsideAnimationTime);
  FIELD(toOutsideAreaTransition);
  FIELD(toOutsideAreaTransitionDelay);
  FIELD(toOutsideCameraMoveDelay);
  FIELD(toOutsideCameraMoveTime);
  FIELD(connectedCameraZoneToOutside);
  FIELD(connectedDoor);
  FIELD(connectedCameraZone);
  FIELD(exitOnOppositeSide);
  FIELD(useCameraFade);
  FIELD(startCameraFadeAfter);
  FIELD(cameraFadeOutTime);
  FIELD(cameraFadedWaitTime);
  FIELD(cameraFadeInTime);
  FIELD(actionsOnCameraFaded);
  FIELD(teleportAfter);
  STATE(fromOutside);
  STATE(movingThroughDoor);
  STATE(ysraIsInFront);
}

// Use dereferences connectedDoor for the one-sided kinds, so they cannot do without it.
static const ContentRule<Door_Front> leadsSomewhere([](const Door_Front& self, ContentReport& report) {
  if (self.doorType != Door_Front::DoorType::Both) report.Need("connectedDoor");
});

namespace {

void CutTo(CameraZone& zone, Vector3 targetPosition) {
  LeaveStaticZone(zone);
  // A static zone is cut to as it is; another kind is also given the target position.
  if (dynamic_cast<CameraZone_Static*>(&zone)) {
    zone.CutCameraToZone();
  } else {
    zone.CutCameraToZone(targetPosition);
  }
}

}  // namespace

// --- Its triggers

void Door_Front::OnFirstFrame() {
  // A one-sided door subscribes to its own trigger, so the other may be unset; the kind Both needs
  // both. The argument of Use is true for the way in.
  if (doorType != DoorType::Inside) outsideTrigger->Activated.Add(this, [this](Interactable&) { Use(true); });
  if (doorType != DoorType::Outside)
    insideTrigger->Activated.Add(this, [this](Interactable&) { Use(false); });
  if (doorType == DoorType::Both) EnteredOutside();
}

void Door_Front::OnFrame() {
  const Ref<PlayerBehaviour> player = SettledPlayer();
  if (doorType != DoorType::Both || !player || movingThroughDoor) return;
  const bool inFront = player->transform->Position().z <= doorAnimator->transform->Position().z;
  // With the leaf at z 2, a move from 1.9 to 2.1 turns inFront from true to false, so
  // FinishedEnteringDoor(true) switches on the inside trigger.
  if (std::exchange(ysraIsInFront, inFront) != inFront) FinishedEnteringDoor(!inFront);
}

void Door_Front::EnteredInside() {
  ShowTriggerOfSide(false, ObjectOf(outsideTrigger), ObjectOf(insideTrigger));
}

void Door_Front::EnteredOutside() {
  ShowTriggerOfSide(true, ObjectOf(outsideTrigger), ObjectOf(insideTrigger));
}

void Door_Front::FinishedEnteringDoor(bool wentIn) {
  // Cleared for each kind, as Use refuses a new passage while it is set; the triggers are swapped
  // for Both alone.
  movingThroughDoor = false;
  if (doorType != DoorType::Both) return;
  if (wentIn) {
    EnteredInside();
  } else {
    EnteredOutside();
  }
}

void Door_Front::Use(bool outside) {
  if (movingThroughDoor || !IsActiveAndEnabled()) return;
  SetOffsets(outside);
  // The other door chooses its transition by its own fromOutside, so it is told the direction
  // before the routine starts.
  if (doorType != DoorType::Both) connectedDoor->fromOutside = outside;
  StartRoutine(MoveToDoor(PlayerBehaviour::Instance));
}

// With the default values, true gives -0.5, -0.05 and 0.05, and false gives 0, 0 and -0.35.
void Door_Front::SetOffsets(bool outside) {
  fromOutside = outside;
  doorTargetOffset = outside ? doorOutsideTargetOffset : doorInsideTargetOffset;
  doorEnterOffset = outside ? doorOutsideEnterOffset : doorInsideEnterOffset;
  doorEndOffset = outside ? doorOutsideEndOffset : doorInsideEndOffset;
}

// --- Level areas and the camera

void Door_Front::TriggerTransitions() {
  GameAction::ActivateAllGameActions(fromOutside ? toInsideAreaTransition : toOutsideAreaTransition);
}

void Door_Front::MoveCamera() {
  const Ref<CameraZone> zone = fromOutside ? connectedCameraZoneToInside : connectedCameraZoneToOutside;
  // Done before the camera goes to the new zone, because LeaveStaticZone judges by the current
  // one.
  LeaveStaticZone(zone);
  if (zone.As<CameraZone_Bounds>()) {
    // The target is the door's position shifted by the end offset: with the door at x 20 and the
    // default way in, 20.05.
    zone->MoveCameraToZone(fromOutside ? toInsideCameraMoveTime : toOutsideCameraMoveTime,
                           transform->Position() + Vector3{doorEndOffset, 0, 0});
  } else if (zone) {
    zone->CutCameraToZone();
  }
}

void Door_Front::ActivateCameraZone(Vector3 targetPosition) {
  if (connectedCameraZone) CutTo(*connectedCameraZone, targetPosition);
}

}  // namespace VesperinYsra
