#include <algorithm>

#include "engine/base/Log.h"
#include "game/core/GameManager.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/narrative/dialogue/VoiceSource.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/ActionChain.h"
#include "game/services/achievements/AnalyticsManager.h"
#include "game/services/overlay/GraphicsManager.h"

// What acts on a node from outside: the player's answer, stopping, cutscenes.

namespace VesperinYsra {

using CutsceneDirector::EventActionTrack;

static void CancelCutscene(const PlayingDialogEvent& node) {
  for (const Ref<EventActionTrack>& track : node.CutsceneTracks()) {
    if (track) track->CancelActions();
  }
}

// --- Answers

void PlayingDialogEvent::Ask() {
  GraphicsManager& overlay = *GraphicsManager::Instance;
  Ref<PlayingDialogEvent>& open = DialogManager::Instance->OpenQuestion;
  if (open && open != this) open->StopAsking();  // it leads to this one
  open = this;
  overlay.ShowDialogAnswers(answer1, answer2);
  if (!std::exchange(isAsking, true))
    overlay.dialogAnswers->ChoseAnswer.Add(this, &PlayingDialogEvent::HandleChoseAnswer);
  if (!overlay.IsSkipButtonVisible()) return;
  overlay.HideSkipButton();
  if (GameManager::TimeScale() != fastForwardScale) return;
  GameManager::SetTimeScale(1);
  wasFastForwarding = true;
  overlay.fastForwardIcon->SetActive(false);
}

void PlayingDialogEvent::StopAsking() {
  wasFastForwarding = false;
  if (DialogManager* manager = DialogManager::Instance.Get(); manager && manager->OpenQuestion == this)
    manager->OpenQuestion = nullptr;
  GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (!std::exchange(isAsking, false) || !overlay || !overlay->dialogAnswers) return;
  overlay->dialogAnswers->ChoseAnswer.RemoveAll(this);
  overlay->HideDialogAnswers();
}

std::vector<Ref<PlayingDialogEvent>> PlayingDialogEvent::NodesBesideQuestion() const {
  std::vector<Ref<PlayingDialogEvent>> nodes;
  const auto add = [&](const Ref<PlayingDialogEvent>& next) {
    const bool isOfQuestion = next == this || next == answer1.answerDialog || next == answer2.answerDialog;
    if (next && !isOfQuestion && std::ranges::count(nodes, next) == 0) nodes.push_back(next);
  };
  add(GetDialogueOnComplete());
  for (size_t index = 0; index < nodes.size(); ++index) {
    const Ref<PlayingDialogEvent> node = nodes[index];
    for (const auto& next :
         {node->GetDialogueOnComplete(), node->conditionTrueOutcome, node->conditionFalseOutcome})
      add(next);
  }
  return nodes;
}

bool PlayingDialogEvent::IsBesideQuestion() const {
  const DialogManager* manager = DialogManager::Instance.Get();
  const PlayingDialogEvent* question = manager ? manager->OpenQuestion.Get() : nullptr;
  return question && std::ranges::any_of(question->NodesBesideQuestion(),
                                         [this](const auto& node) { return node == this; });
}

bool PlayingDialogEvent::IsPlayerHeldByAnother() {
  const DialogManager* manager = DialogManager::Instance.Get();
  const Ref<PlayingDialogEvent> holder = manager ? manager->HoldingDialog() : nullptr;
  return holder && &holder->Root() != &Root() && !ActionChain::Leads(*holder, *this);
}

void PlayingDialogEvent::WithdrawQuestion() {
  StopAsking();
  for (const Ref<PlayingDialogEvent>& node : NodesBesideQuestion()) {
    if (node->FallSilent() && DialogManager::Instance) DialogManager::Instance->ClearSubtitles();
  }
}

void PlayingDialogEvent::HandleChoseAnswer(DialogAnswers::AnswerState answer) {
  GraphicsManager& overlay = *GraphicsManager::Instance;
  if (wasFastForwarding && overlay.skipButtonActivated) {
    GameManager::SetTimeScale(fastForwardScale);
    overlay.ShowHideFastForwardingIcons(false);
  }
  // Before the answer's node starts, which may ask at once.
  WithdrawQuestion();

  const AnswerOption& option = answer == DialogAnswers::AnswerState::Left ? answer1 : answer2;
  const Ref<PlayingDialogEvent> next = option.answerDialog;
  DialogManager::Instance->WriteLog(VoiceSource::k_ysraName, option.text, true);
  if (!next || next->used || !next->CanStart()) {
    Log::Error("the answer \"" + option.text + "\" leads to no node that can play", this);
    return EndConversationHere();
  }
  AnalyticsManager::SendEvent("DialogChoice", "Answer", next->object->name);
  next->isSkippable = isSkippable;
  DialogSwitched(*this);
  next->Activate();
}

// --- Stopping

void PlayingDialogEvent::StopDialog() {
  if (!playing) return;
  CutConversation();
  DialogManager::Instance->HideSubtitles(true);
  DialogManager::Instance->ForceReset();
  StopVoiceOver();
  StopAllRoutines();
  playing = false;
  currentlyPlayingDialogObject = nullptr;
  ObjectIsInactive(disableColliderOnActive);
  StopBeingCurrentEvent();
  ReleasePlayer();
  // Last: who hears it may begin another talk, with a lock of its own.
  DialogFinishedEvent();
}

void PlayingDialogEvent::StopDialogRecursively() {
  const Ref<PlayingDialogEvent> current = DialogManager::Instance->CurrentDialog;
  // Another conversation keeps its question, and her.
  const bool isOwn =
      (!current || current == this || current->transform->IsBelow(*transform)) && !IsPlayerHeldByAnother();
  PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (isOwn) EndFastForward();
  if (isOwn && player) player->UnlockPlayingEventMovement(*DialogManager::Instance);
  for (const Ref<PlayingDialogEvent>& node : GetComponentsInChildren<PlayingDialogEvent>()) {
    if (node->currentlyPlayingDialogObject) {
      node->StopDialog();
    } else {
      node->Cancel();
    }
  }
  EnableZuviView(true);
}

void PlayingDialogEvent::DialogFinishedEvent() {
  CancelCutscene(*this);
  PreDialogFinished(*this);
  DialogFinished(*this);
}

bool PlayingDialogEvent::FallSilent() {
  if (!IsUnderWay()) return false;
  CancelCalls(&PlayingEvent::StartPlayEvent);
  StopAllRoutines();
  CancelCutscene(*this);
  StopVoiceOver();
  if (isAsking) WithdrawQuestion();
  playing = false;
  currentlyPlayingDialogObject = nullptr;
  StopBeingCurrentEvent();
  return true;
}

void PlayingDialogEvent::Cancel() {
  if (FallSilent()) AbandonConversation();
}

void PlayingDialogEvent::AbandonConversation() {
  CutConversation();
  StopBeingCurrentEvent();
  DialogManager* manager = DialogManager::Instance.Get();
  if (!manager || !manager->IsActiveAndEnabled() || manager->IsTalking() || IsPlayerHeldByAnother()) return;
  manager->ClearSubtitles();
  manager->ForceReset();
  EndFastForward();
  PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!player || !player->IsHeldBy(*manager)) return;
  player->UnlockPlayingEventMovement(*manager);
  EnableZuviView(true);
}

