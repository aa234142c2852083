/*
 * Offers to delete the selected profile and asks for confirmation first. OnFrame looks up the open
 * profile page, fades the offer in or out, and reads the keys that open or answer the dialog; the
 * Thouch methods do the same for touch. While the dialog is open, BlockInteraction keeps the page
 * from handling its own input. The answer ends in HideConfirmationDialog, which frees the page and
 * may have it delete the profile.
 */
#include "game/frontend/profiles/DeleteSelectedProfileButton.h"

#include "engine/input/Input.h"
#include "engine/object/TypeTable.h"
#include "engine/ui/Canvas.h"
#include "game/common/InputNames.h"
#include "game/core/UserEngagement.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/frontend/profiles/MainMenuLoadProfileView.h"
#include "game/frontend/profiles/MainMenuSelectProfile.h"
#include "game/frontend/start/StartScreenManager.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

COMPONENT(DeleteSelectedProfileButton, Component) {
  FIELD(confirmationDialog);
  FIELD(fadeDuration);
  OPERATION(ThouchShowConfirmationDialog);
  OPERATION(ThouchHideConfirmationDialog);
  STATE(IsActive);
  STATE(ShowingConfirmationDialog);
}

// Sets visibility and input together. The alpha also serves as state: ShowingConfirmationDialog
// tests it.
static void Switch(CanvasGroup& group, bool on) {
  group.alpha = on ? 1 : 0;
  group.interactable = group.blocksTouches = on;
}

void DeleteSelectedProfileButton::OnCreated() { canvasGroup = GetComponent<CanvasGroup>(); }

void DeleteSelectedProfileButton::OnFirstFrame() {
  if (SceneLoadingManager::IsInMainMenu()) Switch(*canvasGroup, false);
  UserEngagement::UserDisengaged.Add(this, &DeleteSelectedProfileButton::UserDisengaged);
}

void DeleteSelectedProfileButton::UserDisengaged() {
  if (UserEngagement::ActiveState() != UserEngagement::EngagementType::UserSignedOut) return;
  // After a sign-out the question is withdrawn without an answer, and the page is freed as well.
  Switch(*confirmationDialog, false);
  if (profilesView) profilesView->BlockInteraction = false;
}

bool DeleteSelectedProfileButton::ShowingConfirmationDialog() const { return confirmationDialog->alpha > 0; }

void DeleteSelectedProfileButton::OnFrame() {
  if (!SceneLoadingManager::IsInMainMenu() || !UserEngagement::UserIsEngaged || !StartScreenManager::Instance)
    return;
  // The cast gives null when another kind of page is active, and the offer then hides.
  profilesView = StartScreenManager::Instance->activeMainMenuView.As<MainMenuLoadProfileView>();
  if (!profilesView) {
    Hide();
    return;
  }
  const bool canDelete = profilesView->object->IsActiveInHierarchy() && profilesView->IsVisible() &&
                         profilesView->SelectedCard();
  if (canDelete) {
    // If nothing can be deleted while the dialog is open, neither branch runs. The offer keeps its
    // state, so an open question can still be answered below.
    Show();
  } else if (!ShowingConfirmationDialog()) {
    Hide();
  }
  const InputManager* input = InputManager::Instance.Get();
  if (!IsActive || !input) return;
  const auto pressed = [&](std::string_view action) {
    return input->GetButtonDown(action, InputManager::InputType::Menu);
  };
  // One chain, so the press that opens the dialog cannot also answer it in the same frame.
  if (!ShowingConfirmationDialog()) {
    if (profilesView->IsInteractable() && pressed(InputNames::menu)) ShowConfirmationDialog();
  } else if (pressed(InputNames::interact) || Input::Pressed(Key::Return)) {
    StartRoutine(HideConfirmationDialog(true));
  } else if (pressed(InputNames::exitMenu) || Input::BackPressed()) {
    StartRoutine(HideConfirmationDialog(false));
  }
}

void DeleteSelectedProfileButton::Show() {
  // OnFrame calls this repeatedly; only the change of state starts a fade.
  if (IsActive) return;
  IsActive = true;
  StartRoutine(MainMenuItem::FadeGUIElement(canvasGroup, 1, fadeDuration));
}

void DeleteSelectedProfileButton::Hide() {
  if (!IsActive) return;
  IsActive = false;
  StartRoutine(MainMenuItem::FadeGUIElement(canvasGroup, 0, fadeDuration));
}

void DeleteSelectedProfileButton::ShowConfirmationDialog() {
  // By keys or by fingers: whoever sees it can answer it.
  Switch(*confirmationDialog, true);
  profilesView->BlockInteraction = true;
}

void DeleteSelectedProfileButton::ThouchShowConfirmationDialog() {
  // profilesView is filled by OnFrame and is null while no profile page is active.
  if (profilesView) ShowConfirmationDialog();
}

void DeleteSelectedProfileButton::ThouchHideConfirmationDialog(bool deleteSaveSlot) {
  if (ShowingConfirmationDialog()) StartRoutine(HideConfirmationDialog(deleteSaveSlot));
}

Routine DeleteSelectedProfileButton::HideConfirmationDialog(bool deleteSaveSlot) {
  // Hidden before the wait, so a second answer in the meantime finds no dialog and cannot delete
  // twice.
  Switch(*confirmationDialog, false);
  // The press that answered is not for the cards.
  co_await NextFrame();
  // OnFrame may have set profilesView to null during the wait, so the page is taken from its
  // Instance.
  const Ref<MainMenuLoadProfileView> view = MainMenuLoadProfileView::Instance;
  view->BlockInteraction = false;
  if (deleteSaveSlot) view->DeleteSelectedProfile();
}

}  // namespace VesperinYsra
