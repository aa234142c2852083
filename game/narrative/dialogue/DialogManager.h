#pragma once

#include <map>
#include <optional>
#include <string>

#include "game/narrative/dialogue/PlayingDialogEvent.h"

namespace VesperinYsra {

/// Knows which node of a talk is current and who is there to speak, and puts the subtitles on the overlay.
class DialogManager : public Component {
 public:
  enum class SkippableDialogueBehaviour { Normal = 0, AllSkippable = 1, AllNonSkippable = 2 };

  static inline Ref<DialogManager> Instance;

  // --- The current node
  void PlayDialogWithoutQueue(PlayingDialogEvent& dialog);
  void PlayDialog(PlayingDialogEvent& dialog);
  void StopCurrentDialogIfAny();
  void ForceReset();
  /// A conversation runs. The sound knows of it, too.
  bool DialogPlaying() const { return dialogPlaying; }
  void SetDialogPlaying(bool on);
  /// The current node speaks, or a question waits.
  bool IsTalking() const { return OpenQuestion || (CurrentDialog && CurrentDialog->playing); }
  /// Also in the pause between two nodes, and while the first one waits for her to stand.
  bool IsConversing() const;
  bool IsLineWaiting() const;
  /// The words of a talk and its question wait out of sight: they would cover what the player reads or aims at.
  static bool IsHidden();
  /// The node whose conversation holds her; none when she is free of talks.
  Ref<PlayingDialogEvent> HoldingDialog() const;

  // --- Speakers, by their keys. Several people can have the same one, also in two levels at a seam: the first
  // that is active speaks.
  std::string GetSpeakerNiceName(const std::string& speakerName);
  void AddOrReplaceSpeaker(Ref<VoiceSource> voiceSource);  ///< as the first
  void AddSpeaker(Ref<VoiceSource> voiceSource);           ///< as the last
  Ref<VoiceSource> GetSpeaker(const std::string& speakerName) const;

  // --- Subtitles. A name stays while its speaker goes on.
  void ShowNewSubtleSet(const DialogSubtitle& subtitle, const std::string& speakerName,
                        const std::string& nextSpeakerName, bool skippable);
  void HideSubtitles(bool shouldHideSpeaker);  ///< only during a conversation
  void ClearSubtitles();
  void ResetCurrentSpeaker() { currentSpeaker.clear(); }

  // --- The log, which keeps the latest conversation until somebody speaks in the next one
  void BeginLog() { logIsOld = true; }
  void WriteLog(const std::string& speakerName, const std::string& line, bool isAnswer);

  SkippableDialogueBehaviour skipDialogueBehaviour = SkippableDialogueBehaviour::Normal;
  Ref<PlayingDialogEvent> CurrentDialog;  ///< also while it waits for its answer
  /// Its answers are on the screen. Another node may speak meanwhile.
  Ref<PlayingDialogEvent> OpenQuestion;
  Ref<PlayingDialogEvent> LastToHold;  ///< the latest node that has locked her
  uint64_t LineWaitedAt = 0;           ///< the latest frame in which a line in passing waited for its turn

  void OnCreated() override;

 private:
  using VoiceSources = std::vector<Ref<VoiceSource>>;

  void HandleDialogFinished(PlayingDialogEvent& dialog);
  Routine ShowSubtitle(bool skippable, std::string speakerName, bool fadeIn, bool fadeOut);
  void ReloadText();
  void OnHardLoadReset();

  std::optional<DialogSubtitle> currentSubtitle;
  std::string currentSpeaker;
  bool dialogPlaying = false;
  bool logIsOld = false;
  std::map<std::string, VoiceSources> presentSpeakers;
  std::map<std::string, std::string> SpeakerLocalizationIds;
};

}  // namespace VesperinYsra
