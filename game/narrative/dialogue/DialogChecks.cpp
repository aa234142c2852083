// What the level checker holds talks and thoughts against: the texts of every language, and the voices.

#include <algorithm>

#include "engine/base/Strings.h"
#include "engine/scene/Content.h"
#include "engine/scene/ContentCheck.h"
#include "game/narrative/dialogue/PlayingDialogEvent.h"
#include "game/narrative/dialogue/VoiceSource.h"
#include "game/narrative/thoughts/PlayingThoughtEvent.h"
#include "game/services/localization/LocalizationManager.h"

namespace VesperinYsra {

namespace {

using Localization = LocalizationManager;

struct LanguageTexts {
  std::string language;
  std::unordered_map<std::string, std::vector<Localization::DialogueRow>> groups;
  std::vector<Localization::ThoughtRow> thoughts;
};

const std::vector<LanguageTexts>& AllTexts() {
  static Global<std::vector<LanguageTexts>> all;
  if (!all.empty()) return all;
  Localization::LoadLanguageList();
  for (const Localization::Language& language : Localization::languages) {
    Localization::dialogueMap.clear();
    Localization::xmlThoughtNodeList.clear();
    Localization::ReadTexts(language.name);
    all.push_back({language.name, Localization::dialogueMap, Localization::xmlThoughtNodeList});
  }
  Localization::ReadTexts(Localization::defaultLanguageName);
  return all;
}

void CheckWords(const PlayingDialogEvent& node, const LanguageTexts& texts, ContentReport& report) {
  if (texts.groups.empty()) return;  // the file cannot be read, which is told there
  const auto group = texts.groups.find(node.groupID);
  if (group == texts.groups.end())
    return report.Add("there is no talk " + Quote(node.groupID) + " in " + texts.language, "groupID");
  for (const DialogObject& line : node.dialogs) {
    const size_t rows = std::ranges::count_if(
        group->second, [&](const auto& row) { return row.LineID == line.id && !row.Text.empty(); });
    const size_t shown = std::ranges::count_if(
        line.subtitles, [](const DialogSubtitle& subtitle) { return subtitle.durationOnScreen > 0; });
    if (rows < shown)
      report.Add("the line " + Quote(line.id) + " lacks text in " + texts.language, "dialogs");
  }
  const bool hasLabels = std::ranges::any_of(
      group->second, [](const auto& row) { return !row.Answer1Label.empty() && !row.Answer2Label.empty(); });
  if (node.hasAnswerOptions && !hasLabels)
    report.Add("its answers lack text in " + texts.language, "groupID");
}

void CheckLines(const PlayingDialogEvent& node, ContentReport& report) {
  if (node.dialogs.empty() && !node.hasAnswerOptions) return;
  for (const LanguageTexts& texts : AllTexts()) CheckWords(node, texts, report);
  for (const DialogObject& line : node.dialogs) {
    const std::string voice = "sound/voices/" + line.audioFilename + ".ogg";
    if (node.playAudioEvents && Content::Find(voice).empty())
      report.Add("the line " + Quote(line.id) + " has no voice: " + voice + " is missing", "dialogs");
    const std::string nameId = line.speakerName + "-LocID";
    const auto& names = Localization::ingameTextMap;
    if (!line.speakerName.empty() && !names.empty() && !names.contains(nameId))
      report.Add("the speaker has no name: there is no text " + Quote(nameId), "dialogs");
  }
}

void CheckClones(const PlayingDialogEvent& node, ContentReport& report) {
  for (const Ref<PlayingDialogEvent>& clone : node.clones) {
    if (!clone) continue;
    bool isShorter = clone->dialogs.size() < node.dialogs.size();
    for (size_t line = 0; !isShorter && line < node.dialogs.size(); ++line)
      isShorter = clone->dialogs[line].subtitles.size() < node.dialogs[line].subtitles.size();
    if (isShorter) report.AddFor(*clone, "it has fewer lines or subtitles than its original", "dialogs");
  }
}

void CheckWays(const PlayingDialogEvent& node, ContentReport& report) {
  if (node.hasAnswerOptions) {
    if (!node.answer1.answerDialog) report.Add("its left answer leads nowhere", "answer1");
    if (!node.answer2.answerDialog) report.Add("its right answer leads nowhere", "answer2");
  }
  if (node.IsLeaf() && node.transform->ChildCount() > 0)
    report.Add("a node that ends a talk must have no objects below it, or the end is never reported");
}

/// content/texts/make-talks writes the same number for each file that it has read.
std::string NumberOf(const std::string& text) {
  uint32_t number = 2166136261u;
  for (const char letter : text) number = (number ^ uint8_t(letter)) * 16777619u;
  return std::to_string(number);
}

const ContentFileRule talksAreMade(".talks", [](const std::string& path, ContentReport& report) {
  const std::string made = Content::ReadFile("AssetBundles/languages/english/Dialogs_English.xml");
  const std::string section = path.substr(path.rfind('/') + 1) + " " + NumberOf(Content::ReadFile(path));
  if (made.find("<!-- " + section + " -->") == made.npos)
    report.AddAt(path, 0, "this has changed since the talks were made: run content/texts/make-talks");
});

const ContentRule<PlayingDialogEvent> nodes([](const PlayingDialogEvent& node, ContentReport& report) {
  CheckLines(node, report);
  CheckClones(node, report);
  if (report.IsInScene()) CheckWays(node, report);
});

const ContentRule<VoiceSource> speakers([](const VoiceSource& source, ContentReport& report) {
  AllTexts();
  const std::string nameId = source.character + "-LocID";
  const auto& names = Localization::ingameTextMap;
  if (!source.character.empty() && !names.empty() && !names.contains(nameId))
    report.Add("no speaker is called so: there is no text " + Quote(nameId), "character");
});

const ContentRule<PlayingThoughtEvent> thoughts([](const PlayingThoughtEvent& event, ContentReport& report) {
  if (!report.IsInScene() || !event.thoughts.empty()) return;
  for (const LanguageTexts& texts : AllTexts()) {
    const bool hasText = std::ranges::any_of(texts.thoughts, [&](const Localization::ThoughtRow& row) {
      return event.IsNamedAfter(row.ID) && !row.Text.empty();
    });
    if (!hasText && !texts.thoughts.empty())
      report.Add("its object's name holds the ID of no thought in " + texts.language);
  }
});

}  // namespace

}  // namespace VesperinYsra
