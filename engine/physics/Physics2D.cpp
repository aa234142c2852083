#include "engine/physics/Physics2D.h"

#include "engine/physics/LineSink.h"
#include "engine/physics/internal/PhysicsWorld.h"

namespace engine {
namespace {

/// Triggers and solid colliders alike.
uint64_t MaskOf(LayerMask layers) { return layers.bits | uint64_t(layers.bits) << 32; }

bool IsWithin(const Collider2D& collider, DepthRange depth) {
  if (depth.nearest == -INFINITY && depth.farthest == INFINITY) return true;
  const float z = collider.transform->Position().z;
  return z >= depth.nearest && z <= depth.farthest;
}

bool IsEarlier(const Collider2D* a, const Collider2D* b) {
  return PhysicsWorld::OrderOf(*a) < PhysicsWorld::OrderOf(*b);
}

// --- What touches a shape

/// Valid until the next question.
const std::vector<Collider2D*>& FindAll(const Hull& shape, LayerMask layers, DepthRange depth) {
  static std::vector<Collider2D*> found;
  found.clear();
  PhysicsWorld& world = PhysicsWorld::Get();
  world.Refresh();
  world.Tree().Search(shape.Bounds(), MaskOf(layers), [&](int item) {
    const PhysicsWorld::Piece& piece = world.PieceAt(item);
    if (Overlap(shape, piece.hull) && IsWithin(*piece.collider, depth)) found.push_back(piece.collider);
  });
  std::sort(found.begin(), found.end(), IsEarlier);
  found.erase(std::unique(found.begin(), found.end()), found.end());
  return found;
}

Ref<Collider2D> FindFirst(const Hull& shape, LayerMask layers, DepthRange depth) {
  const auto& found = FindAll(shape, layers, depth);
  return found.empty() ? nullptr : found[0];
}

Physics2D::Colliders ListAll(const Hull& shape, LayerMask layers, DepthRange depth) {
  const auto& found = FindAll(shape, layers, depth);
  return {found.begin(), found.end()};
}

int Fill(Physics2D::ColliderBuffer buffer, const Hull& shape, LayerMask layers, DepthRange depth) {
  const auto& found = FindAll(shape, layers, depth);
  const size_t count = std::min(found.size(), buffer.size());
  std::copy_n(found.begin(), count, buffer.begin());
  return int(count);
}

Hull Area(Vector2 cornerA, Vector2 cornerB) {
  return Hull::Box((cornerA + cornerB) * 0.5f,
                   {std::abs(cornerA.x - cornerB.x), std::abs(cornerA.y - cornerB.y)});
}

// --- What lies on a way

struct Found {
  Collider2D* collider;
  HullHit hit;
};

/// A way for a point, a circle or a box.
struct Way {
  Hull shape;
  Vector2 origin, direction;
  float distance;

