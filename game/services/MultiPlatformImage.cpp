/*
 * Shows the button picture that fits the controller in use. It starts with the sprite set in
 * imageSprite, then follows the InputManager's change event; without an InputManager that first
 * picture stays.
 */
#include "game/services/MultiPlatformImage.h"

#include "engine/input/Controller.h"
#include "engine/object/TypeTable.h"
#include "engine/ui/Graphic.h"
#include "game/services/InputManager.h"

namespace VesperinYsra {

COMPONENT(MultiPlatformImage, Component) {
  FIELD(xboxOne);
  FIELD(ps4);
  FIELD(imageSprite);
}

void MultiPlatformImage::OnFirstFrame() {
  image = GetComponent<Image>();
  image->sprite = imageSprite;
  InputManager* input = InputManager::Instance.Get();
  if (!input) return;
  input->ActiveControllerChanged.Add(this, &MultiPlatformImage::ActiveControllerChanged);
  // The event tells only of later changes, so the controller already in use is applied by hand.
  if (Controller* controller = input->GetLastActiveController()) ActiveControllerChanged(*controller);
}

void MultiPlatformImage::ActiveControllerChanged(Controller& controller) {
  if (controller.kind == ControllerKind::Touch) image->SetEnabled(false);
  if (controller.kind == ControllerKind::Gamepad) {
    image->SetEnabled(true);
    // A gamepad with neither name keeps the sprite shown before.
    if (InputManager::IsPlayStationControllerName(controller.name)) imageSprite = ps4;
    if (InputManager::IsXboxControllerName(controller.name)) imageSprite = xboxOne;
  }
  image->sprite = imageSprite;
}

}  // namespace VesperinYsra
