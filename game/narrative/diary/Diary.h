#pragma once

#include <string>
#include <vector>

#include "game/common/Engine.h"

namespace VesperinYsra {

enum class DiaryTabs { Story = 0, Collectables = 1 };

class StoryPage : public Component {
 public:
  bool unlocked = false, isBookmarked = false, BookmarkContentUnlocked = false, isRead = false;
};

class CollectablePage : public Component {
 public:
  struct Collectable {
    Ref<SceneObject> object;
    bool Unlocked = false;
  };
  bool IsRead = false;
  std::vector<Collectable> collectables;
};

class DiaryTab : public Component {
 public:
  virtual void LoadCurrentPage(const std::string&) {}
};

class StoryTab : public DiaryTab {
 public:
  Ref<StoryPage> CurrentPage;
  std::vector<Ref<StoryPage>> GetUnlockedPages() const { return {}; }
  void ResetEntries() {}
  void LoadEntry(const std::string&, bool, bool, bool, bool) {}
};

class CollectablesTab : public DiaryTab {
 public:
  Ref<CollectablePage> CurrentPage;
  std::vector<Ref<CollectablePage>> GetUnlockedPages() const { return {}; }
  void ResetEntries() {}
  void LoadPage(const std::string&, bool) {}
  void LoadEntry(const std::string&) {}
};

/// The book with its tabs.
class Diary : public Component {
 public:
  Ref<DiaryTab> CurrentTab;

  bool IsPaused = false;
  void Pause() {}
  void UnPause() {}
  Ref<StoryTab> GetStoryTab() const { return nullptr; }
  Ref<CollectablesTab> GetCollectiblesTab() const { return nullptr; }
  Ref<DiaryTab> GetTab(DiaryTabs) const { return nullptr; }
  void SetCurrentTab(Ref<DiaryTab> tab) { CurrentTab = tab; }
};

}  // namespace VesperinYsra
