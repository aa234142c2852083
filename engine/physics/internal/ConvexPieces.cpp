#include "engine/physics/internal/ConvexPieces.h"

#include "engine/physics/internal/Hull.h"

namespace engine {
namespace {

using Outline = std::vector<Vector2>;

float Turn(Vector2 a, Vector2 b, Vector2 c) { return Cross(b - a, c - b); }

bool IsConvex(const Outline& points) {
  for (size_t i = 0; i < points.size(); ++i) {
    if (Turn(points[i], points[(i + 1) % points.size()], points[(i + 2) % points.size()]) < 0) return false;
  }
  return true;
}

Outline Counterclockwise(std::span<const Vector2> outline) {
  Outline points;
  for (const Vector2 point : outline) {
    if (points.empty() || !(point == points.back())) points.push_back(point);
  }
  while (points.size() > 1 && points.front() == points.back()) points.pop_back();
  float area = 0;
  for (size_t i = 0; i < points.size(); ++i) area += Cross(points[i], points[(i + 1) % points.size()]);
  if (area < 0) std::reverse(points.begin(), points.end());
  return points;
}

bool InTriangle(Vector2 p, Vector2 a, Vector2 b, Vector2 c) {
  return Cross(b - a, p - a) >= 0 && Cross(c - b, p - b) >= 0 && Cross(a - c, p - c) >= 0;
}

/// A corner can be cut off when it points outward and no other corner lies in the triangle that goes with it.
bool IsEar(const Outline& points, size_t i) {
  const size_t count = points.size();
  const Vector2 a = points[(i + count - 1) % count], b = points[i], c = points[(i + 1) % count];
  if (Turn(a, b, c) <= 0) return false;
  for (const Vector2 p : points) {
    if (!(p == a) && !(p == b) && !(p == c) && InTriangle(p, a, b, c)) return false;
  }
  return true;
}

std::vector<Outline> Triangles(Outline points) {
  std::vector<Outline> triangles;
  while (points.size() >= 3) {
    size_t ear = 0;
    while (ear < points.size() && !IsEar(points, ear)) ++ear;
    if (ear == points.size()) {
      // Only corners on a line are left, or the outline crosses itself: go on without one of them.
      points.erase(points.begin());
      continue;
    }
    const size_t count = points.size();
    triangles.push_back({points[(ear + count - 1) % count], points[ear], points[(ear + 1) % count]});
    points.erase(points.begin() + ptrdiff_t(ear));
  }
  return triangles;
}

/// Joins b to a where they share an edge and the whole stays convex and small.
bool Join(Outline& a, const Outline& b) {
  if (a.size() + b.size() - 2 > size_t(Hull::mostCorners)) return false;
  for (size_t i = 0; i < a.size(); ++i) {
    const Vector2 from = a[i], to = a[(i + 1) % a.size()];
    for (size_t j = 0; j < b.size(); ++j) {
      if (!(b[j] == to) || !(b[(j + 1) % b.size()] == from)) continue;
      Outline joined;
      for (size_t k = 1; k <= a.size(); ++k) joined.push_back(a[(i + k) % a.size()]);
      for (size_t k = 2; k < b.size(); ++k) joined.push_back(b[(j + k) % b.size()]);
      if (!IsConvex(joined)) return false;
      a = std::move(joined);
      return true;
    }
  }
  return false;
}

}  // namespace

std::vector<Outline> ConvexPieces(std::span<const Vector2> outline) {
  Outline points = Counterclockwise(outline);
  if (points.size() < 3) return points.empty() ? std::vector<Outline>{} : std::vector<Outline>{points};
  std::vector<Outline> pieces = Triangles(std::move(points));
  for (size_t i = 0; i < pieces.size(); ++i) {
    for (size_t j = i + 1; j < pieces.size();) {
      if (Join(pieces[i], pieces[j])) {
        pieces.erase(pieces.begin() + ptrdiff_t(j));
        j = i + 1;  // what did not fit before may fit now
      } else {
        ++j;
      }
    }
  }
  return pieces;
}

}  // namespace engine
