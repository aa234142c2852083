/*
 * Copies the diary's pages between the live overlay and the plain records that a save holds.
 * Saving rebuilds a record list from the pages it is given. Loading looks the diary up through the
 * overlay, empties the matching tab and replays the records into it, in the order in which they
 * were saved.
 */
#include "game/core/saves/DiaryData.h"

#include "engine/object/TypeTable.h"
#include "game/narrative/diary/Diary.h"
#include "game/narrative/diary/DiaryView.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

RECORD(DiaryData::StoryPageData) {
  FIELD(name);
  FIELD(isUnlocked);
  FIELD(isBookmarked);
  FIELD(bookmarkContentUnlocked);
  FIELD(isRead);
}

RECORD(DiaryData::CollectablesPageData) {
  FIELD(name);
  FIELD(isRead);
  FIELD(unlockedCollectables);
}

RECORD(DiaryData) {
  FIELD(activeTab);
  FIELD(currentStoryPage);
  FIELD(currentCollectablePage);
  FIELD(storyPageDataList);
  FIELD(collectablePageDataList);
}

// Null while the overlay or its diary view does not exist. Both load methods then return early and
// leave their records untouched.
Ref<Diary> FindDiary() {
  const GraphicsManager* overlay = GraphicsManager::Instance.Get();
  return overlay && overlay->diaryView ? overlay->diaryView->diary : nullptr;
}

void DiaryData::SaveStoryPages(const std::vector<Ref<StoryPage>>& pages) {
  storyPageDataList.clear();
  for (const Ref<StoryPage>& page : pages) {
    // Filled by position, so the order must follow the fields of StoryPageData. Four bools stand
    // in a row, and a swapped pair would still compile.
    storyPageDataList.push_back({page->object->name, page->unlocked, page->isBookmarked,
                                 page->BookmarkContentUnlocked(), page->isRead});
  }
}

void DiaryData::SaveCollectablesPages(const std::vector<Ref<CollectablePage>>& pages) {
  collectablePageDataList.clear();
  for (const Ref<CollectablePage>& page : pages) {
    CollectablesPageData& data = collectablePageDataList.emplace_back();
    data.name = page->object->name;
    data.isRead = page->isRead;
    data.unlockedCollectables = page->GetUnlockedCollectables();
  }
}

void DiaryData::LoadStoryPages() const {
  const Ref<Diary> diary = FindDiary();
  const Ref<StoryTab> tab = diary ? diary->StoryTab() : nullptr;
  if (!tab) return;
  // Runs even when the list is empty, so a profile without story pages does not show those of the
  // profile loaded before.
  tab->ResetEntries();
  for (const StoryPageData& page : storyPageDataList) {
    tab->LoadEntry(page.name, page.isUnlocked, page.isBookmarked, page.bookmarkContentUnlocked, page.isRead);
  }
}

void DiaryData::LoadCollectablesPages() const {
  const Ref<Diary> diary = FindDiary();
  const Ref<CollectablesTab> tab = diary ? diary->CollectiblesTab() : nullptr;
  if (!tab) return;
  tab->ResetEntries();
  for (const CollectablesPageData& page : collectablePageDataList) {
    tab->LoadPage(page.name, page.isRead);
    // LoadEntry gets only the collectable's name, without the page it was stored under.
    for (const std::string& collectable : page.unlockedCollectables) tab->LoadEntry(collectable);
  }
}

}  // namespace VesperinYsra
