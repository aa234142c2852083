/*
 * Moves one sign over the current target, picks its icon for touch or for buttons, and drives its
 * animator. Show waits for the end of the frame and then goes through ShowIndicator, which stores
 * the target, sets the icon and starts the animation. Hide clears the animator's flag and stops a
 * show that still waits, but leaves the target set, so OnLateFrame goes on placing the sign.
 * OnFrame asks for the input mode and picks the icon again when the mode has changed.
 */
#include "game/world/IndicatorAction.h"

#include "engine/animation/Animator.h"
#include "engine/animation/AnimatorNeeds.h"
#include "engine/object/TypeTable.h"
#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "game/camera/CameraInGame.h"
#include "game/core/GameManager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/input/InputManager.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

namespace {

AnimatorNeeds<IndicatorAction> sign;
const AnimatorName appearTrigger = sign.Parameter("Appear");
const AnimatorName showParameter = sign.Parameter("Show");

}  // namespace

RECORD(IndicatorAction::InteractionSignMapping) {
  FIELD(interactionType);
  FIELD(icon);
}
COMPONENT(IndicatorAction, Component) {
  FIELD(background);
  FIELD(icon);
  FIELD(button);
  FIELD(backgroundNormal);
  FIELD(backgroundMobile);
  FIELD(interactionSignMappings);
  FIELD(interactionSignMappingsMobile);
  FIELD(touchInteractionImage);
  OPERATION(ChangeAlpha);
  OPERATION(DisableGraphics);
  OPERATION(EnableGraphics);
  STATE(showing);
  STATE(interactableTarget);
}

namespace {

// Without an InputManager the sign is the one for buttons.
bool UsesTouch() { return InputManager::Instance && InputManager::Instance->IsUsingTouchInput(); }

// The first entry of the type wins. Null means that there is none, and the caller then keeps the
// sprite it has.
Ref<Sprite> IconOf(const std::vector<IndicatorAction::InteractionSignMapping>& signs,
                   Interactable::InteractionType type) {
  for (const IndicatorAction::InteractionSignMapping& sign : signs) {
    if (sign.interactionType == type) return sign.icon;
  }
  return nullptr;
}

// Null when there is no gameplay camera; OnLateFrame then leaves the sign where it was.
Ref<Camera> PresentCamera() {
  const GameManager* game = GameManager::Instance.Get();
  if (game && game->CurrentCameraMode == GameManager::CameraMode::InteractionCamera) return Camera::Main();
  const CameraInGame* gameplay = CameraInGame::Instance.Get();
  return gameplay ? gameplay->cameraRef : nullptr;
}

}  // namespace

void IndicatorAction::OnCreated() {
  animator = GetComponent<Animator>();
  canvasGroup = GetComponent<CanvasGroup>();
  rectTransform = GetComponent<RectTransform>();
}

void IndicatorAction::OnFirstFrame() { Hide(false); }

// --- Coming and going

void IndicatorAction::Show(Interactable& target, Interactable::InteractionType type) {
  // While one show waits, further ones are dropped: of two calls in a frame the first decides the
  // target.
  if (!animator || showFrameDelayed.IsRunning()) return;
  showFrameDelayed = StartRoutine(ShowFrameDelayed(target, type));
}

Routine IndicatorAction::ShowFrameDelayed(Ref<Interactable> target, Interactable::InteractionType type) {
  co_await EndOfFrame();
  // Asked after the wait, since by then the target may be gone or the player barred from
  // interacting.
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (target && player && player->canInteract) ShowIndicator(*target, type);
}

void IndicatorAction::ShowIndicator(Interactable& target, Interactable::InteractionType type) {
  interactableTarget = target;
  SetInteractionType(type);
  animator->SetTrigger(appearTrigger);
  animator->SetBool(showParameter, true);
  showing = true;
}

void IndicatorAction::Hide(bool) {
  if (!animator) return;
  animator->SetBool(showParameter, false);
  showing = false;
  showFrameDelayed.Stop();
}

// --- How it looks

void IndicatorAction::SetInteractionType(Interactable::InteractionType type) {
  currentInteractionType = type;
  const Ref<Sprite> forButtons = IconOf(interactionSignMappings, type);
  if (!UsesTouch()) {
    if (forButtons) icon->sprite = forButtons;
    return;
  }
  const Ref<Sprite> forFingers = IconOf(interactionSignMappingsMobile, type);
  // With no icon for fingers both images stay as they are, even if there is one for buttons.
  if (!forFingers) return;
  icon->sprite = forFingers;
  if (forButtons && touchInteractionImage) touchInteractionImage->sprite = forButtons;
}

void IndicatorAction::SetAnimatorUpdateMode(bool unscaledTime) { animator->unscaledTime = unscaledTime; }

void IndicatorAction::DisableGraphics() { SetGraphics(false); }

void IndicatorAction::EnableGraphics() { SetGraphics(true); }

void IndicatorAction::SetGraphics(bool on) {
  for (const Ref<Image>& image : GetComponentsInChildren<Image>(true)) image->SetEnabled(on);
}

void IndicatorAction::ChangeAlpha(float targetAlpha) {
  // An older fade must end first, or two would write the alpha at once; a show that still waits
  // ends with it.
  StopAllRoutines();
  StartRoutine(ChangeIndicatorAlpha(targetAlpha));
}

Routine IndicatorAction::ChangeIndicatorAlpha(float targetAlpha) {
  const float start = canvasGroup->alpha;
  constexpr float fadeTime = 0.5f;
  // Beginning at the present alpha avoids a jump: from 1 to 0.2, a progress of 0.5 gives 0.6.
  co_await Tween(fadeTime, [&](float progress) { canvasGroup->alpha = Lerp(start, targetAlpha, progress); });
}

void IndicatorAction::OnFrame() {
  if (showing && !interactableTarget) Hide(false);  // what is destroyed cannot stop its indication
  const bool touch = UsesTouch();
  background->sprite = touch ? backgroundMobile : backgroundNormal;
  // SetInteractionType has kept the type, so the icon can change while the sign is up.
  if (touch != previousWasTouch) SetInteractionType(currentInteractionType);
  previousWasTouch = touch;
}

void IndicatorAction::OnLateFrame() {
  if (!interactableTarget || SceneLoadingManager::IsInMainMenu()) return;
  const Ref<Camera> camera = PresentCamera();
  if (!camera) return;
  // The world camera gives a point on the screen, and the UI camera turns that into a place on the
  // overlay.
  const Vector3 screen =
      camera->WorldToScreen(interactableTarget->transform->Position() + interactableTarget->indicatorOffset);
  transform->SetPosition(
      rectTransform->PointUnder({screen.x, screen.y}, GraphicsManager::Instance->uICamera.Get()));
}

}  // namespace VesperinYsra
