/*
 * Takes the player through a door in depth, on the spot or by way of a connected door. MoveToDoor
 * walks her up and picks MoveThroughDoorBoth or MoveThroughDoorTeleport; the latter sets her down
 * at the connected door or, with exitOnOppositeSide, has that door run ComeFromConnectedDoor. The
 * direction, fromOutside, picks clips, delays and offsets throughout, so it must not change during
 * a passage. On the spot, sorting, camera and area transition are delayed calls beside the clips,
 * which an interruption cancels.
 */
#include "game/world/doors/Door_Front.h"

#include "engine/animation/AnimatorNeeds.h"
#include "game/player/PlayerHold.h"
#include "game/player/modifiers/PlayerStateModifier_DressUpBehaviour.h"
#include "game/rendering/shading/GlobalShadeTracker.h"
#include "game/scripting/EventAction.h"
#include "game/world/PlayerMoves.h"
#include "game/world/doors/DoorPassage.h"

namespace VesperinYsra {

namespace {

// Stays above the names made through it, as objects at this level are initialised in the order of
// their definition.
AnimatorNeeds<Door_Front> leaf(&Door_Front::doorAnimator);
const AnimatorName openFromOutside = leaf.Parameter("OpenOutside");
const AnimatorName openFromInside = leaf.Parameter("OpenInside");
const AnimatorName shut = leaf.State("Default");

const AnimatorName turnInwards = YsraAnimator::State("Ysra_inwards_turn");
const AnimatorName turnOutwards = YsraAnimator::State("Ysra_outwards_turn");
const AnimatorName goIn = YsraAnimator::Parameter("OpenDoorBack");
const AnimatorName comeOut = YsraAnimator::Parameter("OpenDoorFront");

constexpr float besideLeaf = 0.1f;  ///< in depth: where she waits before a door that she comes through

PlayerBehaviour& Player() { return *PlayerBehaviour::Instance; }

/// In her costume she is not moved sideways.
bool IsDressedUp() { return Player().dressUpBehaviour && Player().dressUpBehaviour->isActive; }

void StandAt(const Transform& door, float offset) {
  if (!IsDressedUp()) SetPlayerX(Player(), door.Position().x + offset);
}

// Unlike StandAt, this moves her even in costume; only the offset is dropped. With the door at x 4
// and an offset of 0.5 she lands at 4.5, or dressed up at 4.
void PlaceAt(const Transform& door, float offset) {
  Player().transform->SetPosition(door.Position() + Vector3{IsDressedUp() ? 0 : offset, 0, 0});
}

}  // namespace

// --- Beginnings

Routine Door_Front::MoveToDoor(Ref<PlayerBehaviour> player) {
  PlayerHold hold(*this, player);
  movingThroughDoor = true;
  hold.OnEnd([this] { movingThroughDoor = false; });
  if (!co_await hold.WalkTo(transform->Position() + Vector3{doorTargetOffset, 0, 0})) co_return;
  BeginPassage(hold);
  // From outside, TurnToDoor sets her facing and x after its clip. From inside no turn is played,
  // so both are set here.
  if (!fromOutside) {
    hold.Face(false);
    SetPlayerX(*player, doorAnimator->transform->Position().x + doorEnterOffset);
  }
  if (doorType == DoorType::Both) {
    co_await MoveThroughDoorBoth(&hold, true);
  } else {
    isBeyond = false;
    // The area is captured before TriggerTransitions runs, but isBeyond is read at the
    // interruption: until TeleportPlayer sets it, she goes back to the area she came from.
    hold.OnInterrupted([this, area = player->ActiveLevelArea] {
      if (!isBeyond) ReturnToLevelArea(area);
    });
    co_await MoveThroughDoorTeleport(&hold);
  }
}

void Door_Front::MoveThroughDoorOpposite(bool outside) {
  SetOffsets(outside);
  StartRoutine(ComeFromConnectedDoor(PlayerBehaviour::Instance));
}

Routine Door_Front::ComeFromConnectedDoor(Ref<PlayerBehaviour> player) {
  PlayerHold hold(*this, player);
  movingThroughDoor = true;
  hold.OnEnd([this] { movingThroughDoor = false; });
  BeginPassage(hold);
  PlaceAt(*doorAnimator->transform, doorEnterOffset);
  // PlaceAt has set z as well, so the depth must follow it. With the leaf at z 5 she waits at 4.9
  // if fromOutside, else at 5.1.
  SetPlayerDepth(*player, doorAnimator->transform->Position().z + (fromOutside ? -besideLeaf : besideLeaf));
  player->FlipCharacter();
  GlobalShadeTracker::SnapNormalWorldTo(player->transform->Position());
  ActivateCameraZone(player->transform->Position());
  co_await MoveThroughDoorBoth(&hold, false);
}

void Door_Front::BeginPassage(PlayerHold& hold) {
  hold.BeginTransition();
  hold.DisablePhysics();
  hold.OnInterrupted([this] { CancelCalls(); });
}

Routine Door_Front::TurnToDoor(PlayerHold* hold) {
  // The callers test the awaited result. This routine returns no value, so it reports a turn cut
  // short by throwing.
  if (!co_await Player().PlayAnimation(turnInwards, 0.0f)) throw Interrupted();
  hold->Face(true);
  StandAt(*doorAnimator->transform, doorEnterOffset);
}

void Door_Front::OpenDoor() {
  if (Player().dressUpBehaviour) Player().dressUpBehaviour->GoThroughFrontDoor();
  doorAnimator->SetTrigger(fromOutside ? openFromOutside : openFromInside);
}

// --- On the spot

Routine Door_Front::MoveThroughDoorBoth(PlayerHold* hold, bool activateCamera) {
  // ComeFromConnectedDoor also gets here at doors of another kind. The door she left has then run
  // its transitions already.
  if (doorType == DoorType::Both) {
    CallLater(fromOutside ? toInsideAreaTransitionDelay : toOutsideAreaTransitionDelay,
              &Door_Front::TriggerTransitions);
  }
  // The delays count from here, so from outside they include the turn to the door.
  CallLater(fromOutside ? doorOutsideChangeSortingAfter : doorInsideChangeSortingAfter,
            &Door_Front::SortPlayer);
  if (activateCamera) {
    CallLater(fromOutside ? toInsideCameraMoveDelay : toOutsideCameraMoveDelay, &Door_Front::MoveCamera);
  }
  if (fromOutside && !co_await TurnToDoor(hold)) co_return;
  OpenDoor();
  if (!co_await Player().PlayAnimation(fromOutside ? goIn : comeOut, false)) co_return;
  StandAt(*doorAnimator->transform, doorEndOffset);
  if (fromOutside && !co_await Player().PlayAnimation(turnOutwards, 0.0f)) co_return;
  hold->Face(fromOutside);
  FinishedEnteringDoor(fromOutside);
  hold->Release();
}

void Door_Front::SortPlayer() {
  const float offset = fromOutside ? doorOutsideSortingZOffset : doorInsideSortingZOffset;
  SetPlayerDepth(Player(), doorAnimator->transform->Position().z + offset);
  // Only from behind the leaf, the ground there is the nearer one.
  const bool takesGroundDepth = fromOutside ? snapPlayerToInsideGround : snapPlayerToOutsideGround;
  Player().SnapPlayerToGround(takesGroundDepth, !takesGroundDepth);
}

// --- To the connected door

Routine Door_Front::MoveThroughDoorTeleport(PlayerHold* hold) {
  if (fromOutside && !co_await TurnToDoor(hold)) co_return;
  TriggerTransitions();
  OpenDoor();
  // Not awaited, unlike on the spot, because the teleport is timed by the waits below and not by
  // the end of the clip.
  Player().characterAnimator->SetTrigger(fromOutside ? goIn : comeOut);

  ScreenCover cover;
  co_await Seconds(useCameraFade ? startCameraFadeAfter : teleportAfter);
  if (useCameraFade) co_await cover.Lower(cameraFadeOutTime, cameraFadeInTime, actionsOnCameraFaded);
  if (!connectedDoor || !connectedDoor->IsActiveAndEnabled()) co_return;
  cover.Lift(cameraFadedWaitTime);
  if (exitOnOppositeSide) {
    // The connected door takes its own hold on the same player, so this one is given up first.
    hold->HandOver();
    co_return connectedDoor->MoveThroughDoorOpposite(!fromOutside);
  }

  TeleportPlayer();
  // Has to be read before Play replaces the state, since the other leaf goes on in it.
  const int doorState = doorAnimator->GetState().pathHash;
  doorAnimator->Play(shut);
  std::optional<float> time;
  if (fromOutside && doorOutsideUseAnimationTime) time = doorEnterInsideAnimationTime;
  if (!fromOutside && doorInsideUseAnimationTime) time = doorEnterOutsideAnimationTime;
  co_await ResumeAtOtherDoor(Player(), connectedDoor->doorAnimator, doorState, time);
  // The door may have gone during the wait, and FinishMovement dereferences it.
  if (connectedDoor) FinishMovement(*hold);
}

void Door_Front::TeleportPlayer() {
  PlaceAt(*connectedDoor->transform, doorEnterOffset);
  isBeyond = true;
  if (fromOutside ? snapPlayerToInsideGround : snapPlayerToOutsideGround) {
    Player().SnapPlayerToGround(true, false);
  } else {
    // The pairing is the reverse of SortPlayer's: a passage from outside takes the connected
    // door's inside offset.
    const float offset =
        fromOutside ? connectedDoor->doorInsideSortingZOffset : connectedDoor->doorOutsideSortingZOffset;
    SetPlayerDepth(Player(), connectedDoor->doorAnimator->transform->Position().z + offset);
  }
  GlobalShadeTracker::SnapNormalWorldTo(Player().transform->Position());
  connectedDoor->ActivateCameraZone(Player().transform->Position());
}

// PlaceAt overwrites the depth that TeleportPlayer chose, so the ground snap has to come after it.
void Door_Front::FinishMovement(PlayerHold& hold) {
  PlaceAt(*connectedDoor->transform, doorEndOffset);
  Player().SnapPlayerToGround(true, true);
  hold.Face(fromOutside);
  hold.Release();
}

}  // namespace VesperinYsra
