#pragma once

#include "engine/math/Vector.h"
#include "game/frontend/framework/MainMenuItem.h"

namespace engine {
class Image;
class Slider;
}  // namespace engine

namespace VesperinYsra {

class MainMenuView;

/// A setting that a press changes by a hundredth, and that changes the faster, the longer left or right is
/// held. It also goes through the languages and the keyboard layouts, one by one.
class SliderMenuItem : public MainMenuItem {
 public:
  enum class SliderAction {
    MasterVolume = 0,
    DialogueVolume = 1,
    MusicVolume = 2,
    Gamma = 3,
    Language = 4,
    Keyboard = 5
  };

  SliderAction actionType = SliderAction::MasterVolume;
  Ref<Image> leftArrow, rightArrow;  ///< the one in the direction of change grows
  Ref<Button> leftButton, rightButton;
  Ref<Text> valueLabel;
  bool useSlider = false;  ///< the slider shows the gamma, and gives its range
  Ref<Slider> slider;
  float valueLabelMultiplier = 100;
  float startSpeed = 0.001f;        ///< of a hold, in a sixtieth of a second; it grows by a hundredth in each
  float incrementPauseTime = 0.2f;  ///< real seconds between two languages or layouts
  float inputThreshold = 0.3f;
  Vector3 arrowMovingScale{0.15f, 0.15f, 0.15f};

  // For the buttons on the screen, and the slider.
  void TouchButtonDown(bool countUpwards);
  void TouchButtonUp();
  void EnableDisableButtons(bool enable);
  void OnSliderValueChanged();

  float GetSettingValue() const;  ///< of a volume

  void OnCreated() override;
  void OnFirstFrame() override;
  void OnFrame() override;
  void OnDisabled() override { touchButtonPushed = false; }
  void BecameVisible() override;
  void ReflectSelection(bool isSelected) override;
  void UpdateBehaviour() override;

 private:
  bool IsVolume() const { return actionType <= SliderAction::MusicVolume; }
  void SetVolume(float volume);
  /// Makes the steps that are due after so much more time.
  void Hold(int direction, float seconds);
  void LetGo();
  void SwitchLanguage(int increment);
  void SwitchKeyboardMap(int increment);
  float GetInputValue() const;

  void SetLanguageIndex();
  void AssignValueToValueLabel();
  void ReloadText();
  void MoveArrowEffect(float moveValue, bool scale);
  void EnableOrDisableArrows();

  int heldDirection = 0, stepsMade = 0;
  float heldSeconds = 0;
  double pausedUntil = 0;  ///< real time
  bool touchButtonPushed = false, touchCountUpwards = false;
  int languageIndex = 0;  ///< in the list of languages
  Vector3 arrowNormalScale;
  Ref<MainMenuView> parentMenuView;
  FontStyle originalValueLabelFontStyle = FontStyle::Normal;
};

}  // namespace VesperinYsra
