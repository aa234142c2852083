/*
 * Plays small animations at random while she stands idle. On each frame of the idle state
 * OnStateFrame asks MayIdle, and if no wait is running it starts a choice. A choice either queues
 * an animation, which PlayLater plays after a delay, or finds none, and CheckLater tries again
 * later. The flags isQueued and isChecking tell that a wait is running, and CancelAll ends both
 * waits when she moves, is locked or leaves the state.
 */
#include "game/player/animation/IdleStateBehaviour.h"

#include "engine/animation/Animator.h"
#include "engine/math/Random.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

RECORD(IdleStateBehaviour::IdleAnimation) {
  FIELD(stateName);
  FIELD(probability);
  FIELD(minTime);
  FIELD(maxTime);
}
RECORD(IdleStateBehaviour::IdleTriggerableAnimation) {
  FIELD(stateName);
  FIELD(probability);
}
RECORD(IdleStateBehaviour::IdleWaitScheme) {
  FIELD(schemeName);
  FIELD(isDefault);
  FIELD(idleAnimations);
  FIELD(triggerableAnimations);
}
RECORD(IdleStateBehaviour::IdleState) {
  FIELD(previousMovementState);
  FIELD(idleAnimations);
}
RECORD(IdleStateBehaviour, StateBehaviour) {
  FIELD(probabilityCheckTimer);
  FIELD(idleWaitSchemes);
  FIELD(idleStates);
}

namespace {
bool DialogPlays() { return DialogManager::Instance && DialogManager::Instance->DialogPlaying(); }
// A probability of 1 happens on every draw, since the bound itself counts.
bool Happens(float probability) { return Random::Range(0.0f, 1.0f) <= probability; }
}  // namespace

void IdleStateBehaviour::OnCreated() {
  for (const IdleWaitScheme& scheme : idleWaitSchemes) {
    if (scheme.isDefault) currentIdleScheme = &idleWaitSchemes.front();
  }
}

void IdleStateBehaviour::ChangeCurrentIdleScheme(const std::string& name) {
  for (const IdleWaitScheme& scheme : idleWaitSchemes) {
    if (scheme.schemeName != name) continue;
    // Points into idleWaitSchemes, so that list must not grow or shrink while a scheme is in use.
    currentIdleScheme = &scheme;
    // A wait begun under the former scheme must not play its animation under this one.
    CancelAll();
    return;
  }
}

// Without a scheme OnStateFrame starts no new choice, and the Interact button triggers no habit.
void IdleStateBehaviour::RemoveCurrentIdleScheme() {
  currentIdleScheme = nullptr;
  CancelAll();
}

void IdleStateBehaviour::OnStateEnter(const AnimatorState& state) {
  if (!player) player = animator->GetComponent<PlayerBehaviour>();
  // PlayLater compares with this after its delay, to see whether the animator is still in the idle
  // state.
  idlePathHash = state.pathHash;
}

bool IdleStateBehaviour::MayIdle() const {
  return !player->PlayerLocked() && !DialogPlays() &&
         player->movementState == Character::CharacterMovementState::Idle;
}

void IdleStateBehaviour::OnStateFrame(const AnimatorState&) {
  if (!player) return;
  if (!MayIdle()) {
    CancelAll();
    return;
  }
  if (currentIdleScheme && !isQueued && !isChecking) ActivateIdleState();
  TriggerInteractionIdle();
}

// Answers the Interact button when there is nothing to use and no sideways input. The habits are
// drawn in list order and the first success plays, so at most one answers a press.
void IdleStateBehaviour::TriggerInteractionIdle() {
  if (!CanTriggerInteractionIdle || !currentIdleScheme || !InputManager::Instance ||
      player->TouchingInteractable() || GameManager::IsTimeFrozen() || !player->HorizontalAxisIsFree() ||
      !InputManager::Instance->GetButtonDown(InputNames::interact, InputManager::InputType::Gameplay)) {
    return;
  }
  for (const IdleTriggerableAnimation& habit : currentIdleScheme->triggerableAnimations) {
    if (!Happens(habit.probability)) continue;
    player->characterAnimator->Play(habit.stateName);
    return;
  }
}

void IdleStateBehaviour::ActivateIdleState() {
  if (player->groundState->playedUniqueIdleAnimation || idleStates.empty()) {
    PlayFromScheme();
    return;
  }
  // Set before the search, so the chance is used up even if no entry fits or no draw succeeds.
  player->groundState->playedUniqueIdleAnimation = true;
  for (const IdleState& idle : idleStates) {
    if (idle.previousMovementState != player->previousMovementState) continue;
    if (QueueFrom(idle.idleAnimations)) return;
    // Only the first entry for the movement counts; if its draws all fail, she waits for the next
    // check.
    break;
  }
  StartProbabilityCheck();
}

void IdleStateBehaviour::PlayFromScheme() {
  if (!currentIdleScheme || !QueueFrom(currentIdleScheme->idleAnimations)) StartProbabilityCheck();
}

// Draws through the list in order and queues the first success. With two animations at 0.5 each,
// the first is taken half the time, the second a quarter, and nothing a quarter, when false tells
// the caller to wait instead.
bool IdleStateBehaviour::QueueFrom(const std::vector<IdleAnimation>& animations) {
  queuedAnimation.Stop();
  isQueued = false;
  for (const IdleAnimation& idle : animations) {
    if (!Happens(idle.probability)) continue;
    isQueued = true;
    queuedAnimation =
        player->StartRoutine(PlayLater(this, idle.stateName, Random::Range(idle.minTime, idle.maxTime)));
    return true;
  }
  return false;
}

// The name is taken by value, because the routine goes on after QueueFrom has returned.
Routine IdleStateBehaviour::PlayLater(Ref<IdleStateBehaviour> self, std::string state, float delay) {
  co_await Seconds(delay);
  Animator& animator = *self->player->characterAnimator;
  // Much may have happened during the delay, so both the animator state and her freedom to idle
  // are asked again.
  if (animator.GetState().pathHash == self->idlePathHash && self->MayIdle()) {
    animator.Play(state);  // leaving the idle state makes room for the next one
  } else {
    self->CancelAll();
  }
}

void IdleStateBehaviour::StartProbabilityCheck() {
  probabilityCheck.Stop();
  isChecking = true;
  probabilityCheck = player->StartRoutine(CheckLater(this));
}

Routine IdleStateBehaviour::CheckLater(Ref<IdleStateBehaviour> self) {
  co_await Seconds(self->probabilityCheckTimer);
  // Cleared before the next choice, which may start a new check and set it again. Cleared
  // afterwards, it would hide that check and OnStateFrame would start another choice beside it.
  self->isChecking = false;
  self->PlayFromScheme();
}

void IdleStateBehaviour::CancelAll() {
  queuedAnimation.Stop();
  probabilityCheck.Stop();
  isQueued = isChecking = false;
}

}  // namespace VesperinYsra
