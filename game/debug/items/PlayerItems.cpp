// Entries of the debug menu for what the player has, and how she is steered.

#include "engine/input/Input.h"
#include "engine/object/TypeTable.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/debug/menu/DebugManager.h"
#include "game/debug/menu/DebugViewItemSubmenu.h"
#include "game/debug/menu/DebugViewList.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/Wings.h"
#include "game/services/input/InputManager.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

static PlayerBehaviour* PlayerInLevel() {
  return SceneLoadingManager::IsInMainMenu() ? nullptr : PlayerBehaviour::Instance.Get();
}

class DebugViewEmptyOrFillZuvi : public DebugViewItem {
 public:
  void Activate() override {
    DebugViewItem::Activate();
    const PlayerBehaviour* player = PlayerInLevel();
    if (!player) return;
    if (IsFull(*player)) {
      player->zuvi->EmptyZuvi();
    } else {
      player->zuvi->FillZuvi();
    }
  }
  void OnFrame() override {
    if (const PlayerBehaviour* player = PlayerInLevel())
      SetLabel(IsFull(*player) ? "Empty Zuvi" : "Fill Zuvi");
  }

 private:
  static bool IsFull(const PlayerBehaviour& player) {
    return player.zuvi->animaAmount == Zuvi::AnimaAmount::Full;
  }
};
COMPONENT(DebugViewEmptyOrFillZuvi, DebugViewItem) {}

class DebugViewEnableDisableWings : public DebugViewItem {
 public:
  void Activate() override {
    DebugViewItem::Activate();
    if (const PlayerBehaviour* player = PlayerInLevel()) player->wings->hasWings = !player->wings->hasWings;
  }
  void OnFrame() override {
    if (const PlayerBehaviour* player = PlayerInLevel())
      SetLabel(player->wings->hasWings ? "Disable Wings" : "Enable Wings");
  }
};
COMPONENT(DebugViewEnableDisableWings, DebugViewItem) {}

class DebugViewItemLoadControlScheme : public DebugViewItem {
 public:
  int controlSchemeIndex = 0;

  void Activate() override {
    DebugViewItem::Activate();
    DebugManager::Instance->CloseMenu();
    InputManager::Instance->SwitchPlayerControlScheme(controlSchemeIndex, false);
  }
  void OnFrame() override {
    const InputPlayer& player = Input::Player(controlSchemeIndex);
    SetLabel(player.name + (&player == &InputManager::Instance->playerInput() ? " X" : ""));
  }
};
COMPONENT(DebugViewItemLoadControlScheme, DebugViewItem) { FIELD(controlSchemeIndex); }

class DebugViewItemSubmenuControlSchemes : public DebugViewItemSubmenu {
 public:
  Ref<DebugViewItemLoadControlScheme> itemTemplate;

  void OnFirstFrame() override {
    DebugViewItemSubmenu::OnFirstFrame();
    for (const auto& player : Input::Players())
      Add(itemTemplate, player->name).controlSchemeIndex = player->id;
  }
};
COMPONENT(DebugViewItemSubmenuControlSchemes, DebugViewItemSubmenu) { FIELD(itemTemplate); }

}  // namespace VesperinYsra
