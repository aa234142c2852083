/*
 * Turns the panorama into a view in which a cursor picks out things to use. While enabled, it
 * takes the main camera's tag and remembers that camera for OnDisabled. Each frame has two halves:
 * OnFrame deals with leaving and with the interactable under the cursor, then OnLateFrame moves
 * the cursor and has the base class glide the camera after it. The cursor is moved either by stick
 * steps or by the Snap routine, and the flag snapping holds the steps back during a snap. Exit
 * only ends the button handling and starts the exit actions; the camera is given back on
 * disabling.
 */
#include "game/camera/scripted/InteractionCamera.h"

#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "game/camera/scripted/Borders.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/frontend/touch/TouchControls.h"
#include "game/narrative/dialogue/PlayingEvent.h"
#include "game/narrative/thoughts/ThoughtText.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"
#include "game/scripting/Interactable.h"
#include "game/services/input/InputManager.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

RECORD(InteractionCamera::TargetFinderSettings) {
  FIELD(speed);
  FIELD(snapTime);
  FIELD(snapCurve);
  FIELD(snapTolerance);
  FIELD(minSnappingDistance);
  FIELD(snapOnReleaseDistance);
}

COMPONENT(InteractionCamera, PanoramaCamera) {
  FIELD(snappingMode);
  FIELD(interactionRadius);
  FIELD(targetSettings);
  FIELD(enterActions);
  FIELD(exitActions);
  FIELD(canExitAfter);
  FIELD(showExitButton);
  FIELD(canExitAfterInteractions);
  FIELD(OverrideInteractionCount);
  FIELD(canExit);
  OPERATION(Exit);
  OPERATION(SetCanExit);
  STATE(activated);
  STATE(interactionCounter);
  STATE(MayExit);
}

namespace {

constexpr const char* mainCameraTag = "MainCamera";
constexpr const char* noTag = "Untagged";
constexpr float restAfterSnap = 0.05f;  ///< real seconds
constexpr auto gameplay = InputManager::InputType::Gameplay;

// Does nothing when the input manager, the touch controls or the button is absent, so OnDisabled
// can call it without checks of its own.
void ShowExitButton(bool shown) {
  const InputManager* input = InputManager::Instance.Get();
  if (input && input->touchControls && input->touchControls->exitBalcony)
    input->touchControls->exitBalcony->SetActive(shown);
}

}  // namespace

// --- Coming and going

void InteractionCamera::OnEnabled() {
  PanoramaCamera::OnEnabled();
  previousCamera = Camera::Main();
  // If this object already is the main camera, there is nothing to give back, and the lines below
  // would switch off the very camera that shows the view.
  if (previousCamera && previousCamera->object == object) previousCamera = nullptr;
  if (previousCamera) {
    previousCamera->object->SetTag(noTag);
    previousCamera->SetEnabled(false);
  }
  object->SetTag(mainCameraTag);
  GameManager::Instance->CurrentCameraMode = GameManager::CameraMode::InteractionCamera;
  // Gathered once: a collider that comes into the view later is no snap target, though the places
  // of those found are read anew in FindSnapTarget.
  scanResults = Physics2D::OverlapAreaAll(targetBounds->min(), targetBounds->max());
  // A Snap that did not run to its end leaves its flag set, which would block the stick on the
  // next visit.
  canExitAfterTime = snapping = false;
  withinRangeTarget = nullptr;
  activated = true;
  interactionCounter = 0;
  // Until this call arrives, MayExit stays false whatever the counter says.
  CallLater(canExitAfter, &InteractionCamera::CanExitAfterTime);
  GameAction::ActivateAllGameActions(enterActions);
}

// The tag leaves this object before the former camera gets it back, so the two do not carry it
// together. The pending exit call is cancelled, or it could count for a later visit.
void InteractionCamera::OnDisabled() {
  object->SetTag(noTag);
  activated = false;
  CancelCalls();
  if (GameManager* game = GameManager::Instance.Get())
    game->CurrentCameraMode = GameManager::CameraMode::Gameplay;
  DropInteractable();
  if (previousCamera) {
    previousCamera->object->SetTag(mainCameraTag);
    previousCamera->SetEnabled(true);
  }
  ShowExitButton(false);
}

// The permission and the wait are both required; only the count can be overridden. With
// canExitAfterInteractions at 2, one interaction is not enough unless OverrideInteractionCount is
// set.
bool InteractionCamera::MayExit() const {
  return canExit && canExitAfterTime &&
         (interactionCounter >= canExitAfterInteractions || OverrideInteractionCount);
}

void InteractionCamera::Exit() {
  // Cleared first, so OnFrame returns early and a second press cannot start the exit actions
  // again.
  activated = false;
  GameAction::ActivateAllGameActions(exitActions);
}

// --- Buttons

