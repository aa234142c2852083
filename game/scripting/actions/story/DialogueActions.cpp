#include "game/scripting/actions/story/DialogueActions.h"

#include "engine/base/Log.h"
#include "engine/math/Random.h"
#include "engine/ui/Graphic.h"
#include "game/narrative/dialogue/DialogManager.h"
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
  if (std::exchange(pauseAutoPlay, false)) return Rest();
  IsAnyLeft(warmUpDialogues) ? StartWarmUp() : TriggerDialogueFromMainList();
}

void EventAction_DialogueList::TriggerDialogueFromMainList() {
  if (dialogues.empty()) return Rest();
  CheckLooping();
  if (!dialogues.empty()) StartFromMainList(DrawIndex());
}

/// What waits for its end does not wait for its next activation.
void EventAction_DialogueList::Rest() {
  if (IsUnderWay()) EndUnfinished();
}

/// Not one that was used up before the game was saved, nor one that is gone.
bool EventAction_DialogueList::IsAnyLeft(Roots& roots) {
  std::erase_if(roots, [](const Ref<PlayingDialogEvent>& root) { return !root || root->used; });
  return !roots.empty();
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
  root->ConversationIsOver.RemoveAll(this);
  root->ConversationIsOver.Add(this, [this, root, atEnd](GameAction& /*leaf*/) {
    if (root) root->ConversationIsOver.RemoveAll(this);
    if (root && !triggerDialogue) root->object->SetActive(false);
    if (root == nextDialogue) (this->*atEnd)();  // otherwise the list was activated meanwhile
  });
  triggerDialogue ? root->Activate() : root->object->SetActive(true);
}

void EventAction_DialogueList::WarmUpFinished() {
  if (triggerDialogue) return PlayNext();
  if (IsAnyLeft(warmUpDialogues)) StartWarmUp();
}

void EventAction_DialogueList::MainFinished() {
  CheckLooping();
  if (triggerDialogue) return PlayNext();
  if (dialogues.empty()) return;
  // Not the same one again, unless the draws find no other.
  size_t index = DrawIndex();
  for (size_t draws = dialogues.size(); draws > 0 && dialogues[index] == nextDialogue; --draws)
    index = DrawIndex();
  StartFromMainList(index);
}

void EventAction_DialogueList::CheckLooping() {
  if (IsAnyLeft(dialogues)) return;
  if (!isLoop) return ActionCompleted();
  dialogues = std::exchange(playedDialogues, {});
  IsAnyLeft(dialogues);
}

/// After a talk that was cut off, that which took its place is heard to its end. Lines that wait come first: gossip may
/// never end.
void EventAction_DialogueList::PlayNext() {
  if (!autoPlay) return Rest();
  const DialogManager& talks = *DialogManager::Instance;
  isNextDue = !IsActiveAndEnabled() || talks.IsConversing() || talks.IsLineWaiting();
  if (!isNextDue) ActivationTime();
}

void EventAction_DialogueList::OnEnabled() {
  if (isNextDue) PlayNext();
}

void EventAction_DialogueList::OnFrame() {
  if (isNextDue) PlayNext();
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
  StopWaiting();
  outcomeSystem->FinishedPlayingMovies.Add(this, &EventAction_OutcomeSystemMoviePlayer::ActionCompleted);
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
  if (outcomeSystem) outcomeSystem->FinishedPlayingMovies.RemoveAll(this);
}

}  // namespace VesperinYsra
