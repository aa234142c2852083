// Entries of the debug menu that fill the diary.

#include "engine/object/TypeTable.h"
#include "game/core/saves/SaveManager.h"
#include "game/debug/menu/DebugViewItemSubmenu.h"
#include "game/debug/menu/DebugViewList.h"
#include "game/narrative/diary/Diary.h"
#include "game/narrative/diary/DiaryView.h"

namespace VesperinYsra {

/// Of all pages or collectables, found or not.
static std::vector<std::string> EntryNames(DiaryTabs tab) {
  std::vector<std::string> names;
  if (tab == DiaryTabs::Story) {
    for (const Ref<StoryPage>& page : FindDiary()->StoryTab()->allpages())
      names.push_back(page->object->name);
    return names;
  }
  for (const Ref<CollectablePage>& page : FindDiary()->CollectiblesTab()->pages) {
    for (const auto& collectable : page->collectables) names.push_back(collectable.object->name);
  }
  return names;
}

static void UnlockAndSave(DiaryTabs tab, const std::vector<std::string>& names) {
  DiaryView& view = *GraphicsManager::Instance->diaryView;
  const bool isStory = tab == DiaryTabs::Story;
  for (const std::string& name : names) isStory ? view.NewStoryEntry(name) : view.NewCollectable(name);
  isStory ? SaveManager::Instance->SaveDiary() : SaveManager::Instance->SaveCollectables();
}

class DebugViewItemDiaryEntry : public DebugViewItem {
 public:
  DiaryTabs targetTab = DiaryTabs::Story;
  std::string diaryEntryName;

  void OnInitialized() override { SetLabel(diaryEntryName); }
  void Activate() override {
    DebugViewItem::Activate();
    UnlockAndSave(targetTab, {diaryEntryName});
  }
};
COMPONENT(DebugViewItemDiaryEntry, DebugViewItem) {
  FIELD(targetTab);
  FIELD(diaryEntryName);
}

/// Lists the entries of one tab.
class DebugViewItemSubmenuDiaryTab : public DebugViewItemSubmenu {
 public:
  Ref<DebugViewItemDiaryEntry> itemTemplate;

  bool HasSubmenu() const override { return !EntryNames(Tab()).empty(); }
  void OnFirstFrame() override {
    DebugViewItemSubmenu::OnFirstFrame();
    for (const std::string& name : EntryNames(Tab())) {
      DebugViewItemDiaryEntry& entry = Add(itemTemplate, name);
      entry.targetTab = Tab();
      entry.diaryEntryName = name;
    }
  }

 private:
  virtual DiaryTabs Tab() const = 0;
};
COMPONENT(DebugViewItemSubmenuDiaryTab, DebugViewItemSubmenu) { FIELD(itemTemplate); }

class DebugViewItemSubmenuStoryPages : public DebugViewItemSubmenuDiaryTab {
  DiaryTabs Tab() const override { return DiaryTabs::Story; }
};
COMPONENT(DebugViewItemSubmenuStoryPages, DebugViewItemSubmenuDiaryTab) {}

class DebugViewItemSubmenuCollectablesPages : public DebugViewItemSubmenuDiaryTab {
  DiaryTabs Tab() const override { return DiaryTabs::Collectables; }
};
COMPONENT(DebugViewItemSubmenuCollectablesPages, DebugViewItemSubmenuDiaryTab) {}

class DebugViewItemActivateAllStoryPages : public DebugViewItem {
 public:
  void OnInitialized() override { SetLabel("Unlock all story pages"); }
  void Activate() override {
    DebugViewItem::Activate();
    UnlockAndSave(DiaryTabs::Story, EntryNames(DiaryTabs::Story));
  }
};
COMPONENT(DebugViewItemActivateAllStoryPages, DebugViewItem) {}

class DebugViewItemActivateAllCollectablePages : public DebugViewItem {
 public:
  void OnInitialized() override { SetLabel("Unlock all collectable pages"); }
  void Activate() override {
    DebugViewItem::Activate();
    const std::vector<std::string> names = EntryNames(DiaryTabs::Collectables);
    SaveManager::Instance->SetKeyValue("Collectables", int(names.size()), KeyValueData::KeyType::Meta);
    UnlockAndSave(DiaryTabs::Collectables, names);
  }
};
COMPONENT(DebugViewItemActivateAllCollectablePages, DebugViewItem) {}

class DebugViewItemToggleDiary : public DebugToggle {
  void Toggle() override { FindDiary()->isAccessible = !FindDiary()->isAccessible; }
  void ShowState() override { SetLabel(FindDiary()->isAccessible ? "Deactivate" : "Activate"); }
};
COMPONENT(DebugViewItemToggleDiary, DebugToggle) {}

}  // namespace VesperinYsra
