/*
 * Turns the horizontal axis into standing, walking or running. OnFrame reads the stick, picks the
 * state and turns him round; OnPhysicsStep then moves the body at the speed of that state. Both
 * stop while he is locked or time is frozen, and SetState keeps the animator and the frozen axes
 * in step with `state`.
 */
#include "game/npc/characters/DezController.h"

#include "engine/animation/AnimatorNeeds.h"
#include "engine/physics/Rigidbody2D.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

namespace {

constexpr float runThreshold = 0.5f;  ///< of the stick, between walking and running

AnimatorNeeds<DezController> needs;
const AnimatorName idleTrigger = needs.Parameter("Dez_Idle");
const AnimatorName walkTrigger = needs.Parameter("Dez_Walk");
const AnimatorName runTrigger = needs.Parameter("Dez_Run");

}  // namespace

COMPONENT(DezController, Component) {
  FIELD(runInputThreshold);
  FIELD(walkSpeed);
  FIELD(runSpeed);
  FIELD(m_movementLocked);
  OPERATION(SetMovementLocked);
  STATE(state);
  STATE(facingRight);
}

void DezController::OnCreated() {
  Instance = this;
  animator = GetComponent<Animator>();
  rigidBody2D = GetComponent<Rigidbody2D>();
  // The sign of the x scale is the facing, which Flip relies on.
  facingRight = transform->LocalScale().x >= 0;
}

void DezController::OnDisabled() {
  // His animator starts anew when he is switched on, while the stick may still be held.
  if (animator) SetState(State::Idle);
}

void DezController::SetMovementLocked(bool locked) {
  m_movementLocked = locked;
  // Cleared at each call, so an action that wants to be known as the locker has to set it
  // afterwards.
  lockedBy = nullptr;
  // Idle has speed 0, so a moveValueX left from before the lock cannot move him when it is lifted.
  if (animator) SetState(State::Idle);
}

void DezController::SetState(State nextState) {
  if (nextState < State::Idle || nextState > State::Running) throw std::out_of_range("nextState");
  if (nextState == State::Idle) {
    // Standing adds x to what is frozen already; moving replaces the whole set, so that only
    // rotation stays frozen.
    rigidBody2D->freeze.x = true;
  } else {
    rigidBody2D->freeze = {.rotation = true};
  }
  animator->SetTrigger(nextState == State::Idle      ? idleTrigger
                       : nextState == State::Walking ? walkTrigger
                                                     : runTrigger);
  state = nextState;
}

float DezController::GetSpeed() const {
  return state == State::Idle ? 0 : state == State::Walking ? walkSpeed : runSpeed;
}

void DezController::Flip() {
  facingRight = !facingRight;
  const Vector3 scale = transform->LocalScale();
  // The absolute value keeps his size: a scale of -2 becomes 2 when he turns right.
  transform->SetLocalScale({std::abs(scale.x) * (facingRight ? 1 : -1), scale.y, scale.z});
}

bool DezController::MayMove() const { return !m_movementLocked && !GameManager::IsTimeFrozen(); }

DezController::State DezController::StateFor(float push) const {
  if (Near(push, 0)) return State::Idle;
  if (state == State::Idle) return push > runInputThreshold ? State::Running : State::Walking;
  // Exactly 0.5 keeps the present state, so he neither starts nor stops running there.
  return push > runThreshold ? State::Running : push < runThreshold ? State::Walking : state;
}

void DezController::OnFrame() {
  if (!MayMove() || !InputManager::Instance) return;
  moveValueX = InputManager::Instance->GetAxis(InputNames::horizontal, InputManager::InputType::Gameplay);
  // Only a change is passed on, so the animator's trigger is not set anew in each frame.
  if (const State next = StateFor(std::abs(moveValueX)); next != state) SetState(next);
  if (moveValueX != 0 && (moveValueX > 0) != facingRight) Flip();
}

void DezController::OnPhysicsStep() {
  if (!MayMove() || moveValueX == 0) return;
  // Walking at 5 with a step of 0.02 seconds moves him 0.1. The stick gives just the direction
  // here; how far it is pushed matters only for the state.
  rigidBody2D->MoveTo(rigidBody2D->Position() +
                      Vector2(Sign(moveValueX) * Time::PhysicsStep() * GetSpeed(), 0));
}

}  // namespace VesperinYsra
