/*
 * Runs a branching talk that the player answers with gestures. The area starts the root node; a
 * node plays its talk, waits for its last line, then listens for a yes, no or wave, and the answer
 * activates the next node. A node without outcomes is a leaf, and the end of its talk ends the
 * conversation, which hides the tip, releases the player and completes the area. The nodes share
 * one set of gesture events on the player, so a node has to stop listening before another takes
 * over, unless it is set to stay open.
 */
#include "game/narrative/encounters/DressUpDialogue.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/core/GameManager.h"
#include "game/core/saves/GameSettings.h"
#include "game/narrative/dialogue/PlayingDialogEvent.h"
#include "game/narrative/tutorial/TutorialView.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/modifiers/PlayerStateModifier_DressUpBehaviour.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

COMPONENT(PlayDressUpDialogue, Interactable) {
  FIELD(dialogEvent);
  FIELD(yesOutcome);
  FIELD(noOutcome);
  FIELD(waveOutcome);
  FIELD(dontCompleteOnGestureAction);
}

COMPONENT(DressUpDialogueArea, Interactable) {
  FIELD(dialogueRoot);
  FIELD(customActivator);
  FIELD(tutorialTipName);
  FIELD(lockPlayerMovement);
  FIELD(resetActivatorOnCompletion);
  STATE(hasStartedDialogue);
  STATE(playerInBounds);
}

namespace {

PlayerStateModifier_DressUpBehaviour& Disguise() { return *PlayerBehaviour::Instance->dressUpBehaviour; }

void ForbidGesturesIfLocked() {
  if (PlayerBehaviour::Instance->playingEventMovementLocked) Disguise().IsPermitted = false;
}

std::vector<Ref<PlayingDialogEvent>> ChainFrom(Ref<PlayingDialogEvent> dialog) {
  std::vector<Ref<PlayingDialogEvent>> chain;
  // Stops at a talk already in the chain, so talks that lead back to each other end the walk: A to
  // B to A gives A and B, and B counts as the last.
  for (; dialog && std::ranges::count(chain, dialog) == 0; dialog = dialog->GetDialogueOnComplete())
    chain.push_back(dialog);
  return chain;
}

}  // namespace

// --- A node

void PlayDressUpDialogue::OnCreated() {
  Interactable::OnCreated();
  dialogueArea = GetComponentInParent<DressUpDialogueArea>();
  if (dialogueArea) dialogueArea->ResetCustomDialogueAction.Add(this, &PlayDressUpDialogue::Reset);
}

void PlayDressUpDialogue::Activate(Ref<PlayerBehaviour> caller) {
  Interactable::Activate(caller);
  ObjectIsActive(true);
  // Drops what an earlier activation left behind, so one gesture is not answered twice.
  StopListening();
  Disguise().HasActivatedTutorial = true;
  if (!dialogEvent) return AwaitGesture();

  const bool hasLines = !dialogEvent->dialogs.empty();
  if (hasLines && GameManager::GameSettings().DisplaySubtitles())
    GraphicsManager::Instance->FadeInSpeakerName();
  // Before its start: a talk without lines is over at once.
  awaitedDialog = ChainFrom(dialogEvent).back();
  awaitedDialog->DialogFinished.Add(this, &PlayDressUpDialogue::DialogFinished);
  // Set up before the talk starts: if the talk finishes inside Activate, StopListening has to find
  // this call in order to cancel it.
  CallRepeatedly(0, 0, &PlayDressUpDialogue::CheckTalk);
  dialogEvent->Activate();
  // Empty when the talk finished inside Activate. AwaitGesture has then already permitted
  // gestures, and forbidding them again would leave the player unable to answer.
  if (awaitedDialog) ForbidGesturesIfLocked();
}

void PlayDressUpDialogue::DialogFinished(PlayingDialogEvent&) {
  StopListening();
  AwaitGesture();
}

