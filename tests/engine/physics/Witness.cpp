/*
 * Registers Witness as a component type based on Component, with an empty body.
 */
#include "tests/engine/physics/PhysicsTest.h"

namespace engine {
COMPONENT(Witness, Component) {}
}  // namespace engine
