/*
 * Sorts out colliders and hits whose collision with a target is set to be ignored. IsIgnored
 * decides for all of these filters; the copying ones return a new vector in the old order, while
 * the in-place ones overwrite entries and leave the length alone. The filter by z looks at
 * positions only and needs no target.
 */
#include "game/common/Physics2DExtensions.h"

#include <algorithm>

namespace VesperinYsra {

// Without a collider or a target nothing counts as ignored, so a null target filters nothing out
// by this test, and IsCollisionIgnored is asked only about two that exist.
static bool IsIgnored(const Ref<Collider2D>& collider, const Ref<Collider2D>& target) {
  return collider && target && Physics2D::IsCollisionIgnored(collider, target);
}

std::vector<Ref<Collider2D>> Physics2DExtensions::FilterOutIgnoredCollisions(
    std::span<const Ref<Collider2D>> colliders, const Ref<Collider2D>& target) {
  std::vector<Ref<Collider2D>> kept;
  for (const Ref<Collider2D>& collider : colliders) {
    // Null entries are dropped here as well, so callers can use each result without a test.
    if (collider && !IsIgnored(collider, target)) kept.push_back(collider);
  }
  return kept;
}

std::vector<RaycastHit2D> Physics2DExtensions::FilterOutIgnoredCollisions(std::span<const RaycastHit2D> hits,
                                                                          const Ref<Collider2D>& target) {
  std::vector<RaycastHit2D> kept;
  for (const RaycastHit2D& hit : hits) {
    // Only the ignore test applies: a hit without a collider does not count as ignored and stays
    // in the list.
    if (!IsIgnored(hit.collider, target)) kept.push_back(hit);
  }
  return kept;
}

Ref<Collider2D> Physics2DExtensions::FilterOutIgnoredCollision(const Ref<Collider2D>& collider,
                                                               const Ref<Collider2D>& target) {
  return IsIgnored(collider, target) ? nullptr : collider;
}

RaycastHit2D Physics2DExtensions::FilterOutIgnoredCollision(const RaycastHit2D& hit,
                                                            const Ref<Collider2D>& target) {
  return !hit || IsIgnored(hit.collider, target) ? RaycastHit2D() : hit;
}

void Physics2DExtensions::FilerOutIgnoredCollisionsNonAlloc(std::span<Ref<Collider2D>> colliders,
                                                            const Ref<Collider2D>& target) {
  // Dropped entries become null where they stand and the rest do not move up, so a reader has to
  // test each one.
  for (Ref<Collider2D>& collider : colliders) collider = FilterOutIgnoredCollision(collider, target);
}

int Physics2DExtensions::FilterOutIgnoredCollisionsNonAlloc(std::span<RaycastHit2D> hits,
                                                            const Ref<Collider2D>& target) {
  int left = 0;
  for (RaycastHit2D& hit : hits) {
    hit = FilterOutIgnoredCollision(hit, target);
    // Counts what is left without closing the gaps. If B is ignored among A, B, C, the span holds
    // A, an empty hit, C and the answer is 2, so the count is no end for a loop over the span.
    if (hit) ++left;
  }
  return left;
}

std::vector<Ref<Collider2D>> Physics2DExtensions::FilterOutCollisionsNotMatchingZ(
    std::span<const Ref<Collider2D>> colliders, float z) {
  std::vector<Ref<Collider2D>> kept;
  for (const Ref<Collider2D>& collider : colliders) {
    // The floats are compared exactly: a collider at z 1.001 does not match 1.
    if (collider && collider->transform->Position().z == z) kept.push_back(collider);
  }
  return kept;
}

void Physics2DExtensions::Clear(std::span<Ref<Collider2D>> colliders) {
  std::ranges::fill(colliders, nullptr);
}

// Writes the same empty hit that the filters put in place of a dropped one, over the whole span.
void Physics2DExtensions::Clear(std::span<RaycastHit2D> hits) { std::ranges::fill(hits, RaycastHit2D()); }

}  // namespace VesperinYsra