/// One that is cut off, or was used up, never gets to its last line.
void PlayDressUpDialogue::CheckTalk() {
  const auto isUnderWay = [](const Ref<PlayingDialogEvent>& node) { return node->IsAnyUnderWay(); };
  // Looks at the whole chain, because between the first talk and the last any of them may be the
  // one running.
  if (std::ranges::any_of(ChainFrom(dialogEvent), isUnderWay)) return;
  StopListening();
  AwaitGesture();
  // Only a leaf ends the conversation here; a node with outcomes still waits for its gesture.
  if (!HasOutcome() && dialogueArea) dialogueArea->EndUnfinished();
}

void PlayDressUpDialogue::AwaitGesture() {
  PlayerStateModifier_DressUpBehaviour& disguise = Disguise();
  // Gestures are permitted even while movement is locked; the lock forbids them only during the
  // talk.
  disguise.IsPermitted = true;
  if (!HasOutcome()) return ActionCompleted();
  if (dialogueArea && dialogueArea->SeesGestures()) dialogueArea->ShowTip();
  if (yesOutcome) disguise.YesAction.Add(this, [this] { Answer(yesOutcome); });
  if (noOutcome) disguise.NoAction.Add(this, [this] { Answer(noOutcome); });
  if (waveOutcome) disguise.WaveAction.Add(this, [this] { Answer(waveOutcome); });
}

void PlayDressUpDialogue::StopListening() {
  if (awaitedDialog) awaitedDialog->DialogFinished.RemoveAll(this);
  awaitedDialog = nullptr;
  CancelCalls(&PlayDressUpDialogue::CheckTalk);
  for (Event<>* gesture : {&Disguise().YesAction, &Disguise().NoAction, &Disguise().WaveAction})
    gesture->RemoveAll(this);
}

void PlayDressUpDialogue::Answer(Ref<PlayDressUpDialogue> outcome) {
  // A gesture made out of bounds is ignored and the node goes on listening.
  if (dialogueArea && !dialogueArea->SeesGestures()) return;
  // Before the outcome starts, which may wait for a gesture at once.
  if (!dontCompleteOnGestureAction) {
    StopListening();
    ForbidGesturesIfLocked();
    GraphicsManager::Instance->HideTutorialTip();
    ActionCompleted();
  }
  outcome->Activate();
}

void PlayDressUpDialogue::Reset() {
  // The area's event reaches all the nodes below it, and those that are not running have nothing
  // to undo.
  if (!objectIsActive) return;
  StopAllRoutines();
  StopListening();
  ObjectIsInactive(true);
}

// --- The area

void DressUpDialogueArea::OnCreated() {
  Interactable::OnCreated();
  // A trigger reports through InteractableTriggered, any other activator through
  // ActionIsActivated; both start the same conversation.
  if (customActivator && customActivator->isTrigger) {
    customActivator->InteractableTriggered.Add(this, [this](Interactable&) { StartDialogue(); });
  } else if (customActivator) {
    customActivator->ActionIsActivated.Add(this, [this](GameAction&) { StartDialogue(); });
  }
  for (const Ref<PlayDressUpDialogue>& node : AllNodes()) {
    if (!node->dialogEvent) continue;
    // The area holds the lock from the start of the conversation to its end, so the single talks
    // must not lock and release movement on their own.
    if (lockPlayerMovement) node->dialogEvent->lockMovement = false;
    if (node->HasOutcome()) continue;
    node->dialogEvent->DialogFinished.RemoveAll(this);  // leaves can share a talk
    node->dialogEvent->DialogFinished.Add(this, [this](PlayingDialogEvent&) { ConversationFinished(); });
  }
}

