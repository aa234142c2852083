#pragma once

#include <vector>

#include "game/scripting/EventAction.h"

// Actions that steer talks.

namespace VesperinYsra {

class DressUpDialogueArea;
class InterrogationOutcomeSystem;
class PlayDressUpDialogue;
class PlayingDialogEvent;

/// Conversations one after another: first the warm-ups, then the main list. Done when that is used up.
class EventAction_DialogueList : public EventAction {
 public:
  using Roots = std::vector<Ref<PlayingDialogEvent>>;

  bool activateOnStart = true;
  bool triggerDialogue = false;  ///< it starts them; otherwise it switches them on, for the player to start
  Roots warmUpDialogues, dialogues;  ///< each leaves its list when its turn comes
  bool isLoop = false;
  bool randomize = false;      ///< the last of the list comes last all the same
  bool autoPlay = false;       ///< when it starts them: the next follows by itself
  bool pauseAutoPlay = false;  ///< once, nothing follows

  void TriggerDialogueFromMainList();
  void PauseAutoPlay(bool pause) { pauseAutoPlay = pause; }
  bool EverCompletes() const override { return !isLoop; }

  void OnFirstFrame() override;
  void OnEnabled() override;
  void OnFrame() override;

 protected:
  void ActivationTime() override;

 private:
  using EndHandler = void (EventAction_DialogueList::*)();

  void Prepare();
  void Rest();
  static bool IsAnyLeft(Roots& roots);
  size_t DrawIndex() const;
  void StartWarmUp();
  void StartFromMainList(size_t index);
  void Start(Ref<PlayingDialogEvent> root, EndHandler atEnd);
  void WarmUpFinished();
  void MainFinished();
  void CheckLooping();
  void PlayNext();

  Roots playedDialogues;  ///< since the main list was filled
  Ref<PlayingDialogEvent> nextDialogue;
  bool isPrepared = false;
  bool isNextDue = false;  ///< once it is switched on and nobody else talks
};

class EventAction_StopDialogue : public EventAction {
 public:
  Ref<PlayingDialogEvent> dialogObject;  ///< the root

 protected:
  void ActivationTime() override;
};

/// From now on a talk in disguise begins elsewhere. Never done.
class EventAction_SetDialogueStartingPoint : public EventAction {
 public:
  Ref<DressUpDialogueArea> dialogueArea;
  Ref<PlayDressUpDialogue> startingDialogueNode;

  bool EverCompletes() const override { return false; }

 protected:
  void ActivationTime() override;
};

/// Shows the films of an interrogation; done before its ending starts.
class EventAction_OutcomeSystemMoviePlayer : public EventAction {
 public:
  Ref<SceneObject> movieImageObject;  ///< none: the whole screen
  Ref<InterrogationOutcomeSystem> outcomeSystem;

  void ActionCompleted() override;
  void CancelEventAction() override;

 protected:
  void ActivationTime() override;

 private:
  void StopWaiting();
};

}  // namespace VesperinYsra
