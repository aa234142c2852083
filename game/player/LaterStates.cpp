#include "engine/object/TypeTable.h"
#include "game/player/PlayerStateAttachedToDez.h"
#include "game/player/PlayerStateCrawling.h"
#include "game/player/PlayerStateModifier.h"
#include "game/player/PlayerStateZuvi.h"
#include "game/player/Wings.h"
#include "game/traversal/FenceArea.h"
#include "game/traversal/PlayerStateClimbing.h"
#include "game/traversal/PlayerStateClimbingStairs.h"
#include "game/traversal/PlayerStateLedging.h"
#include "game/traversal/PlayerStateOnBridge.h"
#include "game/traversal/PlayerStateOnFence.h"
#include "game/traversal/PlayerStateOnRail.h"

// Ways to move that have a place on the player and no rules yet: they leave her standing.
namespace VesperinYsra {

COMPONENT(PlayerStateCrawling, IPlayerState) {}
COMPONENT(PlayerStateZuvi, IPlayerState) {}
COMPONENT(PlayerStateAttachedToDez, IPlayerState) {}
COMPONENT(PlayerStateClimbing, IPlayerState) {}
COMPONENT(PlayerStateClimbingStairs, IPlayerState) {}
COMPONENT(PlayerStateLedging, IPlayerState) {}
COMPONENT(PlayerStateOnRail, IPlayerState) {}
COMPONENT(PlayerStateOnFence, IPlayerState) {}
COMPONENT(PlayerStateOnBridge, IPlayerState) {}
COMPONENT(PlayerStateModifier, Component) {}
COMPONENT(PlayerStateModifier_DressUpBehaviour, PlayerStateModifier) {}
COMPONENT(Wings, Component) {
  FIELD(hasWings);
  STATE(WingsActivated);
}
COMPONENT(FenceArea, Component) { FIELD(hanging); }

}  // namespace VesperinYsra
