#pragma once

#include <vector>

#include "game/world/platforms/ContactCarriers.h"

namespace engine {
class Material;
}

namespace VesperinYsra {

/// Carries what lies on its box to the right, and scrolls its texture.
class ConveyorBelt : public Component {
 public:
  float distancePerSecond = 0.1f;  ///< times `speed`: units a second; negative leads to the left
  float speed = 10;
  float beltGraphicsSpeed = 0.5f;  ///< lengths of the texture for each unit
  Ref<Material> beltMaterial;

  Ref<Rigidbody2D> playerBody;  ///< while she is carried
  std::vector<Ref<Transform>> objectsOnBelt;

  void OnPhysicsStep() override;
  void OnFrame() override;
  void OnCollisionEnter(const Collision2D& collision) override;
  void OnCollisionExit(const Collision2D& collision) override;
};

/// A box that rides on a belt. The belt also carries the player who stands on it.
class ConveyorBeltObject : public Component {
 public:
  Ref<ConveyorBelt> conveyorBelt;
  bool onObject = false;

  void OnPhysicsStep() override;
};

/// Drops one of its templates after another onto a belt.
class ConveyorBeltObjectSpawner : public Component {
 public:
  Ref<ConveyorBelt> conveyorBelt;
  std::vector<Ref<ConveyorBeltObject>> objectsToSpawn;
  float spawnInterval = 3;  ///< seconds
  Ref<Transform> spawnPosition;

  void Spawn();

  void OnFirstFrame() override { CallLater(spawnInterval, &ConveyorBeltObjectSpawner::Spawn); }
};

/// A kinematic body that moves to the right, with the player while she touches it.
class ConveyorBeltPart : public CarriesByContact<Component> {
 public:
  float speed = 1;  ///< units a second

  void OnPhysicsStep() override { GetComponent<Rigidbody2D>()->velocity = {speed, 0}; }
};

}  // namespace VesperinYsra
