// Entries of the debug menu that choose which talks can be skipped.

#include "engine/object/TypeTable.h"
#include "game/debug/menu/DebugViewItemSubmenu.h"
#include "game/debug/menu/DebugViewList.h"
#include "game/narrative/dialogue/DialogManager.h"

namespace VesperinYsra {

using Skippable = DialogManager::SkippableDialogueBehaviour;

class DebugViewItemSetSkippableDialogue : public DebugViewItem {
 public:
  Skippable skipDialogueSetting = Skippable::Normal;

  void Activate() override {
    DebugViewItem::Activate();
    DialogManager::Instance->skipDialogueBehaviour = skipDialogueSetting;
  }
};
COMPONENT(DebugViewItemSetSkippableDialogue, DebugViewItem) { FIELD(skipDialogueSetting); }

class DebugViewItemSubmenuSkippableDialogue : public DebugViewItemSubmenu {
 public:
  Ref<DebugViewItemSetSkippableDialogue> itemTemplate;

  void OnFirstFrame() override {
    DebugViewItemSubmenu::OnFirstFrame();
    Add(itemTemplate, "Normal").skipDialogueSetting = Skippable::Normal;
    Add(itemTemplate, "AllSkippable").skipDialogueSetting = Skippable::AllSkippable;
    Add(itemTemplate, "AllNonSkippable").skipDialogueSetting = Skippable::AllNonSkippable;
  }
};
COMPONENT(DebugViewItemSubmenuSkippableDialogue, DebugViewItemSubmenu) { FIELD(itemTemplate); }

}  // namespace VesperinYsra
