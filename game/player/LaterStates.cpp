#include "engine/object/TypeTable.h"
#include "game/player/Wings.h"
#include "game/player/states/PlayerStateCrawling.h"
#include "game/traversal/bridges/PlayerStateOnBridge.h"
#include "game/traversal/fences/FenceArea.h"
#include "game/traversal/fences/PlayerStateOnFence.h"
#include "game/traversal/ladders/PlayerStateClimbing.h"
#include "game/traversal/ledges/PlayerStateLedging.h"
#include "game/traversal/rails/PlayerStateOnRail.h"
#include "game/traversal/stairs/PlayerStateClimbingStairs.h"

// Ways to move that have a place on the player and no rules yet: they leave her standing.
namespace VesperinYsra {

COMPONENT(PlayerStateCrawling, IPlayerState) {}
COMPONENT(PlayerStateClimbing, IPlayerState) {}
COMPONENT(PlayerStateClimbingStairs, IPlayerState) {}
COMPONENT(PlayerStateLedging, IPlayerState) {}
COMPONENT(PlayerStateOnRail, IPlayerState) {}
COMPONENT(PlayerStateOnFence, IPlayerState) {}
COMPONENT(PlayerStateOnBridge, IPlayerState) {}
COMPONENT(Wings, Component) {
  FIELD(hasWings);
  STATE(WingsActivated);
}
COMPONENT(FenceArea, Component) { FIELD(hanging); }

}  // namespace VesperinYsra
