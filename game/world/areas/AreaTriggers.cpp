/*
 * Reacts to where the player is, with boxes that she enters or leaves and a switch for a collider.
 * The teleport is a routine: it holds her, darkens the screen, moves her to the opposite trigger,
 * lets her go, then runs its actions and uncovers the screen. The two triggers that ask for a side
 * compare PlayerPoint with TriggerPoint when she leaves, and start a transition or play an effect
 * forward or backward. The plane area plays its effect one way on entry and the opposite way on
 * exit.
 */
#include "game/world/areas/AreaTriggers.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/physics/Physics2D.h"
#include "engine/scene/ContentCheck.h"
#include "game/camera/zones/CameraZone.h"
#include "game/common/Physics2DExtensions.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/PlayerHold.h"
#include "game/scripting/actions/effects/EventAction_MaterialVfx.h"
#include "game/scripting/actions/scenes/LevelAreaActions.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

COMPONENT(AreaTeleport_Trigger, Component) {
  FIELD(oppositeTrigger);
  FIELD(exitDirection);
  FIELD(fadeOutTime);
  FIELD(fadeInTime);
  FIELD(areaTransition);
  FIELD(activateActionsAfterTeleport);
  FIELD(targetCameraZone);
}

COMPONENT(AreaTransitionTrigger, Interactable) {
  FIELD(orientation);
  FIELD(positiveAxisTransition);
  FIELD(negativeAxisTransition);
}

COMPONENT(PlaneShiftTransition, Interactable) {
  FIELD(playForwardAnimWhenHeading);
  FIELD(materialVfxEvent);
}

COMPONENT(PlaneShiftTriggerArea, Interactable) {
  FIELD(materialVfxEvent);
  FIELD(animationDirectionInTrigger);
}

COMPONENT(EnvironmentLayerEnabler, Component) {
  FIELD(radius);
  FIELD(target);
}

// TeleportPlayer needs the opposite trigger's position; without one OnTriggerExit starts nothing.
static const ContentRule<AreaTeleport_Trigger> leadsSomewhere(+[](const AreaTeleport_Trigger& self,
                                                                  ContentReport& report) {
  if (!self.oppositeTrigger) report.Add("it leads nowhere", "oppositeTrigger");
  if (!self.GetComponent<BoxCollider2D>()) report.Add("it needs a BoxCollider2D beside it");
});
static const ContentRule<EnvironmentLayerEnabler> hasTarget(+[](const EnvironmentLayerEnabler&,
                                                                ContentReport& report) {
  report.Need("target");
});
static const ContentRule<AreaTransitionTrigger> hasBothWays(+[](const AreaTransitionTrigger& self,
                                                                ContentReport& report) {
  if (!self.positiveAxisTransition) report.Add("no way is set for this side", "positiveAxisTransition");
  if (!self.negativeAxisTransition) report.Add("no way is set for this side", "negativeAxisTransition");
});
static const ContentRule<PlaneShiftTransition> hasEffect(+[](const PlaneShiftTransition& self,
                                                             ContentReport& report) {
  if (!self.materialVfxEvent) report.Add("there is no effect to play", "materialVfxEvent");
});

// The centre of the box rather than the object's origin; a trigger without a box falls back to the
// origin.
Vector2 TriggerPoint(const Interactable& trigger) {
  const Vector2 place = trigger.transform->Position();
  return trigger.boxCollider ? place + trigger.boxCollider->offset : place;
}

// Measured at her legs, so the player must have a legs collider.
Vector2 PlayerPoint(const PlayerBehaviour& player) {
  return Vector2(player.transform->Position()) + player.legsCollider->offset;
}

// --- Teleport

void AreaTeleport_Trigger::OnTriggerExit(Collider2D& own, Collider2D& other) {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  // Of her colliders the legs alone count, so the others cannot start a second teleport.
  if (!player || !oppositeTrigger || player->legsCollider.Get() != &other) return;
  if (!Physics2DExtensions::FilterOutIgnoredCollision(Ref<Collider2D>(own), &other)) return;
  const Rect box = own.Bounds();
  const float x = player->transform->Position().x;
  // Her x must lie beyond the chosen edge: with a box from 4 to 8 and the exit to the right, 8.3
  // starts the teleport, while 7.9 or 3.5 does not.
  if (exitDirection == ExitDirection::Right ? x > box.max.x : x < box.min.x) StartRoutine(TeleportPlayer());
}

