/*
 * Checks the geometry below the physics against slower or simpler ways to the same answer. Casts
 * of random hulls are verified by moving the hull and testing for overlap, rays by a table worked
 * out by hand, the bounds tree by looking through a plain list, and convex pieces by sample points
 * and total area. RandomShapes feeds the cast and tree tests.
 */
#include "engine/physics/internal/Hull.h"

#include <gtest/gtest.h>

#include <random>

#include "engine/physics/internal/BoundsTree.h"
#include "engine/physics/internal/ConvexPieces.h"

namespace engine {
namespace {

// The seed is fixed, so the index printed by a failing assertion leads back to the same case in
// the next run.
class RandomShapes {
 public:
  float Number(float low, float high) { return std::uniform_real_distribution<float>(low, high)(random); }
  Vector2 Point(float reach) { return {Number(-reach, reach), Number(-reach, reach)}; }
  /// Circles, lines, capsules, boxes and polygons, some of them flat.
  Hull Shape(Vector2 center) {
    // Values 4 and 5 of the six are the box without height and the polygon. Sizes and radii may
    // come out near 0, so thin shapes are met as well.
    switch (random() % 6) {
      case 0:
        return Hull::Circle(center, Number(0, 2));
      case 1:
        return Hull::Line(center, center + Point(3));
      case 2:
        return Hull::Line(center, center + Point(3), Number(0, 1));
      case 3:
        return Hull::Box(center, {Number(0, 3), Number(0, 3)}, Number(0, 360));
      case 4:
        return Hull::Box(center, {3, 0}, 45);
      default: {
        std::array<Vector2, 8> points;
        for (Vector2& point : points) point = center + Point(2);
        return Hull::Around(points);
      }
    }
  }
  std::mt19937 random{7};
};

// Works on its own copy, so the caller's hull stays where it is. A shift leaves the radius alone.
Hull Moved(Hull hull, Vector2 by) {
  for (Vector2& corner : hull.corners) corner += by;
  return hull;
}

TEST(Hull, ACastStopsExactlyWhereTheShapesBeginToTouch) {
  RandomShapes shapes;
  int hits = 0;
  for (int i = 0; i < 20000; ++i) {
    const Hull still = shapes.Shape(shapes.Point(5)), moving = shapes.Shape(shapes.Point(5));
    const Vector2 direction = shapes.Point(1).Normalized();
    HullHit hit;
    const bool found = Cast(moving, still, direction, 10, hit);
    if (Overlap(moving, still)) {
      ASSERT_TRUE(found);
      // Shapes that overlap from the start count as a hit at distance 0; the checks below would
      // make no sense for them.
      ASSERT_EQ(hit.distance, 0);
      continue;
    }
    if (found) {
      ++hits;
      // Just before the reported distance the shapes must still be apart.
      ASSERT_FALSE(Overlap(Moved(moving, direction * (hit.distance - 0.001f)), still)) << i;
      // Just behind it they must overlap. The exception is a pair that only brushes past,
      // recognized by being apart again 0.02 further on.
      ASSERT_TRUE(Overlap(Moved(moving, direction * (hit.distance + 0.001f)), still) ||
                  !Overlap(Moved(moving, direction * (hit.distance + 0.02f)), still))
          << i;  // a graze
      ASSERT_NEAR(hit.normal.Length(), 1, 1e-3f);
      ASSERT_LE(Dot(hit.normal, direction), 0);
      // The point lies on both surfaces.
      Hull slightlyLarger = still, touching = Moved(moving, direction * hit.distance);
      // Both hulls grow by 0.005 to allow for rounding, since a point exactly on a surface could
      // fall on either side.
      slightlyLarger.radius += 0.005f;
      touching.radius += 0.005f;
      ASSERT_TRUE(Contains(slightlyLarger, hit.point) && Contains(touching, hit.point)) << i;
    } else {
      // A miss is checked at 21 places, from 0 to 10 in steps of 0.5.
      for (float at = 0; at <= 10; at += 0.5f) {
        Hull smaller = Moved(moving, direction * at);
        // The comma expression shrinks the copy before testing it, so that a near touch is not
        // taken for a missed hit. Hulls with a radius of 0.01 or less are not tested here.
        ASSERT_FALSE(smaller.radius > 0.01f && (smaller.radius -= 0.01f, Overlap(smaller, still))) << i;
      }
    }
  }
  // Guards against random shapes that hardly ever meet, which would leave the checks for hits
  // idle.
  EXPECT_GT(hits, 2000);
}

TEST(Hull, ARayMeetsRoundAndStraightSidesWhereTheyAre) {
  // The box reaches from -1 to 1, so a ray from x = -3 meets it after 2. The line with radius 0.5
  // ends at x = 1.5, which is 1.5 away from 3. A start inside gives distance 0 and a normal
  // against the ray.
  const struct {
    Hull hull;
    Vector2 origin, direction;
    float distance;  // -1: passes by
    Vector2 normal;
  } rays[] = {
      {Hull::Box({0, 0}, {2, 2}), {-3, 0.5f}, {1, 0}, 2, {-1, 0}},
      {Hull::Box({0, 0}, {2, 2}), {0.5f, 0}, {1, 0}, 0, {-1, 0}},  // from inside
      {Hull::Box({0, 0}, {2, 2}), {-3, 1.5f}, {1, 0}, -1, {}},
      {Hull::Circle({0, 0}, 1), {0, 3}, {0, -1}, 2, {0, 1}},
      {Hull::Line({-1, 0}, {1, 0}), {0, 2}, {0, -1}, 2, {0, 1}},   // a line, from above
      {Hull::Line({-1, 0}, {1, 0}), {0, -2}, {0, 1}, 2, {0, -1}},  // and from below
      {Hull::Line({-1, 0}, {1, 0}, 0.5f), {3, 0}, {-1, 0}, 1.5f, {1, 0}},
      {Hull::Box({0, 0}, {2, 2}), {5, 0}, {1, 0}, -1, {}},  // behind
  };
  for (const auto& ray : rays) {
    HullHit hit;
    const bool found = Raycast(ray.hull, ray.origin, ray.direction, 10, hit);
    ASSERT_EQ(found, ray.distance >= 0);
    if (!found) continue;
    EXPECT_FLOAT_EQ(hit.distance, ray.distance);
    EXPECT_EQ(hit.normal, ray.normal);
  }
}

TEST(BoundsTree, FindsTheSameAsLookingAtAllBoxes) {
  RandomShapes shapes;
  BoundsTree tree;
  // The tree reports the index given to Insert, while box is the handle that Insert returned and
  // that Move and Remove take.
  struct Entry {
    Rect bounds;
    uint64_t mask;
    int box;
  };
  std::vector<Entry> entries;
  for (int i = 0; i < 400; ++i) {
    const Rect bounds = Rect::Around(shapes.Point(50), {shapes.Number(0, 4), shapes.Number(0, 4)});
    // Masks are 1, 2 and 4 in turn. The searches below use 5, which is 1 and 4, so every third
    // entry must stay unseen.
    const uint64_t mask = uint64_t(1) << (i % 3);
    entries.push_back({bounds, mask, tree.Insert(bounds, mask, i)});
  }
  for (int round = 0; round < 300; ++round) {
    const size_t changed = shapes.random() % entries.size();
    Entry& entry = entries[changed];
    if (round % 5 == 0) {
      tree.Remove(entry.box);
      // The handle is stored anew, because the old one went with Remove.
      entry.box = tree.Insert(entry.bounds, entry.mask, int(changed));
    } else {
      // Odd rounds nudge a box by 0.3, even ones throw it to another place, so both small and
      // large moves are tried.
      entry.bounds =
          Rect::Around(round % 2 ? entry.bounds.Center() + Vector2{0.3f, 0} : shapes.Point(50), {2, 2});
      tree.Move(entry.box, entry.bounds);
    }
    const Rect area = Rect::Around(shapes.Point(50), {20, 10});
    std::vector<int> expected, found;
    for (size_t i = 0; i < entries.size(); ++i) {
      if ((entries[i].mask & 5) && entries[i].bounds.Overlaps(area)) expected.push_back(int(i));
    }
    tree.Search(area, 5, [&](int item) { found.push_back(item); });
    // The tree may report in any order, while the expected list is already ascending.
    std::sort(found.begin(), found.end());
    ASSERT_EQ(found, expected);

    const Vector2 origin = shapes.Point(50), direction = shapes.Point(1).Normalized();
    // Both start at the full reach, so a ray that meets nothing compares 60 with 60.
    float nearest = 60, byHand = 60;
    HullHit hit;
    // The callback returns the nearest distance so far, and each later ray is only cast that far.
    // The tree must not skip a box that is nearer still.
    tree.SearchAlong(origin, direction, 60, {}, 5, [&](int item, float) {
      const Rect& bounds = entries[size_t(item)].bounds;
      if (Raycast(Hull::Box(bounds.Center(), bounds.Size()), origin, direction, nearest, hit))
        nearest = hit.distance;
      return nearest;
    });
    for (const Entry& each : entries) {
      const Hull box = Hull::Box(each.bounds.Center(), each.bounds.Size());
      if ((each.mask & 5) && Raycast(box, origin, direction, byHand, hit)) byHand = hit.distance;
    }
    // Exact equality is right here: both ways cast the same ray at the same boxes.
    ASSERT_EQ(nearest, byHand);
  }
}

TEST(ConvexPieces, CoverAnOutlineInEitherDirection) {
  std::vector<Vector2> outline{{0, 0}, {4, 0}, {4, 3}, {3, 3}, {3, 1}, {1, 1}, {1, 3}, {0, 3}};  // like a U
  for (int direction = 0; direction < 2; ++direction) {
    const auto pieces = ConvexPieces(outline);
    EXPECT_LE(pieces.size(), 4u);
    auto isIn = [&](Vector2 point) {
      return std::any_of(pieces.begin(), pieces.end(),
                         [&](const auto& piece) { return Contains(Hull::Around(piece), point); });
    };
    EXPECT_TRUE(isIn({0.5f, 2}) && isIn({3.5f, 2}) && isIn({2, 0.5f}));
    // This point lies between the arms of the U; a plain hull around the outline would contain it.
    EXPECT_FALSE(isIn({2, 2}));
    // The outline is counterclockwise in the first pass and clockwise in the second.
    std::reverse(outline.begin(), outline.end());
  }
  std::vector<Vector2> round;
  for (int i = 0; i < 30; ++i) round.push_back({std::cos(i * pi / 15), std::sin(i * pi / 15)});
  float area = 0;
  for (const auto& piece : ConvexPieces(round)) {
    EXPECT_LE(piece.size(), size_t(Hull::mostCorners));
    // The shoelace sum is positive for counterclockwise pieces, so a piece wound the other way
    // would be subtracted.
    for (size_t i = 0; i < piece.size(); ++i) area += Cross(piece[i], piece[(i + 1) % piece.size()]) / 2;
  }
  // The outline is 30 triangles of sin(pi / 15) / 2 each, about 3.119 together. Pieces that
  // overlap or leave gaps would miss this sum.
  EXPECT_NEAR(area, 30 * std::sin(pi / 15) / 2, 1e-4f);
}

}  // namespace
}  // namespace engine
