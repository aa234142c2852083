/*
 * Registers the behaviours' base type, which lists no fields itself.
 */
#include "engine/animation/StateBehaviour.h"

namespace engine {

RECORD(StateBehaviour, Asset) {}

}  // namespace engine
