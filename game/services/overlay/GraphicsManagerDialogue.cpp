/*
 * Puts spoken lines, speaker names, answers, the log and the skip button on the overlay by writing
 * to interface objects that GraphicsManager holds. The text of a line and the fading of its
 * speaker's name are separate: one writes strings, the other sets triggers on subtitlesAnimator
 * and keeps showingSpeakerName in step. Log entries are copies of a template placed under the
 * content of logView, and ClearLogEntries takes them away.
 */
#include "engine/animation/Animator.h"
#include "engine/animation/AnimatorNeeds.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Text.h"
#include "game/core/GameManager.h"
#include "game/core/saves/GameSettings.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/services/overlay/GraphicsManager.h"

// Subtitles, speaker names and answers.

namespace VesperinYsra {

namespace {

// The trigger names below are made through this object, so it has to stand above them: objects at
// namespace scope in one file are initialised in the order they are written.
AnimatorNeeds<GraphicsManager> speaker(&GraphicsManager::subtitlesAnimator);
const AnimatorName fadeInTrigger = speaker.Parameter("FadeIn");
const AnimatorName fadeOutTrigger = speaker.Parameter("FadeOut");
const AnimatorName defaultTrigger = speaker.Parameter("Default");

}  // namespace

void GraphicsManager::ShowSubtitles(const std::string& subtitle, const std::string& speakerName,
                                    bool /*skippable*/) {
  subtitles->text = subtitle;
  // speakerName is a key that DialogManager turns into the shown name, whereas
  // UpdateDialogSpeakerName takes a name that is ready to show.
  dialogSpeakerName->text = DialogManager::Instance->GetSpeakerNiceName(speakerName);
}

void GraphicsManager::HideSubtitles(bool clearSpeakerName) {
  subtitles->text.clear();
  if (clearSpeakerName) dialogSpeakerName->text.clear();
}

void GraphicsManager::UpdateDialogSpeakerName(const std::string& displayName) {
  dialogSpeakerName->text = displayName;
}

// One trigger takes the other back, so that none of them waits behind it.
void GraphicsManager::FadeInSpeakerName() {
  subtitlesAnimator->ResetTrigger(fadeOutTrigger);
  subtitlesAnimator->SetTrigger(fadeInTrigger);
  showingSpeakerName = true;
}

void GraphicsManager::FadeOutSpeakerName() {
  // With subtitles switched off, a name that still shows is faded out all the same; only when none
  // shows is there nothing to do.
  if (!GameManager::GameSettings().DisplaySubtitles() && !showingSpeakerName) return;
  subtitlesAnimator->ResetTrigger(fadeInTrigger);
  subtitlesAnimator->SetTrigger(fadeOutTrigger);
  showingSpeakerName = false;
}

void GraphicsManager::HideSpeakerNameInstantly() {
  // Both fades are taken back first, or one still waiting could play after the jump to the default
  // state.
  subtitlesAnimator->ResetTrigger(fadeInTrigger);
  subtitlesAnimator->ResetTrigger(fadeOutTrigger);
  subtitlesAnimator->SetTrigger(defaultTrigger);
  showingSpeakerName = false;
}

void GraphicsManager::ActivateSubtitles() { subtitles->object->SetActive(true); }
void GraphicsManager::DeactivateSubtitles() { subtitles->object->SetActive(false); }
void GraphicsManager::SetPortraitSprite(Ref<Sprite> portrait) { portraitImage->sprite = portrait; }

// --- Answers

void GraphicsManager::ShowDialogAnswers(const AnswerOption& answer1, const AnswerOption& answer2) {
  dialogAnswers->object->SetActive(true);
  dialogAnswers->SetAnswerText(answer1.text, answer2.text);
}

void GraphicsManager::HideDialogAnswers() { dialogAnswers->object->SetActive(false); }

// --- What was said before

void GraphicsManager::SpawnLogEntry(const std::string& speakerName, const std::string& line, bool isAnswer) {
  SceneObject& entry = Copy(*logLineTemplate, logView->content->transform);
  entry.GetTransform().SetLocalScale({1, 1, 1});
  entry.SetActive(true);
  const auto write = [&](const char* part, const std::string& words) {
    const Ref<Text> text = entry.Find(part)->GetComponent<Text>();
    text->text = words;
    // Only answers are coloured here; other lines keep the colour of the template.
    if (isAnswer) text->color = logAnswerColor;
  };
  write("Speaker", DialogManager::Instance->GetSpeakerNiceName(speakerName));
  write("Text", line);
}

void GraphicsManager::ClearLogEntries() {
  for (Transform* entry : logView->content->transform->Children()) Destroy(Ref<SceneObject>(entry->object));
}

// IsActiveSelf reads the log's own switch, so the toggle works even under an inactive parent.
void GraphicsManager::ToggleLogView() { logView->object->SetActive(!logView->object->IsActiveSelf()); }
void GraphicsManager::CloseLogView() { logView->object->SetActive(false); }

void GraphicsManager::MoveScrollView(float direction) {
  constexpr float step = 0.05f;
  // Clamping keeps the position within 0 and 1: from 0.98 a direction of 1 gives 1.03, which
  // becomes 1.
  logView->SetScrollPosition({0, Clamp01(logView->ScrollPosition().y + direction * step)});
}

// --- Skipping

void GraphicsManager::ShowSkipButton() { skipButton->SetActive(true); }
void GraphicsManager::HideSkipButton() { skipButton->SetActive(false); }
bool GraphicsManager::IsSkipButtonVisible() const { return skipButton->IsActiveInHierarchy(); }
void GraphicsManager::ShowSkipButtonImage() { skipButtonImage->SetEnabled(true); }
void GraphicsManager::HideSkipButtonImage() { skipButtonImage->SetEnabled(false); }

void GraphicsManager::ShowHideFastForwardingIcons(bool isNormalSpeed) {
  skipButtonNormalSpeedIcon->SetActive(isNormalSpeed);
  skipButtonFastSpeedIcon->SetActive(!isNormalSpeed);
  fastForwardIcon->SetActive(!isNormalSpeed);
}

}  // namespace VesperinYsra
