#pragma once

#include <string>

#include "game/frontend/framework/MainMenuItem.h"
#include "game/frontend/settings/MenuChoices.h"

namespace VesperinYsra {

class MainMenuView;

/// A setting with many values: it shows the present one, and opens a list to choose from.
class PopupOptionMenuItem : public MainMenuItem {
 public:
  enum class PopupOption { Language = 0, Resolution = 1, Quality = 2, Keyboard = 3, MobileQuality = 4 };

  Ref<Text> valueLabel;
  // One choice of each kind, to make the others from.
  Ref<MainMenuItemSetLanguage> setLanguageTemplate;
  Ref<MainMenuItemSetResolution> setResolutionTemplate;
  Ref<MainMenuItemSetQuality> setQualityTemplate;
  Ref<MainMenuItemSetKeyboard> setKeyboardTemplate;
  Ref<MainMenuView> optionsMenuView;  ///< the list
  PopupOption actionType = PopupOption::Language;
  Ref<EventAction> actionOnOptionSelection;

  /// The present value's place in the list.
  int GetSettingIndex() const;
  std::string GetValueLabel() const;

  static std::string GetLanguageName(const LocalizationManager::Language& language);
  static std::string GetResolutionString(int width, int height);
  static std::string GetKeyboardName(int mapId);

  void OnCreated() override;
  void OnFirstFrame() override;
  void BecameVisible() override;
  void Select() override;
  void TouchSelect() override;
  void DisableLabels() override;

 private:
  /// False where this system does not have the setting.
  bool BuildChoices();
  template <class Choice>
  Choice& AddChoice(const Ref<Choice>& choiceTemplate, const std::string& label);
  void AddQualityChoice(int level, void (PopupOptionMenuItem::*set)(int));

  void SetLanguage(const LocalizationManager::Language& language);
  void SetResolution(GameManager::Resolution resolution);
  void SetQuality(int level);
  void SetMobileQuality(int level);
  void SetKeyboard(int mapId);
  void UpdateSelection();
  Routine DelayedUpdateSelection();
  void ReloadText();

  int selectedItemIndex = 0;
  Ref<MainMenuView> parentMenuView;
  FontStyle originalValueLabelFontStyle = FontStyle::Normal;
};

}  // namespace VesperinYsra
