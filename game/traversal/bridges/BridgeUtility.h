#pragma once

#include "engine/physics/Physics2D.h"
#include "game/common/Engine.h"

namespace VesperinYsra::BridgeUtility {

/// Of the grounds within one unit above and below a point, the one nearest to it in depth; or no hit.
RaycastHit2D FindClosestGround(Vector3 origin);

}  // namespace VesperinYsra::BridgeUtility
