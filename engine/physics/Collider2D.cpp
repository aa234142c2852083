#include "engine/physics/Collider2D.h"

#include "engine/object/TypeTable.h"
#include "engine/physics/Rigidbody2D.h"
#include "engine/physics/internal/ConvexPieces.h"
#include "engine/physics/internal/PhysicsWorld.h"
#include "engine/scene/ContentCheck.h"

namespace engine {
namespace {

/// Mixes plain values into a number that differs when one of them does.
template <class T>
uint64_t Mix(uint64_t mark, const T& value) {
  static_assert(sizeof(T) % 4 == 0);
  uint32_t words[sizeof(T) / 4];
  std::memcpy(words, &value, sizeof(T));
  for (const uint32_t word : words) mark = (mark ^ word) * 0x9E3779B97F4A7C15u, mark ^= mark >> 29;
  return mark;
}
uint64_t Mix(uint64_t mark, const std::vector<Vector2>& points) {
  for (const Vector2 point : points) mark = Mix(mark, point);
  return Mix(mark, uint32_t(points.size()));
}

std::vector<Hull>& Scratch() {
  static std::vector<Hull> pieces;
  pieces.clear();
  return pieces;
}

}  // namespace

Placement2D::Placement2D(const Transform& transform) {
  const float* m = transform.World().m;
  right = {m[0], m[1]};
  up = {m[4], m[5]};
  at = {m[12], m[13]};
}

Collider2D::~Collider2D() {
  if (place >= 0) PhysicsWorld::Get().Remove(*this);
  PhysicsWorld::Get().ForgetIgnored(*this);
}

Rect Collider2D::Bounds() const {
  std::vector<Hull>& hulls = Scratch();
  const Placement2D placement(*transform);
  AddPieces(placement, hulls);
  if (hulls.empty()) return {placement.at, placement.at};
  Rect bounds = hulls[0].Bounds();
  for (const Hull& hull : hulls) bounds = bounds.Including(hull.Bounds());
  return bounds;
}

bool Collider2D::Contains(Vector2 point) const {
  std::vector<Hull>& hulls = Scratch();
  AddPieces(Placement2D(*transform), hulls);
  return std::any_of(hulls.begin(), hulls.end(),
                     [&](const Hull& hull) { return engine::Contains(hull, point); });
}

Ref<Rigidbody2D> Collider2D::Body() const {
  if (bodyIsKnown) return body;
  for (Transform* at = transform; at; at = at->Parent()) {
    Ref<Rigidbody2D> found = at->object->GetComponent<Rigidbody2D>();
    // What goes away together still belongs together while its last contacts are reported.
    if (found && (!found->IsDestroyed() || IsDestroyed())) return found;
  }
  return nullptr;
}

void Collider2D::Refresh() {
  if (place >= 0) PhysicsWorld::Get().MarkStale(*this);
}

void Collider2D::OnCreated() {
  static uint32_t created = 0;
  order = ++created;
}

void Collider2D::OnEnabled() {
  transform->AddWatcher(*this);
  PhysicsWorld::Get().Add(*this);
}

void Collider2D::OnDisabled() {
  transform->RemoveWatcher(*this);
  PhysicsWorld::Get().Remove(*this);
  if (IsDestroyed()) PhysicsWorld::Get().ReportEndsOf(*this);
}

void Collider2D::OnDeactivated() { PhysicsWorld::Get().ForgetIgnored(*this); }

void Collider2D::OnDestroyed() { PhysicsWorld::Get().ReportEndsOf(*this); }

void Collider2D::OnTransformChanged(Transform&, uint8_t changes) {
  if (changes & Reparented) PhysicsWorld::Get().MarkBodyUnknown(*this);
  if (changes & ~PositionZ) PhysicsWorld::Get().MarkStale(*this);
}

// --- Shapes

void BoxCollider2D::AddPieces(const Placement2D& placement, std::vector<Hull>& pieces) const {
  const Vector2 half = size * 0.5f;
  pieces.push_back(Hull::Around(
      std::array{placement.Point(offset - half), placement.Point(offset + Vector2{half.x, -half.y}),
                 placement.Point(offset + half), placement.Point(offset + Vector2{-half.x, half.y})}));
}
uint64_t BoxCollider2D::ShapeMark() const { return Mix(Mix(1, offset), size); }

float CircleCollider2D::WorldRadius() const {
  const Placement2D placement(*transform);
  return std::abs(radius) * std::max(placement.right.Length(), placement.up.Length());
}
void CircleCollider2D::AddPieces(const Placement2D& placement, std::vector<Hull>& pieces) const {
  const float scale = std::max(placement.right.Length(), placement.up.Length());
  pieces.push_back(Hull::Circle(placement.Point(offset), std::abs(radius) * scale));
}
uint64_t CircleCollider2D::ShapeMark() const { return Mix(Mix(2, offset), radius); }

void CapsuleCollider2D::AddPieces(const Placement2D& placement, std::vector<Hull>& pieces) const {
  const bool vertical = direction == Direction::Vertical;
  const Vector2 along = vertical ? placement.up : placement.right,
                across = vertical ? placement.right : placement.up;
  const float length = std::abs(vertical ? size.y : size.x) * along.Length();
  const float radius = std::abs(vertical ? size.x : size.y) * across.Length() / 2;
  const Vector2 center = placement.Point(offset),
                half = along.Normalized() * std::max(length / 2 - radius, 0.0f);
  pieces.push_back(Hull::Line(center - half, center + half, radius));
}
uint64_t CapsuleCollider2D::ShapeMark() const { return Mix(Mix(Mix(3, offset), size), uint32_t(direction)); }

void PolygonCollider2D::AddPieces(const Placement2D& placement, std::vector<Hull>& pieces) const {
  if (const uint64_t mark = Mix(4, points); mark != convexMark) {
    convexMark = mark;
    convex = ConvexPieces(points);
  }
  for (const std::vector<Vector2>& corners : convex) {
    std::array<Vector2, Hull::mostCorners> placed;
    for (size_t i = 0; i < corners.size(); ++i) placed[i] = placement.Point(corners[i] + offset);
    pieces.push_back(Hull::Around({placed.data(), corners.size()}));
  }
}
uint64_t PolygonCollider2D::ShapeMark() const { return Mix(Mix(4, offset), points); }

void EdgeCollider2D::AddPieces(const Placement2D& placement, std::vector<Hull>& pieces) const {
  const float radius = std::abs(thickness) * std::max(placement.right.Length(), placement.up.Length());
  for (size_t i = 1; i < points.size(); ++i) {
    const Vector2 from = placement.Point(points[i - 1] + offset), to = placement.Point(points[i] + offset);
    // A mirrored floor stays solid from above.
    pieces.push_back(placement.IsMirrored() ? Hull::Line(to, from, radius) : Hull::Line(from, to, radius));
  }
}
uint64_t EdgeCollider2D::ShapeMark() const {
  return Mix(Mix(Mix(Mix(5, offset), points), thickness), uint32_t(oneSided));
}

COMPONENT(Collider2D, Component) {
  FIELD(isTrigger);
  FIELD(offset);
  FIELD(friction);
  FIELD(bounciness);
  STATE(Bounds);
}
static const ContentRule<Collider2D> fitsTheSolver([](const Collider2D& self, ContentReport& report) {
  constexpr float farthest = 1e5f;
  const Rect world = Rect().Grown(farthest), bounds = self.Bounds();
  if (!world.Contains(bounds.min) || !world.Contains(bounds.max))
    report.Add("it reaches further than " + std::to_string(int(farthest)) + " units from the world's middle");
});

COMPONENT(BoxCollider2D, Collider2D) { FIELD(size); }
COMPONENT(CircleCollider2D, Collider2D) { FIELD(radius); }
COMPONENT(CapsuleCollider2D, Collider2D) {
  FIELD(size);
  FIELD(direction);
}
COMPONENT(PolygonCollider2D, Collider2D) { FIELD(points); }
COMPONENT(EdgeCollider2D, Collider2D) {
  FIELD(points);
  FIELD(thickness);
  FIELD(oneSided);
}

}  // namespace engine
