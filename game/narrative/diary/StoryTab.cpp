/*
 * Finds story pages by object name, sets their unlocked, bookmarked and read flags, and poses
 * their bookmarks around the open page. The flags live on the pages, while the showing code works
 * by index on unlockedPages. Init has to find at least one page before the empty page is shown or
 * hidden, because that job falls to the first of them.
 */
#include "game/narrative/diary/StoryTab.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/ui/Text.h"

namespace VesperinYsra {

COMPONENT(StoryTab, DiaryTab) {
  STATE(GetActiveEntryName);
  STATE(UnlockedCount);
}

using State = Bookmark::State;

void StoryTab::Init() { pages = GetComponentsInChildren<StoryPage>(true); }

Ref<StoryPage> StoryTab::FindOrLog(const std::string& pageName) const {
  const Ref<StoryPage> page = GetPage(pageName);
  if (!page) Log::Warning("Missing page... " + pageName, this);
  return page;
}

// --- Entries

void StoryTab::UnlockEntry(const std::string& entryName) {
  const Ref<StoryPage> page = FindOrLog(entryName);
  if (!page) return;
  CurrentPage = page;
  page->unlocked = true;
  HasUnreadItems = true;
}

void StoryTab::UnlockBookmark(const std::string& entryName) {
  const Ref<StoryPage> page = FindOrLog(entryName);
  if (!page) return;
  // A bookmark also unlocks its page and raises the unread mark, just as a plain entry does.
  UnlockEntry(entryName);
  page->isBookmarked = true;
  page->SetBookmarkContentUnlocked(true);
}

void StoryTab::RemoveBookmark(const std::string& entryName) {
  const Ref<StoryPage> page = FindOrLog(entryName);
  if (!page) return;
  CurrentPage = page;
  // Only the flag is dropped; bookmark content that was unlocked stays so until ResetEntries or
  // LoadEntry changes it.
  page->isBookmarked = false;
}

void StoryTab::ResetEntries() {
  for (const Ref<StoryPage>& page : pages) {
    page->unlocked = page->isBookmarked = page->isRead = false;
    page->SetBookmarkContentUnlocked(false);
  }
  unlockedPages.clear();
  HasUnreadItems = false;
}

void StoryTab::LoadEntry(const std::string& pageName, bool isUnlocked, bool isBookmarked,
                         bool bookmarkContentUnlocked, bool isRead) {
  const Ref<StoryPage> page = FindOrLog(pageName);
  if (!page) return;
  // Sets the given flags and nothing else: unlike UnlockEntry, it neither moves CurrentPage nor
  // marks anything unread.
  page->unlocked = isUnlocked;
  page->isBookmarked = isBookmarked;
  page->SetBookmarkContentUnlocked(bookmarkContentUnlocked);
  page->isRead = isRead;
}

// --- Showing

void StoryTab::OpenTab() {
  PagedTab::OpenTab();
  for (int index = 0; index < UnlockedCount(); ++index) {
    StoryPage& page = *unlockedPages[size_t(index)];
    // With four unlocked pages and index 2 open, pages 0 and 1 get Visible and Hidden, page 2 gets
    // Hidden and Focused, and page 3 gets Hidden and Visible.
    if (index < activePageIndex) {
      page.SetupBookmarks(State::Visible, State::Hidden);
    } else {
      page.SetupBookmarks(State::Hidden, index == activePageIndex ? State::Focused : State::Visible);
    }
  }
}

void StoryTab::ShowPage(int delta) {
  const bool isForward = delta > 0;
  const auto onSide = [](bool isThatSide, State state) { return isThatSide ? state : State::Hidden; };
  // Has to come before the base call, while CurrentPage is still the page being left. Going
  // forward, that page gets Visible and Hidden, and the page that follows gets Hidden and Focused,
  // the same pose that OpenTab gives.
  if (IsValidPageIndex(activePageIndex))
    CurrentPage->AnimateBookmarks(onSide(isForward, State::Visible), onSide(!isForward, State::Visible));
  PagedTab::ShowPage(delta);
  CurrentPage->AnimateBookmarks(onSide(!isForward, State::Focused), onSide(isForward, State::Focused));
}

void StoryTab::SetEmptyPageShown(bool isShown) {
  isShown ? pages.front()->ShowEmpty() : pages.front()->HideEmpty();
}

std::string StoryTab::GetActiveEntryName() const {
  return IsValidPageIndex(activePageIndex) ? unlockedPages[size_t(activePageIndex)]->object->name : "";
}

}  // namespace VesperinYsra
