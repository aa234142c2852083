/*
 * Leads the player sideways through a door with a leaf, to the right or to the left. Use fixes the
 * direction and mirrors the leaf; MoveToDoor brings her before it, opens it and awaits
 * MoveThroughDoor for a passage on the spot or MoveThroughDoorTeleport for one to the connected
 * door, then runs the closing actions. Positions, delays, zones and actions all read movedToRight
 * while the passage runs, which is why Use ignores triggers until it is over.
 */
#include "game/world/doors/Door_Side.h"

#include "engine/animation/AnimatorNeeds.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/camera/CameraInGame.h"
#include "game/camera/zones/CameraZone.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/PlayerHold.h"
#include "game/rendering/shading/GlobalShadeTracker.h"
#include "game/scripting/actions/scenes/LevelAreaActions.h"
#include "game/world/doors/CallbackTriggerInteractable.h"
#include "game/world/doors/DoorPassage.h"

namespace VesperinYsra {

COMPONENT(Door_Side, Component) {
  FIELD(doorType);
  FIELD(leftTrigger);
  FIELD(rightTrigger);
  FIELD(doorAnimator);
  FIELD(doorCollider);
  FIELD(doorTargetOffset);
  FIELD(doorEndPositionOffset);
  FIELD(toRightAreaTransition);
  FIELD(toRightAreaTransitionDelay);
  FIELD(toRightCameraZoneToTrigger);
  FIELD(toRightCutCamera);
  FIELD(toRightTriggerCameraZoneDelay);
  FIELD(toRightCameraMoveTime);
  FIELD(actionsOnGoingRightFinished);
  FIELD(toLeftAreaTransition);
  FIELD(toLeftAreaTransitionDelay);
  FIELD(toLeftCameraZoneToTrigger);
  FIELD(toLeftCutCamera);
  FIELD(toLeftTriggerCameraZoneDelay);
  FIELD(toLeftCameraMoveTime);
  FIELD(actionsOnGoingLeftFinished);
  FIELD(connectedDoor);
  FIELD(connectedCameraZone);
  FIELD(useAnimationTime);
  FIELD(enterThroughDoorAnimationTime);
  FIELD(useCameraFade);
  FIELD(startCameraFadeAfter);
  FIELD(cameraFadeOutTime);
  FIELD(actionsOnFadedOut);
  FIELD(cameraFadedWaitTime);
  FIELD(cameraFadeInTime);
  FIELD(teleportAfter);
  OPERATION(TriggerActionsOnGoingRightFinished);
  OPERATION(TriggerActionsOnGoingLeftFinished);
  STATE(movedToRight);
}

// Use dereferences connectedDoor for these kinds without testing it, so the content has to provide
// it.
static const ContentRule<Door_Side> leadsSomewhere([](const Door_Side& self, ContentReport& report) {
  if (self.doorType != Door_Side::DoorType::Both) report.Need("connectedDoor");
});

namespace {

AnimatorNeeds<Door_Side> leaf(&Door_Side::doorAnimator);
const AnimatorName openLeaf = leaf.Parameter("Open");
const AnimatorName shut = leaf.State("Default");
const AnimatorName goThrough = YsraAnimator::State("Ysra_opendoor_side");

/// Activates a zone as if it were set to cut.
void SnapTo(const Ref<CameraZone>& zone) {
  LeaveStaticZone(zone);
  if (const Ref<CameraZone_Bounds> bounds = zone.As<CameraZone_Bounds>()) {
    // The zone's own settings are swapped for true just for the call and put back afterwards, so
    // that later activations behave as configured.
    const bool moves = std::exchange(bounds->usePositionTransition, true),
               snaps = std::exchange(bounds->snap, true);
    bounds->ActivateZone();
    bounds->usePositionTransition = moves;
    bounds->snap = snaps;
  } else if (const Ref<CameraZone_Static> still = zone.As<CameraZone_Static>()) {
    const bool snaps = std::exchange(still->snap, true);
    still->ActivateZone(0);  // also from another static zone
    still->snap = snaps;
  }
}

}  // namespace

void Door_Side::OnFirstFrame() {
  // The trigger on the left starts a passage to the right, and the other way round. The kind Left
  // listens only to the left one, Right only to the right one, Both to both.
  if (doorType != DoorType::Right) leftTrigger->Activated.Add(this, [this](Interactable&) { Use(true); });
  if (doorType != DoorType::Left) rightTrigger->Activated.Add(this, [this](Interactable&) { Use(false); });
}

void Door_Side::Use(bool toRight) {
  if (passage.IsRunning() || !IsActiveAndEnabled()) return;
  movedToRight = toRight;
  const Vector3 scale{toRight ? 1.0f : -1.0f, 1, 1};
  doorAnimator->transform->SetLocalScale(scale);
  // The connected leaf opens in the same passage and has to face the same way.
  if (doorType != DoorType::Both) connectedDoor->doorAnimator->transform->SetLocalScale(scale);
  passage = StartRoutine(MoveToDoor(PlayerBehaviour::Instance));
}

// A negative distance gives a point before the door. For a door at x 10, a distance of 1 is x 11
// going right and x 9 going left; -0.5 is 9.5 and 10.5.
Vector3 Door_Side::Beyond(const Door_Side& door, float distance) const {
  return door.transform->Position() + Vector3{movedToRight ? distance : -distance, 0, 0};
}

// --- The passages

Routine Door_Side::MoveToDoor(Ref<PlayerBehaviour> player) {
  PlayerHold hold(*this, player);
  // The collider is switched off for the walk below, and a passage that breaks off there must not
  // leave the door open to walk through.
  hold.OnInterrupted([this] {
    CancelCalls();
    if (doorCollider) doorCollider->SetEnabled(true);
  });
  isBeyond = false;
  // Captures the area before the transitions run. Once she stands at the connected door, isBeyond
  // keeps an interruption from taking her back.
  hold.OnInterrupted([this, area = player->ActiveLevelArea] {
    if (!isBeyond) ReturnToLevelArea(area);
  });
  player->SetFlip(false);
  doorCollider->SetEnabled(false);
  const Vector3 target = Beyond(*this, -doorTargetOffset);
  const float way = target.x - player->transform->Position().x;
  // She only walks towards the door, never back from it. Going right with the target at x 9.5, she
  // walks from 8 (way 1.5) but not from 9.8 (way -0.3).
  if (movedToRight ? way > 0 : way < 0) {
    const RoutineHandle walk = hold.WalkTo(target);
    player->FreezeXPosition();
    if (!co_await walk) co_return;
  }
  hold.Face(movedToRight);
  hold.BeginTransition();
  hold.DisablePhysics();
  // Comes back only once her physics is disabled, as she is still to pass through it.
  doorCollider->SetEnabled(true);
  doorAnimator->SetTrigger(openLeaf);

  if (doorType == DoorType::Both) {
    if (!co_await MoveThroughDoor(player)) co_return;
  } else if (!co_await MoveThroughDoorTeleport(player, &hold)) {
    co_return;
  }
  player->characterAnimator->Play(YsraAnimator::idleAlert);
  // The actions follow the release, so they do not run under the hold of this passage. An
  // interrupted passage has returned before this point and runs none of them.
  hold.Release();
  if (movedToRight) {
    TriggerActionsOnGoingRightFinished();
  } else {
    TriggerActionsOnGoingLeftFinished();
  }
}

Routine Door_Side::MoveThroughDoor(Ref<PlayerBehaviour> player) {
  CallLater(movedToRight ? toRightAreaTransitionDelay : toLeftAreaTransitionDelay,
            &Door_Side::TriggerTransitions);
  CallLater(movedToRight ? toRightTriggerCameraZoneDelay : toLeftTriggerCameraZoneDelay,
            &Door_Side::MoveCamera);
  // MoveToDoor tests the awaited result, and throwing is how this routine reports a clip cut
  // short.
  if (!co_await player->PlayAnimation(goThrough, 0.0f)) throw Interrupted();
  player->transform->SetPosition(Beyond(*this, doorEndPositionOffset));
}

Routine Door_Side::MoveThroughDoorTeleport(Ref<PlayerBehaviour> player, PlayerHold* hold) {
  // Both leaves start opening together, so the connected one is already in the right state when
  // she arrives, and its own state is the one resumed below.
  connectedDoor->doorAnimator->SetTrigger(openLeaf);
  TriggerTransitions();
  player->characterAnimator->Play(goThrough, 0.0f);

  ScreenCover cover;
  // With the default times she is moved after 0.3 + 0.2 = 0.5 seconds with a fade and after 0.3
  // without; teleportAfter counts only in the second case.
  co_await Seconds(useCameraFade ? startCameraFadeAfter : teleportAfter);
  if (useCameraFade) co_await cover.Lower(cameraFadeOutTime, cameraFadeInTime, actionsOnFadedOut);
  if (!connectedDoor) throw Interrupted();
  cover.Lift(cameraFadedWaitTime);

  // Worked out before the last wait, during which the connected door may vanish; nothing after
  // that wait dereferences it.
  const Vector3 end = Beyond(*connectedDoor, doorEndPositionOffset);
  player->transform->SetPosition(Beyond(*connectedDoor, -doorTargetOffset));
  isBeyond = true;
  GlobalShadeTracker::SnapNormalWorldTo(player->transform->Position());
  if (CameraInGame::Instance) ShowConnectedDoor(*hold);
  doorAnimator->Play(shut);
  const Ref<Animator> otherLeaf = connectedDoor->doorAnimator;
  co_await ResumeAtOtherDoor(player, otherLeaf, otherLeaf->GetState().pathHash,
                             useAnimationTime ? std::optional(enterThroughDoorAnimationTime) : std::nullopt);
  player->transform->SetPosition(end);
}

// --- What follows from them

void Door_Side::TriggerActionsOnGoingRightFinished() {
  GameAction::ActivateAllGameActions(actionsOnGoingRightFinished);
}

void Door_Side::TriggerActionsOnGoingLeftFinished() {
  GameAction::ActivateAllGameActions(actionsOnGoingLeftFinished);
}

// Called after a delay on the spot, but at once on the way to a connected door.
void Door_Side::TriggerTransitions() {
  GameAction::ActivateAllGameActions(movedToRight ? toRightAreaTransition : toLeftAreaTransition);
}

void Door_Side::MoveCamera() {
  const Ref<CameraZone> zone = movedToRight ? toRightCameraZoneToTrigger : toLeftCameraZoneToTrigger;
  if (!zone || !zone->object->IsActiveSelf()) return;
  LeaveStaticZone(zone);
  // She is moved there only when the clip ends, so the camera aims at the place ahead of her.
  const Vector3 target = Beyond(*this, doorEndPositionOffset);
  if (movedToRight ? toRightCutCamera : toLeftCutCamera) {
    zone->CutCameraToZone(target);
  } else {
    zone->MoveCameraToZone(movedToRight ? toRightCameraMoveTime : toLeftCameraMoveTime, target);
  }
}

// Needs an existing CameraInGame and a connected door, both of which the caller has checked.
void Door_Side::ShowConnectedDoor(PlayerHold& hold) {
  CameraInGame& camera = *CameraInGame::Instance;
  const Ref<CameraZone> zone = connectedDoor->connectedCameraZone;
  if (!camera.InAction()) SnapTo(zone);
  if (zone.As<CameraZone_Static>()) return;  // it has its own framing, and keeps the camera
  // It stands still, framed on where she will come out.
  camera.DoAction();
  // Tied to the hold so that DoAction is matched by ActionDone even if the passage breaks off. The
  // camera may be gone by then, hence the test.
  hold.OnEnd([] {
    if (CameraInGame::Instance) CameraInGame::Instance->ActionDone();
  });
  const Vector2 view = camera.GetCameraViewSizeRelativeToCameraZone();
  // Shifts the camera by a share of the view: with a view 16 wide and an xScreenOffset of 0.1, it
  // stands 1.6 to the right of her end position.
  const Vector3 offset{view.x * camera.xScreenOffset, view.y * camera.yScreenOffset,
                       camera.transform->Position().z};
  camera.transform->SetPosition(Beyond(*connectedDoor, connectedDoor->doorEndPositionOffset) + offset);
}

}  // namespace VesperinYsra
