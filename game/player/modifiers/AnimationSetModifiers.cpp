/*
 * Swaps a set of the player's animation clips and changes her abilities along with them. The base
 * class does the swap: it keeps the clips she had, installs the new ones, then calls Apply, which
 * each modifier fills with its own restrictions. Deactivate goes the same way back with the kept
 * clips. The flag isActive guards both, so the kept clips are never overwritten by a second
 * activation.
 */
#include "game/player/modifiers/AnimationSetModifiers.h"

#include "engine/render/SpriteRenderer.h"
#include "engine/scene/ContentCheck.h"
#include "game/common/YsraAnimator.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/animation/IdleStateBehaviour.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/player/states/PlayerStateJumping.h"
#include "game/player/states/PlayerStateZuvi.h"
#include "game/traversal/TraversalState.h"
#include "game/traversal/stairs/PlayerStateOnSideStairs.h"

namespace VesperinYsra {

namespace {

constexpr const char* ysrasClips = "Ysra";
constexpr const char* weakIdleScheme = "WeakState";
const AnimatorName leaveTramWindow = YsraAnimator::State("Ysra_outwards_turn_tram");

ContentRule<AnimationOverrideSet> clipsExist([](const AnimationOverrideSet& set, ContentReport& report) {
  for (const auto& [own, replacement] : set.replaces) {
    for (const std::string& clip : {own, replacement}) {
      if (!Animator::FindClip(ysrasClips, clip)) report.Add("Ysra has no clip " + clip, "replaces");
    }
  }
});

}  // namespace

RECORD(AnimationOverrideSet, Asset) { FIELD(replaces); }

COMPONENT(PlayerStateModifier_ExplorativeBehaviour, PlayerStateModifier) {
  FIELD(explorativeBehaviourController);
}
COMPONENT(PlayerStateModifier_WeakBehaviour, PlayerStateModifier) { FIELD(weakBehaviourController); }
COMPONENT(PlayerStateModifier_TramBehaviour, PlayerStateModifier) { FIELD(tramBehaviourController); }

// A replacement that is not found gets no entry in the set, so the rest of the set still resolves.
Animator::ClipSet AnimationOverrideSet::Resolve() const {
  Animator::ClipSet set;
  for (const auto& [own, replacement] : replaces) {
    if (auto clip = Animator::FindClip(ysrasClips, replacement)) set[own] = std::move(clip);
  }
  return set;
}

void AnimationSetModifier::Activate() {
  if (isActive) return;
  // Must be read before Install, which changes these clips. A modifier without an override set
  // installs the same clips again, and its Apply still takes her abilities.
  defaultAnimatorController = player->characterAnimator->ReplacedClips();
  Install(OverrideSet() ? OverrideSet()->Resolve() : defaultAnimatorController);
  Apply(true);
  isActive = true;
}

void AnimationSetModifier::Deactivate() {
  if (!isActive) return;
  Install(defaultAnimatorController);
  Apply(false);
  isActive = false;
}

void AnimationSetModifier::Install(Animator::ClipSet clips) {
  player->animatedSpeed = 0;
  if (player->mouthRenderer) player->mouthRenderer->SetEnabled(false);
  player->characterAnimator->ReplaceClips(std::move(clips));
}

void PlayerStateModifier_ExplorativeBehaviour::Apply(bool on) {
  player->groundState->SetCanRun(!on);
  AllowJumping(!on);
  // In the air or on stairs, a walk would take the place of the animation that her state waits for.
  if (on && player->currentState == player->groundState) player->characterAnimator->Play(YsraAnimator::walk);
}

void PlayerStateModifier_WeakBehaviour::Apply(bool on) {
  player->groundState->SetCanRun(!on);
  AllowJumping(!on);
  player->zuviState->zuviStatus =
      on ? PlayerStateZuvi::ZuviStatus::Locked : PlayerStateZuvi::ZuviStatus::Normal;
  player->groundState->lookAnimationEnabled = !on;
  player->onSideStairsState->weakMovement = on;
  // Looked up last, so that the restrictions above hold even when the animator has no idle
  // behaviour.
  const Ref<IdleStateBehaviour> idle = player->characterAnimator->GetBehaviour<IdleStateBehaviour>();
  if (!idle) return;
  idle->CanTriggerInteractionIdle = !on;
  // The scheme in use before is not remembered here: switching off takes the first in the list,
  // and an empty list leaves the scheme as it is.
  if (on) {
    idle->ChangeCurrentIdleScheme(weakIdleScheme);
  } else if (!idle->idleWaitSchemes.empty()) {
    idle->ChangeCurrentIdleScheme(idle->idleWaitSchemes.front().schemeName);
  }
}

// The jump lock belongs to this modifier alone among the three in that it is set here and not in
// Apply; Apply lifts it when the modifier goes off.
void PlayerStateModifier_TramBehaviour::Activate() {
  player->jumpingState->SetJumpLocked(true);
  AnimationSetModifier::Activate();
}

void PlayerStateModifier_TramBehaviour::Apply(bool on) {
  const Ref<IdleStateBehaviour> idle = player->characterAnimator->GetBehaviour<IdleStateBehaviour>();
  if (on) {
    if (idle) {
      // The name has to be read before the scheme is removed, as switching off uses it to bring
      // the scheme back.
      originalIdleStateBehaviour = idle->GetCurrentIdleSchemeName();
      idle->RemoveCurrentIdleScheme();
    }
    TraversalState::LetGoOfAll(*player);
    // Without a movement state nothing would stop her legs, or her slide.
    player->SetMovementState(Character::CharacterMovementState::Idle);
    player->ResetVelocity();
  } else {
    player->characterAnimator->Play(leaveTramWindow);
    if (idle) idle->ChangeCurrentIdleScheme(originalIdleStateBehaviour);
    player->jumpingState->SetJumpLocked(false);
  }
  // While this is on, currentState is null, so code that reads it must allow for that. Afterwards
  // she is in the ground state, whichever state she was in before.
  player->IgnoreStateAssignment = on;
  player->currentState = on ? nullptr : player->groundState;
}

}  // namespace VesperinYsra
