#pragma once

#include "game/common/Engine.h"

namespace engine {
class Collider2D;
}

namespace VesperinYsra {

/// Tells others who comes into the collider of this object, and who leaves it.
class Physics2DListener : public Component {
 public:
  Event<Collider2D&> OnTriggerEntered, OnTriggerExited;
  Ref<Collider2D> attachedCollider;

  void ToggleCollider(bool on);
  void UpdateColliderOffset(Vector3 offset);

  void OnCreated() override;
  void OnTriggerEnter(Collider2D& own, Collider2D& other) override;
  void OnTriggerExit(Collider2D& own, Collider2D& other) override;
};

}  // namespace VesperinYsra
