/*
 * Gives menu entries their common behaviour: a label, a short bold flash and, on phones, a touch
 * button. Menu input and touch both go through ActivateWhenReady, which lets Activate run only
 * after the list has set parentList; subclasses add their effect to the flash.
 */
#include "game/debug/menu/DebugViewItem.h"

#include "engine/object/TypeTable.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Text.h"
#include "game/core/platforms/GamePlatform.h"
#include "game/debug/menu/DebugManager.h"
#include "game/debug/menu/DebugViewList.h"

namespace VesperinYsra {

static constexpr float flashTime = 0.1f;  // scaled seconds

COMPONENT(DebugViewItem, Component) { OPERATION(Activate); }
COMPONENT(DebugToggle, DebugViewItem) {}

Text& DebugViewItem::LabelText() const { return *GetComponent<Text>(); }
const std::string& DebugViewItem::Label() const { return LabelText().text; }
void DebugViewItem::SetLabel(std::string label) { LabelText().text = std::move(label); }

// An entry that closes its list ends its own flash half-way.
void DebugViewItem::OnEnabled() { LabelText().fontStyle = FontStyle::Normal; }

void DebugViewItem::OnFirstFrame() {
  if (!GamePlatform::IsMobilePlatform()) return;
  button = GetComponent<Button>();
  // A submenu runs this again whenever it refills itself, so a button found here ends it before a
  // second handler would activate the entry twice per touch.
  if (button) return;
  button = object->AddComponent<Button>();
  button->Clicked.Add(this, &DebugViewItem::ActivateWhenReady);
}

void DebugViewItem::ActivateWhenReady() {
  if (parentList) Activate();
}

void DebugViewItem::Activate() { StartRoutine(AnimateSelection()); }

Routine DebugViewItem::AnimateSelection() {
  LabelText().fontStyle = FontStyle::Bold;
  co_await Seconds(flashTime);
  LabelText().fontStyle = FontStyle::Normal;
}

void DebugToggle::Activate() {
  DebugViewItem::Activate();
  // The state is shown after the change, so the label tells the new value.
  Toggle();
  ShowState();
}

/// The first entry of a sub list.
class DebugViewItemReturnToPreviousDebugMenu : public DebugViewItem {
 public:
  void Activate() override {
    // The flash starts first, while the list is still active; going back deactivates it.
    DebugViewItem::Activate();
    DebugManager::Instance->ReturnToPreviousMenu();
  }
};
COMPONENT(DebugViewItemReturnToPreviousDebugMenu, DebugViewItem) {}

}  // namespace VesperinYsra
