#pragma once

#include <vector>

#include "game/common/Engine.h"

namespace engine {
class RectTransform;
}

namespace VesperinYsra {

class DebugViewItem;

/// A list of the debug menu, with its selection. It shows while its object is active.
class DebugViewList : public Component {
 public:
  // Both wrap around.
  virtual void IncrementIndex() { Select(currentIndex + 1); }
  virtual void DecrementIndex() { Select(currentIndex + int(items.size()) - 1); }
  void SetCurrentItem(Ref<DebugViewItem> item);
  Ref<DebugViewItem> GetCurrentItem() const;  ///< none in an empty list

  // The entries' touch buttons, on phones.
  void EnableInteraction() { SetInteraction(true); }
  void DisableInteraction() { SetInteraction(false); }

  void MoveTo(const RectTransform& pane);
  void ShowAsCurrent(bool isCurrent);  ///< by the colour of its background

  std::vector<Ref<DebugViewItem>> items;
  int currentIndex = 0;
  Ref<DebugViewList> previousList;  ///< one level up

  void OnEnabled() override;
  void OnDisabled() override { Highlight(nullptr); }

 private:
  Routine Initialize();
  void Select(int index);
  void Highlight(Ref<DebugViewItem> item);
  void SetInteraction(bool on);

  Ref<DebugViewItem> highlighted;
};

/// Keeps its selection in sight. Its object has a scroll view.
class DebugViewScrollableList : public DebugViewList {
 public:
  void IncrementIndex() override;
  void DecrementIndex() override;

 private:
  void ScrollToSelection();
};

}  // namespace VesperinYsra
