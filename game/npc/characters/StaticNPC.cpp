#include "game/npc/characters/StaticNPC.h"

#include "engine/object/TypeTable.h"

namespace VesperinYsra {

COMPONENT(StaticNPC, OutlinedZuviTarget) {}

}  // namespace VesperinYsra
