#include "game/circuits/elements/CircuitElement_Diverter.h"

#include "engine/object/TypeTable.h"

namespace VesperinYsra {

COMPONENT(CircuitElement_Diverter, AnimaCircuitElement) {}

}  // namespace VesperinYsra
