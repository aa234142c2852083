#pragma once

#include <functional>
#include <string>
#include <vector>

#include "game/core/saves/GameSettings.h"
#include "game/frontend/framework/KeyRepeat.h"
#include "game/frontend/framework/MainMenuItem.h"

namespace engine {
class Image;
}

namespace VesperinYsra {

class MainMenuView;

enum class ToggleSettingAction {
  Fullscreen = 0,
  DisplaySubtitles = 1,
  VSync = 2,
  Vibration = 3,
  SkipDialog = 4,
  MobileQuality = 5,
  JoystickMode = 6
};

/// A setting with two or three values, changed on its own line of the settings menu: left and right go
/// through them.
class OptionMenuItem : public MainMenuItem {
 public:
  using OptionMenuItemAction = std::function<void()>;

  Ref<Image> leftArrow, rightArrow;  ///< only that which leads to another value is enabled
  Ref<Button> leftButton, rightButton;
  Ref<Text> toggleLabel;  ///< the present value
  ToggleSettingAction actionType = ToggleSettingAction::Fullscreen;

  int GetSettingIndex() const;
  std::string GetToggleLabel() const;
  void UpdateLabel();
  void TouchChangeValue(bool increment);  ///< for the buttons beside the value
  void EnableDisableButtons(bool enable);

  static std::string GetLocalizedQualityName(const std::string& name);
  /// Of an engine's quality level, 0 to 2.
  static std::string GetLocalizedQualityName(int level);
  static std::string GetLocalizedJoystickModeName(TouchJoystickMode mode);

  void OnCreated() override;
  void OnFirstFrame() override;
  void OnFrame() override;
  void BecameVisible() override;
  void UpdateBehaviour() override;
  void DisableLabels() override;

 private:
  void BuildOptions();
  void Step(int step);
  void ReloadText();
  void EnableOrDisableArrows();
  Routine UpdateLabelDelayed();

  std::vector<OptionMenuItemAction> options;  ///< sets each value, in their order
  int selectedItemIndex = 0;
  KeyRepeat repeat;
  Ref<MainMenuView> parentMenuView;
  bool wasFullscreenLastFrame = false;
  FontStyle originalToggleLabelFontStyle = FontStyle::Normal;
};

}  // namespace VesperinYsra
