/*
 * Runs the crossing of a doorway, in depth or sideways, and the jump to a connected door. Use
 * records the direction and calls EnterDoor, which starts the routine of the derived class; that
 * routine reports its progress to Advance, which runs the actions and says when to teleport.
 * Teleport then calls EnterDoor on the connected door with fromTeleport set, and a crossing begun
 * that way does not teleport again, so two linked doors cannot send her back and forth. The hold
 * of the first door has to end before Teleport.
 */
#include "game/world/doors/Door_Port.h"

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/camera/zones/CameraZone.h"
#include "game/player/PlayerHold.h"
#include "game/player/modifiers/AnimationSetModifiers.h"
#include "game/rendering/shading/GlobalShadeTracker.h"
#include "game/scripting/EventAction.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/world/PlayerMoves.h"
#include "game/world/doors/CallbackTriggerInteractable.h"

namespace VesperinYsra {

COMPONENT(Door_Port, Component) {
  FIELD(moveThroughDoorTime);
  FIELD(teleport);
  FIELD(finishOpposite);
  FIELD(connectedDoor);
  FIELD(targetPosition);
  FIELD(teleportAfterPercentage);
  FIELD(arrivalOffset);
  FIELD(connectedCameraZone);
  FIELD(fade);
  FIELD(fadeAfter);
  FIELD(fadeTime);
  FIELD(actionsOnFadedOut);
  FIELD(cameraMoveTime);
  FIELD(connectedCameraFront);
  FIELD(connectedCameraBack);
  FIELD(actionsToFront);
  FIELD(actionsToBack);
  FIELD(triggerActionsPercentage);
  FIELD(frontTrigger);
  FIELD(backTrigger);
  STATE(enteredFront);
}
COMPONENT(Door_Port_Front, Door_Port) {}
COMPONENT(Door_Port_Side, Door_Port) {}

// Other doors finish the crossing themselves and need no partner.
static const ContentRule<Door_Port> leadsSomewhere([](const Door_Port& self, ContentReport& report) {
  if (self.teleport) report.Need("connectedDoor");
});

namespace {

/// Her states for one direction in depth.
struct DepthStates {
  // The weak pair has no run between its clips: she is set to the target depth in one step instead
  // of being moved there gradually.
  AnimatorName start, run, end, weakStart, weakEnd;
};
// Chosen when she enters by the front trigger, since she then heads for the back.
const DepthStates toBack{
    YsraAnimator::State("Ysra_stairs_back_up_start"), YsraAnimator::State("Ysra_door_portal_run_back"),
    YsraAnimator::State("Ysra_stairs_back_up_end"), YsraAnimator::State("Ysra_weak_turn_inwards_door_start"),
    YsraAnimator::State("Ysra_weak_turn_inwards_door_end")};
const DepthStates toFront{YsraAnimator::State("Ysra_door_portal_front_start"),
                          YsraAnimator::State("Ysra_door_portal_run_front"),
                          YsraAnimator::State("Ysra_stairs_front_down_end"),
                          YsraAnimator::State("Ysra_weak_turn_outwards_door_start"),
                          YsraAnimator::State("Ysra_weak_turn_outwards_door_end")};

}  // namespace

void Door_Port::OnFirstFrame() {
  // Fills both sides first, and each existing trigger then overwrites its own. With only a front
  // trigger, the front is the trigger's position and the back is that of targetPosition. Positions
  // are read once, so a trigger moved later is not followed.
  if (teleport && targetPosition) frontPosition = backPosition = targetPosition->Position();
  if (frontTrigger) {
    frontTrigger->Activated.Add(this, [this](Interactable&) { Use(true); });
    frontPosition = frontTrigger->transform->Position();
  }
  if (backTrigger) {
    backTrigger->Activated.Add(this, [this](Interactable&) { Use(false); });
    backPosition = backTrigger->transform->Position();
  }
}

void Door_Port::Use(bool front) {
  if (crossing.IsRunning() || !IsActiveAndEnabled()) return;
  enteredFront = front;
  // Reset here and nowhere else, which limits the actions to one run for each use.
  actionsTriggered = false;
  EnterDoor(front, 0, false);
}

void Door_Port::TriggerActionsOnDistancePercentage(bool goingTowardsFront, float currentPercentage,
                                                   float threshold) {
  if (actionsTriggered || currentPercentage < threshold) return;
  actionsTriggered = true;
  GameAction::ActivateAllGameActions(goingTowardsFront ? actionsToFront : actionsToBack);
}

bool Door_Port::Advance(float percentage) {
  // The actions belong to the side she is heading for, hence the negation. With
  // teleportAfterPercentage at 0.5, a call with 0.49 does nothing, and one with 0.5 runs them and
  // returns true. Without teleport the result is false throughout.
  TriggerActionsOnDistancePercentage(!enteredFront, percentage,
                                     teleport ? teleportAfterPercentage : triggerActionsPercentage);
  return teleport && percentage >= teleportAfterPercentage;
}

void Door_Port::ScheduleFade(PlayerHold& hold) {
  if (!teleport || !fade) return;
  CallLater(fadeAfter, &Door_Port::FadeCameraOut);
  // Covers both cases: a fade still waiting is cancelled, and one that has begun is lifted at
  // once.
  hold.OnEnd([this] {
    CancelCalls(&Door_Port::FadeCameraOut);
    cover.Lift(0);
  });
}

bool Door_Port::CanTeleport() const { return connectedDoor && connectedDoor->IsActiveAndEnabled(); }

void Door_Port::Teleport() {
  if (fade) GraphicsManager::Instance->StartFadingIn(fadeTime);
  // Entered by the front, she also enters the connected door by its front; with finishOpposite she
  // enters it by the back.
  connectedDoor->EnterDoor(enteredFront != finishOpposite, arrivalOffset, true);
}

// Callers must have placed her already, because the shade is taken from her position.
void Door_Port::ShowArrival(const PlayerBehaviour& player) {
  LeaveStaticZone(connectedCameraZone);
  if (connectedCameraZone) connectedCameraZone->CutCameraToZone();
  GlobalShadeTracker::SnapNormalWorldTo(player.transform->Position());
}

// --- In depth

void Door_Port_Front::EnterDoor(bool front, float enterOffset, bool fromTeleport) {
  // Teleport calls this without the check in Use, so a crossing may still be running here; it is
  // replaced.
  Restart(crossing, MoveThroughDoorPortFront(front, enterOffset, fromTeleport));
}

void Door_Port_Front::ClampFadeTime() {
  // With the defaults the latest start is 1 * 0.5 - 0.3 = 0.2 seconds, so a fadeAfter of 0.3
  // becomes 0.2. The field itself is changed and stays so for later uses.
  fadeAfter = Clamp(fadeAfter, 0, moveThroughDoorTime * teleportAfterPercentage - fadeTime);
}

void Door_Port_Front::ActivateCameraZoneSamePosition(bool front, Vector3 target) {
  const Ref<CameraZone> zone = front ? connectedCameraBack : connectedCameraFront;
  LeaveStaticZone(zone);
  if (zone) zone->MoveCameraToZone(cameraMoveTime, target);
}

Routine Door_Port_Front::MoveThroughDoorPortFront(bool front, float enterZOffset, bool fromTeleport) {
  const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
  PlayerHold hold(*this, player);
  if (!fromTeleport) {
    // A trigger for one use has no collider any more.
    const Ref<Collider2D> entry = (front ? frontTrigger : backTrigger)->GetComponent<Collider2D>();
    if (!co_await hold.WalkTo(entry ? Vector3(entry->Bounds().Center()) : PositionOf(front))) co_return;
  }
  hold.BeginTransition();
  hold.DisablePhysics();
  const DepthStates& states = front ? toBack : toFront;
  const bool isWeak = player->weakBehaviour && player->weakBehaviour->isActive;
  if (!fromTeleport) {
    ClampFadeTime();
    ScheduleFade(hold);
    if (!co_await player->PlayAnimation(isWeak ? states.weakStart : states.start, 0.0f)) co_return;
  }

  const Vector3 start = PositionOf(front) + Vector3{0, 0, enterZOffset};
  // Only z differs from the start. With the entry at z 0, the exit at 4 and an enterZOffset of 1,
  // she runs from 1 to 4, still in the full moveThroughDoorTime.
  const Vector3 target{start.x, start.y, PositionOf(!front).z};
  player->transform->SetPosition(start);
  player->SnapPlayerToGround(true, false);
  if (fromTeleport) {
    ShowArrival(*player);
  } else {
    ActivateCameraZoneSamePosition(front, Vector3(Vector2(player->transform->Position()), target.z));
  }

  bool teleports = false;
  if (isWeak) {
    // Weak, she makes no gradual progress for Advance to measure, so the actions run at once and
    // the flags alone decide on the teleport.
    GameAction::ActivateAllGameActions(front ? actionsToBack : actionsToFront);
    teleports = teleport && !fromTeleport;
  } else {
    player->characterAnimator->Play(states.run);
    // Time is added before she is moved, so the first pass already takes a step, and the pass that
    // reaches 1 puts her at the target before the loop ends.
    for (float elapsed = 0, progress = 0; progress < 1 && hold.IsHeld(); co_await NextFrame()) {
      progress = Progress(elapsed += Time::Delta(), moveThroughDoorTime);
      player->transform->SetPosition(Lerp(start, target, progress));
      teleports = !fromTeleport && Advance(progress);
      if (teleports) break;
    }
  }
  if (!hold.IsHeld() || (teleports && !CanTeleport())) co_return;
  if (teleports) {
    // Must precede Teleport, as the connected door takes a hold of its own on her.
    hold.HandOver();
    co_return Teleport();
  }

  if (isWeak) {
    SetPlayerDepth(*player, target.z);
    player->SnapPlayerToGround(true, true);
  }
  if (!co_await player->PlayAnimation(isWeak ? states.weakEnd : states.end, 0.0f)) co_return;
  player->characterAnimator->SetTrigger(YsraAnimator::toIdle);
  if (!teleport) ShowTriggerOfSide(!front, ObjectOf(frontTrigger), ObjectOf(backTrigger));
  hold.Release();
}

// --- Sideways

void Door_Port_Side::EnterDoor(bool front, float enterOffset, bool fromTeleport) {
  Restart(crossing, MoveThroughDoorPortSide(front, enterOffset, fromTeleport));
}

Routine Door_Port_Side::MoveThroughDoorPortSide(bool front, float enterOffset, bool fromTeleport) {
  const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
  PlayerHold hold(*this, player);
  const float entryX = PositionOf(front).x, exitX = PositionOf(!front).x;
  if (fromTeleport) {
    player->transform->SetPosition(PositionOf(front) + Vector3{enterOffset, 0, 0});
    player->SnapPlayerToGround(true, false);
    player->characterAnimator->Play(YsraAnimator::run);
    // She may arrive from a Door_Port_Front, which runs her with physics disabled, whereas this
    // walk is followed in physics steps.
    player->EnablePhysics();
    ShowArrival(*player);
  } else {
    ScheduleFade(hold);
  }

  const Vector3 place = player->transform->Position();
  const RoutineHandle walk = hold.WalkTo({exitX, place.y, place.z});
  for (; walk.IsRunning(); co_await NextPhysicsStep()) {
    // Measured from where she really is, not from time, and valid both ways: from x 6 to 2,
    // standing at 5, gives -1 / -4 = 0.25. Equal ends would divide by zero and count as crossed.
    const float crossed =
        entryX == exitX ? 1 : Clamp01((player->transform->Position().x - entryX) / (exitX - entryX));
    // The order matters: an arriving player skips Advance and so its actions, while a player using
    // this door gets them even if the teleport cannot happen. In that case she just walks on to
    // the exit.
    if (fromTeleport || !Advance(crossed) || !hold.IsHeld() || !CanTeleport()) continue;
    hold.Release();
    co_return Teleport();
  }
  hold.Release();
}

}  // namespace VesperinYsra
