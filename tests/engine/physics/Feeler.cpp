/*
 * Keeps the COMPONENT line of Feeler in one source file, apart from the header that declares the
 * class.
 */
#include "tests/engine/physics/PhysicsTest.h"

namespace engine {
COMPONENT(Feeler, Component) {}
}  // namespace engine
