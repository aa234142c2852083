/*
 * Switches hand-drawn page lines so that only those of the current language show. The first frame
 * and each reload event of the localization manager lead to the same method, which compares the
 * language name with its three names and, on a match, sets each line object in all the lists on or
 * off.
 */
#include <algorithm>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/services/localization/LocalizationManager.h"

namespace VesperinYsra {

/// Lines that are drawn on a page by hand, and fit the words of one language only.
class SetLinesInDiaryPage : public Component {
 public:
  using Lines = std::vector<Ref<SceneObject>>;
  Lines englishLines, frenchLines, germanLines;

  void OnCreated() override {
    if (LocalizationManager::Instance)
      LocalizationManager::Instance->ReloadText.Add(this, &SetLinesInDiaryPage::ReloadText);
  }
  void OnFirstFrame() override { ReloadText(); }

  /// In any other language they stay as they are.
  void ReloadText() {
    const LocalizationManager* texts = LocalizationManager::Instance.Get();
    if (!texts || !texts->loadUIText) return;
    Log::Info("Reloaded SetLines!");
    const std::string& language = texts->currentLanguage.name;
    for (const auto& [name, lines] :
         {std::pair{"English", &englishLines}, {"French", &frenchLines}, {"German", &germanLines}}) {
      if (language != name) continue;
      EnableDisableLineObjects(*lines);
      Log::Info(language + "!");
    }
  }

 private:
  void EnableDisableLineObjects(const Lines& enableObjs) {
    Log::Info("Enabled and disabled lines!");
    for (const Lines* lines : {&englishLines, &frenchLines, &germanLines}) {
      // Each line is looked up in the chosen list instead of being hidden first and shown later. A
      // line that stands in two lists therefore gets the same answer both times, and the order of
      // the lists does not matter.
      for (const Ref<SceneObject>& line : *lines) line->SetActive(std::ranges::count(enableObjs, line) > 0);
    }
  }
};

COMPONENT(SetLinesInDiaryPage, Component) {
  FIELD(englishLines);
  FIELD(frenchLines);
  FIELD(germanLines);
}

}  // namespace VesperinYsra
