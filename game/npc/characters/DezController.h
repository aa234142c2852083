#pragma once

#include "game/common/Engine.h"

namespace engine {
class Animator;
class Rigidbody2D;
}  // namespace engine

namespace VesperinYsra {

/// Lets the player steer Dez, who walks and runs. While he is active and not locked, the touch
/// controls are his.
class DezController : public Component {
 public:
  enum class State { Idle = 0, Walking = 1, Running = 2 };

  static inline Ref<DezController> Instance;

  float runInputThreshold = 0.5f;      ///< of the stick, when he starts from standing
  float walkSpeed = 5, runSpeed = 10;  ///< units a second
  bool m_movementLocked = false;
  Ref<Component> lockedBy;  ///< the scripted action that locked him, unless something else did so after it

  State state = State::Idle;
  bool facingRight = true;
  float moveValueX = 0;

  bool MovementLocked() const { return m_movementLocked; }
  /// Either way he stands.
  void SetMovementLocked(bool locked);
  void SetState(State nextState);
  float GetSpeed() const;
  void Flip();

  void OnCreated() override;
  void OnDisabled() override;
  void OnFrame() override;
  void OnPhysicsStep() override;

 private:
  bool MayMove() const;
  State StateFor(float push) const;

  Ref<Animator> animator;
  Ref<Rigidbody2D> rigidBody2D;
};

}  // namespace VesperinYsra
