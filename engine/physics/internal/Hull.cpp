/*
 * Answers where convex areas touch, hold a point, or are hit by a ray or a moving shape. Areas are
 * built as counterclockwise corners plus a radius, and the edge tests rely on that order.
 * Questions about two hulls are turned into questions about one: Difference subtracts one from the
 * other, the radii are added, and the origin takes the place of the second hull. DistanceSquared
 * then settles whether they touch, and Enter finds when a way first does. Raycast and Cast rule
 * out a start inside before they call Enter.
 */
#include "engine/physics/internal/Hull.h"

namespace engine {
namespace {

/// The corners of a convex area, counterclockwise. What two hulls have between them is one, too: all
/// differences of their points. They touch where it holds the origin, and one hits the other where a ray from
/// the origin enters it.
struct Outline {
  // Each corner of a difference uses up at least one edge of either hull, so two hulls of 8
  // corners give at most 16.
  std::array<Vector2, Hull::mostCorners * 2> corners;
  int count = 0;
};

Vector2 Edge(std::span<const Vector2> corners, size_t i) {
  return corners[i + 1 == corners.size() ? 0 : i + 1] - corners[i];
}

// With sign -1 this is the highest corner, the rightmost of equals: the lowest one once the hull
// is negated.
size_t Lowest(std::span<const Vector2> corners, float sign) {
  size_t lowest = 0;
  for (size_t i = 1; i < corners.size(); ++i) {
    Vector2 a = corners[i] * sign, b = corners[lowest] * sign;
    if (a.y < b.y || (a.y == b.y && a.x < b.x)) lowest = i;
  }
  return lowest;
}

/// All points of `a` less all points of `b`: the edges of both, sorted by their angle.
Outline Difference(const Hull& a, const Hull& b) {
  Outline result;
  // A single corner only shifts the other hull, or mirrors it through a point, which keeps it
  // counterclockwise. Merging edges would have nothing to sort here.
  if (b.count == 1 || a.count == 1) {
    result.count = a.count == 1 ? b.count : a.count;
    for (int i = 0; i < result.count; ++i) {
      result.corners[size_t(i)] =
          a.corners[a.count == 1 ? 0 : size_t(i)] - b.corners[b.count == 1 ? 0 : size_t(i)];
    }
    return result;
  }
  const auto cornersA = a.Corners(), cornersB = b.Corners();
  // From the lowest corner on, the edges of each hull run through the angles from 0 to 360
  // degrees, so one pass can merge them.
  size_t i = Lowest(cornersA, 1), j = Lowest(cornersB, -1);
  size_t leftA = cornersA.size(), leftB = cornersB.size();
  // Angles from 180 up to 360 degrees. Cross orders two edges rightly only within one half, so the
  // halves are compared first.
  auto lowerHalf = [](Vector2 edge) { return edge.y < 0 || (edge.y == 0 && edge.x < 0); };
  while (leftA > 0 || leftB > 0) {
    result.corners[size_t(result.count++)] = cornersA[i] - cornersB[j];
    const Vector2 edgeA = Edge(cornersA, i), edgeB = -Edge(cornersB, j);
    // Once one hull has no edges left, the rest come from the other.
    bool takeA = leftB == 0, takeB = leftA == 0;
    if (!takeA && !takeB) {
      const bool lowerA = lowerHalf(edgeA), lowerB = lowerHalf(edgeB);
      const float turn = Cross(edgeA, edgeB);
      // Parallel edges are both taken and make one. Two squares from (0,0) to (1,1) start at (0,0)
      // - (1,1) = (-1,-1) and give 4 corners, up to (1,1), not 8.
      takeA = lowerA != lowerB ? lowerB : turn >= 0;
      takeB = lowerA != lowerB ? lowerA : turn <= 0;
    }
    if (takeA) i = i + 1 == cornersA.size() ? 0 : i + 1, --leftA;
    if (takeB) j = j + 1 == cornersB.size() ? 0 : j + 1, --leftB;
  }
  return result;
}

/// 0 inside.
float DistanceSquared(std::span<const Vector2> corners, Vector2 point) {
  if (corners.size() == 1) return (point - corners[0]).LengthSquared();
  // A point or a line has no inside, only a distance.
  bool inside = corners.size() > 2;
  float nearest = INFINITY;
  for (size_t i = 0; i < corners.size(); ++i) {
    const Vector2 edge = Edge(corners, i), way = point - corners[i];
    // Inside lies to the left of every edge; a point on an edge still counts.
    if (Cross(edge, way) < 0) inside = false;
    const float length = edge.LengthSquared();
    // Clamping keeps the nearest spot on the edge. For the edge (2,0) to (2,2) and the point
    // (3,1), along is 2 / 4 = 0.5, what remains is (1,0) and the squared distance is 1. An edge
    // without length counts as its corner.
    const float along = length > 0 ? Clamp01(Dot(way, edge) / length) : 0;
    nearest = std::min(nearest, (way - edge * along).LengthSquared());
  }
  return inside ? 0 : nearest;
}

/// Where the ray enters the area, grown by a radius. It must begin outside.
bool Enter(std::span<const Vector2> corners, float radius, Vector2 origin, Vector2 direction, float distance,
           HullHit& hit) {
  bool found = false;
  auto take = [&](float at, Vector2 normal) {
    if (at < 0 || at > distance) return;
    // Shortening the way lets only a nearer hit replace this one, so the order of edges and
    // corners does not matter.
    distance = at;
    hit.distance = at;
    hit.normal = normal;
    found = true;
  };
  if (corners.size() > 1) {
    for (size_t i = 0; i < corners.size(); ++i) {
      const Vector2 edge = Edge(corners, i);
      const Vector2 outward{edge.y, -edge.x};
      const float approach = Dot(outward, direction);
      // A way can enter only through an edge that faces it. This also skips edges without length,
      // which would divide by zero below.
      if (approach >= 0) continue;
      const float length = edge.Length();
      // Outward is as long as the edge, hence radius * length. For the edge (2,0) to (2,2), radius
      // 0.5 and a ray from (5,1) along (-1,0): (-6 + 1) / -2 = 2.5, which is x = 2.5.
      const float at = (Dot(outward, corners[i] - origin) + radius * length) / approach;
      const float along = Dot(origin + direction * at - corners[i], edge) / (length * length);
      constexpr float tolerance = 1e-5f;  // no ray slips through between two edges
      if (along >= -tolerance && along <= 1 + tolerance) take(at, outward / length);
    }
  }
  if (radius > 0) {
    // The round ends: a circle about each corner. The direction must have length 1. For a corner
    // at (10,3) seen from the origin along (1,0) with radius 5, aside is 3, inner 25 - 9 = 16 and
    // the hit is at 10 - 4 = 6.
    for (const Vector2 corner : corners) {
      const Vector2 way = corner - origin;
      const float nearest = Dot(way, direction);
      const float aside = Cross(direction, way);
      const float inner = radius * radius - aside * aside;
      if (inner < 0) continue;
      const float at = nearest - std::sqrt(inner);
      take(at, (origin + direction * at - corner).Normalized());
    }
  }
  return found;
}

/// The middle of those corners that reach farthest along a direction.
void Face(const Hull& hull, Vector2 direction, Vector2& from, Vector2& to, int& count) {
  float farthest = -INFINITY;
  for (const Vector2 corner : hull.Corners()) farthest = std::max(farthest, Dot(corner, direction));
  count = 0;
  for (const Vector2 corner : hull.Corners()) {
    // The tolerance lets a side that is almost square to the direction count with both its
    // corners. With one corner found, `to` stays as it was.
    if (Dot(corner, direction) < farthest - 1e-3f) continue;
    (count == 0 ? from : to) = corner;
    if (++count == 2) return;
  }
}

/// Where two hulls touch that have the given direction between them, on the surface of the first.
Vector2 TouchingPoint(const Hull& hull, const Hull& moved, Vector2 normal) {
  Vector2 a, b, c, d;
  int own = 0, other = 0;
  Face(hull, normal, a, b, own);
  // A single corner decides the point alone; the other hull matters only when this one touches
  // with a whole side.
  if (own == 1) return a + normal * hull.radius;
  Face(moved, -normal, c, d, other);
  if (other == 1) return c - normal * moved.radius;
  const Vector2 along{-normal.y, normal.x};
  // Two sides lie against each other: the point is the middle of the stretch they share. Stretches
  // from 0 to 4 and from 3 to 9 share 3 to 4, so it is at 3.5.
  const float low = std::max(std::min(Dot(a, along), Dot(b, along)), std::min(Dot(c, along), Dot(d, along)));
  const float high = std::min(std::max(Dot(a, along), Dot(b, along)), std::max(Dot(c, along), Dot(d, along)));
  return normal * (Dot(a, normal) + hull.radius) + along * ((low + high) / 2);
}

}  // namespace

Hull Hull::Circle(Vector2 center, float radius) {
  Hull hull;
  hull.corners[0] = center;
  hull.count = 1;
  hull.radius = radius;
  return hull;
}

Hull Hull::Line(Vector2 from, Vector2 to, float radius) {
  Hull hull;
  hull.corners[0] = from;
  hull.corners[1] = to;
  hull.count = from == to ? 1 : 2;
  hull.radius = radius;
  return hull;
}

Hull Hull::Box(Vector2 center, Vector2 size, float angle) {
  const float cosine = angle == 0 ? 1 : std::cos(angle * degreesToRadians);
  const float sine = angle == 0 ? 0 : std::sin(angle * degreesToRadians);
  const Vector2 x = Vector2{cosine, sine} * (size.x / 2), y = Vector2{-sine, cosine} * (size.y / 2);
  // Around sorts the corners, so a negative size still comes out counterclockwise and a size of 0
  // in one direction becomes a line.
  return Around(std::array{center - x - y, center + x - y, center + x + y, center - x + y});
}

Hull Hull::Around(std::span<const Vector2> points, float radius) {
  std::array<Vector2, mostCorners> sorted;
  // Points after the first eight are left out.
  const size_t count = std::min(points.size(), size_t(mostCorners));
  std::copy_n(points.begin(), count, sorted.begin());
  std::sort(sorted.begin(), sorted.begin() + count,
            [](Vector2 a, Vector2 b) { return a.x < b.x || (a.x == b.x && a.y < b.y); });
  std::array<Vector2, mostCorners * 2 + 2> chain;
  size_t size = 0;
  // The lower side from left to right, then the upper side back.
  auto add = [&](Vector2 point, size_t start) {
    // Takes back earlier corners until the way to the new point turns left by more than a rounding
    // error, which drops points on a line and repeated ones. `start` protects the corners before
    // this side.
    while (size >= start + 2) {
      const Vector2 edge = chain[size - 1] - chain[size - 2], next = point - chain[size - 1];
      if (Cross(edge, next) > 1e-6f * edge.Length() * next.Length()) break;
      --size;
    }
    chain[size++] = point;
  };
  for (size_t i = 0; i < count; ++i) add(sorted[i], 0);
  // The rightmost corner ends the lower side and begins the upper one, so it must not be taken
  // back.
  const size_t upper = size - 1;
  for (size_t i = count - 1; i-- > 0;) add(sorted[i], upper);
  if (size > 1) --size;  // it ends where it began
  Hull hull;
  hull.radius = radius;
  hull.count = int(std::min(size, size_t(mostCorners)));
  std::copy_n(chain.begin(), hull.count, hull.corners.begin());
  // Points all on one spot leave that spot twice.
  if (hull.count == 2 && hull.corners[0] == hull.corners[1]) hull.count = 1;
  return hull;
}

Rect Hull::Bounds() const {
  Rect bounds{corners[0], corners[0]};
  for (const Vector2 corner : Corners()) bounds = bounds.Including({corner, corner});
  return bounds.Grown(radius);
}

// The mean of the corners, not of the area.
Vector2 Hull::Center() const {
  Vector2 sum;
  for (const Vector2 corner : Corners()) sum += corner;
  return sum / float(count);
}

bool Contains(const Hull& hull, Vector2 point) {
  return DistanceSquared(hull.Corners(), point) <= hull.radius * hull.radius;
}

bool Overlap(const Hull& a, const Hull& b) {
  const Outline between = Difference(a, b);
  const float radius = a.radius + b.radius;
  // The origin's distance from the difference is the gap between the hulls without their radii.
  // Circles at (0,0) and (3,4) with radii 2 and 3 give 25 <= 25, so they touch.
  return DistanceSquared({between.corners.data(), size_t(between.count)}, {}) <= radius * radius;
}

bool Raycast(const Hull& hull, Vector2 origin, Vector2 direction, float distance, HullHit& hit) {
  if (Contains(hull, origin)) {
    hit = {0, origin, -direction};
    return true;
  }
  if (!Enter(hull.Corners(), hull.radius, origin, direction, distance, hit)) return false;
  hit.point = origin + direction * hit.distance;
  return true;
}

bool Cast(const Hull& moving, const Hull& hull, Vector2 direction, float distance, HullHit& hit) {
  // Moving by d makes the shapes meet when d lies in hull less moving, so a ray from the origin
  // finds the distance. In x, a hull from 4 to 5 and a mover from 0 to 1 give 3 to 5: a hit after
  // 3.
  const Outline between = Difference(hull, moving);
  const std::span<const Vector2> corners{between.corners.data(), size_t(between.count)};
  const float radius = hull.radius + moving.radius;
  if (DistanceSquared(corners, {}) <= radius * radius) {
    hit = {0, moving.Center(), -direction};
    return true;
  }
  if (!Enter(corners, radius, {}, direction, distance, hit)) return false;
  Hull moved = moving;
  for (Vector2& corner : moved.corners) corner += direction * hit.distance;
  hit.point = TouchingPoint(hull, moved, hit.normal);
  return true;
}

}  // namespace engine
