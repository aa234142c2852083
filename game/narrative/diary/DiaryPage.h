#pragma once

#include <string>
#include <vector>

#include "game/narrative/diary/Bookmark.h"

namespace VesperinYsra {

class EventAction;

/// One spread of the book. Scripts and saves know it by the name of its object. It counts as read when it has
/// lain open for long enough.
class DiaryPage : public Component {
 public:
  float readTime = 2;  ///< seconds
  Postit postit;
  Ref<EventAction> onShowPageUnread, onPageRead;  ///< they set the look of the post-it

  bool isRead = false;
  bool isReading = false;
  float currentReadTime = 0;

  virtual bool IsUnlocked() const = 0;
  virtual void InitializePostit();
  void Show() { object->SetActive(true); }
  /// With `hideAll`, its markers go too.
  virtual void Hide(bool hideAll);

  void StartRead();
  void StopRead() { isReading = false; }
  float ReadProgress() const { return currentReadTime / readTime; }
  void MarkAsRead();

  void OnFrame() override;

 protected:
  virtual void RecordAsRead() = 0;
};

/// A page of Ysra's story. It can carry a bookmark, which shows on the side of the book where the page lies.
class StoryPage : public DiaryPage {
 public:
  Ref<SceneObject> bookmarkContent;
  Bookmark LeftBookmark, RightBookmark;

  bool unlocked = false;
  bool isBookmarked = false;

  bool IsUnlocked() const override { return unlocked; }
  bool BookmarkContentUnlocked() const { return bookmarkContentUnlocked; }
  /// Locking does not hide what is already shown.
  void SetBookmarkContentUnlocked(bool isUnlocked);
  void InitializePostit() override;
  void Hide(bool hideAll) override;

  /// Without motion.
  void SetupBookmarks(Bookmark::State left, Bookmark::State right);
  void AnimateBookmarks(Bookmark::State left, Bookmark::State right);
  /// For a turn away from this page, backward when `delta` is negative.
  void UpdateBookmarks(int delta);

  /// The first page stands in for a book with nothing in it.
  void ShowEmpty() { SetEmpty(true); }
  void HideEmpty() { SetEmpty(false); }

 private:
  void RecordAsRead() override;
  void SetEmpty(bool isEmpty);

  bool bookmarkContentUnlocked = false;
};

/// A page of things that were found. Each direct child is one of them, known by its name.
class CollectablePage : public DiaryPage {
 public:
  struct Collectable {
    Ref<SceneObject> object;
    Ref<CollectablePage> page;
    bool Unlocked = false;
  };

  std::vector<Collectable> collectables;

  void Initialize();
  /// Shows those that were found, and only those.
  void SetupPage();
  bool IsUnlocked() const override;
  std::vector<std::string> GetUnlockedCollectables() const;

 private:
  void RecordAsRead() override;
};

}  // namespace VesperinYsra
