/*
 * Keeps a list's entries, selection and highlight. Each showing resets the selection and starts a
 * routine that, a few frames later, highlights the first entry and initialises them all. Selection
 * changes go through Select, which wraps the index and moves the highlight.
 */
#include "game/debug/menu/DebugViewList.h"

#include <algorithm>

#include "engine/object/TypeTable.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Text.h"
#include "game/debug/menu/DebugViewItem.h"

namespace VesperinYsra {

COMPONENT(DebugViewList, Component) {
  FIELD(items);
  OPERATION(SetCurrentItem);
  STATE(currentIndex);
}
COMPONENT(DebugViewScrollableList, DebugViewList) {}

namespace {

constexpr int framesBeforeInitializing = 3;  // new entries have had their first frame by then
constexpr int highlightGrowth = 10;          // of the font size
const Color highlightColor{0, 1, 0};
const Color currentBackground{0.1f, 0.1f, 0.1f};

}  // namespace

void DebugViewList::OnEnabled() {
  currentIndex = 0;
  StartRoutine(Initialize());
}

Routine DebugViewList::Initialize() {
  for (int frame = 0; frame < framesBeforeInitializing; ++frame) co_await NextFrame();
  Highlight(GetCurrentItem());
  // Loops over a copy, so an entry may change items while it is initialised. Setting parentList is
  // what lets the entry be activated.
  for (const Ref<DebugViewItem>& item : std::vector(items)) {
    item->parentList = this;
    item->OnInitialized();
  }
}

Ref<DebugViewItem> DebugViewList::GetCurrentItem() const {
  // The cast turns a negative index into a huge one, so one comparison covers both ends and the
  // empty list.
  return size_t(currentIndex) < items.size() ? items[size_t(currentIndex)] : nullptr;
}

void DebugViewList::SetCurrentItem(Ref<DebugViewItem> item) {
  const auto found = std::ranges::find(items, item);
  if (found != items.end()) Select(int(found - items.begin()));
}

void DebugViewList::Select(int index) {
  if (items.empty()) return;
  // Callers keep the index from going negative. With 5 entries, going up from 0 gives 0 + 5 - 1 =
  // 4, and going down from 4 gives 5 % 5 = 0.
  currentIndex = index % int(items.size());
  Highlight(GetCurrentItem());
}

void DebugViewList::Highlight(Ref<DebugViewItem> item) {
  // The old growth is taken back before any is added, so highlighting the same entry twice leaves
  // its size unchanged.
  if (highlighted) {
    highlighted->LabelText().fontSize -= highlightGrowth;
    highlighted->LabelText().color = Color::White();
  }
  highlighted = item;
  if (!item) return;
  item->LabelText().fontSize += highlightGrowth;
  item->LabelText().color = highlightColor;
}

void DebugViewList::SetInteraction(bool on) {
  for (const Ref<DebugViewItem>& item : items) {
    if (item && item->button) item->button->SetEnabled(on);
  }
}

void DebugViewList::MoveTo(const RectTransform& pane) {
  GetComponent<RectTransform>()->anchoredPosition = pane.anchoredPosition;
}

void DebugViewList::ShowAsCurrent(bool isCurrent) {
  GetComponentInChildren<Image>(true)->color = isCurrent ? currentBackground : Color::Black();
}

void DebugViewScrollableList::IncrementIndex() {
  DebugViewList::IncrementIndex();
  ScrollToSelection();
}

void DebugViewScrollableList::DecrementIndex() {
  DebugViewList::DecrementIndex();
  ScrollToSelection();
}

void DebugViewScrollableList::ScrollToSelection() {
  // Runs from 1 at the first entry to 0 at the last: index 1 of 5 gives 1 - 0.25 = 0.75. A single
  // entry would divide by zero, hence the check.
  const float down = items.size() > 1 ? float(currentIndex) / float(items.size() - 1) : 0;
  GetComponent<ScrollView>()->SetScrollPosition({0, 1 - down});
}

}  // namespace VesperinYsra