std::vector<Ref<PlayDressUpDialogue>> DressUpDialogueArea::AllNodes() const {
  std::vector<Ref<PlayDressUpDialogue>> nodes;
  if (dialogueRoot) nodes.push_back(dialogueRoot);
  // The list grows while it is walked, so it goes by index. If the root leads to A and B, and A
  // leads back to the root, the result is root, A, B; the check for nodes already listed ends such
  // loops.
  for (size_t index = 0; index < nodes.size(); ++index) {
    const PlayDressUpDialogue& node = *nodes[index];
    for (const Ref<PlayDressUpDialogue>& outcome : {node.yesOutcome, node.noOutcome, node.waveOutcome}) {
      if (outcome && std::ranges::count(nodes, outcome) == 0) nodes.push_back(outcome);
    }
  }
  return nodes;
}

void DressUpDialogueArea::StartDialogue() {
  // The lock has to be in place before the root starts, since the node reads it to decide whether
  // gestures are forbidden during the talk.
  if (lockPlayerMovement) PlayerBehaviour::Instance->LockPlayingEventMovement(*this, true);
  customActivator->ObjectIsActive(true);
  // Set before the root is activated, because a talk that ends at once comes back through
  // EndUnfinished, which ignores an area that has not started.
  hasStartedDialogue = true;
  dialogueRoot->Activate();
}

void DressUpDialogueArea::ConversationFinished() {
  // First: what follows the completion may lock her again, or show a tip of its own.
  HideTip();
  ReleasePlayer();
  ActionCompleted();
  if (!resetActivatorOnCompletion) return Deactivate();
  // Cleared only after HideTip, which does nothing once this flag is false. From here the
  // activator can start the conversation anew.
  hasStartedDialogue = false;
  customActivator->object->Call("ActionCompleted");
}

void DressUpDialogueArea::EndUnfinished() {
  if (hasStartedDialogue && !used) ConversationFinished();
}

void DressUpDialogueArea::ReleasePlayer() {
  // The player may already be gone when the area is disabled.
  if (PlayerBehaviour* player = PlayerBehaviour::Instance.Get()) player->UnlockPlayingEventMovement(*this);
}

void DressUpDialogueArea::SetDialogueNodeAsStartingPoint(Ref<PlayDressUpDialogue> startingPoint) {
  // Nobody would hide it afterwards.
  HideTip();
  hasStartedDialogue = false;
  dialogueRoot = startingPoint;
  ReleasePlayer();
  customActivator->object->Call("ActionCompleted");
  // Makes nodes that are still active stop listening, so an old branch cannot answer once the new
  // root is set.
  ResetCustomDialogueAction();
}

// An area without this tag does not depend on bounds, so gestures count wherever the player
// stands.
bool DressUpDialogueArea::SeesGestures() const { return playerInBounds || !object->HasTag("Interactable"); }

void DressUpDialogueArea::ShowTip() const {
  GraphicsManager& overlay = *GraphicsManager::Instance;
  if (!tutorialTipName.empty() && overlay.tutorialView) overlay.ShowTutorialTip(tutorialTipName);
}

void DressUpDialogueArea::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  Log::Info("StartActivation Enter: " + object->name);
  playerInBounds = true;
  // Coming back during a conversation shows the tip again, as leaving had hidden it.
  if (hasStartedDialogue) ShowTip();
}

void DressUpDialogueArea::StartActivationOnExit(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivationOnExit(caller);
  Log::Info("StartActivation Exit: " + object->name);
  PlayerLeft();
}

void DressUpDialogueArea::OnDisabled() {
  PlayerLeft();
  // A disabled area could no longer end its conversation, so it must not keep the player locked.
  ReleasePlayer();
}

void DressUpDialogueArea::PlayerLeft() {
  playerInBounds = false;
  HideTip();
}

void DressUpDialogueArea::HideTip() const {
  GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (!hasStartedDialogue || tutorialTipName.empty() || !overlay || !overlay->tutorialView) return;
  // Another tip may have taken the place of this one and must stay.
  if (overlay->tutorialView->currentTutorialName == tutorialTipName) overlay->HideTutorialTip();
}

}  // namespace VesperinYsra
