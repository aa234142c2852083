/*
 * Puts a pause screen over the game when UserEngagement reports that the user is gone, and takes
 * it away when they return. A disengagement waits for loading to end and then calls Show, which
 * blocks the diary and pauses play. Engagement calls Hide, whose routine undoes both a frame
 * later. IsActive joins the two halves, so that one pause is matched by one resume. EngagementUI
 * separately picks the prompt for the platform.
 */
#include "game/frontend/pause/PauseScreenEngagement.h"

#include "engine/object/TypeTable.h"
#include "engine/platform/Platform.h"
#include "engine/ui/Canvas.h"
#include "game/core/GameManager.h"
#include "game/core/UserEngagement.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/services/input/InputManager.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

COMPONENT(PauseScreenEngagement, Component) {
  FIELD(contents);
  FIELD(pressButtonToContinueMessage);
  FIELD(tapToContinueMessage);
  FIELD(controllerDisconnectedMessage);
  FIELD(userSignedOutMessage);
  FIELD(establishNewControllerMessage);
  STATE(IsActive);
}
COMPONENT(EngagementUI, Component) {
  FIELD(xboxUI);
  FIELD(ps4UI);
  FIELD(switchUI);
  FIELD(pressAnyKeyUI);
}

using Type = UserEngagement::EngagementType;

// Message fields may be left unset; those are skipped.
static void Switch(const Ref<SceneObject>& message, bool on) {
  if (message) message->SetActive(on);
}

void PauseScreenEngagement::OnCreated() {
  Instance = this;
  UserEngagement::UserEngaged.Add(this, &PauseScreenEngagement::UserEngaged);
  UserEngagement::UserDisengaged.Add(this, &PauseScreenEngagement::UserDisengaged);
  SetMobileText();
}

void PauseScreenEngagement::SetMobileText() {
  const InputManager* input = InputManager::Instance.Get();
  if (!input) return;
  Switch(tapToContinueMessage, input->IsUsingTouchInput());
  Switch(pressButtonToContinueMessage, !input->IsUsingTouchInput());
}

void PauseScreenEngagement::OnFrame() {
  // Repeated while the screen shows, so the message follows a player who changes between touch and
  // buttons.
  if (IsActive) SetMobileText();
}

void PauseScreenEngagement::UserDisengaged() {
  GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (overlay && overlay->skipButtonActivated) overlay->ShowHideFastForwardingIcons(true);
  Restart(waitsForLoad, ShowAfterLoading());
}

Routine PauseScreenEngagement::ShowAfterLoading() {
  co_await Until([] { return !SceneLoadingManager::IsLoadingOrFading; });
  // They may be back before the load is over.
  if (!UserEngagement::UserIsEngaged) Show();
}

void PauseScreenEngagement::Show() {
  if (SceneLoadingManager::IsInMainMenu()) return;
  const Type state = UserEngagement::ActiveState();
  // Runs before the IsActive test below, so a new reason changes the text of a screen that already
  // shows. Other states leave the three messages as they are.
  if (state == Type::ControllerDisconnected || state == Type::UserSignedOut ||
      state == Type::EstablishNewController) {
    Switch(controllerDisconnectedMessage, state == Type::ControllerDisconnected);
    Switch(userSignedOutMessage, state == Type::UserSignedOut);
    Switch(establishNewControllerMessage, state == Type::EstablishNewController);
  }
  // If the user leaves again in the frame before a hide takes effect, the hide is cancelled.
  // IsActive is still true then, so the screen stays and nothing is paused twice.
  hiding.Stop();
  if (IsActive) return;
  contents->SetActive(true);
  IsActive = true;
  SetMobileText();
  GameManager& game = *GameManager::Instance;
  game.BlockDiary(GameManager::DiaryBlockedState::PauseScreenEngagement);
  game.PauseGameplay(GameManager::GameplayPausedState::PauseScreenEngagement);
  if (game.InPauseMenu) GraphicsManager::Instance->HidePauseMenu();
}

void PauseScreenEngagement::UserEngaged() {
  for (const auto& message :
       {controllerDisconnectedMessage, userSignedOutMessage, establishNewControllerMessage}) {
    Switch(message, false);
  }
  Hide();
}

void PauseScreenEngagement::Hide() {
  // A second call while the delayed hide is pending starts no other routine.
  if (IsActive && !hiding.IsRunning()) hiding = StartRoutine(FrameDelayedHide());
}

Routine PauseScreenEngagement::FrameDelayedHide() {
  co_await NextFrame();
  contents->SetActive(false);
  IsActive = false;
  GameManager& game = *GameManager::Instance;
  game.UnblockDiary(GameManager::DiaryBlockedState::PauseScreenEngagement);
  game.ResumeGameplay(GameManager::GameplayPausedState::PauseScreenEngagement);
  // The pause menu was only hidden by Show, so it comes back if the game is still in it.
  if (game.InPauseMenu) GraphicsManager::Instance->ShowPauseMenu();
}

void EngagementUI::OnCreated() {
  canvasGroup = GetComponent<CanvasGroup>();
  const PlatformKind platform = Platform::Kind();
  const bool isConsole =
      platform == PlatformKind::PS4 || platform == PlatformKind::XboxOne || platform == PlatformKind::Switch;
  // One of the four is chosen: on Switch only switchUI, and on anything but the three consoles
  // only pressAnyKeyUI.
  Switch(ps4UI, platform == PlatformKind::PS4);
  Switch(xboxUI, platform == PlatformKind::XboxOne);
  Switch(switchUI, platform == PlatformKind::Switch);
  Switch(pressAnyKeyUI, !isConsole);
}

}  // namespace VesperinYsra
