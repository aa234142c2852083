#include "game/narrative/dialogue/DialogManager.h"

#include <algorithm>

#include "engine/object/TypeTable.h"
#include "game/core/Clocks.h"
#include "game/core/GameManager.h"
#include "game/core/saves/GameSettings.h"
#include "game/narrative/dialogue/VoiceSource.h"
#include "game/narrative/thoughts/ThoughtText.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/localization/LocalizationManager.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

COMPONENT(DialogManager, Component) {
  FIELD(skipDialogueBehaviour);
  STATE(DialogPlaying);
}

void DialogManager::OnCreated() {
  Instance = this;
  GameManager::Instance->OnHardLoadReset.Add(this, &DialogManager::OnHardLoadReset);
  LocalizationManager::Instance->ReloadText.Add(this, &DialogManager::ReloadText);
}

void DialogManager::OnHardLoadReset() {
  OpenQuestion = nullptr;
  ForceReset();
  presentSpeakers.clear();
  StopAllRoutines();
  if (GraphicsManager* overlay = GraphicsManager::Instance.Get()) overlay->ClearLogEntries();
}

// --- The current node

void DialogManager::SetDialogPlaying(bool on) {
  dialogPlaying = on;
  Sound::SetState("DialogueState", on ? "dialogue" : "noDialogue");
}

bool DialogManager::IsConversing() const {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  return dialogPlaying || IsTalking() || (player && player->IsHeldBy(*this));
}

bool DialogManager::IsLineWaiting() const { return Time::FrameCount() <= LineWaitedAt + 1; }

bool DialogManager::IsHidden() {
  const GameManager* game = GameManager::Instance.Get();
  return (game && (game->InPauseMenu || game->IsReading)) || GameManager::InDiary() ||
         Zuvi::IsWorldWaiting() || ThoughtText::IsOpen();
}

Ref<PlayingDialogEvent> DialogManager::HoldingDialog() const {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  return player && player->IsHeldBy(*this) ? LastToHold : nullptr;
}

// A node without lines is over before PlayDialog returns, so everything is set before.
void DialogManager::PlayDialogWithoutQueue(PlayingDialogEvent& dialog) {
  if (dialog.IsRoot() || dialog.HasActivatorConnection()) SetDialogPlaying(true);
  PlayDialog(dialog);
}

void DialogManager::PlayDialog(PlayingDialogEvent& dialog) {
  CurrentDialog = dialog;
  dialog.PreDialogFinished.RemoveAll(this);
  dialog.PreDialogFinished.Add(this, &DialogManager::HandleDialogFinished);
  dialog.PlayDialog();
}

void DialogManager::HandleDialogFinished(PlayingDialogEvent& dialog) {
  if (dialog.playing) return;  // its completion has started it again
  dialog.PreDialogFinished.RemoveAll(this);
  if (dialog.IsLeaf()) {
    // Otherwise its completion has begun another conversation.
    if (CurrentDialog == &dialog) ForceReset();
    return;
  }
  const Ref<PlayingDialogEvent> next = dialog.GetDialogueOnComplete();
  const bool isConditional =
      next && next->dialogueNodeType == PlayingDialogEvent::DialogueNodeType::Conditional;
  if (!next || (next->dialogs.empty() && !isConditional)) ResetCurrentSpeaker();
}

void DialogManager::StopCurrentDialogIfAny() {
  // Its end can start another talk, which must not speak into the one that is coming. A looping list never ends.
  constexpr int mostInTurn = 4;
  for (int stopped = 0; CurrentDialog && CurrentDialog->playing && stopped < mostInTurn; ++stopped)
    CurrentDialog->StopDialog();
}

void DialogManager::ForceReset() {
  ResetCurrentSpeaker();
  SetDialogPlaying(bool(OpenQuestion));
  CurrentDialog = OpenQuestion;
  currentSubtitle.reset();
}

// --- Speakers