/// The way that was chosen has no node.
void PlayingDialogEvent::EndConversationHere() {
  AbandonConversation();
  Root().ConversationFinishedEvent(*this);
}

void PlayingDialogEvent::CutConversation() {
  ActionChain::Cut(*this);
  // The node that replaces it can be of the same conversation.
  PlayingDialogEvent& root = Root();
  root.CancelCalls(&PlayingDialogEvent::EndIfSilent);
  root.CallLater(0, &PlayingDialogEvent::EndIfSilent);
}

void PlayingDialogEvent::EndIfSilent() {
  if (!IsAnyUnderWay()) ConversationIsOver(*this);
}

// --- Cutscenes

void PlayingDialogEvent::ActivateWaitingDialogueLine(const std::string& lineID) {
  for (DialogObject& line : dialogs) {
    if (line.id == lineID) line.isWaitingForActivation = false;
  }
}

void PlayingDialogEvent::AddTrack(Ref<EventActionTrack> track) { eventActionTracks.push_back(track); }

void PlayingDialogEvent::RemoveTrack(Ref<EventActionTrack> track) {
  const auto place = std::ranges::find(eventActionTracks, track);
  if (place != eventActionTracks.end()) eventActionTracks.erase(place);
}

void PlayingDialogEvent::PlayCutscene() {
  for (const Ref<EventActionTrack>& track : eventActionTracks) {
    if (track) track->Play();
  }
}

}  // namespace VesperinYsra
