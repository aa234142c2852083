// Reading the diary.

#include "engine/ui/RectTransform.h"
#include "game/narrative/diary/Diary.h"
#include "tools/play/Command.h"

namespace play {

using namespace VesperinYsra;

// For a single page, not for the whole tab.
static constexpr double longestTurn = 3;  ///< seconds

// To the first page of the tab that lies open, and from there to its last one.
static const Command leaf("leaf through", [](Play& play, const Line&) {
  play.NeedGame();
  const std::vector<Ref<Diary>> diaries = SceneObject::FindAll<Diary>();
  // The test for an empty list must come first, as the second one reads its first entry.
  if (diaries.empty() || diaries[0]->ActiveState() != DiaryState::Opened)
    throw std::runtime_error("the diary does not lie open");
  const Diary& diary = *diaries[0];
  const DiaryTab& tab = *diary.CurrentTab;
  // With pages 0 to 3 and page 2 open, it visits 1, 0, 1, 2 and 3.
  for (const int direction : {-1, 1}) {
    while (tab.IsValidPageIndex(tab.activePageIndex + direction)) {
      // Kept before the input, to tell afterwards that the page has changed.
      const int page = tab.activePageIndex;
      if (play.Device() == Device::Touch) {
        play.Tap((direction < 0 ? diary.leftPageTouchArea : diary.rightPageTouchArea)->object->Path());
      } else {
        play.Press("Horizontal", float(direction));
      }
      // A new index alone is not enough: the diary must also be open and done flipping before the
      // next input.
      play.Until(
          [&] {
            return tab.activePageIndex != page && diary.ActiveState() == DiaryState::Opened &&
                   !diary.IsFlipping();
          },
          longestTurn, "the page does not turn");
    }
  }
});

}  // namespace play
