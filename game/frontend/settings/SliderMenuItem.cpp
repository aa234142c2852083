/*
 * Changes a volume, the gamma, the language or the keyboard layout with left and right, and shows
 * the result as text. UpdateBehaviour turns the input into a direction: volumes and gamma go to
 * Hold, which makes steps of a hundredth that come faster the longer the hold lasts, while
 * languages and layouts move by one and then pause. The buttons on the screen feed the same path
 * through OnFrame. Hold keeps its progress in heldDirection, heldSeconds and stepsMade until LetGo
 * clears the direction.
 */
#include "game/frontend/settings/SliderMenuItem.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Text.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/core/platforms/GamePlatform.h"
#include "game/core/saves/GameSettings.h"
#include "game/frontend/framework/MainMenuView.h"
#include "game/frontend/settings/PopupOptionMenuItem.h"
#include "game/services/input/InputManager.h"
#include "game/services/localization/LocalizationManager.h"

namespace VesperinYsra {

COMPONENT(SliderMenuItem, MainMenuItem) {
  FIELD(actionType);
  FIELD(leftArrow);
  FIELD(rightArrow);
  FIELD(leftButton);
  FIELD(rightButton);
  FIELD(valueLabel);
  FIELD(useSlider);
  FIELD(slider);
  FIELD(valueLabelMultiplier);
  FIELD(startSpeed);
  FIELD(incrementPauseTime);
  FIELD(inputThreshold);
  FIELD(arrowMovingScale);
  OPERATION(TouchButtonDown);
  OPERATION(TouchButtonUp);
  OPERATION(EnableDisableButtons);
  OPERATION(OnSliderValueChanged);
}

constexpr float stepsInOne = 100;
constexpr float ticksPerSecond = 60;
constexpr float speedGain = 0.01f;  ///< from one tick to the next
constexpr float longestHold = 10;   ///< seconds; every range is crossed long before
constexpr float widestGamma = 0.2f;
// Ids run from 1 up to this number, and PopupOptionMenuItem::GetKeyboardName throws for an id
// without a name, so the two must grow together.
constexpr int keyboardLayouts = 2;

void SliderMenuItem::OnCreated() {
  originalValueLabelFontStyle = valueLabel->fontStyle;
  if (LocalizationManager* texts = LocalizationManager::Instance.Get()) {
    texts->ReloadText.Add(this, &SliderMenuItem::ReloadText);
  }
  // A language entry finds its label by languageIndex, so the index comes first.
  SetLanguageIndex();
  AssignValueToValueLabel();
}

void SliderMenuItem::OnFirstFrame() {
  MainMenuItem::OnFirstFrame();
  ReloadText();
  parentMenuView = GetComponentInParent<MainMenuView>();
  if (actionType == SliderAction::Keyboard && !GamePlatform::IsWindowsLinuxOrMac()) {
    if (parentMenuView) parentMenuView->RemoveOption(this);
    return;
  }
  if (leftArrow && rightArrow) {
    const Vector3 scale = leftArrow->transform->LocalScale();
    if (scale == rightArrow->transform->LocalScale()) {
      arrowNormalScale = scale;
    } else {
      Log::Info("Object: " + object->name + "Scales of the arrows are not equal to each other!", this);
    }
  }
  EnableOrDisableArrows();
}

// --- What changes it

float SliderMenuItem::GetInputValue() const {
  // A held screen button comes before everything else. With touch input and no button held the
  // answer is 0, so the menu buttons and the axis count only for other devices.
  if (touchButtonPushed) return touchCountUpwards ? 1 : -1;
  const InputManager& input = *InputManager::Instance;
  if (input.IsUsingTouchInput()) return 0;
  if (input.GetButton(InputNames::menuRight, InputManager::InputType::Menu)) return 1;
  if (input.GetButton(InputNames::menuLeft, InputManager::InputType::Menu)) return -1;
  return input.GetAxis(InputNames::horizontal, InputManager::InputType::Menu);
}

void SliderMenuItem::OnFrame() {
  if (touchButtonPushed) UpdateBehaviour();
}

void SliderMenuItem::UpdateBehaviour() {
  // Only languages and layouts set this pause, so volumes and gamma are never held up by it.
  if (Time::RealNow() < pausedUntil) return;
  const float input = GetInputValue();
  if (std::abs(input) <= inputThreshold) return LetGo();
  const int direction = input > 0 ? 1 : -1;
  if (IsVolume() || actionType == SliderAction::Gamma) {
    Hold(direction, Time::UnscaledDelta());
  } else {
    actionType == SliderAction::Language ? SwitchLanguage(direction) : SwitchKeyboardMap(direction);
    pausedUntil = Time::RealNow() + double(incrementPauseTime);
  }
  MoveArrowEffect(input, true);
  EnableOrDisableArrows();
  AssignValueToValueLabel();
}

// The first call in a direction makes one step at once, since the time starts at 0 and at least
// one step is due. After that the total follows from the time held: with a startSpeed of 0.001 it
// is 8 steps after one second and 49 after three.
void SliderMenuItem::Hold(int direction, float seconds) {
  if (direction != heldDirection) {
    heldDirection = direction;
    heldSeconds = 0;
    stepsMade = 0;
  } else {
    heldSeconds = std::min(heldSeconds + seconds, longestHold);
  }
  // This is the sum of a speed that grows by a hundredth in each tick. It is taken from the whole
  // time held and not added up frame by frame, so the frame rate does not change the pace.
  const float way = startSpeed * (std::pow(1 + speedGain, heldSeconds * ticksPerSecond) - 1) / speedGain;
  const int steps = std::max(1, int(way * stepsInOne));
  // Only the difference from the steps already made is applied: with 5 made and 8 due, 3 are new.
  const int newSteps = steps - std::exchange(stepsMade, steps);
  if (newSteps == 0) return;
  GameSettings& settings = GameManager::GameSettings();
  const float before = IsVolume() ? GetSettingValue() : settings.Gamma();
  // Rounding to whole hundredths first keeps float errors from adding up, and brings a value set
  // by the slider onto the grid: 0.137 and one step to the right give 0.15.
  const float value = (std::nearbyint(before * stepsInOne) + float(newSteps * direction)) / stepsInOne;
  if (IsVolume()) return SetVolume(Clamp01(value));
  const bool hasRange = useSlider && slider;
  settings.SetGamma(
      Clamp(value, hasRange ? slider->minimum : -widestGamma, hasRange ? slider->maximum : widestGamma));
}

void SliderMenuItem::LetGo() {
  // 0 matches neither direction, so the next Hold starts a new count even if it goes the same way.
  heldDirection = 0;
  MoveArrowEffect(0, false);
}

// Throws for kinds that are not volumes, so callers ask IsVolume first.
float SliderMenuItem::GetSettingValue() const {
  const GameSettings& settings = GameManager::GameSettings();
  switch (actionType) {
    case SliderAction::MasterVolume:
      return settings.MasterVolume();
    case SliderAction::DialogueVolume:
      return settings.DialogueVolume();
    case SliderAction::MusicVolume:
      return settings.MusicVolume();
    default:
      throw std::out_of_range("this slider changes no volume: " + std::to_string(int(actionType)));
  }
}

void SliderMenuItem::SetVolume(float volume) {
  GameSettings& settings = GameManager::GameSettings();
  switch (actionType) {
    case SliderAction::MasterVolume:
      return settings.SetMasterVolume(volume);
    case SliderAction::DialogueVolume:
      return settings.SetDialogueVolume(volume);
    default:
      return settings.SetMusicVolume(volume);
  }
}

void SliderMenuItem::SwitchLanguage(int increment) {
  const int count = int(LocalizationManager::languages.size());
  if (count == 0) return;
  // A negative index counts as 0. Adding count keeps the sum from going below zero: from 0 of 5
  // languages, one to the left gives 4.
  languageIndex = (std::max(languageIndex, 0) + increment + count) % count;
  GameManager::GameSettings().SetLanguage(LocalizationManager::GetLanguageFromIndex(languageIndex).ID);
}

void SliderMenuItem::SwitchKeyboardMap(int increment) {
  GameSettings& settings = GameManager::GameSettings();
  int map = settings.KeyboardMapId() + increment;
  if (map > keyboardLayouts) map = 1;
  if (map < 1) map = keyboardLayouts;
  settings.SetKeyboardMapId(map);
}

void SliderMenuItem::TouchButtonDown(bool countUpwards) {
  if (parentMenuView) parentMenuView->PointAt(*this);
  if (IsVolume()) {
    // Forces a fresh hold, so that even the shortest tap changes the volume by one step. OnFrame
    // then goes on with the same hold and does not make that step twice.
    heldDirection = 0;
    Hold(countUpwards ? 1 : -1, 0);
    AssignValueToValueLabel();
  }
  touchCountUpwards = countUpwards;
  touchButtonPushed = true;
}

void SliderMenuItem::TouchButtonUp() {
  touchButtonPushed = false;
  LetGo();
}

void SliderMenuItem::OnSliderValueChanged() {
  if (actionType == SliderAction::Gamma) GameManager::GameSettings().SetGamma(slider->value);
  AssignValueToValueLabel();
}

void SliderMenuItem::EnableDisableButtons(bool enable) {
  if (leftButton) leftButton->object->SetActive(enable);
  if (rightButton) rightButton->object->SetActive(enable);
}

// --- What it shows

void SliderMenuItem::SetLanguageIndex() {
  if (actionType != SliderAction::Language) return;
  if (const LocalizationManager* texts = LocalizationManager::Instance.Get()) {
    languageIndex = LocalizationManager::GetIndexOfLanguage(texts->currentLanguage);
  }
}

void SliderMenuItem::AssignValueToValueLabel() {
  const GameSettings& settings = GameManager::GameSettings();
  if (actionType == SliderAction::Language) {
    if (languageIndex >= 0 && languageIndex < int(LocalizationManager::languages.size())) {
      valueLabel->text =
          PopupOptionMenuItem::GetLanguageName(LocalizationManager::languages[size_t(languageIndex)]);
    }
  } else if (actionType == SliderAction::Keyboard) {
    valueLabel->text = PopupOptionMenuItem::GetKeyboardName(settings.KeyboardMapId());
  } else {
    const float value = IsVolume() ? GetSettingValue() : settings.Gamma();
    // 0.29 and one step more is a little less than 0.3.
    constexpr float tolerance = 0.001f;
    // The cast cuts towards zero, so the tolerance takes the sign of the value: -6.9999 becomes
    // about -7.001 and shows -7, where a plain addition would show -6.
    valueLabel->text = std::to_string(int(value * valueLabelMultiplier + std::copysign(tolerance, value)));
    if (actionType == SliderAction::Gamma && useSlider && slider) slider->value = value;
  }
}

void SliderMenuItem::BecameVisible() {
  MainMenuItem::BecameVisible();
  // The language may have changed while the entry was hidden, and the label needs the new index.
  SetLanguageIndex();
  AssignValueToValueLabel();
  EnableOrDisableArrows();
}

void SliderMenuItem::ReloadText() {
  SetLanguageFont(textComponent, originalTextComponentFontStyle);
  SetLanguageFont(valueLabel, originalValueLabelFontStyle);
}

void SliderMenuItem::ReflectSelection(bool isSelected) {
  MainMenuItem::ReflectSelection(isSelected);
  // Losing the selection ends the hold, so that coming back begins with a single step again.
  if (parentMenuView && parentMenuView->IsActive() && !isSelected) LetGo();
}

void SliderMenuItem::MoveArrowEffect(float moveValue, bool scale) {
  if (!leftArrow || !rightArrow) return;
  const Vector3 moving = arrowNormalScale + arrowMovingScale;
  leftArrow->transform->SetLocalScale(scale && moveValue < 0 ? moving : arrowNormalScale);
  rightArrow->transform->SetLocalScale(scale && moveValue >= 0 ? moving : arrowNormalScale);
}

void SliderMenuItem::EnableOrDisableArrows() {
  if (!leftButton || !rightButton || !IsVolume()) return;
  // Exact comparison works at the ends because Hold clamps the volume to precisely 0 or 1.
  const float volume = GetSettingValue();
  leftButton->interactable = volume != 0;
  rightButton->interactable = volume != 1;
}

}  // namespace VesperinYsra
