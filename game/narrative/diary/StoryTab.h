#pragma once

#include "game/narrative/diary/DiaryTab.h"

namespace VesperinYsra {

/// Ysra's account of the night. The story unlocks its pages by name; an unknown name is logged.
class StoryTab : public PagedTab<StoryPage> {
 public:
  void Init();
  const Pages& allpages() const { return pages; }

  // Each makes its page the current one.
  void UnlockEntry(const std::string& entryName) override;
  void UnlockBookmark(const std::string& entryName);
  void RemoveBookmark(const std::string& entryName);

  void ResetEntries();
  void LoadEntry(const std::string& pageName, bool isUnlocked, bool isBookmarked,
                 bool bookmarkContentUnlocked, bool isRead);

  void OpenTab() override;
  void ShowPage(int delta) override;
  std::string GetActiveEntryName() const override;

 private:
  void SetEmptyPageShown(bool isShown) override;
  Ref<StoryPage> FindOrLog(const std::string& pageName) const;
};

}  // namespace VesperinYsra
