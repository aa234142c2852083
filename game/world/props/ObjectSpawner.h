#pragma once

#include "engine/object/Layers.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

/// A copy that lives in its spawner's scene, and is unloaded with it.
SceneObject& SpawnCopy(const SceneObject& original, Vector3 position, const Component& spawner);

/// Copies a template to its own place.
class ObjectSpawner : public Component {
 public:
  Ref<SceneObject> objectToSpawn;
  bool spawnAutomatically = true;  ///< else only when SpawnObject is called
  float spawnInterval = 1;         ///< seconds
  bool spawnOnStart = false;

  void SpawnObject();

  void OnFirstFrame() override;
};

class ObjectSelfDestroy : public Component {
 public:
  float lifeTime = 1;  ///< seconds

  void OnFirstFrame() override { Destroy(object, lifeTime); }
};

/// Destroys what comes into its circle.
class ObjectDestroyer : public Component {
 public:
  LayerMask destroyableLayers;
  float destroyRadius = 0.2f;

  void OnPhysicsStep() override;
};

/// A trigger that shows or hides an object when the player comes.
class ObjectActivator : public Component {
 public:
  Ref<SceneObject> objectToActivate;
  bool activate = true;
  bool reverseOnExit = false;

  void OnTriggerEnter(Collider2D& own, Collider2D& other) override;
  void OnTriggerExit(Collider2D& own, Collider2D& other) override;
};

}  // namespace VesperinYsra
