#pragma once

#include "engine/object/Layers.h"
#include "game/common/Engine.h"

namespace engine {
class RectTransform;
}

namespace VesperinYsra {

/// Stays at another object's place.
class SetPositionToTarget : public Component {
 public:
  Ref<SceneObject> target;
  Vector3 offset;

  void OnFrame() override;
};

/// The same in the interface, after everything has moved.
class RelativeUIPosition : public Component {
 public:
  Ref<RectTransform> targetRectTransform;
  Vector3 offset;  ///< is subtracted

  void OnLateFrame() override;
};

/// Keeps its first distance from another object along some axes.
class RelativePositionToObject : public Component {
 public:
  Ref<Transform> relativeToObject;
  bool useLocalPosition = false;  ///< instead: keeps its first local position
  bool x = false, y = false, z = false;
  Vector3 offset;

  void OnFirstFrame() override;
  void OnLateFrame() override;
};

/// Remembers a position, and puts the object back there along some axes when asked.
class GameObjectLock : public Component {
 public:
  Vector3 lockedPosition;
  bool locked = false;
  bool useLocalPosition = true;
  bool lockX = false, lockY = false, lockZ = false;

  /// Locks it where it is, or unlocks it.
  void LockToPosition();
  void UpdateLock();
};

/// Rides as a child on what it falls straight onto.
class StackableObject : public Component {
 public:
  LayerMask stackableLayer;

  void OnCollisionEnter(const Collision2D& collision) override;
  void OnCollisionExit(const Collision2D& collision) override;
};

}  // namespace VesperinYsra
