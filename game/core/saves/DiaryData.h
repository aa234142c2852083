#pragma once

#include <string>
#include <vector>

#include "engine/object/Ref.h"

namespace VesperinYsra {

class CollectablePage;
class Diary;
class StoryPage;

/// The diary of the overlay, or none.
engine::Ref<Diary> FindDiary();

/// What a profile's diary holds, and where it was open.
class DiaryData {
 public:
  struct StoryPageData {
    std::string name;
    bool isUnlocked = false;
    bool isBookmarked = false;
    bool bookmarkContentUnlocked = false;
    bool isRead = false;
  };
  struct CollectablesPageData {
    std::string name;
    bool isRead = false;
    std::vector<std::string> unlockedCollectables;
  };

  std::string activeTab;  ///< "Story", "Collectables" or ""
  std::string currentStoryPage;
  std::string currentCollectablePage;
  std::vector<StoryPageData> storyPageDataList;
  std::vector<CollectablesPageData> collectablePageDataList;

  void SaveStoryPages(const std::vector<engine::Ref<StoryPage>>& pages);
  void SaveCollectablesPages(const std::vector<engine::Ref<CollectablePage>>& pages);
  /// Into the diary of the overlay, which forgets what it held.
  void LoadStoryPages() const;
  void LoadCollectablesPages() const;
};

}  // namespace VesperinYsra
