#include "game/scripting/actions/story/DialogueActions.h"

#include "engine/base/Log.h"
#include "engine/math/Random.h"
#include "engine/ui/Graphic.h"
#include "game/narrative/dialogue/PlayingMovieEvent.h"
#include "game/narrative/encounters/DressUpDialogue.h"
#include "game/narrative/encounters/InterrogationOutcomeSystem.h"

namespace VesperinYsra {

COMPONENT(EventAction_DialogueList, EventAction) {
  FIELD(activateOnStart);
  FIELD(triggerDialogue);
  FIELD(warmUpDialogues);
  FIELD(dialogues);
  FIELD(isLoop);
  FIELD(randomize);
  FIELD(autoPlay);
  FIELD(pauseAutoPlay);
  OPERATION(TriggerDialogueFromMainList);
  OPERATION(PauseAutoPlay);
}
COMPONENT(EventAction_StopDialogue, EventAction) { FIELD(dialogObject); }
COMPONENT(EventAction_SetDialogueStartingPoint, EventAction) {
  FIELD(dialogueArea);
  FIELD(startingDialogueNode);
}
COMPONENT(EventAction_OutcomeSystemMoviePlayer, EventAction) {
  FIELD(movieImageObject);
  FIELD(outcomeSystem);
}

// --- A list of conversations

void EventAction_DialogueList::OnFirstFrame() {
  if (isPrepared || dialogues.empty()) return;
  Prepare();
  if (activateOnStart) ActivationTime();
}

/// At the first frame, or at an activation before it.
void EventAction_DialogueList::Prepare() {
  if (std::exchange(isPrepared, true)) return;
  for (const Ref<PlayingDialogEvent>& root : dialogues) {
    if (isLoop) root->setCompletedOnInteraction = root->oneShot = false;
    if (!triggerDialogue) root->object->SetActive(false);
  }
  for (const Ref<PlayingDialogEvent>& root : warmUpDialogues) {
    if (!triggerDialogue) root->object->SetActive(false);
  }
}

void EventAction_DialogueList::ActivationTime() {
  Prepare();
  if (std::exchange(pauseAutoPlay, false)) return;
  warmUpDialogues.empty() ? TriggerDialogueFromMainList() : StartWarmUp();
}

void EventAction_DialogueList::TriggerDialogueFromMainList() {
  if (!dialogues.empty()) StartFromMainList(DrawIndex());
}

size_t EventAction_DialogueList::DrawIndex() const {
  return randomize ? size_t(Random::Range(0, int(dialogues.size()) - 1)) : 0;
}

void EventAction_DialogueList::StartWarmUp() {
  const Ref<PlayingDialogEvent> root = warmUpDialogues.front();
  warmUpDialogues.erase(warmUpDialogues.begin());
  Start(root, &EventAction_DialogueList::WarmUpFinished);
}

void EventAction_DialogueList::StartFromMainList(size_t index) {
  const Ref<PlayingDialogEvent> root = dialogues[index];
  dialogues.erase(dialogues.begin() + ptrdiff_t(index));
  playedDialogues.push_back(root);
  Start(root, &EventAction_DialogueList::MainFinished);
}

void EventAction_DialogueList::Start(Ref<PlayingDialogEvent> root, EndHandler atEnd) {
  nextDialogue = root;
  root->ConversationFinished.RemoveAll(this);
  root->ConversationFinished.Add(this, [this, root, atEnd](PlayingDialogEvent& /*leaf*/) {
    root->ConversationFinished.RemoveAll(this);
    (this->*atEnd)(root);
  });
  triggerDialogue ? root->Activate() : root->object->SetActive(true);
}

void EventAction_DialogueList::WarmUpFinished(Ref<PlayingDialogEvent> root) {
  if (triggerDialogue) {
    if (autoPlay) PlayNext();
    return;
  }
  root->object->SetActive(false);
  if (!warmUpDialogues.empty()) StartWarmUp();
}

void EventAction_DialogueList::MainFinished(Ref<PlayingDialogEvent> root) {
  if (!triggerDialogue) root->object->SetActive(false);
  CheckLooping();
  if (triggerDialogue) {
    if (autoPlay) PlayNext();
    return;
  }
  if (dialogues.empty()) return;
  // Not the same one again, unless the draws find no other.
  size_t index = DrawIndex();
  for (size_t draws = dialogues.size(); draws > 0 && dialogues[index] == root; --draws) index = DrawIndex();
  StartFromMainList(index);
}

void EventAction_DialogueList::CheckLooping() {
  if (!dialogues.empty()) return;
  if (!isLoop) return ActionCompleted();
  dialogues = std::exchange(playedDialogues, {});
}

void EventAction_DialogueList::PlayNext() {
  isInterrupted = !IsActiveAndEnabled();
  if (!isInterrupted) ActivationTime();
}

void EventAction_DialogueList::OnEnabled() {
  if (std::exchange(isInterrupted, false)) ActivationTime();
}

// --- Single conversations

void EventAction_StopDialogue::ActivationTime() {
  dialogObject->StopDialogRecursively();
  ActionCompleted();
}

void EventAction_SetDialogueStartingPoint::ActivationTime() {
  dialogueArea->SetDialogueNodeAsStartingPoint(startingDialogueNode);
}

// --- The films of an interrogation

void EventAction_OutcomeSystemMoviePlayer::ActivationTime() {
  const Ref<RawImage> image = movieImageObject ? PlayingMovieEvent::MovieImageOf(*movieImageObject) : nullptr;
  if (movieImageObject && !image) {
    return Log::Error(
        "Cannot play movie! There needs to be a single instance of Maskable Graphic on the movieImageObject "
        "in " +
            object->name,
        this);
  }
  isWaiting = true;
  outcomeSystem->FinishedPlayingMovies = [this] { ActionCompleted(); };
  outcomeSystem->PlayMovies(image);
}

void EventAction_OutcomeSystemMoviePlayer::ActionCompleted() {
  StopWaiting();
  EventAction::ActionCompleted();
}

void EventAction_OutcomeSystemMoviePlayer::CancelEventAction() {
  StopWaiting();
  EventAction::CancelEventAction();
}

void EventAction_OutcomeSystemMoviePlayer::StopWaiting() {
  if (std::exchange(isWaiting, false) && outcomeSystem) outcomeSystem->FinishedPlayingMovies = nullptr;
}

}  // namespace VesperinYsra
