#pragma once

#include <cstdint>
#include <unordered_set>
#include <vector>

#include "engine/math/Rect.h"
#include "engine/object/Component.h"
#include "engine/physics/internal/Hull.h"

class b2Body;
class b2Fixture;

namespace engine {

class Rigidbody2D;

/// How a transform lies in the picture's plane. Mirrored scales and half turns are all in it.
struct Placement2D {
  Vector2 right{1, 0}, up{0, 1}, at;

  Placement2D() = default;
  explicit Placement2D(const Transform& transform);
  Vector2 Point(Vector2 p) const { return at + right * p.x + up * p.y; }
  bool IsMirrored() const { return Cross(right, up) < 0; }
};

/// A shape that bodies bump into, triggers notice and queries find. It belongs to the nearest body above it
/// and stands still without one.
///
/// Fields can be written at any time. Bounds follow at once, everything else with the next physics step;
/// Refresh() makes queries see it before that.
/// Moving, turning, scaling or mirroring the object needs no such call.
class Collider2D : public Component, private TransformWatcher {
 public:
  bool isTrigger = false;  ///< notices others but stops nobody
  Vector2 offset;          ///< from the object's position, in its own space
  float friction = 0.4f;
  float bounciness = 0;

  /// Exact, also while the collider is switched off.
  Rect Bounds() const;
  bool Contains(Vector2 point) const;
  /// The body that it belongs to, or none.
  Ref<Rigidbody2D> Body() const;
  void Refresh();

  ~Collider2D() override;

 protected:
  Collider2D() = default;
  /// Adds the convex pieces of the shape.
  virtual void AddPieces(const Placement2D& placement, std::vector<Hull>& pieces) const = 0;
  /// Differs when a field that shapes the collider does.
  virtual uint64_t ShapeMark() const = 0;
  /// Bodies pass through its pieces from the right side of their direction.
  virtual bool IsOneSided() const { return false; }

 private:
  friend class PhysicsWorld;

  void OnCreated() final;
  void OnEnabled() final;
  void OnDisabled() final;
  void OnDeactivated() final;
  void OnDestroyed() final;
  void OnTransformChanged(Transform& transform, uint8_t changes) final;

  uint32_t order = 0;    ///< of creation, which makes the order of answers stable
  int32_t place = -1;    ///< among the colliders of the world; -1 while switched off
  bool isStale = false;  ///< waits for the pieces to follow the transform
  bool bodyIsKnown = false;
  bool needsSolver = false;  ///< waits for the solver to look at it
  bool needsFilter = false;  ///< whom it meets has changed
  Ref<Rigidbody2D> body;
  uint64_t shapeMark = 0, mask = 0;
  std::vector<int> pieces;  ///< in the world
  std::unordered_set<Collider2D*> ignored;

  // What the solver knows of it.
  // A solid collider without a body has one of its own there, which stands still.
  b2Body* anchor = nullptr;
  std::vector<b2Fixture*> fixtures;
  Placement2D solverPlacement;
  uint64_t solverMark = 0;
};

class BoxCollider2D : public Collider2D {
 public:
  Vector2 size{1, 1};

 private:
  void AddPieces(const Placement2D& placement, std::vector<Hull>& pieces) const override;
  uint64_t ShapeMark() const override;
};

/// Stays round under any scale: the larger side of a stretched one counts.
class CircleCollider2D : public Collider2D {
 public:
  float radius = 0.5f;

  /// As it is in the world.
  float WorldRadius() const;

 private:
  void AddPieces(const Placement2D& placement, std::vector<Hull>& pieces) const override;
  uint64_t ShapeMark() const override;
};

/// A box with round ends.
class CapsuleCollider2D : public Collider2D {
 public:
  enum class Direction { Vertical, Horizontal };
  Vector2 size{0.5f, 1};
  Direction direction = Direction::Vertical;

 private:
  void AddPieces(const Placement2D& placement, std::vector<Hull>& pieces) const override;
  uint64_t ShapeMark() const override;
};

/// An area with any outline that does not cross itself, its points listed in either direction.
class PolygonCollider2D : public Collider2D {
 public:
  std::vector<Vector2> points{{-0.5f, -0.5f}, {0.5f, -0.5f}, {0, 0.5f}};

 private:
  void AddPieces(const Placement2D& placement, std::vector<Hull>& pieces) const override;
  uint64_t ShapeMark() const override;

  mutable std::vector<std::vector<Vector2>> convex;
  mutable uint64_t convexMark = 0;
};

/// A line through two or more points, solid from both sides.
class EdgeCollider2D : public Collider2D {
 public:
  std::vector<Vector2> points{{-0.5f, 0}, {0.5f, 0}};
  float thickness = 0;  ///< grows the line to both sides
  /// Solid only for what comes from the left of its direction:
  /// from above, for a floor listed from left to right.
  bool oneSided = false;

 private:
  void AddPieces(const Placement2D& placement, std::vector<Hull>& pieces) const override;
  uint64_t ShapeMark() const override;
  bool IsOneSided() const override { return oneSided; }
};

}  // namespace engine
