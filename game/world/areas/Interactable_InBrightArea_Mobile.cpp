/*
 * Recolours the touch controls while the player is in a bright place and puts their former colours
 * back afterwards. Each place keeps a list of images with their default colours, gathered on its
 * first frame. The static reference to the shown place is shared by all instances and decides
 * whose exit or destruction may restore the defaults.
 */
#include "game/world/areas/Interactable_InBrightArea_Mobile.h"

#include "engine/object/TypeTable.h"
#include "engine/ui/Graphic.h"
#include "game/frontend/touch/TouchControls.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

COMPONENT(Interactable_InBrightArea_Mobile, Interactable) {
  FIELD(inAreaSettingsColor);
  FIELD(inAreaJoystickOuterRingColor);
  FIELD(inAreaJoystickStickColor);
}

void Interactable_InBrightArea_Mobile::OnFirstFrame() {
  const Ref<TouchControls> touch = InputManager::Instance ? InputManager::Instance->touchControls : nullptr;
  if (!touch) return;
  // Its level may be loaded while she stands in a bright place of another, whose colours are not the defaults.
  if (shown) {
    controls = shown->controls;
    return;
  }
  using Self = Interactable_InBrightArea_Mobile;
  // A pointer to member is stored, not a colour, so a list copied from another place still yields
  // the colours of the place that applies it.
  const auto remember = [this](Ref<Image> image, Color Self::*inAreaColor) {
    if (image) controls.push_back({image, inAreaColor, image->color});
  };
  remember(touch->settings->GetComponent<Image>(), &Self::inAreaSettingsColor);
  remember(touch->joystickOuterRingImage, &Self::inAreaJoystickOuterRingColor);
  remember(touch->joystickStickImage, &Self::inAreaJoystickStickColor);
}

void Interactable_InBrightArea_Mobile::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  SetInAreaValues();
}

void Interactable_InBrightArea_Mobile::SetInAreaValues() {
  shown = this;
  for (const Control& control : controls) {
    if (control.image) control.image->color = this->*control.inAreaColor;
  }
}

void Interactable_InBrightArea_Mobile::OnDestroyed() {
  // While another place is shown, its colours stay untouched.
  if (!shown || shown == this) SetDefaultValues();
}

void Interactable_InBrightArea_Mobile::SetDefaultValues() {
  shown = nullptr;
  for (const Control& control : controls) {
    if (control.image) control.image->color = control.defaultColor;
  }
}

}  // namespace VesperinYsra
