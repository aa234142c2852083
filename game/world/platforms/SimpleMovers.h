#pragma once

#include "game/world/platforms/ContactCarriers.h"

namespace VesperinYsra {

/// Carries the player while she touches it. Something else moves it.
class Platform : public CarriesByContact<Component> {};

/// The same, and its sideways movement counts towards her speed on the ground.
class MovePlayerWithObject : public CarriesByContact<Component> {
 public:
  bool playerIsColliding() const { return playerIsAttached; }

  void OnFirstFrame() override { previousPosion = transform->Position(); }
  void OnPhysicsStep() override;

 private:
  Vector3 previousPosion;
};

/// Sails to the right with the player and the followers who are inside its trigger.
class MovingBoat : public Component {
 public:
  static constexpr float sailingSpeed = 3;  ///< units a second

  Ref<Transform> boat;  ///< the passengers' parent
  bool moving = false;

  /// Starts or stops it.
  void Activate() { moving = !moving; }

  void OnPhysicsStep() override;
  void OnTriggerEnter(Collider2D& own, Collider2D& other) override;
  void OnTriggerStay(Collider2D& own, Collider2D& other) override;
  void OnTriggerExit(Collider2D& own, Collider2D& other) override;

 private:
  Passengers passengers;
};

/// Moves at a constant speed along its own axes.
class MovingObject : public Component {
 public:
  Vector3 direction{1, 0, 0};
  float speed = 1;
  bool fixedUpdate = false;  ///< in physics steps instead of frames

  void OnFrame() override;
  void OnPhysicsStep() override;
};

}  // namespace VesperinYsra
