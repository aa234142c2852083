#pragma once

#include <string>
#include <vector>

#include "game/scripting/Interactable.h"

// Talks in disguise: people speak to her, and she answers with a nod, a shake of her head or a wave.

namespace VesperinYsra {

class DressUpDialogueArea;
class PlayingDialogEvent;

/// A talk, and then for each gesture the node that follows. A node without any ends the conversation.
class PlayDressUpDialogue : public Interactable {
 public:
  Ref<PlayingDialogEvent> dialogEvent;
  Ref<PlayDressUpDialogue> yesOutcome, noOutcome, waveOutcome;
  bool dontCompleteOnGestureAction = false;  ///< it goes on listening

  bool HasOutcome() const { return yesOutcome || noOutcome || waveOutcome; }
  void Activate(Ref<PlayerBehaviour> caller = nullptr) override;
  bool EverCompletes() const override { return true; }

  void OnCreated() override;

 private:
  void DialogFinished(PlayingDialogEvent& dialog);
  void CheckTalk();
  void AwaitGesture();
  void StopListening();
  void Answer(Ref<PlayDressUpDialogue> outcome);
  void Reset();

  Ref<DressUpDialogueArea> dialogueArea;
  Ref<PlayingDialogEvent> awaitedDialog;  ///< the last of its chain
};

/// Holds the nodes of one conversation below it.
class DressUpDialogueArea : public Interactable {
 public:
  Event<> ResetCustomDialogueAction;

  Ref<PlayDressUpDialogue> dialogueRoot;
  Ref<Interactable> customActivator;                ///< using it starts the conversation
  std::string tutorialTipName = "TutorialUI_Move";  ///< shown while a gesture is awaited
  bool lockPlayerMovement = false;                  ///< for all of it, not for each talk
  bool resetActivatorOnCompletion = false;
  bool hasStartedDialogue = false;
  bool playerInBounds = false;

  void SetDialogueNodeAsStartingPoint(Ref<PlayDressUpDialogue> startingPoint);
  /// With the tag "Interactable", only those inside its box.
  bool SeesGestures() const;
  void ShowTip() const;
  /// The last talk will not end any more.
  void EndUnfinished();
  void StartActivation(Ref<PlayerBehaviour> caller) override;
  void StartActivationOnExit(Ref<PlayerBehaviour> caller) override;
  bool EverCompletes() const override { return true; }

  void OnCreated() override;
  void OnDisabled() override;

 private:
  /// Each once, from the root.
  std::vector<Ref<PlayDressUpDialogue>> AllNodes() const;
  void StartDialogue();
  void ConversationFinished();
  void PlayerLeft();
  void HideTip() const;  ///< only once a conversation has started
  void ReleasePlayer();
};

}  // namespace VesperinYsra
