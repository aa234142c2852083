#include "game/frontend/settings/OptionMenuItem.h"

#include <stdexcept>

#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "engine/object/TypeTable.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Text.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/core/platforms/GamePlatform.h"
#include "game/frontend/framework/MainMenuView.h"
#include "game/services/input/InputManager.h"
#include "game/services/localization/LocalizationManager.h"

namespace VesperinYsra {

COMPONENT(OptionMenuItem, MainMenuItem) {
  FIELD(leftArrow);
  FIELD(rightArrow);
  FIELD(leftButton);
  FIELD(rightButton);
  FIELD(toggleLabel);
  FIELD(actionType);
  OPERATION(TouchChangeValue);
  OPERATION(EnableDisableButtons);
  STATE(GetSettingIndex);
}

constexpr float secondsBetweenSteps = 0.2f;

/// How a setting that is on or off is read and written.
struct Toggle {
  bool (GameSettings::*get)() const;
  void (GameSettings::*set)(bool);
};

static Toggle ToggleOf(ToggleSettingAction action) {
  switch (action) {
    case ToggleSettingAction::Fullscreen:
      return {&GameSettings::Fullscreen, &GameSettings::SetFullscreen};
    case ToggleSettingAction::DisplaySubtitles:
      return {&GameSettings::DisplaySubtitles, &GameSettings::SetDisplaySubtitles};
    case ToggleSettingAction::VSync:
      return {&GameSettings::VSync, &GameSettings::SetVSync};
    case ToggleSettingAction::Vibration:
      return {&GameSettings::Vibration, &GameSettings::SetVibration};
    case ToggleSettingAction::SkipDialog:
      return {&GameSettings::SkipDialog, &GameSettings::SetSkipDialog};
    case ToggleSettingAction::MobileQuality:
      return {&GameSettings::LowQuality, &GameSettings::SetLowQuality};
    default:
      throw std::out_of_range("no setting is on or off with the number " + std::to_string(int(action)));
  }
}

static bool IsOn(ToggleSettingAction action) { return (GameManager::GameSettings().*ToggleOf(action).get)(); }

void OptionMenuItem::OnCreated() {
  if (LocalizationManager* texts = LocalizationManager::Instance.Get()) {
    texts->ReloadText.Add(this, &OptionMenuItem::ReloadText);
  }
}

void OptionMenuItem::OnFirstFrame() {
  MainMenuItem::OnFirstFrame();
  originalToggleLabelFontStyle = toggleLabel->fontStyle;
  wasFullscreenLastFrame = GameManager::GameSettings().Fullscreen();
  parentMenuView = GetComponentInParent<MainMenuView>();
  EnableOrDisableArrows();
  const bool isForDesktops =
      actionType == ToggleSettingAction::Fullscreen || actionType == ToggleSettingAction::VSync;
  const bool isForPhones = actionType == ToggleSettingAction::JoystickMode;
  if (GamePlatform::IsWindowsLinuxOrMac() ? isForPhones : isForDesktops) {
    if (parentMenuView) parentMenuView->RemoveOption(this);
    return;
  }
  BuildOptions();
}

void OptionMenuItem::BuildOptions() {
  if (actionType == ToggleSettingAction::JoystickMode) {
    for (const TouchJoystickMode mode :
         {TouchJoystickMode::Default, TouchJoystickMode::Invisible, TouchJoystickMode::Static}) {
      options.push_back([mode] { GameManager::GameSettings().SetJoystickMode(mode); });
    }
    return;
  }
  for (const bool on : {true, false}) {
    options.push_back([this, on, toggle = ToggleOf(actionType)] {
      (GameManager::GameSettings().*toggle.set)(on);
      // The screen changes with the next picture.
      if (actionType == ToggleSettingAction::Fullscreen) StartRoutine(UpdateLabelDelayed());
    });
  }
  // The quality level switches it, too.
  if (actionType == ToggleSettingAction::VSync) {
    GameSettings::QualitySettingsChanged.Add(this, &OptionMenuItem::UpdateLabel);
  }
}

int OptionMenuItem::GetSettingIndex() const {
  if (actionType == ToggleSettingAction::JoystickMode) return int(GameManager::GameSettings().JoystickMode());
  return IsOn(actionType) ? 0 : 1;
}

// --- What it shows

std::string OptionMenuItem::GetToggleLabel() const {
  if (actionType == ToggleSettingAction::JoystickMode) {
    return GetLocalizedJoystickModeName(GameManager::GameSettings().JoystickMode());
  }
  const bool on = IsOn(actionType);
  if (actionType == ToggleSettingAction::MobileQuality) return GetLocalizedQualityName(on ? 0 : 2);
  return LocalizationManager::GetInGameText(
      LocalizationManager::menuUITag,
      on ? LocalizationManager::OnStringLocalizationId : LocalizationManager::OffStringLocalizationId);
}

std::string OptionMenuItem::GetLocalizedQualityName(const std::string& name) {
  const char* id = name == "Low"      ? LocalizationManager::LowQualityLocalizationId
                   : name == "Medium" ? LocalizationManager::MediumQualityLocalizationId
                   : name == "High"   ? LocalizationManager::HighQualityLocalizationId
                                      : nullptr;
  if (id) return LocalizationManager::GetInGameText(LocalizationManager::menuUITag, id);
  Log::Info("The quality name \"" + name + "\" wasn't found!");
  return "";
}

std::string OptionMenuItem::GetLocalizedQualityName(int level) {
  return GetLocalizedQualityName(GameManager::Instance->qualityNames.at(size_t(level)));
}

std::string OptionMenuItem::GetLocalizedJoystickModeName(TouchJoystickMode mode) {
  switch (mode) {
    case TouchJoystickMode::Default:
      return LocalizationManager::GetInGameText(LocalizationManager::menuUITag,
                                                LocalizationManager::DefaultJoystickModeLocalizationID);
    case TouchJoystickMode::Invisible:
      return LocalizationManager::GetInGameText(LocalizationManager::menuUITag,
                                                LocalizationManager::InvisibleJoystickModeLocalizationID);
    case TouchJoystickMode::Static:
      return LocalizationManager::GetInGameText(LocalizationManager::menuUITag,
                                                LocalizationManager::StaticJoystickModeLocalizationID);
  }
  Log::Info("The joystick name wasn't available!");
  return "";
}

void OptionMenuItem::BecameVisible() {
  MainMenuItem::BecameVisible();
  selectedItemIndex = GetSettingIndex();
  ReloadText();
  EnableOrDisableArrows();
}

void OptionMenuItem::ReloadText() {
  SetLanguageFont(textComponent, originalTextComponentFontStyle);
  // It is called "VSync" everywhere.
  if (actionType == ToggleSettingAction::VSync && textComponent)
    textComponent->font = LocalizationManager::DefaultFont();
  SetLanguageFont(toggleLabel, originalToggleLabelFontStyle);
  toggleLabel->text = GetToggleLabel();
}

void OptionMenuItem::UpdateLabel() {
  toggleLabel->text = GetToggleLabel();
  EnableOrDisableArrows();
}

Routine OptionMenuItem::UpdateLabelDelayed() {
  co_await NextFrame();
  UpdateLabel();
}

void OptionMenuItem::EnableOrDisableArrows() {
  if (!leftArrow || !rightArrow || actionType == ToggleSettingAction::JoystickMode) return;
  const bool on = IsOn(actionType);
  leftArrow->SetEnabled(!on);
  rightArrow->SetEnabled(on);
}

// --- What changes it

void OptionMenuItem::UpdateBehaviour() {
  const InputManager& input = *InputManager::Instance;
  const float value = input.GetAxis(InputNames::horizontal, InputManager::InputType::Menu);
  const int push = value < -0.9f ? -1 : value > 0.9f ? 1 : 0;
  repeat.Follow({float(push), 0});
  if (repeat.IsWaiting()) return;
  if (push != 0) {
    Step(push);
  } else if (input.GetButtonDown(InputNames::interact, InputManager::InputType::Menu)) {
    Step(1);
  } else {
    return;
  }
  repeat.Count(secondsBetweenSteps);
}

void OptionMenuItem::TouchChangeValue(bool increment) {
  if (parentMenuView) parentMenuView->PointAt(*this);
  TouchSelect();
  Step(increment ? 1 : -1);
}

void OptionMenuItem::Step(int step) {
  if (options.empty()) return;
  const int count = int(options.size());
  selectedItemIndex = (selectedItemIndex + step + count) % count;
  options[size_t(selectedItemIndex)]();
  UpdateLabel();
}

void OptionMenuItem::OnFrame() {
  if (actionType != ToggleSettingAction::Fullscreen) return;
  const bool isFullscreen = GameManager::GameSettings().Fullscreen();
  if (isFullscreen == wasFullscreenLastFrame) return;
  UpdateLabel();
  Input::ConfineMouse(true);
  wasFullscreenLastFrame = isFullscreen;
}

void OptionMenuItem::DisableLabels() {
  MainMenuItem::DisableLabels();
  toggleLabel->object->SetActive(false);
}

void OptionMenuItem::EnableDisableButtons(bool enable) {
  if (leftButton) leftButton->object->SetActive(enable);
  if (rightButton) rightButton->object->SetActive(enable);
}

}  // namespace VesperinYsra
