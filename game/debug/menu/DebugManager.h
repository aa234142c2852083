#pragma once

#include <string>
#include <vector>

#include "game/common/Engine.h"

namespace engine {
class Button;
class RectTransform;
}  // namespace engine

namespace VesperinYsra {

namespace GameFlow {
class KeysAsset;
}
class DebugViewItem;
class DebugViewList;
class MainMenuView;
class PlayerBehaviour;

/// Owns debug mode and drives the debug menu: a chain of lists, of which the last two show.
class DebugManager : public Component {
 public:
  static inline Ref<DebugManager> Instance;
  static inline Global<bool> startsActive;  ///< the command line asked for debug mode

  static bool InDebugMode() { return Instance && Instance->isActive; }
  /// Also switches the printing of info lines.
  void SetIsActive(bool active);

  bool IsMenuOpen() const;
  void ToggleDebugMenu();
  /// The start screen's menu takes input again, unless a load follows.
  void CloseMenu(bool loadFollows = false);
  void ExpandNextMenu();
  void ReturnToPreviousMenu();
  std::string SelectedLabel() const;  ///< empty while the menu is closed

  Ref<GameFlow::KeysAsset> keyVariables;
  bool isActive = true;     ///< debug mode
  int screenshotIndex = 1;  ///< the first number to try
  bool canBeActivatedWithCheatcode = true;
  Ref<DebugViewList> mainList;
  Ref<RectTransform> leftPane, rightPane;  ///< siblings of the lists, with the same anchors
  Ref<DebugViewList> currentList;          ///< none while the menu is closed
  std::vector<SceneName> scenes;           ///< offered to be loaded
  int screenshotResolutionSize = 1;
  Ref<Button> toggleDebugMenuButton;  ///< a sibling of the touch controls
  Ref<DebugViewItem> returnItemTemplate;

  void OnCreated() override;
  void OnFrame() override;

 private:
  static constexpr float k_debugCheatCodeTimeWindow = 0.5f;  ///< unscaled seconds between two inputs

  void ListenForDebugMenuActivation();
  void ListenForDebugCode(int codeIndex);
  void TakeScreenshot();
  void OpenMenu();
  void NavigateByStick();
  void NavigateByKeys();
  void Step(bool down);
  void ActivateCurrentItem();

  double lastTimeSelected = 0, lastPressedKeyTime = 0;  ///< unscaled
  int debugCodeCounter = 0;
  size_t touchControlsSiblingIndex = 0;
  // What opening took, and closing gives back.
  Ref<MainMenuView> suspendedView;
  Ref<PlayerBehaviour> lockedPlayer;
};

}  // namespace VesperinYsra
