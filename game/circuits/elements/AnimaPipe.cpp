#include "game/circuits/elements/AnimaPipe.h"

#include "engine/object/TypeTable.h"

namespace VesperinYsra {

COMPONENT(AnimaPipe, Component) {}

}  // namespace VesperinYsra
