#pragma once

#include <map>

#include "game/narrative/diary/DiaryTab.h"

namespace VesperinYsra {

/// The album of what she found. A page is there once one of its things is.
class CollectablesTab : public PagedTab<CollectablePage> {
 public:
  void Init();

  /// Its page becomes unread, and the current one.
  void UnlockEntry(const std::string& entryName) override;
  std::vector<std::string> GetUnlockedEntries() const override;

  void ResetEntries();
  void LoadEntry(const std::string& entryName);
  void LoadPage(const std::string& pageName, bool isRead);

  void OpenTab() override;

 private:
  void SetEmptyPageShown(bool isShown) override { pages.front()->object->SetActive(isShown); }
  CollectablePage::Collectable* FindOrLog(const std::string& entryName) const;

  std::map<std::string, CollectablePage::Collectable*> collectableMap;  ///< into the lists of the pages
};

}  // namespace VesperinYsra