Routine AreaTeleport_Trigger::TeleportPlayer() {
  const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
  const Ref<GraphicsManager> overlay = GraphicsManager::Instance;
  // Shared by the normal end and by an interruption, so that the screen does not stay black when
  // the routine is cut short.
  const auto uncover = [&] {
    if (overlay) overlay->StartFadingIn(fadeInTime);
  };
  PlayerHold hold(*this, player);
  hold.OnInterrupted(uncover);
  hold.Lock();
  // A newer fade may take the screen over; she goes on all the same.
  if (overlay) co_await overlay->FadeOut(fadeOutTime, Color::Black(), nullptr);
  if (areaTransition) areaTransition->Activate();
  // The jump waits for the fade, and the opposite trigger's position is first fitted to her
  // height.
  player->transform->SetPosition(player->SnapPointToPlayerHeight(oppositeTrigger->transform->Position()));
  // Let go before the actions run, so that she is not still locked if they end this routine.
  hold.Release();
  // These may switch off the room that she left, and this trigger with it.
  GameAction::ActivateAllGameActions(activateActionsAfterTeleport);
  if (targetCameraZone) targetCameraZone->CutCameraToZone();
  uncover();
}

// --- Ways by the side of the exit

void AreaTransitionTrigger::StartActivationOnExit(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivationOnExit(caller);
  const Vector2 way = PlayerPoint(*caller) - TriggerPoint(*this);
  // The sign along the chosen axis decides, and zero takes the negative way. A box centred at (10,
  // 3) and legs at (11.5, 2) give (1.5, -1): positive when horizontal, negative when vertical.
  const bool isPositive = (orientation == Orientation::Horizontal ? way.x : way.y) > 0;
  GameAction::ActivateAllGameActions(isPositive ? positiveAxisTransition : negativeAxisTransition);
}

// --- Changing planes

PlaneShiftTransition::RelativeDirection PlaneShiftTransition::GetOppositeDirection(
    RelativeDirection direction) {
  switch (direction) {
    case RelativeDirection::Left:
      return RelativeDirection::Right;
    case RelativeDirection::Right:
      return RelativeDirection::Left;
    case RelativeDirection::Above:
      return RelativeDirection::Below;
    case RelativeDirection::Below:
      return RelativeDirection::Above;
  }
  Log::Error("Invalid RelativeDirection value");
  return RelativeDirection::Above;
}

// The comparisons are strict, so a player exactly level with the centre is on neither side, and
// StartActivationOnExit then plays nothing.
bool PlaneShiftTransition::PlayerIsInDirection(RelativeDirection direction, Vector2 player) const {
  const Vector2 way = player - TriggerPoint(*this);
  switch (direction) {
    case RelativeDirection::Left:
      return way.x < 0;
    case RelativeDirection::Right:
      return way.x > 0;
    case RelativeDirection::Above:
      return way.y > 0;
    case RelativeDirection::Below:
      return way.y < 0;
  }
  return false;
}

void PlaneShiftTransition::StartActivationOnExit(Ref<PlayerBehaviour> caller) {
  // Taken before the base call, so that nothing it starts can shift the side by which she left.
  const Vector2 player = PlayerPoint(*caller);
  Interactable::StartActivationOnExit(caller);
  if (PlayerIsInDirection(playForwardAnimWhenHeading, player)) {
    materialVfxEvent->direction = AnimationDirection::Forward;
  } else if (PlayerIsInDirection(GetOppositeDirection(playForwardAnimWhenHeading), player)) {
    materialVfxEvent->direction = AnimationDirection::Backward;
  } else {
    return;
  }
  materialVfxEvent->Activate();
}

void PlaneShiftTriggerArea::Play(AnimationDirection direction) {
  if (!materialVfxEvent) return;
  // The direction must be set before the effect starts, as one effect serves both ways.
  materialVfxEvent->direction = direction;
  materialVfxEvent->Activate();
}

void PlaneShiftTriggerArea::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  Play(animationDirectionInTrigger);
}

void PlaneShiftTriggerArea::StartActivationOnExit(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivationOnExit(caller);
  Play(Opposite(animationDirectionInTrigger));
}

// --- Making room

void EnvironmentLayerEnabler::OnPhysicsStep() {
  // The circle lies round this object, not round the target. The collider comes back at the first
  // step that finds the circle empty, so it does not close on something still inside.
  const bool isFree = !Physics2D::OverlapCircle(transform->Position(), radius, LayerMask::Of("Default"));
  target->GetComponent<Collider2D>()->SetEnabled(isFree);
}

}  // namespace VesperinYsra
