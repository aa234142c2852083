/*
 * Starts and ends the hand's clips by her animator's present state, so that a call from some other
 * pose changes nothing.
 */
#include "game/world/PanelHand.h"

#include "engine/animation/Animator.h"
#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra::PanelHand {

static bool IsOn(const AnimatorState& state) { return state.Is(start) || state.HasTag(restingTag); }

void Place(PlayerBehaviour& player) {
  Animator& animator = *player.characterAnimator;
  if (animator.GetState().HasTag(YsraAnimator::idleTag)) animator.Play(start);
}

void Withdraw(PlayerBehaviour& player) {
  Animator& animator = *player.characterAnimator;
  if (IsOn(animator.GetState())) animator.Play(end);
}

Routine WithdrawAndWait(Ref<PlayerBehaviour> player) {
  const AnimatorState state = player->characterAnimator->GetState();
  if (IsOn(state)) {
    co_await player->PlayAnimation(end, 0.0f);
  } else if (state.Is(end)) {
    // Already on its way down: a clip of 0.8 seconds at 0.25 has 0.6 left, and past its end
    // nothing is left.
    co_await Seconds(state.length * Clamp01(1 - state.normalizedTime));
  }
}

}  // namespace VesperinYsra::PanelHand
