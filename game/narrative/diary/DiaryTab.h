#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "game/narrative/diary/DiaryPage.h"

namespace engine {
class Text;
}

namespace VesperinYsra {

/// One of the parts of the diary, as the book sees it.
class DiaryTab : public Component {
 public:
  Ref<Text> titleText;
  int activePageIndex = 0;  ///< among the unlocked pages; -1 when the current page is none of them
  bool IsOpen = false;
  bool HasUnreadItems = false;

  virtual void OpenTab() {}
  virtual void CloseTab() {}
  virtual void UnlockEntry(const std::string& /*entryName*/) {}
  virtual void LoadCurrentPage(const std::string& /*pageName*/) {}
  /// A turn by -1 or 1 begins: until UpdatePages, both pages show.
  virtual void ShowPage(int /*delta*/) {}
  virtual std::string GetActiveEntryName() const { return ""; }
  virtual std::vector<std::string> GetUnlockedEntries() const { return {}; }
  virtual bool IsValidPageIndex(int /*index*/) const { return false; }
  virtual void UpdatePages() {}
  virtual void ResetPostits() {}
  /// Of the current page, if there is one.
  virtual void StartRead() {}
  virtual void StopRead() {}
};

/// What both tabs do with the pages below them.
template <class Page>
class PagedTab : public DiaryTab {
 public:
  using Pages = std::vector<Ref<Page>>;

  Pages pages;          ///< all, in the order of the book
  Pages unlockedPages;  ///< as they were when the tab was opened
  Ref<Page> CurrentPage;

  bool HasPreviousPage() const { return activePageIndex > 0; }
  bool HasNextPage() const { return activePageIndex < UnlockedCount() - 1; }
  int UnlockedCount() const { return int(unlockedPages.size()); }
  bool IsValidPageIndex(int index) const override { return index >= 0 && index < UnlockedCount(); }

  Ref<Page> GetPage(const std::string& pageName) const {
    const auto found =
        std::ranges::find(pages, pageName, [](const Ref<Page>& page) { return page->object->name; });
    return found == pages.end() ? nullptr : *found;
  }
  Pages GetUnlockedPages() const {
    Pages unlocked = pages;
    std::erase_if(unlocked, [](const Ref<Page>& page) { return !page->IsUnlocked(); });
    return unlocked;
  }
  void LoadCurrentPage(const std::string& pageName) override {
    CurrentPage = GetPage(pageName);
    CollectUnlockedPages();
  }

  void OpenTab() override {
    IsOpen = true;
    CollectUnlockedPages();
    // A save from before the first checkpoint names no current page.
    if (activePageIndex < 0 && !unlockedPages.empty()) LoadCurrentPage(unlockedPages.back()->object->name);
    if (unlockedPages.empty() && !pages.empty()) SetEmptyPageShown(true);
    for (const Ref<Page>& page : unlockedPages) {
      page->InitializePostit();
      page->postit.AnimateState(page == CurrentPage ? Bookmark::State::Focused : Bookmark::State::Visible);
      if (page == CurrentPage) page->Show();
    }
  }
  void CloseTab() override {
    if (!unlockedPages.empty()) UpdateUnread();
    if (unlockedPages.empty() && !pages.empty()) SetEmptyPageShown(false);
    for (const Ref<Page>& page : unlockedPages) page->Hide(true);
    IsOpen = false;
  }
  void ShowPage(int delta) override {
    const Ref<Page> next = unlockedPages.at(size_t(activePageIndex + delta));
    if (IsValidPageIndex(activePageIndex)) CurrentPage->postit.Show();
    next->postit.Focus();
    next->Show();
    if (IsValidPageIndex(activePageIndex - delta))
      unlockedPages[size_t(activePageIndex - delta)]->Hide(false);
    activePageIndex += delta;
    CurrentPage = next;
  }
  void UpdatePages() override {
    for (int index = 0; index < UnlockedCount(); ++index) {
      if (index != activePageIndex) unlockedPages[size_t(index)]->Hide(false);
    }
  }
  void ResetPostits() override {
    for (const Ref<Page>& page : unlockedPages) page->postit.SetState(Bookmark::State::Hidden);
  }
  void StartRead() override {
    if (CurrentPage && CurrentPage->IsUnlocked()) CurrentPage->StartRead();
  }
  void StopRead() override {
    if (CurrentPage) CurrentPage->StopRead();
  }

 protected:
  /// The first page, while none is unlocked.
  virtual void SetEmptyPageShown(bool isShown) = 0;

 private:
  void CollectUnlockedPages() {
    unlockedPages = GetUnlockedPages();
    UpdateUnread();
    const auto current = std::ranges::find(unlockedPages, CurrentPage);
    activePageIndex = current == unlockedPages.end() ? -1 : int(current - unlockedPages.begin());
  }
  void UpdateUnread() {
    HasUnreadItems = std::ranges::any_of(unlockedPages, [](const Ref<Page>& page) { return !page->isRead; });
  }
};

}  // namespace VesperinYsra
