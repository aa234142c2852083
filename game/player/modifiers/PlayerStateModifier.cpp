/*
 * Locks or frees jumping for the modifiers built on this class; the jump lock comes first, so it
 * holds for a player without wings too.
 */
#include "game/player/modifiers/PlayerStateModifier.h"

#include "engine/object/TypeTable.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/Wings.h"
#include "game/player/states/PlayerStateJumping.h"

namespace VesperinYsra {

COMPONENT(PlayerStateModifier, Component) { STATE(isActive); }

void PlayerStateModifier::AllowJumping(bool allowed) {
  player->jumpingState->SetJumpLocked(!allowed);
  if (!player->wings) return;
  if (allowed) {
    player->wings->EnableWings();
  } else {
    player->wings->DisableWings();
  }
}

}  // namespace VesperinYsra
