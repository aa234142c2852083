/*
 * Turns the player's steps on and off a platform into scripted actions, and for the parenting kind
 * into a change of her transform's parent as well. An enter sets the rider, the flag and the
 * player's link to this platform together, before the actions run. An exit undoes them, but counts
 * only for the player who is the rider. CheckCollision is a second way in, for platforms that test
 * the contacts themselves.
 */
#include "game/world/platforms/Platform_PressurePlate.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/GameAction.h"

namespace VesperinYsra {

COMPONENT(Platform_PressurePlate, Component) {
  FIELD(exitOnJump);
  FIELD(actionsOnEnterPlatform);
  FIELD(actionsOnExitPlatform);
  STATE(onPlatform);
}
COMPONENT(Platform_Parenting, Platform_PressurePlate) {}

void Platform_PressurePlate::OnFirstFrame() { OwnCollider2D = GetComponent<Collider2D>(); }

void Platform_PressurePlate::OnPlatformEnter(Ref<PlayerBehaviour> player) {
  if (onPlatform && rider) return;
  Log::Info("enter platform", this);
  onPlatform = true;
  rider = player;
  player->currentPlatform = this;
  GameAction::ActivateAllGameActions(actionsOnEnterPlatform);
}

void Platform_PressurePlate::OnPlatformExit(Ref<PlayerBehaviour> player) {
  // She may have entered another platform before this exit arrives, and her link to that one must
  // stay.
  if (player->currentPlatform.Get() == this) player->currentPlatform = nullptr;
  if (rider != player) return;
  Log::Info("exit platform", this);
  onPlatform = false;
  rider = nullptr;
  GameAction::ActivateAllGameActions(actionsOnExitPlatform);
}

void Platform_PressurePlate::CheckCollision(const Collision2D& collision) {
  const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
  if (onPlatform || !player || player->legsCollider.Get() != &collision.other) return;
  if (collision.points.empty()) return;
  const Rect bounds = collision.own.Bounds();
  const Vector2 feet = player->transform->Position();
  // With a collider from x 2 to 6 and y 0 to 1, feet at (3, 0.9) enter; feet at (3, 0.2) are below
  // the middle and do not.
  if (feet.y >= bounds.Center().y && feet.x >= bounds.min.x && feet.x <= bounds.max.x)
    OnPlatformEnter(player);
}

void Platform_Parenting::OnPlatformEnter(Ref<PlayerBehaviour> player) {
  if (rider) return;
  Platform_PressurePlate::OnPlatformEnter(player);
  // The enter actions run inside the base call and may already have led to an exit, which clears
  // rider. Attaching her then would tie her to a platform she has left.
  if (rider) passengers.Attach(*this, *transform, *player->transform);
}

void Platform_Parenting::OnPlatformExit(Ref<PlayerBehaviour> player) {
  Platform_PressurePlate::OnPlatformExit(player);
  passengers.Detach(*player->transform);
}

}  // namespace VesperinYsra
