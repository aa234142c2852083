/*
 * Keeps a shadow sprite at the last place where the player stood and ties its opacity to whether
 * she stands now. The player and the sprite are looked up once at creation. After that, each late
 * frame decides whether she stands, updates the remembered place only if she does, and hands the
 * new opacity to the sprite through a property block.
 */
#include "game/rendering/light/PlayerShadow.h"

#include "engine/animation/Figure.h"
#include "engine/object/TypeTable.h"
#include "game/player/PlayerBehaviour.h"
#include "game/rendering/shading/ShaderName.h"
#include "game/traversal/fences/PlayerStateOnFence.h"
#include "game/traversal/ladders/PlayerStateClimbing.h"
#include "game/traversal/ledges/PlayerStateLedging.h"
#include "game/traversal/rails/PlayerStateOnRail.h"

namespace VesperinYsra {

COMPONENT(PlayerShadow, Component) {
  FIELD(fadeTime);
  STATE(Opacity);
}

/// While her hands hold her, `grounded` keeps the value that it had before.
static bool HoldsOn(const PlayerBehaviour& player) {
  return player.climbingState->IsAttached() || player.ledgingState->IsAttached() ||
         player.onRailState->IsAttached() || player.onFenceState->IsAttached();
}

/// On stairs her place moves only from step to step, and her feet in between.
static Vector2 FeetOf(const PlayerBehaviour& player) {
  using State = Character::CharacterMovementState;
  const bool isOnStairs =
      player.movementState == State::OnSideStairs || player.movementState == State::ClimbingStairs;
  const Ref<Figure> figure = player.spriteRenderer.As<Figure>();
  return isOnStairs && figure ? figure->Ground() : player.transform->Position();
}

void PlayerShadow::OnCreated() {
  player = GetComponentInParent<PlayerBehaviour>();
  sprite = GetComponent<SpriteRenderer>();
}

void PlayerShadow::OnLateFrame() {
  const bool isShown = player->spriteRenderer && player->spriteRenderer->IsEnabled();
  // `grounded` alone would not do: while she climbs or hangs it can still be true from before, and
  // the shadow would follow her up the wall.
  const bool stands = isShown && player->grounded && !HoldsOn(*player);
  if (stands) ground = FeetOf(*player);
  transform->SetPosition(ground);
  // Unscaled time keeps the fade at its pace when the game runs slowly. A hidden player skips the
  // fade and drops it to 0 at once.
  opacity = isShown ? MoveTowards(opacity, stands ? 1 : 0, Progress(Time::UnscaledDelta(), fadeTime)) : 0;
  block.SetFloat("_Opacity"_shader, opacity);
  block.SetFloat("_AV_Opacity"_shader, opacity);
  sprite->SetPropertyBlock(block);
}

}  // namespace VesperinYsra
