#include "game/world/traps/Traps.h"

#include "engine/animation/Animator.h"
#include "engine/audio/AudioSource.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/common/YsraAnimator.h"
#include "game/scripting/EventAction.h"
#include "game/world/PlayerLegs.h"
#include "game/world/platforms/ConveyorBelt.h"

namespace VesperinYsra {

COMPONENT(TrapDoor, Component) {
  FIELD(doorOpenSound);
  OPERATION(Activate);
}
COMPONENT(TrapHole, Component) {
  FIELD(conveyorBelt);
  FIELD(downForce);
}
COMPONENT(TrapWave, Component) {
  FIELD(traps);
  FIELD(moveValue);
  FIELD(activationInterval);
  FIELD(moveSpeed);
  FIELD(reverseWaitTime);
}
COMPONENT(Trigger_CloneHit, Component) {
  FIELD(minZDistanceToTrigger);
  FIELD(actionsOnTriggerEnter);
  FIELD(actionsOnTriggerExit);
  FIELD(actionsOnTrigger);
  STATE(triggered);
}
COMPONENT(SmashableWall, Component) {
  FIELD(activateOnDestroy);
  FIELD(destroyAfter);
  OPERATION(Smash);
}

namespace {

const AnimatorName fallTrigger = YsraAnimator::Parameter("Fall");

const ContentRule<TrapDoor> hasHinge([](const TrapDoor& self, ContentReport& report) {
  if (!self.GetComponent<HingeJoint2D>()) report.Add("a TrapDoor needs a HingeJoint2D beside it");
  if (self.doorOpenSound && !self.GetComponent<AudioSource>())
    report.Add("doorOpenSound needs an AudioSource beside it");
});

const ContentRule<TrapHole> opensABelt([](const TrapHole&, ContentReport& report) {
  report.Need("conveyorBelt");
});

const ContentRule<Trigger_CloneHit> catchesHer([](const Trigger_CloneHit& self, ContentReport& report) {
  if (!self.actionsOnTriggerEnter && !self.actionsOnTriggerExit) report.Need("actionsOnTrigger");
});

void LetPlayerThrough(const ConveyorBelt& belt, bool through) {
  const Ref<Collider2D> box = belt.GetComponent<BoxCollider2D>();
  Physics2D::IgnoreCollision(PlayerBehaviour::Instance->bodyCollider, box, through);
  Physics2D::IgnoreCollision(PlayerBehaviour::Instance->legsCollider, box, through);
}

}  // namespace

void TrapDoor::Activate() {
  GetComponent<HingeJoint2D>()->useMotor = false;
  if (doorOpenSound) GetComponent<AudioSource>()->PlayOnce(doorOpenSound);
}

void TrapHole::OnTriggerEnter(Collider2D&, Collider2D& other) {
  if (!IsPlayerLegs(other)) return;
  PlayerBehaviour& player = *PlayerBehaviour::Instance;
  player.characterAnimator->SetTrigger(fallTrigger);
  player.LockMovement(false, this);
  conveyorBelt->playerBody = nullptr;
  LetPlayerThrough(*conveyorBelt, true);
  player.rigidBody2D->velocity = {0, -downForce};
}

void TrapHole::OnTriggerExit(Collider2D&, Collider2D& other) {
  if (IsPlayerLegs(other) && conveyorBelt) LetPlayerThrough(*conveyorBelt, false);
}

// --- The wave

void TrapWave::OnFirstFrame() {
  std::erase_if(traps, [](const Ref<Transform>& trap) { return !trap; });
  for (const Ref<Transform>& trap : traps) restHeights[trap.Get()] = trap->Position().y;
  Restart(wave, ActivateTraps(moveValue));
}

// Routines end with their object's sleep.
void TrapWave::OnEnabled() {
  if (!restHeights.empty() && !wave.IsRunning()) Restart(wave, ActivateTraps(moveValue));
}

Routine TrapWave::ActivateTraps(float moveDistance) {
  while (true) {
    co_await MoveAll(moveDistance);
    std::ranges::reverse(traps);
    co_await MoveAll(0);
  }
}

Routine TrapWave::MoveAll(float heightAboveRest) {
  for (const Ref<Transform>& trap : std::vector(traps)) {
    if (trap) moves.Restart(*this, *trap, MoveTrap(trap, heightAboveRest));
    co_await Seconds(activationInterval);
  }
  co_await Seconds(reverseWaitTime - activationInterval);
}

Routine TrapWave::MoveTrap(Ref<Transform> trap, float heightAboveRest) {
  const float start = trap->Position().y, target = restHeights.at(trap.Get()) + heightAboveRest;
  co_await NextFrame();
  co_await Tween(moveSpeed, [&](float progress) {
    if (trap) trap->SetPosition(Vector2{trap->Position().x, SmoothStep(start, target, progress)});
  });
}

// --- Hits

void Trigger_CloneHit::OnTriggerEnter(Collider2D&, Collider2D& other) {
  if (IsPlayerLegs(other)) GameAction::ActivateAllGameActions(actionsOnTriggerEnter);
}

void Trigger_CloneHit::OnTriggerStay(Collider2D&, Collider2D& other) {
  if (triggered || !IsPlayerLegs(other)) return;
  if (std::abs(other.transform->Position().z - transform->Position().z) > minZDistanceToTrigger) return;
  triggered = true;
  GameAction::ActivateAllGameActions(actionsOnTrigger);
}

void Trigger_CloneHit::OnTriggerExit(Collider2D&, Collider2D& other) {
  if (!IsPlayerLegs(other)) return;
  GameAction::ActivateAllGameActions(actionsOnTriggerExit);
  triggered = false;
}

void SmashableWall::Smash() {
  GameAction::ActivateAllGameActions(activateOnDestroy);
  Destroy(object, destroyAfter);
}

}  // namespace VesperinYsra
