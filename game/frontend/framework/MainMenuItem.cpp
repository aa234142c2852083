/*
 * Gives menu entries their common behaviour: label font, clickable button and fades. A click first
 * makes the entry the selected one of its view and then calls the virtual Select, so the view and
 * the entry agree on what was chosen. The view drives the remaining methods.
 */
#include "game/frontend/framework/MainMenuItem.h"

#include "engine/object/TypeTable.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Text.h"
#include "game/common/Fading.h"
#include "game/frontend/framework/MainMenuView.h"
#include "game/services/localization/LocalizationManager.h"

namespace VesperinYsra {

COMPONENT(MainMenuItem, Component) {
  FIELD(textComponent);
  FIELD(buttonLabel);
  FIELD(additionalButtonLayoutToHide);
  FIELD(returnOnSelection);
  FIELD(hideOnSelection);
  FIELD(triggerInstantlyWhenHiding);
  OPERATION(Select);
  OPERATION(TouchSelect);
}

void MainMenuItem::OnFirstFrame() {
  if (textComponent) {
    textComponent->font = LocalizationManager::currentFont;
    // Kept before anything restyles the label, as the base for later changes of language.
    originalTextComponentFontStyle = textComponent->fontStyle;
  }
  if (!buttonLabel) return;
  buttonLabel->Clicked.Add(this, [this] {
    // The search starts at the button, which can lie in another branch than the entry: spawned
    // entries get theirs from the view's list.
    if (const Ref<MainMenuView> view = buttonLabel->GetComponentInParent<MainMenuView>())
      view->PointAt(*this);
    Select();
  });
}

void MainMenuItem::BecameVisible() {
  if (buttonLabel) buttonLabel->interactable = true;
}

void MainMenuItem::BecameInvisble() {
  if (buttonLabel) buttonLabel->interactable = false;
}

void MainMenuItem::DisableLabels() {
  // Button and label need not be children of the entry, so each is switched off by itself.
  if (buttonLabel) buttonLabel->object->SetActive(false);
  if (textComponent) textComponent->object->SetActive(false);
  object->SetActive(false);
}

void MainMenuItem::SetLanguageFont(const Ref<Text>& text, FontStyle originalStyle) {
  if (!text) return;
  text->font = LocalizationManager::currentFont;
  // Worked out from the original style, not the present one, so that repeated calls do not build
  // on each other.
  text->fontStyle = LocalizationManager::GetFontStyle(originalStyle);
}

Routine MainMenuItem::FadeGUIElement(Ref<Graphic> graphic, float targetAlpha, float seconds) {
  // Starting from the present alpha lets a fade that replaces another go on without a jump, say
  // from 0.4.
  const float start = graphic->color.a;
  co_await Tween(seconds, Time::UnscaledClock(),
                 [&](float progress) { graphic->color.a = Lerp(start, targetAlpha, progress); });
}

Routine MainMenuItem::FadeGUIElement(Ref<CanvasGroup> group, float targetAlpha, float seconds) {
  return FadeGroup(group, targetAlpha, seconds, &Time::UnscaledClock());
}

}  // namespace VesperinYsra
