/*
 * Keeps the diary's album: which collectables are unlocked and which pages are read. Init gathers
 * the pages and maps the name of each collectable's object to its entry, so it has to run before
 * entries are unlocked or loaded by name. UnlockEntry also marks page and tab unread, while
 * LoadEntry and LoadPage set just the one flag.
 */
#include "game/narrative/diary/CollectablesTab.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"

namespace VesperinYsra {

COMPONENT(CollectablesTab, DiaryTab) {
  STATE(UnlockedCount);
  STATE(GetUnlockedEntries);
}

void CollectablesTab::Init() {
  pages = GetComponentsInChildren<CollectablePage>(true);
  // The map points into the pages' own lists, so these must not grow or be rebuilt afterwards.
  for (const Ref<CollectablePage>& page : pages) {
    page->Initialize();
    for (CollectablePage::Collectable& collectable : page->collectables) {
      const std::string& name = collectable.object->name;
      // emplace keeps the first of two equal names; the second cannot be found by name.
      if (!collectableMap.emplace(name, &collectable).second)
        Log::Error("The collectable map already contains a collectable with the name " + name, this);
    }
  }
}

CollectablePage::Collectable* CollectablesTab::FindOrLog(const std::string& entryName) const {
  const auto found = collectableMap.find(entryName);
  if (found != collectableMap.end()) return found->second;
  Log::Warning("Missing collectable... " + entryName, this);
  return nullptr;
}

void CollectablesTab::UnlockEntry(const std::string& entryName) {
  CollectablePage::Collectable* collectable = FindOrLog(entryName);
  if (!collectable) return;
  collectable->Unlocked = true;
  CurrentPage = collectable->page;
  CurrentPage->isRead = false;
  HasUnreadItems = true;
}

std::vector<std::string> CollectablesTab::GetUnlockedEntries() const {
  std::vector<std::string> names;
  for (const Ref<CollectablePage>& page : pages)
    std::ranges::move(page->GetUnlockedCollectables(), std::back_inserter(names));
  return names;
}

void CollectablesTab::ResetEntries() {
  for (const Ref<CollectablePage>& page : pages) {
    // Only flags and the list of unlocked pages are reset. The map stays, so entries can be loaded
    // again without another Init.
    page->isRead = false;
    for (CollectablePage::Collectable& collectable : page->collectables) collectable.Unlocked = false;
  }
  unlockedPages.clear();
  HasUnreadItems = false;
}

void CollectablesTab::LoadEntry(const std::string& entryName) {
  if (CollectablePage::Collectable* collectable = FindOrLog(entryName)) collectable->Unlocked = true;
}

void CollectablesTab::LoadPage(const std::string& pageName, bool isRead) {
  const Ref<CollectablePage> page = GetPage(pageName);
  if (!page) return Log::Error("Page not found: " + pageName, this);
  page->isRead = isRead;
}

void CollectablesTab::OpenTab() {
  for (const Ref<CollectablePage>& page : pages) page->SetupPage();
  PagedTab::OpenTab();
}

}  // namespace VesperinYsra
