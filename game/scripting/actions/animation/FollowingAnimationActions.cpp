#include "game/scripting/actions/animation/FollowingAnimationActions.h"

#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/base/Log.h"
#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

RECORD(EventAction_PlayAnimationPairNormalized::NormalizedAnimationPair) {
  FIELD(animationState);
  FIELD(listenToStateOnPlayer);
  FIELD(actionOnCompleted);
}

COMPONENT(EventAction_PlayAnimationPairNormalized, EventAction) {
  FIELD(animator);
  FIELD(normalizedAnimationPairs);
  OPERATION(DeactivateAction);
  STATE(activated);
}

COMPONENT(EventAction_DeactivateNormalizedAnimationPairs, EventAction) { FIELD(normalizedAnimationPairs); }

COMPONENT(EventAction_MotherChase, EventAction) {
  FIELD(animationName);
  FIELD(timeMultiplier);
  FIELD(completeOnReachingEnd);
  STATE(isActive);
  STATE(time);
}

COMPONENT(EventAction_ListenToAnimationState, EventAction) {
  FIELD(playerAnimationState);
  FIELD(actionsOnStateReach);
  STATE(isIn);
}

// --- In step

void EventAction_PlayAnimationPairNormalized::OnFrame() {
  if (!activated || !PlayerBehaviour::Instance) return;
  const AnimatorState state = PlayerBehaviour::Instance->characterAnimator->GetState();
  for (const NormalizedAnimationPair& pair : normalizedAnimationPairs) {
    if (!state.Is(pair.listenToStateOnPlayer)) continue;
    if (&pair == currentAnimationPair) return;
    animator->ResetAllTriggers();
    animator->Play(pair.animationState, 0, state.normalizedTime);
    currentAnimationPair = &pair;
    CancelCalls();
    CallLater(state.length * (1 - state.normalizedTime),
              &EventAction_PlayAnimationPairNormalized::AnimationCompleted);
    Log::Info("Start " + pair.listenToStateOnPlayer + " " + pair.animationState, this);
    Log::Info(std::to_string(state.normalizedTime), this);
  }
}

void EventAction_PlayAnimationPairNormalized::AnimationCompleted() {
  const NormalizedAnimationPair* pair = std::exchange(currentAnimationPair, nullptr);
  if (!pair) return;
  Log::Info("finish " + pair->listenToStateOnPlayer + " " + pair->animationState, this);
  GameAction::ActivateAllGameActions(pair->actionOnCompleted);
}

void EventAction_PlayAnimationPairNormalized::DeactivateAction() {
  CancelCalls();
  activated = false;
  currentAnimationPair = nullptr;
}

void EventAction_PlayAnimationPairNormalized::OnDisabled() {
  EventAction::OnDisabled();
  DeactivateAction();
}

void EventAction_DeactivateNormalizedAnimationPairs::ActivationTime() {
  normalizedAnimationPairs->DeactivateAction();
  ActionCompleted();
}

// --- Wound by her steps

void EventAction_MotherChase::ActivationTime() {
  isActive = true;
  time = 0;
}

void EventAction_MotherChase::OnFrame() {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!isActive || !player || player->PlayerMovementLocked() || player->animatedSpeed <= 0) return;
  const Ref<ClipPlayer> clips = GetComponent<ClipPlayer>();
  ClipPlayer::Motion* motion = clips ? clips->Find(animationName) : nullptr;
  if (!motion) return;
  const float direction = player->facingRight ? 1 : -1;
  time += player->animatedSpeed * direction * Time::Delta() * timeMultiplier;
  const bool reachedEnd = time > motion->Length();
  time = Clamp(time, 0, motion->Length());

  motion->weight = 1;
  motion->speed = direction;
  motion->time = time;
  motion->enabled = true;
  clips->Sample();
  motion->enabled = false;

  if (reachedEnd && completeOnReachingEnd) {
    isActive = false;
    ActionCompleted();
  }
}

void EventAction_ListenToAnimationState::OnFrame() {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  isIn = player && player->characterAnimator->GetState().Is(playerAnimationState);
}

}  // namespace VesperinYsra
