/*
 * Records in changes what a holder has done to the player, and undoes it from that record.
 * Release, HandOver, Interrupt, the destructor and a new Take lead to End, which takes the hold
 * off the player's list, gives her back unless she is handed over, and then runs the holder's
 * steps. That list connects the holds on one player: through it InterruptTransitions and WalkEnded
 * find the hold that is in a transition or whose walk has ended.
 */
#include "game/player/PlayerHold.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

namespace {

using MovementState = Character::CharacterMovementState;

/// A hold ends in destructors too, and one step that fails must not cost the others.
void RunGuarded(const Ref<Component>& owner, const std::function<void()>& step) {
  try {
    step();
  } catch (...) {
    detail::ReportCallbackError(owner.Get(), "PlayerHold");
  }
}

}  // namespace

PlayerHold::PlayerHold(Component& holder, Ref<PlayerBehaviour> held) {
  Take(holder, held);
  routine = RoutineHandle::Current();
}

PlayerHold::~PlayerHold() {
  routine = {};  // it has ended, or goes on after the function that had the hold
  Interrupt();
}

void PlayerHold::Take(Component& holder, Ref<PlayerBehaviour> held) {
  Interrupt();
  // The list keeps a bare pointer, so the hold must stay at its address until End takes it out
  // again. held must not be null.
  held->holds.push_back(this);
  isHeld = true;
  owner = holder;
  player = held;
  ownerSubscription = holder.BecameDisabled.Add(&holder, [this] { Interrupt(); });
}

// --- What is done to her

RoutineHandle PlayerHold::WalkTo(Vector3 target) {
  return player ? WalkTo(target, player->DefaultWalkManner()) : RoutineHandle();
}

RoutineHandle PlayerHold::WalkTo(Vector3 target, const WalkManner& manner) {
  if (!player) return {};
  changes.walk = false;  // it may replace its own walk
  // While this is set, InterruptTransitions spares this hold, so starting its own walk does not
  // end its own transition.
  isStartingWalk = true;
  const RoutineHandle walk = player->WalkTo(target, manner);
  isStartingWalk = false;
  // The start may have ended the hold, or the walk may be over already; in both cases there is no
  // walk left to undo.
  changes.walk = isHeld && walk.IsRunning();
  return walk;
}

void PlayerHold::BeginTransition(AnimatorName trigger) {
  // Interrupting another hold or stopping a walk can end this hold too, which clears player. So it
  // is tested again after each.
  if (player) InterruptTransitions(*player, this);
  if (player && player->AutoMovement()) player->StopAutomovement();  // somebody else's walk
  if (!player) return;
  for (PlayerHold* hold : player->holds) hold->changes.transition = hold == this;
  interruptTrigger = trigger;
  player->SetMovementState(MovementState::MovementTransition);
}

bool PlayerHold::IsInTransition() const {
  return changes.transition && player && player->movementState == MovementState::MovementTransition;
}

void PlayerHold::EndTransition() {
  // Read before the flag is cleared. If her movement state has changed since the transition began,
  // she is not forced to idle.
  const bool wasInTransition = IsInTransition();
  changes.transition = false;
  if (wasInTransition) player->SetMovementState(MovementState::Idle);
}

void PlayerHold::Lock(bool showVignette) {
  if (!player) return;
  changes.lock = true;
  player->LockMovement(showVignette);
}

void PlayerHold::Unlock() {
  if (std::exchange(changes.lock, false) && player) player->UnlockMovement();
}

void PlayerHold::Hide() {
  if (!player) return;
  changes.hidden = true;
  player->HidePlayer();
}

void PlayerHold::Show() {
  if (!std::exchange(changes.hidden, false) || !player) return;
  player->ShowPlayer();  // which unlocks her
  if (changes.lock) Lock();
}

void PlayerHold::DisablePhysics() {
  if (!player) return;
  changes.physicsOff = true;
  player->DisablePhysics();
}

void PlayerHold::EnablePhysics() {
  if (std::exchange(changes.physicsOff, false) && player) player->EnablePhysics();
}

void PlayerHold::SetParent(Transform* parent) {
  if (!player) return;
  changes.parent = true;
  player->SetParent(parent);
}

void PlayerHold::UnParent() {
  if (std::exchange(changes.parent, false) && player) player->UnParent();
}

void PlayerHold::Face(bool right) {
  if (player && player->facingRight != right) player->FlipCharacter();
}

// --- The end

void PlayerHold::OnEnd(std::function<void()> step) {
  if (isHeld) steps.push_back({std::move(step), false});
}

void PlayerHold::OnInterrupted(std::function<void()> step) {
  if (isHeld) steps.push_back({std::move(step), true});
}

void PlayerHold::InterruptTransitions(PlayerBehaviour& player, const PlayerHold* taker) {
  const auto hold = std::ranges::find_if(player.holds, &PlayerHold::IsInTransition);
  if (hold != player.holds.end() && *hold != taker && !(*hold)->isStartingWalk) (*hold)->Interrupt();
}

// Arrival just clears the record, and the hold goes on; a walk that ends in another way interrupts
// it.
void PlayerHold::WalkEnded(PlayerBehaviour& player, bool arrived) {
  const auto found = std::ranges::find_if(player.holds, [](PlayerHold* hold) { return hold->changes.walk; });
  if (found == player.holds.end()) return;
  PlayerHold& hold = **found;
  hold.changes.walk = false;
  if (arrived) return;
  hold.routine = {};  // it hears of the end from the walk
  hold.Interrupt();
}

void PlayerHold::GiveBack(bool interrupted) {
  UnParent();
  EnablePhysics();
  if (std::exchange(changes.walk, false)) player->StopAutomovement();
  // Comes before Show, which would lock her again if changes.lock were still set.
  Unlock();
  Show();
  // Must come before EndTransition, which clears the flag that IsInTransition reads.
  if (interrupted && IsInTransition()) player->characterAnimator->SetTrigger(interruptTrigger);
  EndTransition();
}

void PlayerHold::End(Ending ending) {
  // A second call, even from a callback during the end, finds isHeld false and does nothing. For
  // the same reason the copy below, which is never held, ends nothing in its destructor.
  if (!std::exchange(isHeld, false)) return;
  const bool interrupted = ending == Ending::Interrupted;
  if (owner) owner->BecameDisabled.Remove(ownerSubscription);
  if (player) std::erase(player->holds, this);

  // Whoever hears of what follows may stop the routine that this hold lives in, or take the hold again. So
  // the rest is done by a copy.
  PlayerHold ended;
  ended.owner = std::exchange(owner, nullptr);
  ended.player = std::exchange(player, nullptr);
  ended.routine = std::exchange(routine, {});
  ended.steps = std::exchange(steps, {});
  ended.changes = std::exchange(changes, {});
  ended.interruptTrigger = interruptTrigger;

  // After a handover she keeps the changes, but the steps from OnEnd still run.
  if (ending != Ending::HandedOver && ended.player && !ended.player->IsDestroyed()) {
    RunGuarded(ended.owner, [&] { ended.GiveBack(interrupted); });
  }
  while (!ended.steps.empty() && ended.owner) {
    const Step step = std::move(ended.steps.back());
    ended.steps.pop_back();
    if (interrupted || !step.onlyIfInterrupted) RunGuarded(ended.owner, step.run);
  }
  if (interrupted) ended.routine.Stop();
}

}  // namespace VesperinYsra
