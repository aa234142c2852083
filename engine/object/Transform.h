#pragma once

#include <string_view>
#include <vector>

#include "engine/math/Matrix.h"
#include "engine/object/Ref.h"

namespace engine {

class SceneObject;
class Transform;

/// Told at once when a transform changes, or one above it.
class TransformWatcher {
 public:
  enum Change : uint8_t {
    PositionXY = 1,
    PositionZ = 2,
    Turned = 4,
    Scaled = 8,
    ParentMoved = 16,  ///< something above changed; the own local values did not
    Reparented = 32,   ///< also told below it, together with ParentMoved
    LayerChanged = 64,
  };
  virtual ~TransformWatcher() = default;
  virtual void OnTransformChanged(Transform& transform, uint8_t changes) = 0;
};

/// Where an object is, how it is turned and scaled, and what lies above and below it.
/// x grows to the right, y up, z into the picture. Angles are in degrees.
class Transform : public Referable {
 public:
  SceneObject* const object;

  Vector3 Position() const { return World().Position(); }
  void SetPosition(Vector3 position);
  void SetPosition(Vector2 position) { SetPosition({position.x, position.y, Position().z}); }
  Vector3 LocalPosition() const { return localPosition; }
  void SetLocalPosition(Vector3 position);

  Quaternion Rotation() const;
  void SetRotation(const Quaternion& rotation);
  Quaternion LocalRotation() const { return localRotation; }
  void SetLocalRotation(const Quaternion& rotation);
  /// Each from 0 to below 360.
  Vector3 Angles() const { return Rotation().Angles(); }
  void SetAngles(Vector3 degrees) { SetRotation(Quaternion::OfAngles(degrees)); }
  Vector3 LocalAngles() const { return localRotation.Angles(); }
  void SetLocalAngles(Vector3 degrees) { SetLocalRotation(Quaternion::OfAngles(degrees)); }

  Vector3 LocalScale() const { return localScale; }
  void SetLocalScale(Vector3 scale);
  /// The product of all scales from the root, with their signs.
  Vector3 WorldScale() const;

  const Matrix& World() const;
  Vector3 ToWorld(Vector3 localPoint) const { return World().Point(localPoint); }
  Vector3 ToLocal(Vector3 worldPoint) const;
  Vector3 DirectionToWorld(Vector3 local) const { return Rotation() * local; }
  Vector3 Right() const { return Rotation() * Vector3{1, 0, 0}; }
  Vector3 Up() const { return Rotation() * Vector3{0, 1, 0}; }
  Vector3 Forward() const { return Rotation() * Vector3{0, 0, 1}; }

  Transform* Parent() const { return parent; }
  /// Keeps the place in the world unless told otherwise, also under mirrored and turned parents.
  void SetParent(Transform* newParent, bool keepPlace = true);
  Transform& Root();
  bool IsBelow(const Transform& other) const;  ///< also true for itself
  size_t ChildCount() const { return children.size(); }
  Transform& Child(size_t index) const { return *children.at(index); }
  const std::vector<Transform*>& Children() const { return children; }
  Transform* Find(std::string_view path) const;

  /// The place among its siblings, from 0.
  size_t SiblingIndex() const;
  void SetSiblingIndex(size_t index);
  void MoveToFront() { SetSiblingIndex(0); }
  void MoveToBack() { SetSiblingIndex(size_t(-1)); }

  void AddWatcher(TransformWatcher& watcher);
  void RemoveWatcher(TransformWatcher& watcher);
  /// Tells the watchers of this transform alone.
  void Notify(uint8_t changes);

  explicit Transform(SceneObject* object) : object(object) {}

 private:
  friend class SceneObject;
  friend struct Lifecycle;

  void Changed(uint8_t changes);
  void ParentChanged(uint8_t changes);
  void CountWatchers(int change);

  Vector3 localPosition;
  Quaternion localRotation;
  Vector3 localScale{1, 1, 1};
  Transform* parent = nullptr;
  std::vector<Transform*> children;
  std::vector<TransformWatcher*> watchers;
  int watchersHereAndBelow = 0;
  mutable bool worldIsCurrent = false;
  mutable Matrix world;
};

}  // namespace engine