std::string DialogManager::GetSpeakerNiceName(const std::string& speakerName) {
  const auto id = SpeakerLocalizationIds.try_emplace(speakerName, speakerName + "-LocID").first;
  return LocalizationManager::GetInGameText(LocalizationManager::menuUITag, id->second);
}

void DialogManager::AddOrReplaceSpeaker(Ref<VoiceSource> voiceSource) {
  if (!voiceSource) return;
  VoiceSources& sources = presentSpeakers[voiceSource->character];
  std::erase(sources, voiceSource);
  sources.insert(sources.begin(), voiceSource);
}

void DialogManager::AddSpeaker(Ref<VoiceSource> voiceSource) {
  VoiceSources& sources = presentSpeakers[voiceSource->character];
  std::erase_if(sources, [](const Ref<VoiceSource>& source) { return !source; });
  if (std::ranges::count(sources, voiceSource) == 0) sources.push_back(voiceSource);
}

Ref<VoiceSource> DialogManager::GetSpeaker(const std::string& speakerName) const {
  const auto found = presentSpeakers.find(speakerName);
  if (found == presentSpeakers.end()) return nullptr;
  Ref<VoiceSource> switchedOff;
  for (const Ref<VoiceSource>& source : found->second) {
    if (source && source->IsActiveAndEnabled()) return source;
    if (!switchedOff) switchedOff = source;
  }
  return switchedOff;
}

// --- Subtitles

void DialogManager::ShowNewSubtleSet(const DialogSubtitle& subtitle, const std::string& speakerName,
                                     const std::string& nextSpeakerName, bool skippable) {
  const bool fadeIn = currentSpeaker != speakerName;
  currentSubtitle = subtitle;
  currentSpeaker = speakerName;
  StopAllRoutines();
  StartRoutine(ShowSubtitle(skippable, speakerName, fadeIn, speakerName != nextSpeakerName));
}

Routine DialogManager::ShowSubtitle(bool skippable, std::string speakerName, bool fadeIn, bool fadeOut) {
  const Ref<GraphicsManager> overlay = GraphicsManager::Instance;
  const auto subtitlesAreOn = [] { return GameManager::GameSettings().DisplaySubtitles(); };
  overlay->ShowSubtitles(currentSubtitle->text, speakerName, skippable);
  if (fadeIn || (subtitlesAreOn() && !overlay->showingSpeakerName)) overlay->FadeInSpeakerName();
  co_await WaitForSecondsRealWorld(currentSubtitle->durationOnScreen - overlay->speakerNameFadeDuration);
  fadeOut |= !subtitlesAreOn();
  if (fadeOut) overlay->FadeOutSpeakerName();
  co_await Seconds(overlay->speakerNameFadeDuration);
  overlay->HideSubtitles(fadeOut);
}

void DialogManager::HideSubtitles(bool shouldHideSpeaker) {
  if (!dialogPlaying) return;
  if (shouldHideSpeaker) return ClearSubtitles();
  StopAllRoutines();
  GraphicsManager::Instance->HideSubtitles(false);
}

void DialogManager::ClearSubtitles() {
  StopAllRoutines();
  GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (!overlay || !overlay->IsActiveAndEnabled()) return;
  overlay->HideSubtitles(true);
  if (overlay->showingSpeakerName) overlay->FadeOutSpeakerName();
}

void DialogManager::WriteLog(const std::string& speakerName, const std::string& line, bool isAnswer) {
  if (std::exchange(logIsOld, false)) GraphicsManager::Instance->ClearLogEntries();
  GraphicsManager::Instance->SpawnLogEntry(speakerName, line, isAnswer);
}

void DialogManager::ReloadText() {
  if (currentSpeaker.empty()) return;
  GraphicsManager::Instance->UpdateDialogSpeakerName(GetSpeakerNiceName(currentSpeaker));
}

}  // namespace VesperinYsra
