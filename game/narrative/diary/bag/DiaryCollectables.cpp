/*
 * Hangs found things on the anchors of a page in the order they were found, and turns the pages
 * with the horizontal stick. A thing's index in unlockedCollectables decides both its page and its
 * anchor, so reordering that list or changing the number of anchors moves things to other pages.
 * Things of other pages are hidden by switching their objects off.
 */
#include <algorithm>

#include "engine/base/Log.h"
#include "engine/scene/ContentCheck.h"
#include "game/common/InputNames.h"
#include "game/narrative/diary/bag/BagTab.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

/// A panel with pages, on which things take the next free place as they are found.
class DiaryCollectables : public SteeredBagTab {
 public:
  Ref<Image> diaryOpen, diaryClosed;
  std::vector<Ref<Transform>> pageAnchors;  ///< the places of one page
  std::vector<Ref<SceneObject>> allCollectables, unlockedCollectables;
  int currentPageCounter = 1, pageCount = 1;  ///< pages count from 1

  void Activate() override { activated = true; }
  void Deactivate() override { activated = false; }
  void TransitonInJoin(bool) override {
    diaryOpen->color = Color::White();
    FadeAlpha(diaryOpen, 1, false);
  }
  void TransitionOutSeparate(bool animate) override { FadeAlpha(diaryOpen, 0, animate); }

  void UnlockCollectable(const std::string& collectableName);
  void SetCurrentPage(int pageNumber);
  std::vector<std::string> GetUnlockedCollectables() const;

  void OnFrame() override;
};

COMPONENT(DiaryCollectables, SteeredBagTab) {
  FIELD(diaryOpen);
  FIELD(diaryClosed);
  FIELD(pageAnchors);
  FIELD(allCollectables);
  FIELD(unlockedCollectables);
  OPERATION(UnlockCollectable);
  OPERATION(SetCurrentPage);
  STATE(currentPageCounter);
  STATE(pageCount);
  STATE(GetUnlockedCollectables);
}

static const ContentRule<DiaryCollectables> hasPlaces([](const DiaryCollectables& self,
                                                         ContentReport& report) {
  // The number of anchors is the number of places on a page and is used as a divisor, which is why
  // the methods below also return early without any.
  if (self.pageAnchors.empty()) report.Add("it needs at least one of pageAnchors");
});

void DiaryCollectables::UnlockCollectable(const std::string& collectableName) {
  const auto found = std::ranges::find(allCollectables, collectableName,
                                       [](const Ref<SceneObject>& each) { return each->name; });
  if (found == allCollectables.end()) return Log::Warning("WRONG DIARY PAGE ID!", this);
  if (pageAnchors.empty()) return;
  if (!std::ranges::count(unlockedCollectables, *found)) unlockedCollectables.push_back(*found);
  // With four anchors, the sixth thing has index 5: it goes to anchor 5 % 4 = 1 on page 5 / 4 + 1
  // = 2.
  const size_t last = unlockedCollectables.size() - 1;
  Transform& placed = (*found)->GetTransform();
  placed.SetParent(pageAnchors[last % pageAnchors.size()].Get(), false);
  placed.SetLocalPosition({});
  // Turns to the last page, so the new thing is in view.
  currentPageCounter = pageCount = int(last / pageAnchors.size()) + 1;
  SetCurrentPage(pageCount);
}

// Only switches the objects; currentPageCounter is set by the callers.
void DiaryCollectables::SetCurrentPage(int pageNumber) {
  if (pageAnchors.empty()) return;
  for (size_t i = 0; i < unlockedCollectables.size(); ++i)
    unlockedCollectables[i]->SetActive(pageNumber == int(i / pageAnchors.size()) + 1);
}

std::vector<std::string> DiaryCollectables::GetUnlockedCollectables() const {
  std::vector<std::string> names;
  for (const Ref<SceneObject>& collectable : unlockedCollectables) names.push_back(collectable->name);
  return names;
}

void DiaryCollectables::OnFrame() {
  if (!activated) return;
  const float push =
      InputManager::Instance->GetAxis(InputNames::horizontal, InputManager::InputType::Gameplay);
  if (!WantsStep({push, 0})) return;
  // WantsStep has let through only pushes of at least the threshold either way, so anything below
  // the positive threshold is a push to the left. The clamp holds the first and last page.
  const int page = std::clamp(currentPageCounter + (push < thresholdZone ? -1 : 1), 1, pageCount);
  // The exchange stores the new page and gives back the old one, so objects are switched only when
  // the page really changed.
  if (page != std::exchange(currentPageCounter, page)) SetCurrentPage(page);
  WaitBeforeNextStep();
}

}  // namespace VesperinYsra
