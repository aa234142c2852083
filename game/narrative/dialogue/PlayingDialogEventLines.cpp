#include <algorithm>
#include <cmath>

#include "game/common/InputNames.h"
#include "game/core/Clocks.h"
#include "game/core/GameManager.h"
#include "game/core/saves/GameSettings.h"
#include "game/core/saves/SaveManager.h"
#include "game/debug/menu/DebugManager.h"
#include "game/narrative/dialogue/AnimationGraph.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/narrative/dialogue/VoiceSource.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/achievements/AchievementManager.h"
#include "game/services/input/InputManager.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/services/sound/SoundManager.h"
#include "game/zuvi/device/Zuvi.h"

// How a node speaks its lines, and fast-forward.

namespace VesperinYsra {

namespace {

constexpr auto gameplay = InputManager::InputType::Gameplay;
constexpr float debugSkipStick = 0.9f;

bool AnimaVisionIsOff() { return !Zuvi::IsWorldWaiting(); }
bool TimeRuns() { return !GameManager::IsTimeFrozen(); }

bool DebugSkipIsPressed() {
  const InputManager& input = *InputManager::Instance;
  return DebugManager::InDebugMode() &&
         DialogManager::Instance->skipDialogueBehaviour !=
             DialogManager::SkippableDialogueBehaviour::AllNonSkippable &&
         input.GetAxis(InputNames::horizontal, gameplay) > debugSkipStick &&
         input.GetButtonDown(InputNames::back, gameplay);
}

void RegisterMeeting(const std::string& speakerName) {
  const AchievementManager* achievements = AchievementManager::Instance.Get();
  if (!achievements || !achievements->achievementAsset) return;
  if (std::ranges::count(achievements->achievementAsset->interactableHollowkins, speakerName) == 0) return;
  SaveManager& saves = *SaveManager::Instance;
  if (!saves.HasMetHollowkin(speakerName)) saves.RegisterMetHollowkin(speakerName);
}

Routine ActivateLater(Ref<EventAction> action, float delay) {
  co_await WaitForSecondsRealWorld(delay);
  GameAction::ActivateAllGameActions(action);
}

Routine TriggerLater(AnimatorTriggerAction action) {
  co_await WaitForSecondsRealWorld(action.timeOffset);
  action.SetTrigger();
}

}  // namespace

void PlayingDialogEvent::PlayDialog() {
  for (DialogObject& line : dialogs) line.voiceSource = DialogManager::Instance->GetSpeaker(line.speakerName);
  Restart(lines, PlayLines());
}

Routine PlayingDialogEvent::PlayLines() {
  playing = true;
  restIsSkipped = false;
  if (lockSkipButton) {
    EndFastForward();
  } else if (GraphicsManager::Instance->skipButtonActivated) {
    GraphicsManager::Instance->ShowSkipButton();
  }
  for (size_t index = 0; index < dialogs.size() && !restIsSkipped; ++index) {
    co_await PlayLine(index);
    if (!playing) co_return;
  }
  playing = false;
  hasAnswerOptions ? Ask() : StopVoiceOver();
  currentlyPlayingDialogObject = nullptr;
  std::vector<Ref<PlayingDialogEvent>> next;
  for (const Ref<GameAction>& action : activateWhenCompleted) {
    if (const auto node = action.As<PlayingDialogEvent>(); node && !node->used) next.push_back(node);
  }
  const auto canStart = [](const Ref<PlayingDialogEvent>& node) { return node && node->CanStart(); };
  const bool isOver = !hasAnswerOptions && (hadNext || !IsLeaf()) && std::ranges::none_of(next, canStart);
  ActionCompleted();
  DialogFinishedEvent();
  // All that would follow was used up, is still off or is gone: nothing else would end the conversation.
  if (isOver && std::ranges::none_of(next, canStart)) isAlone ? AbandonConversation() : EndConversationHere();
}

Routine PlayingDialogEvent::PlayLine(size_t dialogIndex) {
  DialogObject& line = dialogs[dialogIndex];
  co_await Until(AnimaVisionIsOff);
  RegisterMeeting(line.speakerName);
  if (line.isActivatedByGameAction) {
    co_await Until([&line] { return !line.isWaitingForActivation; });
    line.isWaitingForActivation = true;
  }
  if (line.startTimeOffset > 0) co_await WaitForSecondsRealWorld(line.startTimeOffset);
  co_await Until(TimeRuns);

  currentlyPlayingDialogObject = &line;
  ActivateAllGameActions(line.eventActionsObject);
  if (!playing) co_return;  // that action stopped it
  PlayCharacterPiece(line);
  TriggerAnimationsAndEvents(line);
  haveSkippedLine = GameManager::TimeScale() == fastForwardScale;

  for (size_t index = 0; index < line.subtitles.size() && !restIsSkipped; ++index) {
    currentSubtitleIndex = index;
    const DialogSubtitle& subtitle = line.subtitles[index];
    if (subtitle.durationOnScreen == 0) {
      DialogManager::Instance->ResetCurrentSpeaker();
      continue;
    }
    DialogManager::Instance->WriteLog(line.speakerName, subtitle.text, false);
    const std::string nextSpeaker = GetNextSpeaker(index, dialogIndex, line.speakerName);
    if (GameManager::GameSettings().DisplaySubtitles())
      ShowSubtitles(subtitle, line.speakerName, nextSpeaker, isSkippable);
    co_await TimeSubtitle(dialogIndex, subtitle.durationOnScreen);
  }
  if (haveSkippedLine) StopVoiceOver();
  co_await WaitForSecondsRealWorld(line.lineBreakTime);
}

Routine PlayingDialogEvent::TimeSubtitle(size_t dialogIndex, float duration) {
  const Ref<GraphicsManager> overlay = GraphicsManager::Instance;
  for (float elapsed = 0; elapsed < duration; co_await NextFrame()) {
    co_await Until([] { return AnimaVisionIsOff() && TimeRuns(); });
    if (DebugSkipIsPressed()) {
      SkipDialogEvent(dialogIndex);
      StopVoiceOver();
      DialogManager::Instance->HideSubtitles(true);
      restIsSkipped = true;
      co_return;
    }
    if (FastForwardIsPressed()) {
      // The first press only offers it.
      if (!overlay->IsSkipButtonVisible()) {
        overlay->skipButtonActivated = true;
        overlay->ShowSkipButton();
        continue;
      }
      const bool speedsUp = GameManager::TimeScale() == 1;
      GameManager::SetTimeScale(speedsUp ? fastForwardScale : 1);
      overlay->ShowHideFastForwardingIcons(!speedsUp);
      haveSkippedLine = true;
    }
    elapsed += Time::Delta();
  }
}

void PlayingDialogEvent::ShowSubtitles(const DialogSubtitle& subtitle, const std::string& speakerName,
                                       const std::string& nextSpeaker, bool skippable) {
  DialogManager::Instance->ShowNewSubtleSet(subtitle, speakerName, nextSpeaker, skippable);
}

std::string PlayingDialogEvent::GetNextSpeaker(size_t subtitleIndex, size_t dialogIndex,
                                               const std::string& currentSpeaker) const {
  const std::vector<DialogSubtitle>& subtitles = dialogs[dialogIndex].subtitles;
  if (subtitleIndex + 1 < subtitles.size())
    return subtitles[subtitleIndex + 1].durationOnScreen > 0 ? currentSpeaker : "";
  if (dialogIndex + 1 < dialogs.size()) return dialogs[dialogIndex + 1].FirstShownSpeaker();
  Ref<PlayingDialogEvent> next = GetDialogueOnComplete();
  if (next && next->IsConditional()) next = next->Outcome();
  return next && !next->dialogs.empty() ? next->dialogs.front().FirstShownSpeaker() : "";
}

// --- The voice

void PlayingDialogEvent::PlayCharacterPiece(const DialogObject& dialog) const {
  if (!playAudioEvents) return;
  if (dialog.voiceSource) {
    dialog.voiceSource->PlaySoundEvent(dialog.VoiceEvent());
  } else {
    SoundManager::Instance->PlayGlobalEvent(dialog.VoiceEvent());
  }
}

void PlayingDialogEvent::CallSoundActionOnVoiceOver(Sound::Action actionType) const {
  const DialogObject* line = currentlyPlayingDialogObject;
  if (!playAudioEvents || !line || !SoundManager::Instance) return;
  SceneObject* emitter = line->voiceSource ? line->voiceSource->object : SoundManager::Instance->object;
  Sound::Act(actionType, line->VoiceEvent(), emitter);
}

// --- What goes with a line

void PlayingDialogEvent::TriggerAnimationsAndEvents(DialogObject& dialogObject) {
  for (TimedEventActionActivation& timed : dialogObject.eventActions) {
    if (timed.eventAction) timed.routine = StartRoutine(ActivateLater(timed.eventAction, timed.timeOffset));
  }
  for (AnimatorTriggerAction& trigger : dialogObject.animatorTriggerActions) {
    if (trigger.animator || trigger.isPlayer) trigger.routine = StartRoutine(TriggerLater(trigger));
  }
  for (AnimationSequenceAction& sequence : dialogObject.animationSequenceActions) {
    if (sequence.animationGraph) sequence.routine = StartRoutine(TriggerSequenceOfAnimations(sequence, true));
  }
}

void PlayingDialogEvent::TriggerSkippedDialogActions(DialogObject& dialogObject, float currentTime) {
  const auto stopIfDue = [currentTime](auto& piece) {
    const bool isDue = piece.timeOffset < currentTime && piece.routine.IsRunning();
    if (isDue) piece.routine.Stop();
    return isDue;
  };
  for (TimedEventActionActivation& timed : dialogObject.eventActions) {
    if (stopIfDue(timed)) ActivateAllGameActions(timed.eventAction);
  }
  for (AnimatorTriggerAction& trigger : dialogObject.animatorTriggerActions) {
    if (stopIfDue(trigger)) trigger.SetTrigger();
  }
  for (AnimationSequenceAction& sequence : dialogObject.animationSequenceActions) stopIfDue(sequence);
}

/// The story must not miss the actions of lines that nobody hears.
void PlayingDialogEvent::SkipDialogEvent(size_t dialogIndex) {
  TriggerSkippedDialogActions(dialogs[dialogIndex], INFINITY);
  for (size_t index = dialogIndex + 1; index < dialogs.size(); ++index) {
    ActivateAllGameActions(dialogs[index].eventActionsObject);
    for (const TimedEventActionActivation& timed : dialogs[index].eventActions)
      ActivateAllGameActions(timed.eventAction);
  }
}

// --- Fast-forward. It belongs to the overlay and the time scale, and so carries from node to node.

bool PlayingDialogEvent::FastForwardIsPressed() const {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  return GameManager::GameSettings().SkipDialog() && !lockSkipButton && player &&
         player->playingDialogEventMovementLocked &&
         InputManager::Instance->GetButtonDown(InputNames::back, gameplay);
}

void PlayingDialogEvent::EndFastForward() {
  GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (!overlay || !std::exchange(overlay->skipButtonActivated, false)) return;
  if (GameManager::TimeScale() == fastForwardScale) GameManager::SetTimeScale(1);
  overlay->HideSkipButton();
  overlay->ShowHideFastForwardingIcons(true);
}

}  // namespace VesperinYsra
