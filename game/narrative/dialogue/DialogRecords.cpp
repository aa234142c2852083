#include "game/narrative/dialogue/DialogRecords.h"

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "game/narrative/dialogue/AnimationGraph.h"
#include "game/narrative/dialogue/PlayingDialogEvent.h"
#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

RECORD(DialogSubtitle) {
  FIELD(text);
  FIELD(durationOnScreen);
}
RECORD(AnswerOption) {
  FIELD(text);
  FIELD(answerDialog);
}
RECORD(AnimationAction) {
  FIELD(animator);
  FIELD(isPlayer);
  FIELD(timeOffset);
}
RECORD(AnimatorTriggerAction, AnimationAction) { FIELD(triggerName); }
RECORD(AnimationSequenceAction, AnimationAction) {
  FIELD(animationGraph);
  FIELD(destinationState);
}
RECORD(TimedEventActionActivation) {
  FIELD(eventAction);
  FIELD(timeOffset);
}
RECORD(AnimationOnConversationComplete) {
  FIELD(activate);
  FIELD(overrideDefault);
  FIELD(animationSequence);
}
RECORD(DialogObject) {
  FIELD(id);
  FIELD(audioFilename);
  FIELD(speakerName);
  FIELD(startTimeOffset);
  FIELD(lineBreakTime);
  FIELD(isActivatedByGameAction);
  FIELD(isWaitingForActivation);
  FIELD(animatorTriggerActions);
  FIELD(animationSequenceActions);
  FIELD(eventActions);
  FIELD(eventActionsObject);
  FIELD(subtitles);
}

Ref<Animator> AnimationAction::FindAnimator() {
  // The first film speaks before she is there.
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (isPlayer) animator = player ? player->characterAnimator : nullptr;
  return animator;
}

void AnimatorTriggerAction::SetTrigger() { FindAnimator()->SetTrigger(triggerName); }

std::string DialogObject::FirstShownSpeaker() const {
  return !subtitles.empty() && subtitles.front().durationOnScreen > 0 ? speakerName : "";
}

}  // namespace VesperinYsra
