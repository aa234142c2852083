#pragma once

#include "engine/ui/Font.h"
#include "game/common/Engine.h"

namespace engine {
class Button;
class CanvasGroup;
class Graphic;
class Text;
}  // namespace engine

namespace VesperinYsra {

/// One entry of a menu. The view that holds it tells it when it shows, when it is selected and when it is
/// chosen; entries of all kinds override what they care for, and call the base first.
class MainMenuItem : public Component {
 public:
  Ref<Text> textComponent;                        ///< the label
  Ref<Button> buttonLabel;                        ///< chooses the entry by finger or mouse
  Ref<SceneObject> additionalButtonLayoutToHide;  ///< shown and hidden with the button

  // What becomes of the menu when the entry is chosen.
  bool returnOnSelection = false;
  bool hideOnSelection = true;
  bool triggerInstantlyWhenHiding = false;  ///< not only after the menu faded out

  /// Two frames after the view began to show.
  virtual void BecameVisible();
  virtual void BecameInvisble();
  virtual void Select() {}
  virtual void TouchSelect() {}
  /// Not while the game is played by touch.
  virtual void ReflectSelection(bool /*isSelected*/) {}
  /// In each frame while it is selected, before the view moves the selection.
  virtual void UpdateBehaviour() {}
  /// It was taken out of its view.
  virtual void DisableLabels();

  void OnFirstFrame() override;

  // In real time, so that menus fade while the game stands still.
  static Routine FadeGUIElement(Ref<Graphic> graphic, float targetAlpha, float seconds);
  static Routine FadeGUIElement(Ref<CanvasGroup> group, float targetAlpha, float seconds);

 protected:
  /// Gives a text the font of the language, and what that makes of its style.
  static void SetLanguageFont(const Ref<Text>& text, FontStyle originalStyle);

  FontStyle originalTextComponentFontStyle = FontStyle::Normal;
};

}  // namespace VesperinYsra
