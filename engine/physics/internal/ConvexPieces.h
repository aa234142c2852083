#pragma once

#include <span>
#include <vector>

#include "engine/math/Vector.h"

namespace engine {

/// Cuts an area with any outline into convex ones of at most `Hull::mostCorners` corners. The outline can run
/// in either direction. One that crosses itself comes out as far as it goes.
std::vector<std::vector<Vector2>> ConvexPieces(std::span<const Vector2> outline);

}  // namespace engine
