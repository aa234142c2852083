#include "game/scripting/actions/animation/AnimationActions.h"

#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/base/Log.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/ContentNames.h"
#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

COMPONENT(EventAction_PlayAnimation, EventAction) {
  FIELD(useLegacy);
  FIELD(useTag);
  FIELD(animatorTag);
  FIELD(animator);
  FIELD(useStateName);
  FIELD(animationName);
  FIELD(stateName);
  FIELD(useAdvancedStateSettings);
  FIELD(stateLayer);
  FIELD(stateNormalizedTime);
  FIELD(useRemainderOfTime);
  FIELD(resetTrigger);
  FIELD(legacyAnimation);
  FIELD(legacyAnimationSpeed);
  FIELD(playReversed);
  FIELD(completeFromAnimationEvent);
  FIELD(selectAnimationFromChildren);
  FIELD(animationParent);
  FIELD(useAnimationParentTag);
  FIELD(animationParentTag);
  FIELD(animationChildName);
  FIELD(usePlayer);
  OPERATION(AnimationDone);
}
static const ContentRule<EventAction_PlayAnimation> canPlay([](const EventAction_PlayAnimation& self,
                                                               ContentReport& report) {
  if (self.useLegacy) return;
  if (!self.usePlayer && !self.useTag && !self.selectAnimationFromChildren) report.Need("animator");
  if (self.useStateName || self.animationName.empty()) return;
  const std::string mistake = ContentNames::MistakeIn(AnimatorParameterName::kind, self.animationName, &self);
  if (!mistake.empty()) report.Add(mistake, "animationName");
});

COMPONENT(EventAction_PlayAnimationOnCharacter, EventAction) {
  FIELD(animationName);
  FIELD(resetTrigger);
  STATE(isPlayingAnimation);
}

COMPONENT(EventAction_ResetAnimatorTriggers, EventAction) {
  FIELD(animator);
  FIELD(usePlayer);
  FIELD(allTriggers);
  FIELD(triggers);
}
static const ContentRule<EventAction_ResetAnimatorTriggers> hasAnimator(
    [](const EventAction_ResetAnimatorTriggers& self, ContentReport& report) {
      if (!self.usePlayer) report.Need("animator");
    });

// --- On any animator

void EventAction_PlayAnimation::ActivationTime() {
  if (useLegacy) return PlayClip();
  FindAnimator();
  if (!currentAnimator) {
    Log::Error("Failed to play animation from Event Action because it could not find an Animator!", object);
    return EndWithoutFollowers();
  }
  if (!useStateName) {
    currentAnimator->SetTrigger(animationName);
  } else if (useAdvancedStateSettings) {
    if (useRemainderOfTime)
      stateNormalizedTime = 1 - Clamp01(currentAnimator->GetState(stateLayer).normalizedTime);
    currentAnimator->Play(stateName, stateLayer, stateNormalizedTime);
  } else {
    currentAnimator->Play(stateName);
  }
  StopAllRoutines();
  if (!completeFromAnimationEvent) StartRoutine(WaitForAnimation());
  if (!useStateName && resetTrigger) StartRoutine(DoResetTrigger());
}

void EventAction_PlayAnimation::PlayClip() {
  if (!legacyAnimation) {
    Log::Error("Failed to play animation because there is no Animation component!", object);
    return EndWithoutFollowers();
  }
  ClipPlayer::Motion* motion = legacyAnimation->Find(animationName);
  if (!motion) {
    Log::Error("Object name: " + object->name + " msg: there is no clip " + animationName, object);
    return EndWithoutFollowers();
  }
  legacyAnimation->Stop();
  legacyAnimation->clip = animationName;
  motion->speed = playReversed ? -legacyAnimationSpeed : legacyAnimationSpeed;
  motion->time = playReversed ? motion->Length() : 0;
  legacyAnimation->Play();
  CallLater(motion->Length(), &EventAction_PlayAnimation::AnimationDone);
}

void EventAction_PlayAnimation::FindAnimator() {
  if (usePlayer) {
    currentAnimator = PlayerBehaviour::Instance->characterAnimator;
  } else if (selectAnimationFromChildren) {
    if (useAnimationParentTag) {
      if (const Ref<SceneObject> tagged = SceneObject::FindByTag(animationParentTag))
        animationParent = &tagged->GetTransform();
    }
    const Transform* child = animationParent.Get();
    if (child && animationChildName != ".this") child = child->Find(animationChildName);
    if (child) currentAnimator = child->object->GetComponent<Animator>();
  } else if (useTag) {
    const Ref<SceneObject> tagged = SceneObject::FindByTag(animatorTag);
    currentAnimator = tagged ? tagged->GetComponent<Animator>() : nullptr;
  } else {
    currentAnimator = animator;
  }
}

Routine EventAction_PlayAnimation::WaitForAnimation() {
  co_await EndOfFrame();
  const float length = currentAnimator->GetState(useAdvancedStateSettings ? stateLayer : 0).length;
  co_await Seconds(useAdvancedStateSettings ? length * (1 - stateNormalizedTime) : length);
  ActionCompleted();
}

Routine EventAction_PlayAnimation::DoResetTrigger() {
  co_await EndOfFrame();
  currentAnimator->ResetTrigger(animationName);
}

// --- On the player

void EventAction_PlayAnimationOnCharacter::ActivationTime() {
  if (isPlayingAnimation) return;
  if (PlayerBehaviour* player = PlayerBehaviour::Instance.Get()) player->StopAutomovement();
  StopAllRoutines();
  if (!object->IsActiveInHierarchy()) return EndUnfinished();
  isPlayingAnimation = true;
  StartRoutine(PlayAnimation());
}

Routine EventAction_PlayAnimationOnCharacter::PlayAnimation() {
  co_await PlayerBehaviour::Instance->PlayAnimation(animationName, resetTrigger);
  ActionCompleted();
}

void EventAction_PlayAnimationOnCharacter::ActionCompleted() {
  isPlayingAnimation = false;  // before what follows, which may start it again
  EventAction::ActionCompleted();
}

void EventAction_PlayAnimationOnCharacter::CancelEventAction() {
  EventAction::CancelEventAction();
  isPlayingAnimation = false;
}

void EventAction_ResetAnimatorTriggers::ActivationTime() {
  Animator& target = usePlayer ? *PlayerBehaviour::Instance->characterAnimator : *animator;
  if (allTriggers) {
    target.ResetAllTriggers();
  } else {
    for (const std::string& trigger : triggers) target.ResetTrigger(trigger);
  }
  ActionCompleted();
}

}  // namespace VesperinYsra
