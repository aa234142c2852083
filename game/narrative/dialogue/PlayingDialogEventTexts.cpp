/*
 * Puts the words of the current language into a dialogue event: its answers, the subtitles of its
 * lines, its clones and what the overlay shows. LoadLanguage finds the rows of groupID in the
 * static dialogueMap, ReadRows spreads them over dialogs, CopyTextsTo passes them on and
 * RefreshShownTexts replaces words on the screen. loadedLanguage holds the language last tried,
 * which LoadLanguageIfDue compares with the current one.
 */
#include <algorithm>

#include "engine/base/Log.h"
#include "engine/ui/Text.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/services/localization/LocalizationManager.h"
#include "game/services/overlay/GraphicsManager.h"

// A scene holds the lines of a node and their durations; the words come from the language.

namespace VesperinYsra {

// A node can wake before the language of the settings is loaded.
void PlayingDialogEvent::LoadLanguageIfDue() {
  const LocalizationManager* texts = LocalizationManager::Instance.Get();
  if (texts && texts->currentLanguage.name != loadedLanguage) LoadLanguage();
}

void PlayingDialogEvent::LoadLanguage() {
  const LocalizationManager& texts = *LocalizationManager::Instance;
  // Noted before the checks below, so LoadLanguageIfDue does not retry a language that failed or
  // had nothing to load.
  const std::string& language = loadedLanguage = texts.currentLanguage.name;
  const bool hasNoWords = groupID.empty() && dialogs.empty() && !hasAnswerOptions;
  if (!texts.loadDialogue || hasNoWords) return;
  if (!LocalizationManager::xmlDialog) return Log::Error("Missing Dialogue XML for Language: " + language);
  // ReadRows uses at(), which throws for an unknown key, so the group has to be known by here.
  if (!LocalizationManager::dialogueMap.contains(groupID))
    return Log::Error("Could not find groupID: " + groupID + " in the Dialogue XML : " + language, object);
  ReadRows();
  for (const Ref<PlayingDialogEvent>& clone : clones) {
    if (clone) CopyTextsTo(*clone);
  }
  RefreshShownTexts();
}

void PlayingDialogEvent::ReadRows() {
  // Rows are taken as grouped by line, in the order of dialogs. With lines A (two subtitles) and
  // B, the rows A, A, B fill A[0] and A[1]; the third differs from A, so line becomes 1, subtitle
  // 0, and it fills B[0].
  size_t line = 0, subtitle = 0;
  for (const LocalizationManager::DialogueRow& row : LocalizationManager::dialogueMap.at(groupID)) {
    if (!row.Answer1ID.empty() && !row.Answer2ID.empty()) {
      answer1.text = row.Answer1Label;
      answer2.text = row.Answer2Label;
    }
    if (dialogs.empty()) return;
    if (row.LineID != dialogs[line].id) {
      // Each row raises subtitle, so it is 0 only at the first row: the group does not begin with
      // the first line.
      if (subtitle == 0)
        return Log::Error("Failed to load dialogue lineID: " + dialogs[line].id + " groupID: " + groupID,
                          this);
      ++line;
      subtitle = 0;
    }
    if (line >= dialogs.size())
      return Log::Error("Failed to load localized text for dialogue with groupID: " + groupID, this);
    if (dialogueCopySource) {
      // Its source hands the words over.
    } else if (subtitle < dialogs[line].subtitles.size()) {
      dialogs[line].subtitles[subtitle].text = row.Text;
    } else {
      Log::Error("Trying to read a subtitle but there is no subtitle data structure to load into.  LineID: " +
                     dialogs[line].id + " GroupID: " + groupID,
                 object);
    }
    ++subtitle;
  }
}

void PlayingDialogEvent::CopyTextsTo(PlayingDialogEvent& clone) const {
  bool isShorter = clone.dialogs.size() < dialogs.size();
  for (size_t line = 0; line < std::min(dialogs.size(), clone.dialogs.size()); ++line) {
    const std::vector<DialogSubtitle>& from = dialogs[line].subtitles;
    std::vector<DialogSubtitle>& to = clone.dialogs[line].subtitles;
    isShorter |= to.size() < from.size();
    // Copies only what both have: of three subtitles, a clone with two gets the first two, and the
    // error below reports it.
    std::copy_n(from.begin(), std::min(from.size(), to.size()), to.begin());
  }
  if (isShorter) Log::Error("it has fewer lines or subtitles than its original, " + object->Path(), &clone);
  if (hasAnswerOptions) {
    clone.answer1.text = answer1.text;
    clone.answer2.text = answer2.text;
  }
  clone.RefreshShownTexts();
}

void PlayingDialogEvent::RefreshShownTexts() const {
  if (!DialogManager::Instance || (!isAsking && DialogManager::Instance->CurrentDialog != this)) return;
  GraphicsManager& overlay = *GraphicsManager::Instance;
  const DialogObject* line = currentlyPlayingDialogObject;
  // An empty overlay text stays empty, so a change of language swaps shown words but brings up no
  // subtitle.
  if (line && currentSubtitleIndex < line->subtitles.size() && !overlay.subtitles->text.empty())
    overlay.subtitles->text = line->subtitles[currentSubtitleIndex].text;
  if (isAsking && overlay.dialogAnswers->object->IsActiveInHierarchy())
    overlay.dialogAnswers->SetAnswerText(answer1.text, answer2.text);
}

}  // namespace VesperinYsra
