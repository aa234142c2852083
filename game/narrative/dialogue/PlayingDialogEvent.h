#pragma once

#include <string>
#include <vector>

#include "engine/audio/Sound.h"
#include "game/narrative/dialogue/DialogAnswers.h"
#include "game/narrative/dialogue/DialogRecords.h"
#include "game/narrative/dialogue/PlayingEvent.h"
#include "game/scripting/cutscenes/EventActionTrack.h"
#include "game/scripting/keys/KeyValues.h"

namespace VesperinYsra {

/// A node of a talk: spoken lines, and then a question or the next node (the first one in
/// activateWhenCompleted). The nodes of a conversation lie below its root.
/// docs/dialogue.md shows how to write one.
class PlayingDialogEvent final
    : public PlayingEvent,
      public CutsceneDirector::IPlayableCutscene<CutsceneDirector::EventActionTimeChunk> {
 public:
  enum class DialogueNodeType { Regular = 0, Conditional = 1 };
  using DialogPlayEvent = Event<PlayingDialogEvent&>;

  DialogPlayEvent StartedPlaying;
  DialogPlayEvent DialogSwitched;                     ///< answered, before the answer's node starts
  DialogPlayEvent PreDialogFinished, DialogFinished;  ///< its lines are over, or it was stopped
  DialogPlayEvent ConversationFinished;               ///< on a root, with the node that ended it
  GameActionEvent ConversationCompleted;              ///< right after it
  /// On a root, whichever way its conversation ended: it may also have been cut off, or destroyed.
  GameActionEvent ConversationIsOver;

  // --- The tree, start and end (PlayingDialogEvent.cpp)
  Ref<PlayingDialogEvent> GetDialogueOnComplete() const;
  bool IsRoot() const;
  bool IsLeaf() const;
  bool HasActivatorConnection() const;
  void AddDialogOnComplete(Ref<SceneObject> onCompleteDialog);

  void StartPlayEvent() override;
  void StartPlayingDialogEvent();
  void DialogStartedEvent() { StartedPlaying(*this); }
  void SwitchedDialogEvent() { DialogSwitched(*this); }
  void ActionCompleted() override;
  void EnablePause() override;
  bool StartsAlone() const override { return true; }
  GameActionEvent& CompletionOfWhole() override { return Root().ConversationIsOver; }
  bool IsUnderWay() const override;
  /// Any node of the same conversation.
  bool IsAnyUnderWay();
  std::string ToString() const { return "PlayingDialogEvent"; }

  // --- Its lines (PlayingDialogEventLines.cpp)
  virtual void PlayDialog();
  void StopVoiceOver() { CallSoundActionOnVoiceOver(Sound::Action::Stop); }
  void PauseVoiceOver() { CallSoundActionOnVoiceOver(Sound::Action::Pause); }
  void ResumeVoiceOver() { CallSoundActionOnVoiceOver(Sound::Action::Resume); }
  /// Of the subtitle after this one; empty when that is not shown or cannot be known.
  std::string GetNextSpeaker(size_t subtitleIndex, size_t dialogIndex,
                             const std::string& currentSpeaker) const;
  /// Does at once what the line still waits to do before a time. Sequences are dropped.
  void TriggerSkippedDialogActions(DialogObject& dialogObject, float currentTime);

  // --- Answers, stopping, cutscenes (PlayingDialogEventControl.cpp)
  /// Only while its lines run. The node does not complete.
  void StopDialog();
  /// All nodes from here down, and their question.
  void StopDialogRecursively();
  void ActivateWaitingDialogueLine(const std::string& lineID);
  const Tracks& CutsceneTracks() const override { return eventActionTracks; }
  void AddTrack(Ref<CutsceneDirector::EventActionTrack> track) override;
  void RemoveTrack(Ref<CutsceneDirector::EventActionTrack> track) override;
  void PlayCutscene() override;

  // --- Its words (PlayingDialogEventTexts.cpp)
  void LoadLanguage() override;

  // --- Set by the scene
  Tracks eventActionTracks;  ///< run beside the lines, and end with them
  std::string groupID;       ///< in the texts
  std::vector<DialogObject> dialogs;
  bool hasAnswerOptions = false;
  AnswerOption answer1, answer2;  ///< left and right
  bool lockMovement = true;       ///< the next four act only with it
  bool waitForYsraPlayingIdleAnimation = false;
  bool faceSpecificDirection = false, faceRight = false;
  bool resetYsraToIdle = false;
  bool isSkippable = true;
  bool playAudioEvents = true;
  bool lockSkipButton = false;  ///< no fast-forward
  GameFlow::GameActions activateWhenConversationCompleted;
  AnimationOnConversationComplete animationWhenConversationCompleted;
  Ref<PlayingDialogEvent> dialogueCopySource;  ///< has this node among its clones
  std::vector<Ref<PlayingDialogEvent>> clones;
  DialogueNodeType dialogueNodeType = DialogueNodeType::Regular;
  GameFlow::KeyValueChecker keyValueChecker;
  Ref<PlayingDialogEvent> conditionTrueOutcome, conditionFalseOutcome;
  std::vector<GameFlow::KeyValueSetter> keyValueSetters;  ///< written when it starts

  // --- Running values
  bool playing = false;            ///< its lines
  bool isAsking = false;           ///< its answers are on the screen
  bool haveSkippedLine = false;    ///< the line was fast-forwarded: its voice is cut
  bool wasFastForwarding = false;  ///< until the question came
  DialogObject* currentlyPlayingDialogObject = nullptr;
  size_t currentSubtitleIndex = 0;

  void OnCreated() override;
  void OnEnabled() override;
  void OnFirstFrame() override;
  void OnFrame() override;
  void OnDisabled() override { Cancel(); }
  void OnDestroyed() override;

 private:
  static constexpr float fastForwardScale = 3;

  GameFlow::GameActions AlsoStarts() const override;
  bool IsConditional() const { return dialogueNodeType == DialogueNodeType::Conditional; }
  Ref<PlayingDialogEvent> Parent() const;
  PlayingDialogEvent& Root();
  Ref<PlayingDialogEvent> Outcome() const;
  bool CanStart() const { return object->IsActiveInHierarchy(); }
  void Prepare();
  void ListenForEndOfConversation();
  void HoldPlayer();
  void ReleasePlayer();  ///< at the end of the conversation, whichever node locked her
  Routine DelayedStartEvent();
  Routine StartAfterTalk();
  void ConversationFinishedEvent(PlayingDialogEvent& dialog);
  void PlayEndAnimation();

  Routine PlayLines();
  Routine PlayLine(size_t dialogIndex);
  Routine TimeSubtitle(size_t dialogIndex, float duration);
  void PlayCharacterPiece(const DialogObject& dialog) const;
  void CallSoundActionOnVoiceOver(Sound::Action actionType) const;
  static void ShowSubtitles(const DialogSubtitle& subtitle, const std::string& speakerName,
                            const std::string& nextSpeaker, bool skippable);
  void TriggerAnimationsAndEvents(DialogObject& dialogObject);
  void SkipDialogEvent(size_t dialogIndex);
  bool FastForwardIsPressed() const;
  static void EndFastForward();

  void Ask();
  void StopAsking();
  /// Also silences what is spoken beside the question.
  void WithdrawQuestion();
  /// Those that follow its lines. The answers' nodes follow the question.
  std::vector<Ref<PlayingDialogEvent>> NodesBesideQuestion() const;
  /// It speaks while another node's question waits: its end is not the conversation's.
  bool IsBesideQuestion() const;
  /// A conversation that this node is no part of. It may pause between two nodes.
  bool IsPlayerHeldByAnother();
  void HandleChoseAnswer(DialogAnswers::AnswerState answer);
  void DialogFinishedEvent();
  /// Ends whatever it does or waits for, without any event. False when that was nothing.
  bool FallSilent();
  void Cancel();
  /// For a conversation that ends without a leaf: gives back what its nodes took.
  void AbandonConversation();
  void EndConversationHere();
  /// Nothing follows from this node any more.
  void CutConversation();
  /// On a root: its conversation is over, unless another node of it goes on.
  void EndIfSilent();

  void LoadLanguageIfDue();
  void ReadRows();
  void CopyTextsTo(PlayingDialogEvent& clone) const;
  void RefreshShownTexts() const;

  RoutineHandle lines, idleWait;
  bool isPrepared = false;
  bool hadNext = false;  ///< a node after this one, which may have been destroyed since
  bool isAlone = false;  ///< a root without nodes below it: the end of its lines is that of the conversation
  std::string loadedLanguage;
  bool restIsSkipped = false;  ///< in debug mode
};

}  // namespace VesperinYsra
