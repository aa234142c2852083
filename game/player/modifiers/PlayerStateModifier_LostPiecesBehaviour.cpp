/*
 * Changes the player's movement while leechers cling to her. Once active, it listens to her
 * LostPieceTarget: the first leecher switches the swarm movement on, the last one to go switches
 * it off. While it is on, a routine makes her brush herself off at random intervals, or at once on
 * a jump or sprint press. Attaching, and becoming safe through light or an emptied Zuvi, run their
 * own sets of actions. The lights she stands in are kept in a list of references.
 */
#include "game/player/modifiers/PlayerStateModifier_LostPiecesBehaviour.h"

#include <algorithm>

#include "engine/math/Random.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/npc/lostpieces/LostPieceTarget.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/scripting/EventAction.h"
#include "game/services/achievements/AchievementManager.h"
#include "game/services/input/InputManager.h"
#include "game/services/sound/AudioProperties.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

namespace {

using Modifier = PlayerStateModifier_LostPiecesBehaviour;
using MovementState = Character::CharacterMovementState;

constexpr const char* initialActionTag = "InitialLostPieceAction";
constexpr const char* brushOffSound = "lp_swarm_crawl_ysra";

bool WantsToGetAway() {
  const InputManager* input = InputManager::Instance.Get();
  return input && (input->GetButtonDown(InputNames::jump, InputManager::InputType::Gameplay) ||
                   input->GetButtonDown(InputNames::sprint, InputManager::InputType::Gameplay));
}

}  // namespace

RECORD(PlayerStateModifier_LostPiecesBehaviour::BrushOffAnimation) {
  FIELD(stateName);
  FIELD(probability);
}

COMPONENT(PlayerStateModifier_LostPiecesBehaviour, PlayerStateModifier) {
  FIELD(brushOffAnimations);
  FIELD(minPlayAnimationTime);
  FIELD(maxPlayAnimationTime);
  FIELD(particleEmittersParent);
  FIELD(actionsOnAttached);
  FIELD(actionsOnDetached);
  FIELD(zuviActionsOnAttached);
  FIELD(zuviActionsOnDetached);
  STATE(IsInsideLight);
}

void Modifier::OnCreated() {
  if (particleEmittersParent) particleEmittersParent->SetActive(isActive && LeecherCount() > 0);
}

// Looked up on first use and kept. LeecherCount uses the result without a check, so this object or
// a parent of it must carry a LostPieceTarget.
Ref<LostPieceTarget> Modifier::PlayerLostPieceTarget() {
  if (!playerLostPieceTarget) playerLostPieceTarget = GetComponentInParent<LostPieceTarget>();
  return playerLostPieceTarget;
}

size_t Modifier::LeecherCount() { return PlayerLostPieceTarget()->Leechers.size(); }

bool Modifier::IsInsideLight() const {
  // A light may be destroyed while she stands in it, which leaves an empty reference, so a list
  // that is not empty proves nothing.
  return std::ranges::any_of(lights, [](const Ref<Component>& light) { return bool(light); });
}

void Modifier::LeftLight(const Component& light) {
  std::erase(lights, Ref<Component>());
  // Removes a single entry, since each collider added its own. With two colliders inside there are
  // two entries; after the first leaves, one remains and she still counts as inside.
  const auto entry = std::ranges::find_if(lights, [&](const Ref<Component>& each) { return each == &light; });
  if (entry != lights.end()) lights.erase(entry);
}

void Modifier::Activate() {
  if (isActive) return;
  PlayerLostPieceTarget()->LeecherAttached.Add(this, &Modifier::LeecherAttached);
  PlayerLostPieceTarget()->LeecherDetached.Add(this, &Modifier::LeecherDetached);
  isActive = true;
  // Leechers that were there before the modifier raise no attach event now, so their effect starts
  // here.
  if (LeecherCount() > 0) SetSwarmMovement(true);
  if (const Ref<SceneObject> tagged = SceneObject::FindByTag(initialActionTag)) {
    initialLostPieceAttachedAction = tagged->GetComponent<EventAction>();
  }
  if (Zuvi::Instance) Zuvi::Instance->AnimaTransferComplete.Add(this, &Modifier::AnimaTransferComplete);
}

void Modifier::Deactivate() {
  if (!isActive) return;
  PlayerLostPieceTarget()->LeecherAttached.RemoveAll(this);
  PlayerLostPieceTarget()->LeecherDetached.RemoveAll(this);
  if (Zuvi::Instance) Zuvi::Instance->AnimaTransferComplete.RemoveAll(this);
  isActive = false;
  SetSwarmMovement(false);
}