void InteractionCamera::OnFrame() {
  if (!activated) return;
  // Placed before the time check, so that the button is still brought up to date while time is
  // frozen.
  UpdateExitButton();
  if (GameManager::IsTimeFrozen()) return;
  if (GameManager::Instance->CurrentPlayingEvent) return DropInteractable();
  if (MayExit() &&
      (InputManager::Instance->GetButtonDown(InputNames::back, gameplay) || Input::Pressed(Key::Escape))) {
    return Exit();
  }
  UseWhatIsUnderCursor();
}

void InteractionCamera::UpdateExitButton() const {
  if (!showExitButton || !MayExit()) return;
  const GraphicsManager* overlay = GraphicsManager::Instance.Get();
  const bool thinks = overlay && overlay->thoughtText && overlay->thoughtText->ShowingText;
  ShowExitButton(InputManager::Instance->IsUsingTouchInput() && !thinks &&
                 !GameManager::Instance->InPauseMenu && !GameManager::InDiary());
}

void InteractionCamera::UseWhatIsUnderCursor() {
  const Ref<Collider2D> hit = Physics2D::OverlapCircle(controlTarget->Position(), interactionRadius,
                                                       Character::CreateLayerMask({"InteractableTrigger"}));
  const Ref<Interactable> interactable = hit ? hit->GetComponent<Interactable>() : nullptr;
  // Covers both a change of interactable and a move onto nothing; a collider without an
  // Interactable counts as nothing.
  if (interactable != previousInteractableHit) DropInteractable();
  previousInteractableHit = interactable;
  if (!interactable) return;
  interactable->Indicate();
  if (!InputManager::Instance->GetButtonDown(InputNames::interact, gameplay)) return;
  // Counted before the activation, so whatever Activate starts already finds this use included in
  // MayExit.
  ++interactionCounter;
  interactable->StopIndication();
  interactable->Activate(PlayerBehaviour::Instance);
}

void InteractionCamera::DropInteractable() {
  // The field is emptied before the call, so dropping twice stops the indication once.
  if (const Ref<Interactable> last = std::exchange(previousInteractableHit, nullptr)) last->StopIndication();
}

// --- The cursor

void InteractionCamera::OnLateFrame() {
  if (GameManager::IsTimeFrozen()) return;
  const bool isLoose = snappingMode == SnappingMode::Loose;
  const Vector2 stick = Stick();
  Ref<Collider2D> snapTarget;
  if (stick.LengthSquared() > 0) {
    // Searched during a snap as well, because the search also refreshes withinRangeTarget; the
    // candidate itself is then ignored.
    const Ref<Collider2D> candidate = FindSnapTarget(stick.Normalized());
    if (!snapping) snapTarget = candidate;
    if (!snapping && !candidate && isLoose) {
      // With the stick at half and a speed of 7, a frame of 0.02 seconds moves the cursor 0.07
      // units.
      const Vector2 step = stick * (Time::Delta() * targetSettings.speed);
      controlTarget->SetPosition(targetBounds->Clamped(Vector2(controlTarget->Position()) + step));
    }
  } else if (isLoose) {
    snapTarget = withinRangeTarget;
  }
  if (snapTarget) {
    // Forgotten once used, or a released stick would start the same snap again every frame.
    withinRangeTarget = nullptr;
    StartRoutine(Snap(snapTarget->Bounds().Center()));
  }
  TrackTarget();
}

// Picks the nearest collider whose direction is close enough to the stick's. With the defaults and
// the stick at (1, 0), one at (2, 1) from the cursor qualifies: its distance is 2.24 and its
// cosine 0.89. One at (1, 1) has a cosine of 0.71 and does not.
Ref<Collider2D> InteractionCamera::FindSnapTarget(Vector2 direction) {
  const bool isLoose = snappingMode == SnappingMode::Loose;
  float nearest = isLoose ? targetSettings.minSnappingDistance : INFINITY;
  Ref<Collider2D> candidate;
  withinRangeTarget = nullptr;
  for (const Ref<Collider2D>& collider : scanResults) {
    if (!collider) continue;
    const Vector2 way = collider->Bounds().Center() - Vector2(controlTarget->Position());
    if (way.Length() < nearest && Dot(direction, way.Normalized()) > targetSettings.snapTolerance) {
      candidate = collider;
      nearest = way.Length();
    } else if (isLoose && way.Length() < targetSettings.snapOnReleaseDistance) {
      // Close by but not chosen, for instance because the stick points past it. If several
      // qualify, the last in the list is kept.
      withinRangeTarget = collider;
    }
  }
  return candidate;
}

Routine InteractionCamera::Snap(Vector2 goal) {
  snapping = true;
  const Vector2 start = controlTarget->Position();
  const auto glide = [&](float progress) {
    controlTarget->SetPosition(Lerp(start, goal, targetSettings.snapCurve.At(progress)));
  };
  co_await Tween(targetSettings.snapTime, Time::UnscaledClock(), glide);
  // The flag stays set during this rest, so a held stick does not rush on to the next collider;
  // with the default snapTime, steps are blocked for about 0.35 seconds.
  co_await Seconds(restAfterSnap, Time::RealClock());
  snapping = false;
}

}  // namespace VesperinYsra
