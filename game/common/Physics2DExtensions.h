#pragma once

#include <span>
#include <vector>

#include "engine/physics/Physics2D.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

/// Filters for what a probe found: colliders that the target does not touch, because they lie in another
/// level area, are dropped.
struct Physics2DExtensions {
  static std::vector<Ref<Collider2D>> FilterOutIgnoredCollisions(std::span<const Ref<Collider2D>> colliders,
                                                                 const Ref<Collider2D>& target);
  static std::vector<RaycastHit2D> FilterOutIgnoredCollisions(std::span<const RaycastHit2D> hits,
                                                              const Ref<Collider2D>& target);
  static Ref<Collider2D> FilterOutIgnoredCollision(const Ref<Collider2D>& collider,
                                                   const Ref<Collider2D>& target);
  static RaycastHit2D FilterOutIgnoredCollision(const RaycastHit2D& hit, const Ref<Collider2D>& target);

  // In place: what is dropped becomes none.
  static void FilerOutIgnoredCollisionsNonAlloc(std::span<Ref<Collider2D>> colliders,
                                                const Ref<Collider2D>& target);
  /// Answers how many hits are left.
  static int FilterOutIgnoredCollisionsNonAlloc(std::span<RaycastHit2D> hits, const Ref<Collider2D>& target);

  static std::vector<Ref<Collider2D>> FilterOutCollisionsNotMatchingZ(
      std::span<const Ref<Collider2D>> colliders, float z);
  static void Clear(std::span<Ref<Collider2D>> colliders);
  static void Clear(std::span<RaycastHit2D> hits);
};

}  // namespace VesperinYsra
