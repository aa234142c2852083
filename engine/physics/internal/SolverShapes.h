/*
 * Turns the hulls of a collider into Box2D shapes. SolverShapes::Add picks circles, lines or
 * polygons for each hull by its number of corners and its radius, and gathers them in `shapes`.
 * Polygons are first made smaller by WithoutSkin, and hulls that Thickness finds too flat become
 * lines. Reshape then copies such a new shape over one in use, if kind and number of corners
 * agree. Corners are expected counterclockwise throughout.
 */
#pragma once

#include <box2d/box2d.h>

#include <memory>
#include <vector>

#include "engine/physics/internal/Hull.h"

// How colliders look to Box2D. For Solver.cpp alone.

namespace engine {

// Both sides use the same units, so nothing is scaled.
inline b2Vec2 ToSolver(Vector2 v) { return {v.x, v.y}; }
inline Vector2 FromSolver(b2Vec2 v) { return {v.x, v.y}; }

/// The solver keeps a skin around polygons, so that boxes rest a little apart. Smaller by that skin, they
/// touch where their bounds do. Shapes too thin for that stay as they are.
inline Hull WithoutSkin(const Hull& hull) {
  Hull smaller = hull;
  const size_t count = size_t(hull.count);
  for (size_t i = 0; i < count; ++i) {
    const Vector2 at = hull.corners[i];
    const Vector2 before = (at - hull.corners[(i + count - 1) % count]).Normalized();
    const Vector2 after = (hull.corners[(i + 1) % count] - at).Normalized();
    // Moves both edges at the corner inwards by the skin. With a skin of 0.01, the corner (1, 1)
    // of an upright square goes to (0.99, 0.99). The lower bound of 0.1 keeps sharp tips from
    // being moved very far.
    smaller.corners[i] = at + (after - before) * (b2_polygonRadius / std::max(Cross(before, after), 0.1f));
  }
  for (size_t i = 0; i < count; ++i) {
    const Vector2 was = hull.corners[(i + 1) % count] - hull.corners[i];
    const Vector2 is = smaller.corners[(i + 1) % count] - smaller.corners[i];
    // Gives up if an edge keeps less than half its length or turns around: with a skin of 0.01,
    // one of 0.03 between right angles would shrink to 0.01.
    if (Dot(was, is) < was.LengthSquared() * 0.5f) return hull;
  }
  return smaller;
}

inline float Thickness(const Hull& hull) {
  float thickness = INFINITY;
  for (int i = 0; i < hull.count; ++i) {
    const Vector2 from = hull.corners[size_t(i)],
                  edge = (hull.corners[size_t((i + 1) % hull.count)] - from).Normalized();
    float height = 0;
    for (const Vector2 corner : hull.Corners()) height = std::max(height, Cross(edge, corner - from));
    thickness = std::min(thickness, height);
  }
  return thickness;
}

struct SolverShapes {
  std::vector<std::unique_ptr<b2Shape>> shapes;

