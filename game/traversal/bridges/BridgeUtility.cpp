/*
 * Casts a ray straight down through a point and picks, from up to 50 hits, the one whose collider
 * lies nearest in depth.
 */
#include "game/traversal/bridges/BridgeUtility.h"

#include <algorithm>
#include <array>

namespace VesperinYsra {

RaycastHit2D BridgeUtility::FindClosestGround(Vector3 origin) {
  constexpr float reach = 1;
  std::array<RaycastHit2D, 50> buffer;
  const int found = Physics2D::RaycastNonAlloc(Vector2{origin.x, origin.y + reach}, {0, -1}, buffer,
                                               2 * reach, LayerMask::Of("Default"));
  const std::span hits(buffer.data(), size_t(found));
  const auto nearest = std::ranges::min_element(hits, {}, [&](const RaycastHit2D& hit) {
    // Depth comes from the collider's transform: for an origin at z 4, colliders at 1 and 3.5
    // differ by 3 and 0.5, so the second wins.
    return std::abs(hit.collider->transform->Position().z - origin.z);
  });
  return nearest == hits.end() ? RaycastHit2D{} : *nearest;
}

}  // namespace VesperinYsra