void Modifier::SetSwarmMovement(bool on) {
  AllowJumping(!on);
  player->groundState->canSprint = player->groundState->lookAnimationEnabled = !on;
  if (particleEmittersParent) particleEmittersParent->SetActive(on);
  // Keeps a second Swarm from running beside the first. It also ends a waiting RunInitialAction,
  // which is why LeecherAttached starts that one only after this call.
  StopAllRoutines();
  if (on) {
    StartRoutine(Swarm());
  } else {
    playAnimationCounter = 0;
  }
}

void Modifier::LeecherAttached() {
  // Relies on the new leecher being in the list already when the event comes; later ones leave the
  // running swarm alone.
  if (LeecherCount() == 1) {
    SetSwarmMovement(true);
    if (AchievementManager::Instance) AchievementManager::Instance->RegisterContactWithLostPieces();
  }
  const MovementState state = player->movementState;
  if (player->grounded && state != MovementState::Crawling && state != MovementState::Climbing &&
      state != MovementState::MovementTransition) {
    if (state == MovementState::Jumping) player->SetMovementState(MovementState::Idle);
    if (actionsOnAttached) actionsOnAttached->Activate();
  }
  if (zuviActionsOnAttached) zuviActionsOnAttached->Activate();
  if (!playedInitialAttachedActions && initialLostPieceAttachedAction) StartRoutine(RunInitialAction());
}

Routine Modifier::RunInitialAction() {
  co_await Until([this] { return player->grounded; });
  // Each leecher that attaches before she lands starts its own wait. If three do, all three wake
  // on the ground, but the exchange lets just the first one act. The action is tested again
  // because it may have gone during the wait.
  if (!initialLostPieceAttachedAction || std::exchange(playedInitialAttachedActions, true)) co_return;
  initialLostPieceAttachedAction->Activate();
}

void Modifier::LeecherDetached() {
  if (LeecherCount() == 0) SetSwarmMovement(false);
}

void Modifier::AnimaTransferComplete(Zuvi& zuvi) {
  if (zuvi.animaAmount == Zuvi::AnimaAmount::Empty) BecameSafe();
}

// Detaches nothing itself: it runs the actions, and the swarm movement ends when LeecherDetached
// finds no leecher left.
void Modifier::BecameSafe() {
  if (LeecherCount() == 0) return;
  const MovementState state = player->movementState;
  if (player->grounded && state != MovementState::Crawling && state != MovementState::MovementTransition) {
    if (actionsOnDetached) actionsOnDetached->Activate();
  }
  if (zuviActionsOnDetached) zuviActionsOnDetached->Activate();
}

Routine Modifier::Swarm() {
  for (;; co_await NextFrame()) {
    // The counter stands still while time is frozen or she is in another state than the ground
    // state.
    if (GameManager::IsTimeFrozen() || player->currentState != player->groundState) continue;
    if (WantsToGetAway()) co_await BrushOff();
    // Zero means that a new interval is due. With a range of 5 to 10 and a draw of 7, she brushes
    // herself off in the frame where the counter reaches 7; BrushOff sets it back to zero, and the
    // next pass draws again.
    if (playAnimationCounter == 0)
      currentPlayAnimationTime = Random::Range(minPlayAnimationTime, maxPlayAnimationTime);
    playAnimationCounter += Time::Delta();
    if (currentPlayAnimationTime <= playAnimationCounter) co_await BrushOff();
  }
}

Routine Modifier::BrushOff() {
  playAnimationCounter = 0;
  if (AudioProperties* audio = player->GetAudioProperties()) audio->SendEvent(brushOffSound);
  const std::string state = PickBrushOffAnimation();
  // With an empty list there is no name to play, and the sound alone remains.
  if (!state.empty()) co_await player->PlayAnimation(AnimatorName(state), 0.0f);
}

std::string Modifier::PickBrushOffAnimation() const {
  for (const BrushOffAnimation& animation : brushOffAnimations) {
    // Each entry gets a fresh draw, so later ones have a smaller share. With three entries of 0.5
    // and even draws from 0 to 1, the first is taken in 50 percent of cases, the second in 25, and
    // the last in 25, half of that by the fallback below.
    if (Random::Value() <= animation.probability) return animation.stateName;
  }
  return brushOffAnimations.empty() ? std::string() : std::string(brushOffAnimations.back().stateName);
}

}  // namespace VesperinYsra