  void Circle(Vector2 center, float radius) {
    auto circle = std::make_unique<b2CircleShape>();
    circle->m_p = ToSolver(center);
    circle->m_radius = radius;
    shapes.push_back(std::move(circle));
  }
  void Line(Vector2 from, Vector2 to) {
    // So short a line has no reliable direction. It is left out, and a hull may end up with no
    // shape at all.
    if (Distance(from, to) < b2_linearSlop) return;
    auto edge = std::make_unique<b2EdgeShape>();
    edge->SetTwoSided(ToSolver(from), ToSolver(to));
    shapes.push_back(std::move(edge));
  }
  /// The solver's one-sided lines are solid from their right.
  void LineFromLeft(Vector2 before, Vector2 from, Vector2 to, Vector2 after) {
    auto edge = std::make_unique<b2EdgeShape>();
    // Passed in reverse, which makes the line solid from its left. The outer two points let the
    // solver slide bodies across the joint between two lines without catching on it.
    edge->SetOneSided(ToSolver(after), ToSolver(to), ToSolver(from), ToSolver(before));
    shapes.push_back(std::move(edge));
  }
  void Area(const Hull& hull) {
    // Box2D cannot build a polygon this flat. A line between the outermost corners along the
    // longer side of the bounds replaces it.
    if (Thickness(hull) < 2 * b2_linearSlop) {
      const Rect bounds = hull.Bounds();
      const Vector2 size = bounds.Size();
      const auto ends =
          std::minmax_element(hull.corners.begin(), hull.corners.begin() + hull.count,
                              [&](Vector2 a, Vector2 b) { return size.x > size.y ? a.x < b.x : a.y < b.y; });
      Line(*ends.first, *ends.second);
      return;
    }
    const Hull smaller = WithoutSkin(hull);
    // Set takes no more than b2_maxPolygonVertices corners, so `mostCorners` must not exceed that.
    b2Vec2 corners[Hull::mostCorners];
    for (int i = 0; i < hull.count; ++i) corners[i] = ToSolver(smaller.corners[size_t(i)]);
    auto polygon = std::make_unique<b2PolygonShape>();
    polygon->Set(corners, hull.count);
    shapes.push_back(std::move(polygon));
  }
  void Add(const std::vector<Hull>& hulls, bool oneSided) {
    for (size_t i = 0; i < hulls.size(); ++i) {
      const Hull& hull = hulls[i];
      const Vector2 a = hull.corners[0], b = hull.corners[1];
      if (hull.count == 1) {
        Circle(a, hull.radius);
      } else if (hull.count > 2) {
        Area(hull);
      } else if (hull.radius == 0 && oneSided) {
        auto neighbour = [&](size_t index, Vector2 end, Vector2 otherwise) {
          // For the first hull, `i - 1` wraps around to the largest size_t and ends here as well.
          if (index >= hulls.size()) return otherwise;
          const Hull& next = hulls[index];
          return next.corners[0] == end   ? next.corners[1]
                 : next.corners[1] == end ? next.corners[0]
                                          : otherwise;
        };
        auto either = [&](Vector2 end, Vector2 otherwise) {
          return neighbour(i + 1, end, neighbour(i - 1, end, otherwise));
        };
        // An end without a neighbour is continued straight on: for a line from (0, 0) to (1, 0),
        // the outer points are (-1, 0) and (2, 0).
        LineFromLeft(either(a, a * 2 - b), a, b, either(b, b * 2 - a));
      } else if (hull.radius == 0) {
        Line(a, b);
      } else {
        // A thick line becomes two circles and a box between them. From (0, 0) to (2, 0) with
        // radius 0.5, `aside` is (0, 0.5) and the box reaches from y = -0.5 to 0.5.
        const Vector2 aside = Vector2{a.y - b.y, b.x - a.x}.Normalized() * hull.radius;
        Circle(a, hull.radius);
        Circle(b, hull.radius);
        Area(Hull::Around(std::array{a - aside, b - aside, b + aside, a + aside}));
      }
    }
  }
};

/// Puts new values into a shape that the solver already has, which keeps its contacts.
/// False when they do not fit.
inline bool Reshape(b2Shape& shape, const b2Shape& like) {
  // The casts below rely on both kinds being equal. The bounding boxes are not updated here;
  // SetShapes does that through Place.
  if (shape.GetType() != like.GetType()) return false;
  switch (shape.GetType()) {
    case b2Shape::e_circle:
      static_cast<b2CircleShape&>(shape) = static_cast<const b2CircleShape&>(like);
      return true;
    case b2Shape::e_edge:
      static_cast<b2EdgeShape&>(shape) = static_cast<const b2EdgeShape&>(like);
      return true;
    case b2Shape::e_polygon: {
      auto& to = static_cast<b2PolygonShape&>(shape);
      const auto& from = static_cast<const b2PolygonShape&>(like);
      // Contacts that are kept recognize their points by the numbers of the corners, so the count
      // has to stay.
      if (to.m_count != from.m_count) return false;
      to = from;
      return true;
    }
    default:
      return false;
  }
}

}  // namespace engine
