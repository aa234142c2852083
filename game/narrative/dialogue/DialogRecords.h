#pragma once

#include <string>
#include <vector>

#include "game/common/Engine.h"

namespace engine {
class Animator;
}

// What a node of a talk is made of. Times are seconds of the world's clock.

namespace VesperinYsra {

class AnimationGraph;
class EventAction;
class PlayingDialogEvent;
class VoiceSource;

struct DialogSubtitle {
  std::string text;
  float durationOnScreen = 0;  ///< 0: it is not shown
};

struct AnswerOption {
  enum class AnswerButton { Answer1 = 0, Answer2 = 1 };

  std::string text;
  Ref<PlayingDialogEvent> answerDialog;
};

struct AnimationAction {
  Ref<Animator> animator;
  bool isPlayer = false;  ///< her animator instead, whoever she is when it runs
  float timeOffset = 0;   ///< after the start of the line
  RoutineHandle routine;

  Ref<Animator> FindAnimator();
};

struct AnimatorTriggerAction : AnimationAction {
  AnimatorParameterName triggerName;

  const std::string& DisplayName() const { return triggerName; }
  void SetTrigger();
};

/// Leads an animator to a state, on the shortest way of a graph.
struct AnimationSequenceAction : AnimationAction {
  Ref<AnimationGraph> animationGraph;
  AnimatorStateName destinationState;

  const std::string& DisplayName() const { return destinationState; }
};

struct TimedEventActionActivation {
  Ref<EventAction> eventAction;
  float timeOffset = 0;  ///< after the start of the line
  RoutineHandle routine;
};

struct AnimationOnConversationComplete {
  bool activate = true;
  bool overrideDefault = false;  ///< otherwise she goes back to standing
  AnimationSequenceAction animationSequence;
};

/// A spoken line.
struct DialogObject {
  std::string id;             ///< its LineID in the texts
  std::string audioFilename;  ///< of content/sound/voices
  std::string speakerName;
  float startTimeOffset = 0;  ///< before it
  float lineBreakTime = 0;    ///< after it
  Ref<VoiceSource> voiceSource;
  bool isActivatedByGameAction = false;  ///< it waits as long as isWaitingForActivation holds
  bool isWaitingForActivation = false;
  std::vector<AnimatorTriggerAction> animatorTriggerActions;
  std::vector<AnimationSequenceAction> animationSequenceActions;
  std::vector<TimedEventActionActivation> eventActions;
  Ref<EventAction> eventActionsObject;  ///< starts with the line
  std::vector<DialogSubtitle> subtitles;

  std::string VoiceEvent() const { return "Play_" + audioFilename; }
  /// Empty unless it begins with a subtitle that is shown.
  std::string FirstShownSpeaker() const;
};

}  // namespace VesperinYsra