  Way(const Hull& shape, Vector2 origin, Vector2 direction, float distance)
      : shape(shape), origin(origin), direction(direction.Normalized()), distance(std::max(distance, 0.0f)) {
    if (this->direction == Vector2{}) this->distance = 0;
  }
  bool Hits(const Hull& hull, float within, HullHit& hit) const {
    const bool isPoint = shape.count == 1 && shape.radius == 0;
    return isPoint ? Raycast(hull, origin, direction, within, hit)
                   : Cast(shape, hull, direction, within, hit);
  }
  RaycastHit2D Describe(const Found& found) const {
    RaycastHit2D result;
    result.collider = found.collider;
    result.point = found.hit.point;
    result.normal = found.hit.normal;
    result.centroid = origin + direction * found.hit.distance;
    result.distance = found.hit.distance;
    return result;
  }
};

RaycastHit2D FindNearest(const Way& way, LayerMask layers, DepthRange depth) {
  PhysicsWorld& world = PhysicsWorld::Get();
  world.Refresh();
  Found nearest{nullptr, {}};
  float distance = way.distance;
  const Rect bounds = way.shape.Bounds();
  world.Tree().SearchAlong(
      bounds.Center(), way.direction, distance, bounds.Size(), MaskOf(layers), [&](int item, float) {
        const PhysicsWorld::Piece& piece = world.PieceAt(item);
        HullHit hit;
        if (way.Hits(piece.hull, distance, hit) && IsWithin(*piece.collider, depth) &&
            (!nearest.collider || hit.distance < distance || IsEarlier(piece.collider, nearest.collider))) {
          nearest = {piece.collider, hit};
          distance = hit.distance;
        }
        return distance;
      });
  return nearest.collider ? way.Describe(nearest) : RaycastHit2D();
}

/// One hit for each collider, valid until the next question.
const std::vector<Found>& FindAll(const Way& way, LayerMask layers, DepthRange depth) {
  static std::vector<Found> found;
  found.clear();
  PhysicsWorld& world = PhysicsWorld::Get();
  world.Refresh();
  const Rect bounds = way.shape.Bounds();
  world.Tree().SearchAlong(
      bounds.Center(), way.direction, way.distance, bounds.Size(), MaskOf(layers), [&](int item, float) {
        const PhysicsWorld::Piece& piece = world.PieceAt(item);
        HullHit hit;
        if (way.Hits(piece.hull, way.distance, hit) && IsWithin(*piece.collider, depth)) {
          found.push_back({piece.collider, hit});
        }
        return way.distance;
      });
  std::sort(found.begin(), found.end(), [](const Found& a, const Found& b) {
    return a.collider == b.collider ? a.hit.distance < b.hit.distance : IsEarlier(a.collider, b.collider);
  });
  found.erase(std::unique(found.begin(), found.end(),
                          [](const Found& a, const Found& b) { return a.collider == b.collider; }),
              found.end());
  std::sort(found.begin(), found.end(), [](const Found& a, const Found& b) {
    return a.hit.distance == b.hit.distance ? IsEarlier(a.collider, b.collider)
                                            : a.hit.distance < b.hit.distance;
  });
  return found;
}

Physics2D::Hits ListAll(const Way& way, LayerMask layers, DepthRange depth) {
  Physics2D::Hits hits;
  for (const Found& found : FindAll(way, layers, depth)) hits.push_back(way.Describe(found));
  return hits;
}

int Fill(Physics2D::HitBuffer buffer, const Way& way, LayerMask layers, DepthRange depth) {
  const auto& found = FindAll(way, layers, depth);
  const size_t count = std::min(found.size(), buffer.size());
  for (size_t i = 0; i < count; ++i) buffer[i] = way.Describe(found[i]);
  return int(count);
}

Way Ray(Vector2 origin, Vector2 direction, float distance) {
  return {Hull::Circle(origin, 0), origin, direction, distance};
}
Way CircleWay(Vector2 origin, float radius, Vector2 direction, float distance) {
  return {Hull::Circle(origin, std::abs(radius)), origin, direction, distance};
}
Way BoxWay(Vector2 origin, Vector2 size, float angle, Vector2 direction, float distance) {
  return {Hull::Box(origin, size, angle), origin, direction, distance};
}

}  // namespace

Ref<Collider2D> Physics2D::OverlapPoint(Vector2 point, LayerMask layers, DepthRange depth) {
  return FindFirst(Hull::Circle(point, 0), layers, depth);
}
Physics2D::Colliders Physics2D::OverlapPointAll(Vector2 point, LayerMask layers, DepthRange depth) {
  return ListAll(Hull::Circle(point, 0), layers, depth);
}

Ref<Collider2D> Physics2D::OverlapCircle(Vector2 center, float radius, LayerMask layers, DepthRange depth) {
  return FindFirst(Hull::Circle(center, std::abs(radius)), layers, depth);
}
Physics2D::Colliders Physics2D::OverlapCircleAll(Vector2 center, float radius, LayerMask layers,
                                                 DepthRange depth) {
  return ListAll(Hull::Circle(center, std::abs(radius)), layers, depth);
}
int Physics2D::OverlapCircleNonAlloc(Vector2 center, float radius, ColliderBuffer found, LayerMask layers,
                                     DepthRange depth) {
  return Fill(found, Hull::Circle(center, std::abs(radius)), layers, depth);
}

Physics2D::Colliders Physics2D::OverlapBoxAll(Vector2 center, Vector2 size, float angle, LayerMask layers,
                                              DepthRange depth) {
  return ListAll(Hull::Box(center, size, angle), layers, depth);
}

Ref<Collider2D> Physics2D::OverlapArea(Vector2 cornerA, Vector2 cornerB, LayerMask layers, DepthRange depth) {
  return FindFirst(Area(cornerA, cornerB), layers, depth);
}
Physics2D::Colliders Physics2D::OverlapAreaAll(Vector2 cornerA, Vector2 cornerB, LayerMask layers,
                                               DepthRange depth) {
  return ListAll(Area(cornerA, cornerB), layers, depth);
}
int Physics2D::OverlapAreaNonAlloc(Vector2 cornerA, Vector2 cornerB, ColliderBuffer found, LayerMask layers,
                                   DepthRange depth) {
  return Fill(found, Area(cornerA, cornerB), layers, depth);
}

RaycastHit2D Physics2D::Raycast(Vector2 origin, Vector2 direction, float distance, LayerMask layers,
                                DepthRange depth) {
  return FindNearest(Ray(origin, direction, distance), layers, depth);
}
Physics2D::Hits Physics2D::RaycastAll(Vector2 origin, Vector2 direction, float distance, LayerMask layers,
                                      DepthRange depth) {
  return ListAll(Ray(origin, direction, distance), layers, depth);
}
int Physics2D::RaycastNonAlloc(Vector2 origin, Vector2 direction, HitBuffer hits, float distance,
                               LayerMask layers, DepthRange depth) {
  return Fill(hits, Ray(origin, direction, distance), layers, depth);
}

RaycastHit2D Physics2D::CircleCast(Vector2 origin, float radius, Vector2 direction, float distance,
                                   LayerMask layers, DepthRange depth) {
  return FindNearest(CircleWay(origin, radius, direction, distance), layers, depth);
}
int Physics2D::CircleCastNonAlloc(Vector2 origin, float radius, Vector2 direction, HitBuffer hits,
                                  float distance, LayerMask layers, DepthRange depth) {
  return Fill(hits, CircleWay(origin, radius, direction, distance), layers, depth);
}

RaycastHit2D Physics2D::BoxCast(Vector2 origin, Vector2 size, float angle, Vector2 direction, float distance,
                                LayerMask layers, DepthRange depth) {
  return FindNearest(BoxWay(origin, size, angle, direction, distance), layers, depth);
}
Physics2D::Hits Physics2D::BoxCastAll(Vector2 origin, Vector2 size, float angle, Vector2 direction,
                                      float distance, LayerMask layers, DepthRange depth) {
  return ListAll(BoxWay(origin, size, angle, direction, distance), layers, depth);
}
int Physics2D::BoxCastNonAlloc(Vector2 origin, Vector2 size, float angle, Vector2 direction, HitBuffer hits,
                               float distance, LayerMask layers, DepthRange depth) {
  return Fill(hits, BoxWay(origin, size, angle, direction, distance), layers, depth);
}

void Physics2D::IgnoreCollision(const Ref<Collider2D>& a, const Ref<Collider2D>& b, bool ignore) {
  PhysicsWorld::Get().SetIgnored(*a, *b, ignore);
}
bool Physics2D::IsCollisionIgnored(const Ref<Collider2D>& a, const Ref<Collider2D>& b) {
  return PhysicsWorld::IsIgnored(*a, *b);
}

Vector2 Physics2D::Gravity() { return PhysicsWorld::Get().gravity; }
void Physics2D::SetGravity(Vector2 unitsPerSecondSquared) {
  PhysicsWorld::Get().gravity = unitsPerSecondSquared;
}

void Physics2D::Draw(LineSink& lines, Shown shown) {
  constexpr Color solidColor{0.4f, 1, 0.4f}, triggerColor{1, 0.8f, 0.2f}, boundsColor{0.5f, 0.5f, 0.5f, 0.5f};
  PhysicsWorld& world = PhysicsWorld::Get();
  world.Refresh();
  for (const Collider2D* collider : world.Colliders()) {
    if (!(collider->isTrigger ? shown.triggers : shown.solid)) continue;
    const float z = collider->transform->Position().z;
    const Color color = collider->isTrigger ? triggerColor : solidColor;
    auto line = [&](Vector2 from, Vector2 to) { lines.Line({from, z}, {to, z}, color); };
    world.EachPiece(*collider, [&](const Hull& hull) {
      // Each edge moved out by the radius, and an arc around each corner.
      const size_t count = size_t(hull.count);
      for (size_t i = 0; i < count; ++i) {
        const Vector2 at = hull.corners[i], next = hull.corners[(i + 1) % count];
        const Vector2 before = hull.corners[(i + count - 1) % count];
        const Vector2 edge = (next - at).Normalized() * hull.radius,
                      last = (at - before).Normalized() * hull.radius;
        line(at + Vector2{edge.y, -edge.x}, next + Vector2{edge.y, -edge.x});
        if (hull.radius == 0) continue;
        const float start = count > 1 ? std::atan2(-last.x, last.y) : 0;
        const float turn =
            count > 1 ? std::fmod(std::atan2(-edge.x, edge.y) - start + 4 * pi, 2 * pi) : 2 * pi;
        constexpr int steps = 12;
        for (int step = 0; step < steps; ++step) {
          auto point = [&](int at) {
            const float angle = start + turn * float(at) / steps;
            return Vector2{std::cos(angle), std::sin(angle)} * hull.radius;
          };
          line(at + point(step), at + point(step + 1));
        }
      }
    });
    if (!shown.bounds) continue;
    const Rect b = collider->Bounds();
    const Vector3 corners[] = {{b.min, z}, {b.max.x, b.min.y, z}, {b.max, z}, {b.min.x, b.max.y, z}};
    for (int i = 0; i < 4; ++i) lines.Line(corners[i], corners[(i + 1) % 4], boundsColor);
  }
}

}  // namespace engine
